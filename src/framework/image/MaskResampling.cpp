#include "framework/core/InterpolationKernels.h"
#include "framework/image/AreaAverage.h"
#include "framework/image/ResampleMode.h"
#include "framework/image/SxImageAlphaByte.h"

namespace
{
uint8 sampleBilinear (const SxImageAlphaByte& mask, float x, float y)
{
    const int y0 = jlimit (0, mask.height - 1, (int) y), y1 = jmin (y0 + 1, mask.height - 1);
    const int x0 = jlimit (0, mask.width - 1, (int) x), x1 = jmin (x0 + 1, mask.width - 1);
    const int fx = (int) ((x - (float) x0) * 256), fy = (int) ((y - (float) y0) * 256);

    const auto reduceRow = [=] (const uint8* row) { return (row[x1] * fx + row[x0] * (256 - fx) + 127) >> 8; };
    const int upper = reduceRow (mask.getRowPointer (y0)), lower = reduceRow (mask.getRowPointer (y1));
    return (uint8) ((lower * fy + upper * (256 - fy) + 127) >> 8);
}

uint8 sampleBicubic (const SxImageAlphaByte& mask, float x, float y)
{
    const int xi = (int) x, yi = (int) y;
    const auto weightsOf = [] (float f)
    {
        return std::array { cubicConvolutionWeight (f + 1), cubicConvolutionWeight (f), cubicConvolutionWeight (1 - f),
                            cubicConvolutionWeight (2 - f) };
    };
    const auto columnWeights = weightsOf (x - (float) xi), rowWeights = weightsOf (y - (float) yi);
    float sum = 0;

    for (int j = 0; j < 4; ++j)
    {
        auto* row = mask.getRowPointer (jlimit (0, mask.height - 1, yi - 1 + j));
        float rowSum = 0;

        for (int i = 0; i < 4; ++i)
            rowSum += (float) row[jlimit (0, mask.width - 1, xi - 1 + i)] * columnWeights[(size_t) i];

        sum += rowSum * rowWeights[(size_t) j];
    }

    return (uint8) jlimit (0.0f, 255.0f, sum + 0.5f);
}
}

uint8 SxImageAlphaByte::sample (uint8& out, float x, float y, int mode) const
{
    if (mode == ResampleMode::bilinear)
        out = sampleBilinear (*this, x, y);
    else if (mode == ResampleMode::nearest || mode == ResampleMode::areaAverage)
        out = getRowPointer (jlimit (0, height - 1, (int) y))[jlimit (0, width - 1, (int) x)];
    else
        out = sampleBicubic (*this, x, y);

    return out;
}

// Unlike the colour pictures this maps span to span, not size to size.
void SxImageAlphaByte::drawFrom (const SxImageAlphaByte& source, const SxRect& sourceRect, const SxRect& destRect,
                                 int mode)
{
    const auto from =
        PixelArea { (int) sourceRect.left, (int) sourceRect.top, (int) sourceRect.right, (int) sourceRect.bottom };
    const auto to = PixelArea { (int) destRect.left, (int) destRect.top, (int) destRect.right, (int) destRect.bottom };
    const int sourceSpanX = from.right - from.left, sourceSpanY = from.bottom - from.top;

    if (sourceSpanX == to.right - to.left && sourceSpanY == to.bottom - to.top)
    {
        copyFromAt (source, { (float) from.left, (float) from.top, (float) from.right, (float) from.bottom },
                    { (float) to.left, (float) to.top });
        return;
    }

    const auto area = to.within (width, height);

    if (area.isEmpty() || source.getNumPixels() == 0)
        return;

    const auto spanX = (float) jmax (to.right - to.left, 1), spanY = (float) jmax (to.bottom - to.top, 1);
    const auto mapX = [&] (int x) { return (float) ((x - to.left) * sourceSpanX) / spanX + (float) from.left; };
    const auto mapY = [&] (int y) { return (float) ((y - to.top) * sourceSpanY) / spanY + (float) from.top; };

    if (mode == ResampleMode::automatic)
        mode = to.right - to.left > sourceSpanX ? ResampleMode::bilinear : ResampleMode::areaAverage;

    if (mode == ResampleMode::areaAverage)
    {
        std::vector<SourceRange> columns;

        for (int x = area.left; x <= area.right; ++x)
            columns.emplace_back (mapX (x), mapX (x + 1), source.width);

        averageAreas<1> (
            source.pixels, source.width, columns, area.top, area.bottom,
            [&] (int y) { return SourceRange (mapY (y), mapY (y + 1), source.height); },
            [&] (int y) { return getRowPointer (y) + area.left; });
    }
    else if (mode >= ResampleMode::nearest && mode <= ResampleMode::bicubic)
    {
        const float scaleX = (float) sourceSpanX * (1 / spanX), scaleY = (float) sourceSpanY * (1 / spanY);

        forEachRow (area.top, area.bottom, area.getWidth(),
                    [&] (int y)
                    {
                        auto* row = getRowPointer (y);

                        for (int x = area.left; x <= area.right; ++x)
                        {
                            if (mode == ResampleMode::nearest)
                                source.sample (row[x], mapX (x), mapY (y), ResampleMode::nearest);
                            else
                                source.sample (row[x], (float) (x - to.left) * scaleX + (float) from.left,
                                               (float) (y - to.top) * scaleY + (float) from.top, mode);
                        }
                    });
    }
}

void SxImageAlphaByte::resizeInPlace (int newWidth, int newHeight, int mode)
{
    constexpr int onlyReallocate = 50;
    SxImageAlphaByte resized (newWidth, newHeight);

    if (mode == ResampleMode::automatic && newWidth != width)
        mode = newWidth > width ? ResampleMode::areaAverage : ResampleMode::bilinear;

    if (mode != onlyReallocate)
        resized.drawFrom (*this, { 0, 0, (float) width, (float) height }, { 0, 0, (float) newWidth, (float) newHeight },
                          mode);

    takePixelsOf (resized);
}
