#pragma once

/** Told that a colour selector has done its work, so that whatever shows it can close. */
class ColourSelectorDelegate
{
public:
    virtual ~ColourSelectorDelegate() = default;
    virtual void colourSelectorFinished() = 0;
};
