#include "dormant/shading/superpixels/SuperpixelEffects.h"

#include "dormant/effects/support/PixelLoops.h"
#include "dormant/shading/colours/NearestColour.h"
#include "dormant/shading/colours/PaletteExtraction.h"
#include "framework/core/SxPoint.h"
#include "framework/image/ResampleMode.h"

namespace
{
LabelPlane labelsFrom (SeedsMeanSegmenter segmenter, int passes)
{
    segmenter.initialize();
    segmenter.iterate (passes);
    return segmenter.getLabels();
}
}

SeedsPicture::SeedsPicture (const SxImageRgbaBytes& picture)
{
    const auto copy = SxImageRgbaBytes::createCopy (&picture);
    copy->convertToLabOnGpu();
    lab = copy;
}

void simplifyColours (const SxImageRgbaBytes& source, SxRef<SxImageRgbaBytes>& result, const SxPoint& outputSize,
                      std::vector<SxRgbaPixel>& palette, int superpixelCount, int colourCount)
{
    const auto work = SxImageRgbaBytes::createCopy (&source);
    renderSuperpixelMeans (*work, superpixelCount, 2, 5, 1, 0.1f, 0.25f);

    if (colourCount > 1)
    {
        palette = extractPaletteColours (source, colourCount, false, 6);
        palette.push_back (greyPixel (255, 255));
        std::stable_sort (palette.begin(), palette.end(), isBrighter);

        pixelsOf (*work).forEach (
            [&] (SxRgbaPixel& pixel)
            {
                const auto index = findNearestColour<int> (palette, pixel.red, pixel.green, pixel.blue);
                pixel = withAlpha (palette[index], (int) index + 1);
            });
    }

    work->resize (toInt (outputSize.x), toInt (outputSize.y), ResampleMode::nearest);
    result = work;
}

void renderSuperpixelMeans (SxImageRgbaBytes& picture, int superpixelCount, int passes, int binsPerChannel,
                            int smoothingRadius, float moveMargin, float spatialShare)
{
    paintLabelMeans (
        labelsFrom ({ picture, superpixelCount, binsPerChannel, smoothingRadius, moveMargin, spatialShare }, passes),
        picture);
}

void renderSuperpixelRandomColours (SxImageRgbaBytes& picture, int superpixelCount, int passes, int binsPerChannel,
                                    int smoothingRadius, float moveMargin, float spatialShare)
{
    auto labels =
        labelsFrom ({ picture, superpixelCount, binsPerChannel, smoothingRadius, moveMargin, spatialShare }, passes);
    relabelConsecutive (labels);
    paintRandomLabelColours (labels, picture);
}
