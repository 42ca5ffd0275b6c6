#include "engine/export/files/ExportColours.h"

#include "engine/design/KelvaneDesign.h"
#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/plan/ExportSheets.h"

namespace
{
constexpr int lightboxPartColours = 5; // after those of the sheets

constexpr uint32 expectedColours[] = { 0x000000, 0x0000ff, 0xff0000, 0x00a000, 0xff00ff, 0x00a0ff,
                                       0xff8000, 0x8000ff, 0x808000, 0x008080, 0x800000, 0x804000 };

Colour opaque (uint32 rgb) { return Colour (0xff000000u | rgb); }

/** The mean of a grid of the picture's pixels; transparent when all of them are. */
Colour averagePixel (const Image& picture)
{
    const Image::BitmapData pixels (picture, Image::BitmapData::readOnly);
    const int step = jmax (1, jmax (pixels.width, pixels.height) / 48);
    double red = 0, green = 0, blue = 0;
    int count = 0;

    for (int x = 0; x < pixels.width; x += step)
        for (int y = 0; y < pixels.height; y += step)
            if (const auto pixel = pixels.getPixelColour (x, y); pixel.getAlpha() >= 128)
            {
                red += pixel.getRed();
                green += pixel.getGreen();
                blue += pixel.getBlue();
                ++count;
            }

    if (count == 0)
        return Colours::transparentBlack;

    return Colour ((uint8) roundToInt (red / count), (uint8) roundToInt (green / count),
                   (uint8) roundToInt (blue / count));
}
}

Colour identityColour (int index)
{
    constexpr int known = (int) std::size (expectedColours);

    if (index < known)
        return opaque (expectedColours[jmax (0, index)]);

    // Further ones count up from the darkest blue and pass over those that are taken.
    std::vector<uint32> taken (std::begin (expectedColours), std::end (expectedColours));
    taken.push_back (engravingColour.getARGB() & 0xffffff);
    std::sort (taken.begin(), taken.end());
    auto value = (uint32) (index - known + 1);

    for (const auto colour : taken)
        if (value >= colour)
            ++value;

    return opaque (value);
}

bool coloursNear (Colour a, Colour b)
{
    const auto near = [] (int first, int second) { return std::abs (first - second) <= 6; };
    return near (a.getRed(), b.getRed()) && near (a.getGreen(), b.getGreen()) && near (a.getBlue(), b.getBlue());
}

Colour distinctColour (Colour source, const std::vector<Colour>& reserved)
{
    auto colour = source.withAlpha (1.0f);

    for (int attempt = 1; attempt < 64; ++attempt)
    {
        const bool free = ! coloursNear (colour, engravingColour)
                          && std::none_of (reserved.begin(), reserved.end(),
                                           [&] (Colour other) { return coloursNear (colour, other); });

        if (free)
            break;

        const int shift = (attempt % 2 == 1 ? 8 : -8) * ((attempt + 1) / 2);
        const auto shifted = [&] (uint8 channel) { return (uint8) jlimit (0, 255, channel + shift); };
        colour = Colour (source.getRed(), attempt >= 32 ? shifted (source.getGreen()) : source.getGreen(),
                         shifted (source.getBlue()));
    }

    return colour;
}

Colour averageMaterialColour (const KelvaneDesign& design)
{
    const auto plain = design.colour.withAlpha (1.0f);

    if (! design.useWood || ! design.woodImage.isValid())
        return plain;

    const auto mean = averagePixel (design.woodImage);
    return mean.isTransparent() ? plain : mean.interpolatedWith (plain, jlimit (0.0f, 1.0f, design.tintStrength));
}

std::vector<Colour> collectSheetColours (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options)
{
    const auto& sheets = project.sheets;
    const auto count = (int) sheets.size();
    std::vector<Colour> colours, reserved;

    for (int i = 0; i < lightboxPartColours; ++i)
        reserved.push_back (identityColour (count + i));

    for (int i = 0; i < count; ++i)
    {
        const auto colour = options.colours == materialColours
                                ? distinctColour (sheets[(size_t) i].material.colour, reserved)
                                : identityColour (i);
        reserved.push_back (colour);
        colours.push_back (colour);
    }

    return colours;
}
