#include "engine/render/basics/Srgb.h"

#include "framework/core/Parallel.h"

namespace KelvaneAssemblyRender
{
const std::array<float, 256>& srgbToLinearTable()
{
    static const auto table = []
    {
        std::array<float, 256> values;

        for (size_t i = 0; i < values.size(); ++i)
        {
            const auto c = (double) i / 255;
            values[i] = (float) (c <= 0.04045 ? c / 12.92 : std::pow ((c + 0.055) / 1.055, 2.4));
        }

        return values;
    }();

    return table;
}

Rgb toLinear (Colour colour)
{
    const auto& table = srgbToLinearTable();
    return { table[colour.getRed()], table[colour.getGreen()], table[colour.getBlue()] };
}

uint8 toSrgbByte (double linear, double dither)
{
    const auto c = clamp01 (linear);
    const auto encoded = c <= 0.0031308 ? 12.92 * c : 1.055 * std::pow (c, 1 / 2.4) - 0.055;
    return (uint8) roundToInt (255 * clamp01 (encoded + dither));
}

void SrgbPixels::store (const Image& image, size_t firstPixel)
{
    const auto argb = image.convertedToFormat (Image::ARGB);
    const Image::BitmapData source (argb, Image::BitmapData::readOnly);

    const auto storeRow = [&] (int y)
    {
        auto* out = bytes.data() + (firstPixel + (size_t) y * (size_t) source.width) * 3;

        for (int x = 0; x < source.width; ++x)
        {
            auto pixel = *reinterpret_cast<const PixelARGB*> (source.getPixelPointer (x, y));
            pixel.unpremultiply();
            *out++ = pixel.getRed();
            *out++ = pixel.getGreen();
            *out++ = pixel.getBlue();
        }
    };

    parallelFor (source.height, storeRow);
}
}
