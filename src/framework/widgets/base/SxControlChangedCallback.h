#pragma once

namespace juce
{
class Component;
}

/** Told after the user changed a control. The model value behind it is already written; the receiver tells its
    controls apart by component name. */
class SxControlChangedCallback
{
public:
    virtual void controlChanged (juce::Component* control) {}

protected:
    ~SxControlChangedCallback() = default;
};
