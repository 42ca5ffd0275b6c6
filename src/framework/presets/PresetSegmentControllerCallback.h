#pragma once

namespace juce
{
class Button;
}

class PresetSegmentController;

/** Told when the user chose a tab of a category row. */
class PresetSegmentControllerCallback
{
public:
    virtual void segmentSelected (int index, PresetSegmentController*, juce::Button*) {}

protected:
    ~PresetSegmentControllerCallback() = default;
};
