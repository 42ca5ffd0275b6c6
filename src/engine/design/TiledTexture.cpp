#include "engine/design/TiledTexture.h"

namespace
{
struct Tap
{
    int source;
    float weight;
};

int wrap (int i, int size) { return ((i % size) + size) % size; }

/** For each output pixel of one axis the source pixels it is made of. */
std::vector<std::vector<Tap>> tiledResampleTaps (int sourceSize, int tileSize, int outputSize)
{
    const auto ratio = (double) sourceSize / tileSize;
    std::vector<std::vector<Tap>> taps ((size_t) outputSize);

    for (int i = 0; i < outputSize; ++i)
    {
        auto& pixelTaps = taps[(size_t) i];

        if (ratio <= 1)
        {
            const auto position = (i + 0.5) * ratio - 0.5;
            const auto first = (int) std::floor (position);
            const auto fraction = (float) (position - first);
            pixelTaps = { { wrap (first, sourceSize), 1 - fraction }, { wrap (first + 1, sourceSize), fraction } };
            continue;
        }

        const auto start = i * ratio, end = (i + 1) * ratio;

        for (auto h = (int) std::floor (start); h < end; ++h)
        {
            const auto overlap = jmin (h + 1.0, end) - jmax ((double) h, start);

            if (overlap > 0)
                pixelTaps.push_back ({ wrap (h, sourceSize), (float) (overlap / ratio) });
        }
    }

    return taps;
}
} // namespace

Image resampleTiled (const Image& source, int tileWidth, int tileHeight, int outputWidth, int outputHeight)
{
    const auto columnTaps = tiledResampleTaps (source.getWidth(), tileWidth, outputWidth);
    const auto rowTaps = tiledResampleTaps (source.getHeight(), tileHeight, outputHeight);

    Image result (source.getFormat(), outputWidth, outputHeight, false);
    const Image::BitmapData in (source, Image::BitmapData::readOnly);
    Image::BitmapData out (result, Image::BitmapData::writeOnly);

    const auto numChannels = (size_t) jmin (in.pixelStride, out.pixelStride);
    const auto rowSize = (size_t) outputWidth * numChannels;
    std::vector<float> narrowed ((size_t) source.getHeight() * rowSize);

    for (int y = 0; y < source.getHeight(); ++y)
    {
        const auto* line = in.getLinePointer (y);
        auto* value = narrowed.data() + (size_t) y * rowSize;

        for (const auto& taps : columnTaps)
            for (size_t channel = 0; channel < numChannels; ++channel, ++value)
                for (const auto& tap : taps)
                    *value += tap.weight * line[(size_t) tap.source * (size_t) in.pixelStride + channel];
    }

    std::vector<float> sums (rowSize);

    for (int y = 0; y < outputHeight; ++y)
    {
        std::fill (sums.begin(), sums.end(), 0.0f);

        for (const auto& tap : rowTaps[(size_t) y])
            for (size_t i = 0; i < rowSize; ++i)
                sums[i] += tap.weight * narrowed[(size_t) tap.source * rowSize + i];

        auto* line = out.getLinePointer (y);

        for (size_t i = 0; i < rowSize; ++i)
            line[i / numChannels * (size_t) out.pixelStride + i % numChannels] =
                (uint8) jlimit (0.0f, 255.0f, std::nearbyint (sums[i]));
    }

    return result;
}
