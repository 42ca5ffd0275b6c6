#include "studio/sheets/SheetShadow.h"

#include "engine/sheetbuild/geometry/Coverage.h"
#include "framework/core/CheckedImage.h"
#include "framework/core/OpenCv.h"
#include "framework/image/PixelArea.h"

namespace
{
/** The mask is drawn and blurred at a fraction of its size, as small as still gives the same shadow within two levels
   of grey: a half from 4 pixels of blur, a third from 12, a quarter from 16. */
int getMaskFraction (double blur)
{
    constexpr int smallest = 8;
    return blur < 12 ? jlimit (1, 2, (int) (blur / 2)) : jmin (smallest, (int) (blur / 4));
}

/** The blur that is left to do in a mask of that fraction: drawing it coarsely and enlarging it soften it, too. */
double getMaskBlur (double blur, int fraction)
{
    const double drawing = (square (fraction) - 1) / 12.0, enlarging = fraction > 1 ? square (fraction) / 6.0 : 0;
    return std::sqrt (square (blur) - drawing - enlarging) / fraction;
}

cv::Mat matrixOf (const Image::BitmapData& bitmap)
{
    return cv::Mat (bitmap.height, bitmap.width, CV_8UC1, bitmap.data, (size_t) bitmap.lineStride);
}

/** The margin beside a target of that size; in steps, so that not every movement of the shadow needs another one. */
int getMargin (int targetSize, double blur, double offset)
{
    constexpr int step = 32;
    return ((int) (jmin ((double) targetSize, 4 * blur) + std::abs (offset)) / step + 1) * step;
}

// Rows of bytes in plain loops, which the compiler turns into work on many at once.

/** A product of bytes divided by 255 and rounded. */
inline uint8 multiply (int a, int b)
{
    const auto product = (uint16) (a * b + 128);
    return (uint8) ((uint16) (product + (product >> 8)) >> 8);
}

void mixRows (const uint8* a, const uint8* b, int shareOfB, uint8* mixed, int count)
{
    for (int i = 0; i < count; ++i)
        mixed[i] = (uint8) ((uint16) (a[i] * (256 - shareOfB) + b[i] * shareOfB + 128) >> 8);
}

void scaleRow (uint8* row, int factor, int count)
{
    for (int i = 0; i < count; ++i)
        row[i] = multiply (row[i], factor);
}

void multiplyRows (uint8* row, const uint8* factors, int count)
{
    for (int i = 0; i < count; ++i)
        row[i] = multiply (row[i], factors[i]);
}

void layBlackOver (SxRgbaPixel& pixel, int alpha)
{
    const int rest = multiply (255 - alpha, pixel.alpha);
    const auto darker = [=] (int channel) { return (uint8) (channel * rest / (alpha + rest)); };
    pixel = { (uint8) (alpha + rest), darker (pixel.red), darker (pixel.green), darker (pixel.blue) };
}

void darken (SxRgbaPixel* pixels, const uint8* alphas, int count)
{
    constexpr uint32 alphaByte = ByteOrder::makeInt (255, 0, 0, 0);

    for (int start = 0; start < count; start += 32)
    {
        std::array<uint32, 32> left;
        const int size = jmin ((int) left.size(), count - start);
        uint32 darkest = 0;

        for (int i = 0; i < size; ++i)
        {
            darkest |= alphas[start + i];
            left[(size_t) i] = (255u - alphas[start + i]) * 0x01010101u | alphaByte;
        }

        if (darkest == 0)
            continue;

        multiplyRows (reinterpret_cast<uint8*> (pixels + start), reinterpret_cast<const uint8*> (left.data()),
                      size * 4);
    }
}
}

bool SheetShadow::prepare (Rectangle<int> target, const Path& outline, const Look& look)
{
    strength = (int) std::lrint (jlimit (0.0, 1.0, look.opacity) * 255);
    offset = look.offset;

    if (strength == 0 || outline.isEmpty() || target.isEmpty())
        return false;

    const Point<int> newMargin (getMargin (target.getWidth(), look.blur.x, offset.x),
                                getMargin (target.getHeight(), look.blur.y, offset.y));

    if (! mask.isValid() || target != targetArea || newMargin != margin || look.blur != maskBlur
        || outline != maskOutline)
    {
        targetArea = target;
        margin = newMargin;
        maskBlur = look.blur;
        maskOutline = outline;
        drawMask();
    }

    return true;
}

void SheetShadow::drawMask()
{
    const int width = targetArea.getWidth(), height = targetArea.getHeight();
    const double smallerBlur = jmin (maskBlur.x, maskBlur.y);
    const int fraction = getMaskFraction (smallerBlur);
    const auto reduced = [=] (int size) { return (size + fraction - 1) / fraction; };

    // A blur much wider than the target leaves nothing.
    const bool isVisible = maskBlur.x <= 4 * width || maskBlur.y <= 4 * height;
    const auto toMask = AffineTransform::translation (margin.toFloat()).scaled (1.0f / (float) fraction);
    auto drawing = drawCoverage (isVisible ? maskOutline : Path(), toMask, reduced (width + 2 * margin.x),
                                 reduced (height + 2 * margin.y));

    const Image::BitmapData drawn (drawing, Image::BitmapData::readWrite);
    auto pixels = matrixOf (drawn);

    if (smallerBlur > 0)
        cv::GaussianBlur (pixels, pixels, {}, getMaskBlur (maskBlur.x, fraction), getMaskBlur (maskBlur.y, fraction),
                          cv::BORDER_CONSTANT);

    if (fraction == 1)
    {
        mask = drawing;
        return;
    }

    // New memory for a large picture takes longer than filling it.
    const auto size = drawing.getBounds() * fraction;

    if (mask.getBounds() != size)
        mask = createCheckedImage (Image::SingleChannel, size.getWidth(), size.getHeight(), false);

    const Image::BitmapData enlarged (mask, Image::BitmapData::writeOnly);
    auto result = matrixOf (enlarged);
    cv::resize (pixels, result, result.size(), 0, 0, cv::INTER_LINEAR);
}

void SheetShadow::lay (SxImageRgbaBytes& target, const SxRect& clip, bool overlay) const
{
    const auto area = PixelArea::of (&clip, target.width, target.height);

    // The shadow lies between the pixels of its mask.
    const double left = area.left + margin.x - offset.x, top = margin.y - offset.y;
    const auto shareOf = [] (double position) { return (int) ((position - std::floor (position)) * 256); };
    const auto shareOfRight = shareOf (left), shareOfLower = shareOf (top);
    const Image::BitmapData bitmap (mask, Image::BitmapData::readOnly);

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    const int width = area.getWidth();
                    const auto* upper = bitmap.getPixelPointer ((int) std::floor (left), y + (int) std::floor (top));
                    const auto* lower = upper + bitmap.lineStride;
                    std::vector<uint8> between ((size_t) width + 1), alphas ((size_t) width);
                    mixRows (upper, lower, shareOfLower, between.data(), width + 1);
                    mixRows (between.data(), between.data() + 1, shareOfRight, alphas.data(), width);
                    scaleRow (alphas.data(), strength, width);

                    auto* row = target.getRowPointer (y) + area.left;

                    if (! overlay)
                        darken (row, alphas.data(), width);
                    else
                        for (int x = 0; x < width; ++x)
                            if (const auto alpha = alphas[(size_t) x]; alpha != 0)
                                layBlackOver (row[x], alpha);
                });
}
