#pragma once

#include "framework/core/SxPoint.h"
#include "framework/core/SxRgbaPixel.h"

class SxImageRgbaBytes;
class SxPropertySet;

/** One line drawn with a brush, in picture pixels. A point's first attribute is its weight. */
class SxStroke
{
public:
    static constexpr int paintStyle = 0, eraseStyle = 1;

    SxStroke() = default;
    SxStroke (std::vector<SxPoint> line, SxRgbaPixel colour, float opacity);
    SxStroke (const SxStroke&) = default;
    SxStroke (SxStroke&&) = default;
    SxStroke& operator= (const SxStroke&) = default;
    SxStroke& operator= (SxStroke&&) = default;
    virtual ~SxStroke() = default;

    /** Carries the stroke over to a picture of another size and returns its new diameter. */
    virtual float rescale (const SxPoint& newSize, const SxPoint& oldSize);

    virtual void saveToPropertySet (SxPropertySet& parent, const String& key) const;

    /** Leaves the stroke as it is when the key holds none. */
    virtual void loadFromPropertySet (const SxPropertySet& parent, const String& key);

    void setDiameter (float diameter) { mDiameter = diameter; }
    float getDiameter() const { return mDiameter; }
    void setSoftness (float softness) { mSoftness = softness; }
    float getSoftness() const { return mSoftness; }
    void setOpacity (float opacity) { mOpacity = opacity; }
    float getOpacity() const { return mOpacity; }
    void setColor (SxRgbaPixel colour) { mColor = colour; }
    SxRgbaPixel getColor() const { return mColor; }

    std::vector<SxPoint> mLine;
    SxRgbaPixel mColor { 255, 255, 255, 255 };
    float mOpacity = 1; // above 1 masks read it as 0 .. 255
    float mDiameter = 10;
    float mSoftness = 1; // the share of the radius over which the dab fades
    int strokeStyle = paintStyle;
};

/** Reorders the strokes, the same way for the same seed, and returns the number of swaps. */
int shuffleStrokes (std::vector<SxStroke>& strokes, int seed);

/** Gives each stroke the pixel under its middle point. */
void colorStrokesFromImage (const SxImageRgbaBytes& image, std::vector<SxStroke>& strokes);
