#include "engine/design/TiledTexture.h"
#include "framework/core/Parallel.h"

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

void mixRows (const Image::BitmapData& source, const std::vector<Tap>& taps, std::vector<float>& row)
{
    std::fill (row.begin(), row.end(), 0.0f);

    for (const auto tap : taps)
        std::transform (row.begin(), row.end(), source.getLinePointer (tap.source), row.begin(),
                        [=] (float sum, uint8 value) { return sum + tap.weight * value; });
}

template <int numChannels>
void mixColumns (const float* row, const std::vector<std::vector<Tap>>& columnTaps, uint8* line)
{
    for (const auto& taps : columnTaps)
    {
        float sums[numChannels] = {};

        for (const auto tap : taps)
            for (int channel = 0; channel < numChannels; ++channel)
                sums[channel] += tap.weight * row[tap.source * numChannels + channel];

        // The weights add up to 1, so the sums are bytes.
        for (auto sum : sums)
            *line++ = (uint8) roundToInt (sum);
    }
}
} // namespace

Image resampleTiled (const Image& source, int tileWidth, int tileHeight, int outputWidth, int outputHeight)
{
    const auto columnTaps = tiledResampleTaps (source.getWidth(), tileWidth, outputWidth);
    const auto rowTaps = tiledResampleTaps (source.getHeight(), tileHeight, outputHeight);

    Image result (source.getFormat(), outputWidth, outputHeight, false);
    const Image::BitmapData in (source, Image::BitmapData::readOnly);
    Image::BitmapData out (result, Image::BitmapData::writeOnly);

    constexpr int rowsPerBand = 16;
    const int stride = in.pixelStride;

    // Down first, then across: that needs one row in between, not a whole picture of floats.
    parallelFor ((outputHeight + rowsPerBand - 1) / rowsPerBand,
                 [&] (int band)
                 {
                     std::vector<float> row ((size_t) (in.width * stride));

                     for (int y = band * rowsPerBand; y < jmin (outputHeight, (band + 1) * rowsPerBand); ++y)
                     {
                         mixRows (in, rowTaps[(size_t) y], row);

                         if (stride == 4)
                             mixColumns<4> (row.data(), columnTaps, out.getLinePointer (y));
                         else if (stride == 3)
                             mixColumns<3> (row.data(), columnTaps, out.getLinePointer (y));
                         else
                             mixColumns<1> (row.data(), columnTaps, out.getLinePointer (y));
                     }
                 });

    return result;
}
