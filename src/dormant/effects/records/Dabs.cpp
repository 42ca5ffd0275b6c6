#include "dormant/effects/records/DabStamp.h"
#include "dormant/effects/records/SxBrush.h"
#include "dormant/effects/records/SxStroke.h"
#include "dormant/effects/support/SxFloatPlane.h"

namespace
{
/** Calls change (pixel, coverage, x, y) where both the dab and the mask cover the target. A mask of another width is
    stretched over the target. */
template <class Raster, class Change>
void stampDab (Raster& target, const SxImageAlphaByte* mask, const SxPoint& point, const SxImageAlphaByte& dab,
               const SxRect* clip, Change&& change)
{
    if (mask != nullptr && mask->getNumPixels() == 0)
        return;

    const auto maskAt = [&] (int x, int y) -> uint8
    {
        if (mask == nullptr)
            return 255;

        if (mask->width == target.width)
            return clampedPixel (*mask, x, y);

        const float scale = (float) mask->width / (float) target.width;
        uint8 value;
        return mask->sample (value, (float) x * scale, jmin ((float) y * scale, (float) mask->height - 1), 1);
    };

    DabStamp (dab, point, areaOf (clip, target))
        .forEachCovered (
            [&] (int x, int y, int value)
            {
                if (const int limit = maskAt (x, y); limit != 0)
                    change (pixelAt (target, x, y), multiplyBytes (value, limit), x, y);
            });
}

uint8 weighted (int coverage, const SxPoint& point) { return toByte ((float) coverage * point.attr[0]); }
}

void SxRgbaPixel::blendOver (SxRgbaPixel colour, uint8 coverage) { *this = laidOver (*this, colour, coverage); }

void SxRgbaPixel::blendOverWithOpacity (SxRgbaPixel colour, uint8 opacity)
{
    *this = laidOver (*this, colour, multiplyBytes (colour.alpha, opacity));
}

void SxImageRgbaBytes::paintDab (const SxImageAlphaByte* mask, const SxPoint& point, SxRgbaPixel colour, SxBrush& brush,
                                 float scale)
{
    stampDab (*this, mask, point, *brush.getScaledDab (scale), nullptr,
              [&] (SxRgbaPixel& pixel, int coverage, int, int)
              { pixel.blendOverWithOpacity (colour, weighted (coverage, point)); });
}

void SxImageRgbaBytes::cloneDab (const SxImageRgbaBytes& source, const SxImageAlphaByte* mask, const SxPoint& point,
                                 SxBrush& brush, const SxRect* clip, float scale)
{
    stampDab (*this, mask, point, *brush.getScaledDab (scale), clip,
              [&] (SxRgbaPixel& pixel, int coverage, int x, int y)
              { pixel.blendOverWithOpacity (source.getPixel (x, y), weighted (coverage, point)); });
}

void SxImageRgbaBytes::eraseDab (const SxImageAlphaByte* mask, const SxPoint& point, SxBrush& brush)
{
    stampDab (*this, mask, point, *brush.getScaledDab (1), nullptr,
              [] (SxRgbaPixel& pixel, int coverage, int, int) { pixel.alpha = toByte (pixel.alpha - coverage); });
}

void SxImageAlphaByte::paintDab (const SxImageAlphaByte* mask, const SxPoint& point, uint8 strength, SxBrush& brush,
                                 float scale)
{
    stampDab (*this, mask, point, *brush.getScaledDab (scale), nullptr,
              [&] (uint8& value, int coverage, int, int)
              {
                  const int share = weighted (toByte ((float) coverage / 255 * strength), point);
                  value = (uint8) (value + share * (255 - value) / 255);
              });
}

void SxImageAlphaByte::eraseDab (const SxImageAlphaByte* mask, const SxPoint& point, SxBrush& brush, float strength)
{
    stampDab (*this, mask, point, *brush.getScaledDab (1), nullptr,
              [&] (uint8& value, int coverage, int, int)
              { value = toByte (value - (float) coverage * strength * point.attr[0]); });
}

void SxFloatPlane::paintDab (const SxImageAlphaByte* mask, const SxPoint& point, float strength, SxBrush& brush)
{
    stampDab (*this, mask, point, *brush.getScaledDab (1), nullptr,
              [&] (float& value, int coverage, int, int) { value += (float) coverage / 255 * strength * (1 - value); });
}

void SxImageAlphaByte::drawStrokes (const std::vector<SxStroke>& strokes)
{
    thread_local SxBrush brush (0, 0.5f);

    for (auto& stroke : strokes)
    {
        if (const float diameter = std::trunc (stroke.mDiameter); std::exchange (brush.diameter, diameter) != diameter)
            brush.rebuildDab();

        const auto strength = toByte (stroke.mOpacity <= 1 ? stroke.mOpacity * 255 : stroke.mOpacity);

        for (auto& point : stroke.mLine)
        {
            if (stroke.strokeStyle == SxStroke::eraseStyle)
                eraseDab (nullptr, point, brush, stroke.mOpacity);
            else
                paintDab (nullptr, point, strength, brush, 1);
        }
    }
}
