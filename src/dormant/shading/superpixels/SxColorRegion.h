#pragma once

#include "framework/core/toolkit.h"

/** The pixels that have one colour in a label picture. */
class SxColorRegion
{
public:
    using Positions = std::vector<int64>; // x in the low 32 bits, y in the high ones

    SxColorRegion() = default;
    explicit SxColorRegion (int regionKey)
        : key (regionKey)
    {
    }

    static Point<int> unpack (int64 position) { return { (int) (uint32) position, (int) (position >> 32) }; }

    void addPixel (int x, int y) { pixels.push_back ((int64) ((uint64) (uint32) y << 32 | (uint32) x)); }

    /** Takes over the other's pixels and extra values. */
    void absorb (SxColorRegion& other);

    // All 0 without positions.
    void bounds (int& x, int& y, int& width, int& height) const { pointBounds (x, y, width, height, pixels); }
    static void pointBounds (int& x, int& y, int& width, int& height, const Positions&);

    float red = 0, green = 0, blue = 0; // its mean colour, later that of the palette
    int key = 0;
    Positions pixels;

    // For the owner's use
    std::vector<uint32> extraValuesA, extraValuesB;
    std::unique_ptr<std::vector<MemoryBlock>> attachedTable;
};
