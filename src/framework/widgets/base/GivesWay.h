#pragma once

/** A modal panel that holds no work of the user's and makes way when the window is to close. */
struct GivesWay
{
    virtual ~GivesWay() = default;

    /** The panel is not modal any more afterwards, and may be gone. */
    virtual void giveWay() = 0;
};
