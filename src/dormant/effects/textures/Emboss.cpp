#include "dormant/effects/textures/Emboss.h"

void initEmbossLight (EmbossLight& light, float azimuthDegrees, float elevationDegrees, float depth)
{
    const double azimuth = degreesToRadians ((double) azimuthDegrees),
                 elevation = degreesToRadians ((double) elevationDegrees);
    const int nz = toInt (6 * 255 / jmax (1.0f, depth));

    light.lx = toInt (std::cos (azimuth) * std::cos (elevation) * 255);
    light.ly = toInt (std::sin (azimuth) * std::cos (elevation) * 255);
    light.lz = toInt (std::sin (elevation) * 255);
    light.nz2 = nz * nz;
    light.nzLz = nz * light.lz;
    light.background = std::sin (elevation);
    light.heightTable = makeByteTable ([] (int level) { return level; });
}

void convertRowToHeights (uint8* row, int count, int bytesPerColour, bool hasAlpha, const ByteTable& table)
{
    const int colourBytes = bytesPerColour < 3 ? 1 : 3;
    const uint8* pixel = row;

    for (int i = 0; i < count; ++i, pixel += colourBytes + (hasAlpha ? 1 : 0))
    {
        const int grey =
            colourBytes == 1 ? pixel[0] : toByte (0.7152 * pixel[1] + 0.2126 * pixel[0] + 0.0722 * pixel[2] + 0.5);
        row[i] = table[(size_t) (hasAlpha ? grey * pixel[colourBytes] / 255 : grey)];
    }
}
