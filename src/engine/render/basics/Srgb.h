#pragma once

#include "engine/render/basics/Vec3.h"

namespace KelvaneAssemblyRender
{
/** The linear light of each byte of a picture. */
const std::array<float, 256>& srgbToLinearTable();

Rgb toLinear (Colour);

/** Takes 0 to 1 and limits anything else; the dither is added to the encoded value, of which 1 is white. */
uint8 toSrgbByte (double linear, double dither);

/** A picture as three encoded bytes a pixel, which is a quarter of its size in linear light. */
class SrgbPixels
{
public:
    void resize (size_t numPixels) { bytes.resize (numPixels * 3); }

    /** Copies a whole picture, row by row, to the pixels from the given one on. */
    void store (const Image&, size_t firstPixel);

    const uint8* getBytes (size_t pixel) const { return bytes.data() + pixel * 3; }

    Rgb operator[] (size_t pixel) const
    {
        const auto* p = getBytes (pixel);
        return { srgbToLinear[p[0]], srgbToLinear[p[1]], srgbToLinear[p[2]] };
    }

private:
    std::vector<uint8> bytes;
    const float* srgbToLinear = srgbToLinearTable().data();
};
}
