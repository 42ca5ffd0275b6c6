#pragma once

#include "dormant/effects/records/SxBrush.h"

/** A brush with the sharp point of a pencil: without a texture its dab falls off with the fourth power. */
class SxPencilBrush : public SxBrush
{
public:
    using SxBrush::SxBrush;

    void rebuildDab() override;
};
