#include "framework/core/InterpolationKernels.h"
#include "framework/image/AreaAverage.h"
#include "framework/image/RasterTools.h"
#include "framework/image/ResampleMode.h"

namespace
{
using PixelBytes = std::array<uint8, 4>;

PixelBytes bytesOf (SxRgbaPixel pixel) { return { pixel.alpha, pixel.red, pixel.green, pixel.blue }; }

SxRgbaPixel sampleBilinear (const SxImageRgbaBytes& image, float x, float y)
{
    const int x0 = (int) x, y0 = (int) y;
    const int x1 = jmin (x0 + 1, image.width - 1), y1 = jmin (y0 + 1, image.height - 1);
    const float fx = x - (float) x0, fy = y - (float) y0;

    auto upper = image.getRowPointer (y0)[x0];
    upper.blendToward (image.getRowPointer (y0)[x1], fx);
    auto lower = image.getRowPointer (y1)[x0];
    lower.blendToward (image.getRowPointer (y1)[x1], fx);
    upper.blendToward (lower, fy);
    return upper;
}

/** Combines the 4 x 4 pixels around a place with combine (samples, fraction), rows first. */
template <class Combine>
SxRgbaPixel sampleSixteen (const SxImageRgbaBytes& image, float x, float y, Combine&& combine)
{
    const int x0 = (int) x, y0 = (int) y;
    std::array<std::array<float, 4>, 4> rows; // by channel, then row

    for (int j = 0; j < 4; ++j)
    {
        auto* row = image.getRowPointer (jlimit (0, image.height - 1, y0 - 1 + j));
        std::array<PixelBytes, 4> pixels;

        for (int i = 0; i < 4; ++i)
            pixels[(size_t) i] = bytesOf (row[jlimit (0, image.width - 1, x0 - 1 + i)]);

        for (size_t c = 0; c < 4; ++c)
            rows[c][(size_t) j] = combine (
                std::array { (float) pixels[0][c], (float) pixels[1][c], (float) pixels[2][c], (float) pixels[3][c] },
                x - (float) x0);
    }

    const auto finish = [&] (size_t c)
    { return (uint8) jlimit (0.0f, 255.0f, combine (rows[c], y - (float) y0) + 0.5f); };

    return { finish (0), finish (1), finish (2), finish (3) };
}

float combineByCubicWeights (const std::array<float, 4>& p, float f)
{
    return p[0] * cubicConvolutionWeight (f + 1) + p[1] * cubicConvolutionWeight (f)
           + p[2] * cubicConvolutionWeight (1 - f) + p[3] * cubicConvolutionWeight (2 - f);
}

float combineSmoothly (const std::array<float, 4>& p, float f)
{
    return interpolateFourPointsSmooth (f, p[0], p[1], p[2], p[3]);
}

struct Scaling
{
    SxRect source, dest;
    float x, y;

    float mapX (int column) const { return ((float) column - dest.left) * x + source.left; }
    float mapY (int row) const { return ((float) row - dest.top) * y + source.top; }
};

void resampleByArea (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const PixelArea& area,
                     const Scaling& scaling)
{
    std::vector<SourceRange> columns;

    for (int x = area.left; x <= area.right; ++x)
        columns.emplace_back (scaling.mapX (x), scaling.mapX (x + 1), source.width);

    averageAreas<4> (
        reinterpret_cast<const uint8*> (source.pixels), source.width, columns, area.top, area.bottom,
        [&] (int y) { return SourceRange (scaling.mapY (y), scaling.mapY (y + 1), source.height); },
        [&] (int y) { return reinterpret_cast<uint8*> (dest.getRowPointer (y) + area.left); });
}
}

SxRgbaPixel SxImageRgbaBytes::sample (float x, float y, int mode) const
{
    if (width <= 0 || height <= 0 || std::isnan (x) || std::isnan (y))
        return {};

    x = jlimit (0.0f, (float) (width - 1), x);
    y = jlimit (0.0f, (float) (height - 1), y);

    switch (mode)
    {
        case ResampleMode::nearest: return getRowPointer ((int) y)[(int) x];
        case ResampleMode::bilinear: return sampleBilinear (*this, x, y);
        case ResampleMode::bicubic: return sampleSixteen (*this, x, y, combineByCubicWeights);
        default: return sampleSixteen (*this, x, y, combineSmoothly);
    }
}

void SxImageRgbaBytes::resampleFrom (const SxImageRgbaBytes& source, const SxRect& sourceRect, const SxRect& destRect,
                                     int mode)
{
    const int sourceSpanX = (int) (sourceRect.right - sourceRect.left);
    const int sourceSpanY = (int) (sourceRect.bottom - sourceRect.top);

    if (sourceSpanX == (int) (destRect.right - destRect.left) && sourceSpanY == (int) (destRect.bottom - destRect.top))
    {
        const SxRect unscaled (sourceRect.left, sourceRect.top, sourceRect.left + (float) sourceSpanX,
                               sourceRect.top + (float) sourceSpanY);
        copyRegionFrom (source, unscaled, { destRect.left, destRect.top });
        return;
    }

    const PixelArea area { jmax ((int) destRect.left, 0), jmax ((int) destRect.top, 0),
                           jmin ((int) destRect.right, width - 1), jmin ((int) destRect.bottom, height - 1) };
    const auto destWidth = (int) (destRect.right - destRect.left + 1),
               destHeight = (int) (destRect.bottom - destRect.top + 1);

    if (area.isEmpty() || destWidth <= 0 || destHeight <= 0 || source.getNumPixels() == 0)
        return;

    const Scaling scaling { sourceRect, destRect,
                            (float) (int) (sourceRect.right - sourceRect.left + 1) / (float) destWidth,
                            (float) (int) (sourceRect.bottom - sourceRect.top + 1) / (float) destHeight };

    if (mode == ResampleMode::automatic)
        mode = destRect.right - destRect.left > sourceRect.right - sourceRect.left ? ResampleMode::bilinear
                                                                                   : ResampleMode::areaAverage;

    const auto fill = [&] (auto&& pixelAt)
    {
        forEachRow (area.top, area.bottom, area.getWidth(),
                    [&] (int y)
                    {
                        const float sourceY = scaling.mapY (y);
                        auto* row = getRowPointer (y);

                        for (int x = area.left; x <= area.right; ++x)
                            row[x] = pixelAt (scaling.mapX (x), sourceY);
                    });
    };

    if (mode == ResampleMode::nearest)
        fill ([&] (float x, float y) { return source.getPixel ((int) x, (int) y); });
    else if (mode == ResampleMode::bilinear || mode == ResampleMode::bicubic || mode == ResampleMode::alsoBilinear)
        fill ([&] (float x, float y) { return source.sample (x, y, ResampleMode::bilinear); });
    else if (mode == ResampleMode::areaAverage)
        resampleByArea (*this, source, area, scaling);
}

void SxImageRgbaBytes::resize (int newWidth, int newHeight, int mode)
{
    constexpr int onlyReallocate = 50;
    SxImageRgbaBytes resized (newWidth, newHeight);

    if (mode == ResampleMode::automatic)
        mode = newWidth < width ? ResampleMode::areaAverage : ResampleMode::bilinear;

    if (mode != onlyReallocate)
        resized.resampleFrom (*this, wholeRect (width, height), wholeRect (newWidth, newHeight), mode);

    takePixelsOf (resized);
}

void SxImageRgbaBytes::resizeToCover (const SxRect& target, int mode)
{
    const int newWidth = (int) (target.right - target.left + 1), newHeight = (int) (target.bottom - target.top + 1);
    SxImageRgbaBytes resized (newWidth, newHeight);
    auto placed = wholeRect (width, height);

    if (width != 0 && height != 0)
    {
        const double aspect = (double) width / height;
        double coverWidth = newWidth, coverHeight = newWidth / aspect;

        if (newHeight > coverHeight)
        {
            coverHeight = newHeight;
            coverWidth = newHeight * aspect;
        }

        placed.left = (float) (target.left - (coverWidth - newWidth) * 0.5);
        placed.top = (float) (target.top - (coverHeight - newHeight) * 0.5);
        placed.right = (float) (placed.left + coverWidth - 1);
        placed.bottom = (float) (placed.top + coverHeight - 1);
    }

    resized.resampleFrom (*this, wholeRect (width, height), placed, mode);
    takePixelsOf (resized);
}

void SxImageRgbaBytes::shrinkToFit (const SxRect& box)
{
    const int64 spanX = width - 1, spanY = height - 1;
    int64 newSpanX = (int) (box.right - box.left), newSpanY = (int) (box.bottom - box.top);

    if (spanX > 0 && spanY > 0)
    {
        if (newSpanY < spanY * newSpanX / spanX)
            newSpanX = spanX * newSpanY / spanY;
        else
            newSpanY = spanY * newSpanX / spanX;
    }

    if (spanX <= 0 || spanY <= 0 || newSpanX > spanX || newSpanY > spanY)
    {
        newSpanX = spanX;
        newSpanY = spanY;
    }

    resize ((int) newSpanX + 1, (int) newSpanY + 1, 4);
}

void SxImageRgbaBytes::shrinkToBox (const SxRect& box)
{
    auto rect = wholeRect (width, height);
    fitRectWithinBound (rect, box);
    resize ((int) rect.right + 1, (int) rect.bottom + 1, 4);
}

SxRect fitRectWithinBound (SxRect& rect, const SxRect& bound)
{
    const int width = (int) (rect.right - rect.left + 1), height = (int) (rect.bottom - rect.top + 1);
    const int boundWidth = (int) (bound.right - bound.left + 1), boundHeight = (int) (bound.bottom - bound.top + 1);

    if (width <= 0 || height <= 0 || (width <= boundWidth && height <= boundHeight))
        return rect;

    const double aspect = (double) width / height;
    int newWidth = boundWidth, newHeight = boundHeight;

    if (aspect > 1)
        newWidth = (int) (boundHeight * aspect);
    else
        newHeight = (int) (boundWidth / aspect);

    if (newWidth > width || newHeight > height)
    {
        newWidth = width;
        newHeight = height;
    }

    rect.right = rect.left + (float) (newWidth - 1);
    rect.bottom = rect.top + (float) (newHeight - 1);
    return rect;
}

SxRef<SxImageRgbaBytes> SxImageRgbaBytes::rotatedClockwise() const
{
    auto turned = makeRef<SxImageRgbaBytes> (height, width);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            turned->setPixel (getRowPointer (y)[x], height - 1 - y, x);

    return turned;
}

SxRef<SxImageRgbaBytes> SxImageRgbaBytes::rotatedCounterClockwise() const
{
    auto turned = makeRef<SxImageRgbaBytes> (height, width);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            turned->setPixel (getRowPointer (y)[x], y, width - 1 - x);

    return turned;
}

SxRef<SxImageRgbaBytes> SxImageRgbaBytes::rotated180() const
{
    auto turned = makeRef<SxImageRgbaBytes> (width, height);
    std::reverse_copy (pixels, pixels + getNumPixels(), turned->pixels);
    return turned;
}

void SxImageRgbaBytes::flip (bool horizontal)
{
    if (horizontal)
        for (int y = 0; y < height; ++y)
            std::reverse (getRowPointer (y), getRowPointer (y) + width);
    else
        for (int y = 0; y < height / 2; ++y)
            std::swap_ranges (getRowPointer (y), getRowPointer (y) + width, getRowPointer (height - 1 - y));
}

void SxImageRgbaBytes::fillWithTiles (const SxImageRgbaBytes& source, float scale)
{
    const auto wrapped = [scale] (int position, int size)
    { return std::fmod ((float) position / scale, (float) size); };

    forEachRow (
        0, height - 1, width,
        [&] (int y)
        {
            for (int x = 0; x < width; ++x)
                setPixel (source.sample (wrapped (x, source.width), wrapped (y, source.height), ResampleMode::bilinear),
                          x, y);
        });
}

void copyRectUnclipped (SxImageRgbaBytes& dest, const SxImageRgbaBytes& source, const SxRect& sourceRect,
                        const SxPoint& point)
{
    const auto count = (size_t) (sourceRect.right - sourceRect.left + 1);

    for (int y = (int) sourceRect.top; (float) y <= sourceRect.bottom; ++y)
        std::memcpy (
            static_cast<void*> (dest.getRowPointer ((int) ((float) y - sourceRect.top + point.y)) + (int) point.x),
            source.getRowPointer (y) + (int) sourceRect.left, count * sizeof (SxRgbaPixel));
}

void copyAlphaRectToRgbaUnclipped (SxImageRgbaBytes& dest, const SxImageAlphaByte& source, const SxRect& sourceRect,
                                   const SxPoint& point)
{
    const auto count = (size_t) (sourceRect.right - sourceRect.left + 1);

    for (int y = (int) sourceRect.top; (float) y <= sourceRect.bottom; ++y)
    {
        auto* in = source.getRowPointer (y) + (int) sourceRect.left;
        auto* out = dest.getRowPointer ((int) ((float) y - sourceRect.top + point.y)) + (int) point.x;
        std::transform (in, in + count, out, [] (uint8 v) { return SxRgbaPixel (v, v, v, v); });
    }
}

void drawNinePieceFrame (SxImageRgbaBytes& dest, const std::vector<SxImageRgbaBytes*>& pieces, float scale,
                         const SxRect& rect)
{
    jassert (pieces.size() == 9);

    const auto width = [&] (size_t piece) { return (float) pieces[piece]->width * scale; };
    const auto height = [&] (size_t piece) { return (float) pieces[piece]->height * scale; };
    const auto draw = [&] (size_t piece, float left, float top, float right, float bottom)
    {
        const SxRect whole (std::trunc (left), std::trunc (top), std::trunc (right), std::trunc (bottom));
        dest.resampleFrom (*pieces[piece], wholeRect (pieces[piece]->width, pieces[piece]->height), whole,
                           ResampleMode::bilinear);
    };

    const auto [left, top, right, bottom] = std::array { rect.left, rect.top, rect.right, rect.bottom };

    draw (0, left, top, left + width (0), top + height (0));
    draw (1, left + width (0), top, right - width (2), top + height (0));
    draw (2, right - width (2), top, right, top + height (0));
    draw (6, left, bottom - height (6), left + width (6), bottom);
    draw (7, left + width (6), bottom - height (6), right - width (8), bottom);
    draw (8, right - width (8), bottom - height (6), right, bottom);
    draw (3, left, top + height (0), left + width (3), bottom - height (6));
    draw (5, right - width (5), top + height (2), right, bottom - height (6));

    if (pieces[4] != nullptr)
        draw (4, left + width (3), top + height (1), right - width (5), bottom - height (7));
}
