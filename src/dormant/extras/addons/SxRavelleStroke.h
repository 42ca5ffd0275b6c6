#pragma once

#include "dormant/effects/records/SxStroke.h"

/** A stroke of a colour brush, with the brush's diameter at each point and the colours that it is confined to. */
class SxRavelleStroke : public SxStroke
{
public:
    float rescale (const SxPoint& newSize, const SxPoint& oldSize) override;
    void saveToPropertySet (SxPropertySet& parent, const String& key) const override;
    void loadFromPropertySet (const SxPropertySet& parent, const String& key) override;

    std::vector<SxRgbaPixel> colourMaskColours;
    float hueVariance = 0;
    std::vector<float> pointDiameters;
};
