#pragma once

#include "dormant/controls/brushes/SxBrushSizeSlider.h"

class SxLabel;

/** A brush size slider with its caption above it or to its left. */
class SxBrushSizeLabelSlider : public SxBrushSizeSlider
{
public:
    /** The value bubble appears in the main component, whatever the popup parent is. */
    SxBrushSizeLabelSlider (const String& name, Component* popupParent, const String& caption, bool captionInline);

    void setCaptionInline (bool);

    SxLabel* captionLabel; /**< child */
};
