#include "dormant/shading/strokes/DabTable.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
constexpr int degrees = 360;

SxRef<SxImageAlphaByte> turned (const SxImageAlphaByte& dab, int side, float angle)
{
    const auto middleOf = [] (int size) { return (float) size / 2; };
    const auto back = AffineTransform::translation (-middleOf (side), -middleOf (side))
                          .rotated (-angle)
                          .translated (middleOf (dab.width), middleOf (dab.height));
    auto result = makeRef<SxImageAlphaByte> (side, side);

    forEachPosition (areaOf (nullptr, *result),
                     [&] (int x, int y)
                     {
                         if (const auto from = Point (x, y).toFloat().transformedBy (back).roundToInt();
                             dab.contains (from.x, from.y))
                             pixelAt (*result, x, y) = pixelAt (dab, from.x, from.y);
                     });

    return result;
}
}

DabTable makeDabTable (SxBrush& brush)
{
    const auto& dab = *brush.getScaledDab (1);
    DabTable table (degrees, turned (dab, dab.width, 0));

    for (size_t degree = 1; degree < table.size() && brush.texture != nullptr; ++degree)
        table[degree] = turned (dab, dab.width, degreesToRadians ((float) degree));

    return table;
}

int degreeIndexOf (float angleRadians)
{
    return negativeAwareModulo (toInt (std::floor (angleRadians / MathConstants<float>::twoPi * degrees)), degrees);
}

const SxImageAlphaByte& dabForAngle (SxBrush& brush, const DabTable* table, float angleRadians)
{
    return table != nullptr && table->size() >= degrees ? *(*table)[(size_t) degreeIndexOf (angleRadians)]
                                                        : *brush.getScaledDab (1);
}
