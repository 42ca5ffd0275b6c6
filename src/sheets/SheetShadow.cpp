#include "sheets/SheetShadow.h"

#include "core/OpenCv.h"
#include "image/PixelArea.h"

namespace
{
/** The mask is drawn at this size at most, unless that would leave the blur too few pixels. */
constexpr double usualMaskSide = 1024;
constexpr double smallestBlur = 2;

cv::Mat matrixOf (const Image::BitmapData& bitmap)
{
    return cv::Mat (bitmap.height, bitmap.width, CV_8UC1, bitmap.data, (size_t) bitmap.lineStride);
}
}

void SheetShadow::clear() { blurredMask = movedMask = {}; }

void SheetShadow::updateBlurredMask (Rectangle<int> target, const Path& outline, Point<double> blur)
{
    if (blurredMask.isValid() && target == targetArea && blur == maskBlur && outline == maskOutline)
        return;

    const int width = target.getWidth(), height = target.getHeight();
    const double smallerBlur = jmin (blur.x, blur.y);
    const double scale =
        jmin (1.0, jmax (smallerBlur > 0 ? smallestBlur / smallerBlur : 1.0, usualMaskSide / jmax (width, height)));
    const int maskWidth = jmax (1, roundToInt (scale * width)), maskHeight = jmax (1, roundToInt (scale * height));
    const double scaleX = (double) maskWidth / width, scaleY = (double) maskHeight / height;
    const double blurX = blur.x * scaleX, blurY = blur.y * scaleY;

    // The shadow of what lies outside the target reaches into it.
    const int marginX = (int) std::ceil (jmin ((double) maskWidth, 4 * blurX));
    const int marginY = (int) std::ceil (jmin ((double) maskHeight, 4 * blurY));

    blurredMask = Image (Image::SingleChannel, maskWidth + 2 * marginX, maskHeight + 2 * marginY, true);
    movedMask = {};
    targetArea = target;
    maskOutline = outline;
    maskBlur = blur;
    maskToTarget = AffineTransform::translation ((float) -marginX, (float) -marginY)
                       .scaled ((float) (1 / scaleX), (float) (1 / scaleY));

    if (blurX > 4 * maskWidth && blurY > 4 * maskHeight)
        return; // spread so thinly that nothing is left

    {
        Graphics g (blurredMask);
        g.setColour (Colours::white);
        g.fillPath (outline, maskToTarget.inverted());
    }

    if (smallerBlur > 0)
    {
        const Image::BitmapData bitmap (blurredMask, Image::BitmapData::readWrite);
        auto mask = matrixOf (bitmap);
        cv::GaussianBlur (mask, mask, {}, blurX, blurY, cv::BORDER_CONSTANT);
    }
}

void SheetShadow::updateMovedMask (Point<double> offset)
{
    if (movedMask.isValid() && offset == maskOffset)
        return;

    movedMask = Image (Image::SingleChannel, targetArea.getWidth(), targetArea.getHeight(), true);
    maskOffset = offset;

    const Image::BitmapData from (blurredMask, Image::BitmapData::readOnly);
    const Image::BitmapData to (movedMask, Image::BitmapData::readWrite);

    // Between the centres of pixels, which lie half a pixel from their corners.
    const auto toMask = AffineTransform::translation (0.5f, 0.5f)
                            .followedBy (maskToTarget.translated ((float) offset.x, (float) offset.y).inverted())
                            .translated (-0.5f, -0.5f);
    const cv::Matx23d matrix (toMask.mat00, toMask.mat01, toMask.mat02, toMask.mat10, toMask.mat11, toMask.mat12);
    auto moved = matrixOf (to);
    cv::warpAffine (matrixOf (from), moved, matrix, moved.size(), cv::INTER_LINEAR | cv::WARP_INVERSE_MAP,
                    cv::BORDER_CONSTANT);
}

void SheetShadow::draw (SxImageRgbaBytes& target, const SxRect& clip, const Path& outline, const Look& look,
                        bool overlay)
{
    const int strength = (int) std::lrint (jlimit (0.0, 1.0, look.opacity) * 255);

    if (strength == 0 || outline.isEmpty() || target.width < 1 || target.height < 1)
        return;

    updateBlurredMask ({ target.width, target.height }, outline, look.blur);
    updateMovedMask (look.offset);

    std::array<int, 256> alphas;

    for (int i = 0; i < 256; ++i)
        alphas[(size_t) i] = (strength * i + 127) / 255;

    const Image::BitmapData mask (movedMask, Image::BitmapData::readOnly);
    const auto area = PixelArea::of (&clip, target.width, target.height);

    const auto darken = [] (SxRgbaPixel& pixel, int alpha)
    {
        if (pixel.alpha == 0)
            return;

        const auto darker = [=] (int channel) { return (uint8) ((channel * (255 - alpha) + 127) / 255); };
        pixel = { pixel.alpha, darker (pixel.red), darker (pixel.green), darker (pixel.blue) };
    };

    const auto layBlackOver = [] (SxRgbaPixel& pixel, int alpha)
    {
        const int covered = (255 - alpha) * pixel.alpha + 128;
        const int rest = (covered + (covered >> 8)) >> 8;
        const auto darker = [=] (int channel) { return (uint8) (channel * rest / (alpha + rest)); };
        pixel = { (uint8) (alpha + rest), darker (pixel.red), darker (pixel.green), darker (pixel.blue) };
    };

    forEachRow (area.top, area.bottom, area.getWidth(),
                [&] (int y)
                {
                    auto* row = target.getRowPointer (y);
                    const auto* shade = mask.getLinePointer (y);

                    for (int x = area.left; x <= area.right; ++x)
                    {
                        if (const int alpha = alphas[shade[x]]; alpha == 0)
                            continue;
                        else if (overlay)
                            layBlackOver (row[x], alpha);
                        else
                            darken (row[x], alpha);
                    }
                });
}
