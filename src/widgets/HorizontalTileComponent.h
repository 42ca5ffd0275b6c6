#pragma once

#include "core/toolkit.h"

/** A band of two end pictures and a stretched middle, drawn at half their pixel size. */
class HorizontalTileComponent : public Component
{
public:
    void paint (Graphics&) override;

    Image left, middle, right;
};
