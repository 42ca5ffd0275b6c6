#pragma once

#include "framework/widgets/fields/SxSlider.h"

class SxLabel;

/** A slider with its caption above it or, inline, to its left. */
class SxLabelSlider : public SxSlider
{
public:
    SxLabelSlider (const String& name, Component* popupParent, const String& captionText, bool inlineCaption);

    /** Moves caption and slider; the row's own height stays. */
    void setCaptionInline (bool);

    SxLabel* caption; /**< child */
    bool inlineCaption;

private:
    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SxLabelSlider)
};
