#pragma once

#include "dormant/shading/superpixels/SxColorRegion.h"
#include "framework/image/SxImageRgbaBytes.h"

/** The regions of a label picture, in which each has a colour of its own, and which of them touch, corners included.

    A colour's code is 0xRRGGBB, and its region's key is the code plus 1; white shares the key of 0xFEFEFE. Keys without
    a region are passed over. One thread at a time. */
class SxColorRegionMap
{
public:
    using Palette = std::vector<SxRgbaPixel>;
    using KeyPair = std::pair<int, int>;

    SxColorRegionMap() = default;

    /** Builds the map and clears the output; then, unless the palette is empty, takes the three steps of colouring. The
        seed is for this thread's LinearRandom. */
    SxColorRegionMap (const SxImageRgbaBytes& colourSource, SxImageRgbaBytes& labels, SxImageRgbaBytes& output,
                      const Palette&, bool paint, bool mergeByPalette, int seed);
    SxColorRegionMap (SxImageRgbaBytes* output, const SxImageRgbaBytes& colourSource, SxImageRgbaBytes& labels,
                      const Palette& palette, bool paint, bool mergeByPalette, int seed)
        : SxColorRegionMap (colourSource, labels, *output, palette, paint, mergeByPalette, seed)
    {
    }

    /** Replaces each label's colour by its key. Always true. */
    bool buildFromLabels (SxImageRgbaBytes& labels);

    // Colouring. Merged by palette, there is one region for each entry in use, and none has neighbours.
    void computeMeanColours (const SxImageRgbaBytes& colourSource);
    void assignNearestPaletteColours (const Palette&);
    void mergeByPaletteAndPaint (SxImageRgbaBytes& output, const Palette&, bool paint, bool mergeByPalette);

    /** The larger one stays, or the first of two of one size. */
    void mergeRegions (KeyPair);

    /** Joins neighbours that have one and the same colour throughout in that picture. */
    void mergeUniformNeighbours (const SxImageRgbaBytes& picture);

    bool isUniform (const SxImageRgbaBytes& picture, int key) const;

    /** Whether all of the key's region has the colour of that region's first pixel. */
    bool hasColourOfRegion (const SxImageRgbaBytes& picture, const SxColorRegion&, int key) const;

    static bool pointsHaveCode (const SxImageRgbaBytes& picture, int code, const SxColorRegion::Positions&);

    /** Largest first, then by key. */
    void sortKeysBySize();

    static KeyPair orderedPair (int a, int b) { return { jmin (a, b), jmax (a, b) }; }
    static void sortPairsByFirst (std::vector<KeyPair>&, bool descending);

    std::unordered_map<int, SxColorRegion> regions;
    std::vector<int> keys;                                // rising, until they are sorted or merged by palette
    std::unordered_map<int, std::vector<int>> neighbours; // rising

private:
    bool hasRegion (int key) const { return regions.count (key) != 0; }
    void join (int key, int otherKey);

    /** Returns the key whose region is gone, and which the caller has to remove; 0 when nothing was merged. */
    int absorbSmaller (KeyPair);
    void mergeSameColours (const Palette&);
};
