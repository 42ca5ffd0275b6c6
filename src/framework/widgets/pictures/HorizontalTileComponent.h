#pragma once

#include "framework/core/toolkit.h"

/** A band of two end pictures and a stretched middle, drawn at half their pixel size. */
class HorizontalTileComponent : public Component
{
public:
    void paint (Graphics&) override;

    Image left, middle, right;
};

/** Adds the band of the interface pictures named pictures + "-left", "-center" and "-right". */
void addBand (Component& parent, const String& pictures, const String& bounds);
