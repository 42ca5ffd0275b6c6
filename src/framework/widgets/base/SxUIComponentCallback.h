#pragma once

namespace juce
{
class Component;
}

/** Told when a control inside an SxUIComponent panel was used. */
class SxUIComponentCallback
{
public:
    virtual ~SxUIComponentCallback() = default;
    virtual void uiControlChanged (juce::Component* control) {}
};
