#include "dormant/shading/colours/PaletteExtraction.h"

#include "dormant/effects/quantiser/QuantColorHash.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/shading/colours/PaletteSearch.h"
#include "dormant/shading/colours/Remapping.h"
#include "framework/image/ResampleMode.h"

namespace
{
/** The picture, or a thumbnail of a large one. */
QuantImage sampleOf (const SxImageRgbaBytes& picture, int resampleMode)
{
    constexpr int largeSide = 500, thumbnailSide = 250;

    if (jmax (picture.width, picture.height) < largeSide || picture.getNumPixels() == 0)
        return QuantImage (picture);

    SxImageRgbaBytes thumbnail (thumbnailSide, thumbnailSide);
    thumbnail.resampleFrom (picture, wholeRect (picture.width, picture.height),
                            wholeRect (thumbnailSide, thumbnailSide), resampleMode);
    return QuantImage (thumbnail);
}

QuantPalette searchPalette (QuantImage image, const QuantOptions& options)
{
    const auto& pixels = image.pixels;
    const bool isHasty = options.speed > 7;

    if (jmin (pixels.width, pixels.height) >= 4 && ! isHasty)
        buildDetailPlanes (image);

    std::vector<const uint32*> rows;

    for (int y = 0; y < pixels.height; ++y)
        rows.push_back (pixels.getRowPointer (y));

    for (uint32 droppedBits = isHasty ? 1 : 0;; ++droppedBits)
    {
        QuantColorHash counts ((uint32) (0x2a0000 - (options.speed << 18)), (uint32) pixels.getNumPixels(),
                               droppedBits);

        if (counts.addRows (rows.data(), pixels.width, pixels.height, image.importance.pixels))
        {
            auto histogram = counts.toHistogram (image.gamma);
            return quantiseHistogram (histogram, options).value();
        }
    }
}

QuantOptions optionsFor (int maxColours, bool dither)
{
    QuantOptions options;
    options.maxColours = jlimit (1, mostPaletteEntries, maxColours);
    options.dither = dither;
    return options;
}

std::vector<SxRgbaPixel> remap (SxImageRgbaBytes& picture, QuantPalette palette, const QuantOptions& options,
                                SxImageAlphaByte* indexMask)
{
    QuantImage image (picture);
    QuantRemapResult result;

    if (palette.entries.empty() || remapImage (palette, image, result, options) != remapDone)
        return {};

    pixelsOf (picture, result.indices)
        .forEach ([&] (SxRgbaPixel& pixel, uint8 index) { pixel = withAlpha (result.palette[index], pixel.alpha); });

    if (indexMask != nullptr)
        pixelsOf (*indexMask, result.indices).forEach ([] (uint8& out, uint8 index) { out = index; });

    for (auto& colour : result.palette)
        colour.alpha = 255;

    return result.palette;
}
}

std::vector<SxRgbaPixel> extractPalette (SxImageRgbaBytes& picture, int maxColours, bool dither,
                                         SxImageAlphaByte* indexMask)
{
    const auto options = optionsFor (maxColours, dither);
    return remap (picture, searchPalette (sampleOf (picture, ResampleMode::bilinear), options), options, indexMask);
}

std::vector<SxRgbaPixel> extractPaletteFrom (SxImageRgbaBytes& picture, int maxColours, bool dither,
                                             const SxImageRgbaBytes& paletteSource)
{
    auto options = optionsFor (maxColours, dither);
    options.fixedPalette = true;
    return remap (picture, searchPalette (sampleOf (paletteSource, ResampleMode::bilinear), options), options, nullptr);
}

std::vector<SxRgbaPixel> extractPaletteColours (const SxImageRgbaBytes& picture, int maxColours, bool sortByBrightness,
                                                int speed)
{
    QuantOptions options;
    options.maxColours = jmax (1, maxColours);
    options.speed = jlimit (0, 10, speed);
    std::vector<SxRgbaPixel> colours;

    for (auto& [colour, popularity] : searchPalette (sampleOf (picture, ResampleMode::nearest), options).entries)
        colours.emplace_back (255, toByte (colour.r * 255), toByte (colour.g * 255), toByte (colour.b * 255));

    if (sortByBrightness)
        std::stable_sort (colours.begin(), colours.end(),
                          [] (auto a, auto b) { return colourSum (a) < colourSum (b); });

    return colours;
}

void remapToPalette (SxImageRgbaBytes& picture, const std::vector<SxRgbaPixel>& colours, bool dither)
{
    auto options = optionsFor (mostPaletteEntries, dither);
    options.fixedPalette = true;
    auto palette = QuantPalette::create (jmin (colours.size(), (size_t) mostPaletteEntries));

    for (size_t i = 0; i < palette.entries.size(); ++i)
        palette.entries[i].colour = { colours[i].alpha / 255.0f, colours[i].red / 255.0f, colours[i].green / 255.0f,
                                      colours[i].blue / 255.0f };

    remap (picture, std::move (palette), options, nullptr);
}

void quantiseMaskLevels (SxImageAlphaByte& mask, int maxLevels, bool dither)
{
    SxImageRgbaBytes greys (mask.width, mask.height);
    greys.copyFromAlpha (mask);
    extractPalette (greys, maxLevels, dither, nullptr);
    mask.assignGreyFromRgba (greys);
}
