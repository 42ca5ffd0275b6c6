#pragma once

#include "dormant/effects/records/SxBezierCurve.h"
#include "dormant/effects/records/SxStroke.h"

class SxImageAlphaByte;

/** A selection as it is stored: the strokes that the user painted as hints, and the outlines of the result, both in
    pixels of the picture. */
class SelectMaskData
{
public:
    SelectMaskData() = default;
    SelectMaskData (const SelectMaskData&) = default;
    SelectMaskData (SelectMaskData&&) = default;
    SelectMaskData& operator= (const SelectMaskData&) = default;
    SelectMaskData& operator= (SelectMaskData&&) = default;
    virtual ~SelectMaskData() = default;

    virtual void clear();

    /** Carries strokes and outlines over to a picture of another size. */
    virtual void rescale (const SxPoint& newSize, const SxPoint& oldSize);

    virtual void saveToPropertySet (SxPropertySet& parent, const String& key) const;

    /** Empty afterwards when the key holds none. */
    virtual void loadFromPropertySet (const SxPropertySet& parent, const String& key);

    /** Exchanges shapes and holes. The first time this puts a frame around the picture in front of the outlines. */
    void invertCurves (int width, int height);

    /** In their order, shapes with 255 and holes with 0; the rest of the mask stays. */
    void fillCurves (SxImageAlphaByte& mask) const;

    std::vector<SxStroke> strokes;
    std::vector<SxBezierCurve> curves;
};

/** Each byte becomes the share of the selections whose outlines cover it. */
void renderMaskListAverage (const std::vector<SelectMaskData>& list, SxImageAlphaByte& mask);

void rescaleMaskList (std::vector<SelectMaskData>& list, const SxPoint& newSize, const SxPoint& oldSize);
void saveMaskList (const std::vector<SelectMaskData>& list, SxPropertySet& set, const String& prefix);
void loadMaskList (std::vector<SelectMaskData>& list, const SxPropertySet& set, const String& prefix);
