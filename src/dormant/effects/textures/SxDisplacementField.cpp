#include "dormant/effects/textures/SxDisplacementField.h"

#include "dormant/effects/records/DabPlaces.h"
#include "dormant/effects/records/DabStamp.h"
#include "dormant/effects/records/SxBrush.h"

namespace
{
/** What a dab at full strength makes of the vectors under it. */
struct Warp
{
    Point<float> targetFor (Point<float> old, Point<float> fromCentre) const
    {
        switch (mode)
        {
            case SxDisplacementStroke::restore: return old * (1 - amount / 2);
            case SxDisplacementStroke::push: return old - drag * (amount / 2);
            case SxDisplacementStroke::bloat: return old - fromCentre * (amount / 10);
            case SxDisplacementStroke::pinch: return old + fromCentre * (amount / 10);
            case SxDisplacementStroke::twirlOneWay: return old + twirled (fromCentre, -amount) - fromCentre;
            case SxDisplacementStroke::twirlOtherWay: return old + twirled (fromCentre, amount) - fromCentre;
            default: return old;
        }
    }

    Point<float> twirled (Point<float> fromCentre, float turn) const
    {
        const auto unit = fromCentre / halfSize;
        const float distance = unit.getDistanceFromOrigin();
        const float angle = std::atan2 (unit.x, unit.y) + 0.1f * turn * squared (distance + 1);
        return Point (std::sin (angle), std::cos (angle)) * distance * halfSize;
    }

    int mode;
    float amount;
    Point<float> drag, halfSize;
};
}

void SxDisplacementField::stampStrokes (const std::vector<SxDisplacementStroke>& strokes)
{
    for (auto& stroke : strokes)
        stampStroke (stroke);
}

void SxDisplacementField::stampStroke (const SxDisplacementStroke& stroke)
{
    SxBrush brush (std::trunc (stroke.size), 1, stroke.strength);
    auto points = stroke.points;

    if (points.size() > 1)
        points = dabPlacesAlong (points, (float) brush.getScaledDab (1)->width / 5);

    for (size_t i = 0; i < points.size(); ++i)
        stampDab (points[i], points[i > 0 ? i - 1 : 0], 1, brush, stroke.mode);
}

void SxDisplacementField::stampDab (const SxPoint& point, const SxPoint& previous, float amount, SxBrush& brush,
                                    int mode)
{
    const auto& dab = *brush.getScaledDab (1);
    const Point centre (point.x, point.y), halfSize ((float) dab.width / 2, (float) dab.height / 2);
    const Warp warp { mode, amount, centre - Point (previous.x, previous.y), halfSize };
    const auto limit =
        PixelArea { 0, 0, toInt (centre.x + halfSize.x), toInt (centre.y + halfSize.y) }.within (width, height);

    DabStamp (dab, point, limit)
        .forEachCovered (
            [&] (int x, int y, int value)
            {
                auto& vector = pixelAt (*this, x, y);
                const float share = (float) value / 255;
                vector = vector * (1 - share) + warp.targetFor (vector, Point (x, y).toFloat() - centre) * share;
            });
}

void SxImageRgbaBytes::applyDisplacementField (const SxImageRgbaBytes& source, const SxDisplacementField& field,
                                               float strength, const SxRect* rect)
{
    const Unchanged input (source, *this);

    const auto warpPixel = [&] (int x, int y)
    {
        const auto from = Point (x, y).toFloat() + pixelAt (field, x, y) * strength;
        pixelAt (*this, x, y) = getBoundsFloat().contains (from) && source.getNumPixels() > 0
                                    ? input->sample (from.x, from.y, 1)
                                    : input->getPixel (x, y);
    };

    forEachPosition (areaOf (rect, *this, field), warpPixel, 8);
}
