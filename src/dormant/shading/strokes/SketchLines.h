#pragma once

#include "dormant/effects/records/SxStroke.h"
#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/BlendModes.h"

// What the finders of strokes share.

constexpr float usualWhiteShare = 0.3625f;

/** Bright where the picture is darker than its surroundings. */
inline SxRef<SxImageAlphaByte> findDarkLines (const SxImageRgbaBytes& image, float radius, float whiteShare)
{
    SxImageRgbaBytes contrast (image);
    SxImageRgbaBytes::localContrastInto (image, contrast, radius, 1, whiteShare);

    auto lines = makeRef<SxImageAlphaByte> (contrast);
    lines->invert();
    lines->adjustBrightnessContrast (*lines, 0.4f, 0.95f);
    return lines;
}

/** The picture overlaid on its blurred negative, which evens out the tones and leaves the fine detail. */
inline SxRef<SxImageRgbaBytes> fineDetailOf (const SxImageRgbaBytes& image, float blurRadius)
{
    auto detail = SxImageRgbaBytes::createCopy (&image);
    detail->invertColours();
    SxImageRgbaBytes::boxBlurInto (*detail, *detail, blurRadius);
    blendOverlay (*detail, *detail, image);
    return detail;
}

/** Transparent black outside. */
inline SxRgbaPixel pixelUnder (const SxImageRgbaBytes& image, const SxPoint& point)
{
    return image.getPixel (toInt (point.x), toInt (point.y));
}

/** At full opacity, in the colour under the middle one of its points, of which there is at least one. */
inline SxStroke strokeOver (const SxImageRgbaBytes& image, std::vector<SxPoint> line)
{
    const auto colour = pixelUnder (image, line[line.size() / 2]);
    return { std::move (line), colour, 1 };
}
