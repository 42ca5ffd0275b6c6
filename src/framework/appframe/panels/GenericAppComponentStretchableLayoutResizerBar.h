#pragma once

#include "framework/core/toolkit.h"

/** The bar between the layer panel and the inspector. */
class GenericAppComponentStretchableLayoutResizerBar : public StretchableLayoutResizerBar
{
public:
    using StretchableLayoutResizerBar::StretchableLayoutResizerBar;

    /** Lays out the main component's right column. */
    void hasBeenMoved() override;
};
