#include "dormant/effects/records/SxStroke.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/records/StoredRecords.h"
#include "dormant/effects/support/PixelLoops.h"

SxStroke::SxStroke (std::vector<SxPoint> line, SxRgbaPixel colour, float opacity)
    : mLine (std::move (line))
    , mColor (colour)
    , mOpacity (opacity)
{
}

float SxStroke::rescale (const SxPoint& newSize, const SxPoint& oldSize)
{
    for (auto& point : mLine)
        point.scaleForFit (newSize, oldSize, 1);

    return mDiameter *= newSize.x / oldSize.x;
}

void SxStroke::saveToPropertySet (SxPropertySet& parent, const String& key) const
{
    SxPropertySet set;
    savePointList (mLine, set, "mLine");
    saveNamedChannels (set, "mColor", mColor);
    set.setFloatValue ("mOpacity", mOpacity);
    set.setFloatValue ("mDiameter", mDiameter);
    set.setFloatValue ("mSoftness", mSoftness);
    set.setIntValue ("strokeStyle", strokeStyle);
    parent.setPropertySetValue (key, set);
}

void SxStroke::loadFromPropertySet (const SxPropertySet& parent, const String& key)
{
    if (const auto set = findNestedSet (parent, key))
    {
        loadPointList (mLine, *set, "mLine");
        mColor = readNamedChannels (*set, "mColor", 255);
        mOpacity = readFloat (*set, "mOpacity", 1);
        mDiameter = readFloat (*set, "mDiameter", 50);
        mSoftness = readFloat (*set, "mSoftness", 1);
        strokeStyle = set->getIntValue ("strokeStyle", paintStyle);
    }
}

int shuffleStrokes (std::vector<SxStroke>& strokes, int seed)
{
    setNoiseSeed (seed);
    const int swaps = jmax (0, (int) strokes.size() - 1);

    for (int i = 0; i < swaps; ++i)
        if (const int other = jmax (0, (int) (noiseRandomFloat() * (float) strokes.size() - 1)); other != i)
            std::swap (strokes[(size_t) i], strokes[(size_t) other]);

    return swaps;
}

void colorStrokesFromImage (const SxImageRgbaBytes& image, std::vector<SxStroke>& strokes)
{
    for (auto& stroke : strokes)
    {
        if (stroke.mLine.empty() || image.getNumPixels() == 0)
            continue;

        const auto& middle = stroke.mLine[stroke.mLine.size() / 2];
        stroke.mColor = clampedPixel (image, toInt (middle.x), toInt (middle.y));
    }
}
