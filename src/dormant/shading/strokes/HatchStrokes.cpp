#include "dormant/shading/strokes/HatchStrokes.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/records/SxBezierCurve.h"
#include "dormant/effects/records/SxBrush.h"
#include "dormant/shading/strokes/SketchLines.h"

namespace
{
constexpr int faintestLevel = 10;    // alphas and mask bytes up to it give no stroke
constexpr float templateLength = 70; // what the curves below measure

SxBezierCurve centredTemplate (int pattern)
{
    SxBezierCurve curve;

    if (pattern == HatchPattern::loops)
        curve.nodes = { { { 50, 50 }, { 50, 25 }, { 75, 75 } },
                        { { 75, 75 }, { 25, 50 }, { 25, 100 } },
                        { { 50, 100 }, { 75, 50 }, { 50, 125 } } };
    else
        curve.nodes = { { { 704, 158 }, { 707, 207 }, { 701, 109 } },
                        { { 635, 158.27740478515625f }, { 633, 116 }, { 638, 200 } } };

    const auto centre = curve.getBoundsCentre();
    curve.translate ({ -centre.x, -centre.y });

    if (pattern == HatchPattern::loops)
        curve.rotateAndScale (0, {}, 0.75f);

    return curve;
}

/** Makes the strokes of one call, each from the next few random numbers. */
struct Hatcher
{
    /** Column by column, from half a stroke outside the picture on. */
    template <class Visit>
    void forEachCell (int count, Visit&& visit)
    {
        const auto width = (float) image.width, height = (float) image.height, side = std::sqrt ((float) count);
        const float cellWidth = width / (float) jmax (1, toInt (side * width / height));
        const float cellHeight = height / (float) jmax (1, toInt (side / (width / height)));
        const auto positionOf = [this] (int index, float size) { return (float) index * size - length / 2; };

        for (int column = 0; positionOf (column, cellWidth) < width; ++column)
            for (int row = 0; positionOf (row, cellHeight) < height; ++row)
                visit (SxPoint { positionOf (column, cellWidth) + random() * diameter * spread,
                                 positionOf (row, cellHeight) + random() * diameter * spread });
    }

    void addByBrightness (const SxPoint& start, float baseAngle, float angleRange)
    {
        const auto pixel = pixelUnder (image, start);
        const auto end =
            endFrom (start, ((float) greyOf (pixel) / 255 * angleRange + baseAngle) / 360 * MathConstants<float>::pi);
        add ({ start, end }, pixel, maskUnder (pointMidpoint (start, end)));
    }

    void addScattered()
    {
        const SxPoint start { std::trunc (random() * (float) image.width),
                              std::trunc (random() * (float) image.height) };
        const auto end = endFrom (start, random() * MathConstants<float>::pi), middle = pointMidpoint (start, end);
        const auto& read = isInside (middle) ? middle : start;
        add ({ start, end }, pixelUnder (image, read), maskUnder (read));
    }

    void addCurve (SxBezierCurve curve, const SxPoint& centre)
    {
        const double angle = random() * MathConstants<double>::twoPi;
        curve.translate (centre);
        curve.rotateAndScale (angle, centre, randomLength() / templateLength);

        std::vector<SxPoint> line;
        curve.flatten (line, 20);
        const auto pixel =
            pixelUnder (image, isInside (centre) ? centre : (isInside (line.front()) ? line.front() : line.back()));
        add (std::move (line), pixel, 255);
    }

    void add (std::vector<SxPoint> line, SxRgbaPixel pixel, int maskByte)
    {
        SxStroke stroke (std::move (line), fixedColour.value_or (pixel), opacityFromMask ? (float) maskByte / 255 : 1);
        stroke.setDiameter (diameter);

        if (! std::exchange (brushIsSet, true))
        {
            brush.diameter = stroke.getDiameter();
            brush.softness = stroke.getSoftness();
            brush.opacity = stroke.getOpacity();
            brush.rebuildDab();
        }

        if (maskByte > faintestLevel && stroke.getColor().alpha > faintestLevel)
            strokes.push_back (std::move (stroke));
    }

    float random() { return hashedRandomFloat (++numbersDrawn, seed); }
    float randomLength() { return random() * length * spread + (1 - spread) * length; }
    bool isInside (const SxPoint& point) const { return image.getBoundsFloat().contains (point.x, point.y); }

    SxPoint endFrom (const SxPoint& start, float angle)
    {
        const float reach = randomLength();
        return { start.x + std::cos (angle) * reach, start.y + std::sin (angle) * reach };
    }

    int maskUnder (const SxPoint& point) const
    {
        return mask != nullptr && mask->getNumPixels() > 0 ? clampedPixel (*mask, toInt (point.x), toInt (point.y))
                                                           : 255;
    }

    const SxImageRgbaBytes& image;
    const SxImageAlphaByte* mask;
    SxBrush& brush;
    std::vector<SxStroke>& strokes;
    int seed;
    float length, spread, diameter;
    bool opacityFromMask;
    std::optional<SxRgbaPixel> fixedColour;
    int numbersDrawn = 0;
    bool brushIsSet = false;
};
}

void SxImageRgbaBytes::generateHatchStrokes (const SxImageAlphaByte* mask, int pattern, int count, int seed,
                                             float length, float variation, float diameter, float baseAngle,
                                             SxBrush& brush, std::vector<SxStroke>& strokes, float angleRange,
                                             bool opacityFromMask, bool colourFromImage, SxRgbaPixel fixedColour) const
{
    strokes.clear();

    if (getNumPixels() == 0 || ! std::isfinite (length))
        return;

    // The cells begin half a stroke outside the picture, which a longer one crosses anyway.
    const float reach = jmin (length, 4.0f * (float) (width + height));
    Hatcher hatcher { *this, mask, brush, strokes, seed, reach, variation * 0.7f + 0.2f, diameter, opacityFromMask };

    if (! colourFromImage)
        hatcher.fixedColour = fixedColour;

    if (pattern == HatchPattern::byBrightness)
    {
        hatcher.forEachCell (count,
                             [&] (const SxPoint& start) { hatcher.addByBrightness (start, baseAngle, angleRange); });
    }
    else if (pattern == HatchPattern::scattered)
    {
        for (int i = 0; i < count; ++i)
            hatcher.addScattered();
    }
    else if (pattern == HatchPattern::loops || pattern == HatchPattern::waves)
    {
        const auto curve = centredTemplate (pattern);
        hatcher.forEachCell (count, [&] (const SxPoint& centre) { hatcher.addCurve (curve, centre); });
    }
}
