#include "dormant/shading/superpixels/SxColorRegionMap.h"

#include "dormant/effects/support/PixelLoops.h"
#include "dormant/shading/colours/LinearRandom.h"
#include "dormant/shading/colours/NearestColour.h"

namespace
{
int codeOf (SxRgbaPixel pixel) { return pixel.red << 16 | pixel.green << 8 | pixel.blue; }
int keyOf (int code) { return (code == 0xffffff ? 0xfefefe : code) + 1; }

SxRgbaPixel pixelUnder (const SxImageRgbaBytes& picture, int64 position)
{
    const auto at = SxColorRegion::unpack (position);
    return picture.getPixel (at.x, at.y);
}

void removeKey (std::vector<int>& list, int key)
{
    list.erase (std::remove (list.begin(), list.end(), key), list.end());
}

void insertInOrder (std::vector<int>& list, int key)
{
    if (const auto place = std::lower_bound (list.begin(), list.end(), key); place == list.end() || *place != key)
        list.insert (place, key);
}
}

SxColorRegionMap::SxColorRegionMap (const SxImageRgbaBytes& colourSource, SxImageRgbaBytes& labels,
                                    SxImageRgbaBytes& output, const Palette& palette, bool paint, bool mergeByPalette,
                                    int seed)
{
    buildFromLabels (labels);
    output.clear();
    LinearRandom::forThisThread().setSeed (seed);

    if (palette.empty())
        return;

    computeMeanColours (colourSource);
    assignNearestPaletteColours (palette);
    mergeByPaletteAndPaint (output, palette, paint, mergeByPalette);
}

void SxColorRegionMap::join (int key, int otherKey)
{
    if (key == otherKey)
        return;

    insertInOrder (neighbours[key], otherKey);
    insertInOrder (neighbours[otherKey], key);
}

bool SxColorRegionMap::buildFromLabels (SxImageRgbaBytes& labels)
{
    *this = {};

    const auto filePixel = [&] (int x, int y)
    {
        auto& pixel = pixelAt (labels, x, y);
        const int key = keyOf (codeOf (pixel));
        pixel = { pixel.alpha, (uint8) (key >> 16), (uint8) (key >> 8), (uint8) key };
        regions.try_emplace (key, key).first->second.addPixel (x, y);

        // The neighbours that hold their keys already; the others will come to this pixel in their turn.
        for (auto earlier : { Point (x - 1, y), Point (x - 1, y - 1), Point (x, y - 1), Point (x + 1, y - 1) })
            if (labels.contains (earlier.x, earlier.y))
                join (key, codeOf (pixelAt (labels, earlier.x, earlier.y)));
    };

    forEachPositionInOrder (areaOf (nullptr, labels), filePixel);

    for (auto& [key, region] : regions)
    {
        keys.push_back (key);
        neighbours.try_emplace (key);
    }

    std::sort (keys.begin(), keys.end());
    return true;
}

void SxColorRegionMap::computeMeanColours (const SxImageRgbaBytes& colourSource)
{
    for (auto& [key, region] : regions)
    {
        double red = 0, green = 0, blue = 0;

        for (auto position : region.pixels)
        {
            const auto pixel = pixelUnder (colourSource, position);
            red += pixel.red;
            green += pixel.green;
            blue += pixel.blue;
        }

        if (const auto count = (double) region.pixels.size(); count > 0)
            std::tie (region.red, region.green, region.blue) = std::tuple (red / count, green / count, blue / count);
    }
}

void SxColorRegionMap::assignNearestPaletteColours (const Palette& palette)
{
    if (palette.empty())
        return;

    for (auto& [key, region] : regions)
    {
        const auto entry = palette[findNearestColour (palette, region.red, region.green, region.blue)];
        std::tie (region.red, region.green, region.blue) = std::tuple (entry.red, entry.green, entry.blue);
    }
}

void SxColorRegionMap::mergeSameColours (const Palette& palette)
{
    auto unmerged = std::exchange (regions, {});
    const auto oldKeys = std::exchange (keys, {});
    neighbours.clear();

    // A region leaves the old table when it is taken, so that a colour listed twice finds none the second time.
    for (auto entry : palette)
    {
        SxColorRegion* merged = nullptr;

        for (int key : oldKeys)
        {
            const auto found = unmerged.find (key);

            if (found == unmerged.end() || found->second.red != entry.red || found->second.green != entry.green
                || found->second.blue != entry.blue)
                continue;

            if (auto node = unmerged.extract (found); merged != nullptr)
            {
                merged->absorb (node.mapped());
            }
            else
            {
                merged = &regions.insert (std::move (node)).position->second;
                keys.push_back (key);
            }
        }
    }
}

void SxColorRegionMap::mergeByPaletteAndPaint (SxImageRgbaBytes& output, const Palette& palette, bool paint,
                                               bool mergeByPalette)
{
    if (mergeByPalette)
        mergeSameColours (palette);

    if (! paint)
        return;

    for (auto& [key, region] : regions)
        for (auto position : region.pixels)
            if (const auto at = SxColorRegion::unpack (position); output.contains (at.x, at.y))
                pixelAt (output, at.x, at.y) = { 255, lowByte (region.red), lowByte (region.green),
                                                 lowByte (region.blue) };
}

void SxColorRegionMap::mergeRegions (KeyPair pair)
{
    if (const int absorbed = absorbSmaller (pair))
        removeKey (keys, absorbed);
}

int SxColorRegionMap::absorbSmaller (KeyPair pair)
{
    auto [kept, absorbed] = pair;

    if (kept == absorbed || ! hasRegion (kept) || ! hasRegion (absorbed))
        return 0;

    if (regions[absorbed].pixels.size() > regions[kept].pixels.size())
        std::swap (kept, absorbed);

    regions[kept].absorb (regions[absorbed]);
    regions.erase (absorbed);

    if (const auto former = neighbours.extract (absorbed))
    {
        for (int neighbour : former.mapped())
        {
            removeKey (neighbours[neighbour], absorbed);
            join (neighbour, kept);
        }
    }

    return absorbed;
}

void SxColorRegionMap::mergeUniformNeighbours (const SxImageRgbaBytes& picture)
{
    // What becomes of two uniform regions of one colour is uniform too, so each is looked at only once.
    std::vector<int> uniform;
    std::copy_if (keys.begin(), keys.end(), std::back_inserter (uniform),
                  [&] (int key) { return isUniform (picture, key); });
    const std::unordered_set<int> known (uniform.begin(), uniform.end());
    const auto colourOf = [&] (int key) { return codeOf (pixelUnder (picture, regions.at (key).pixels.front())); };

    for (int key : uniform)
    {
        const auto found = neighbours.find (key);

        for (int neighbour : found != neighbours.end() ? found->second : std::vector<int>()) // a copy
            if (hasRegion (key) && hasRegion (neighbour) && known.count (neighbour) > 0
                && colourOf (key) == colourOf (neighbour))
                absorbSmaller (orderedPair (key, neighbour));
    }

    // All at once: one by one takes the square of their number.
    keys.erase (std::remove_if (keys.begin(), keys.end(), [this] (int key) { return ! hasRegion (key); }), keys.end());
}

bool SxColorRegionMap::isUniform (const SxImageRgbaBytes& picture, int key) const
{
    return hasRegion (key) && hasColourOfRegion (picture, regions.at (key), key);
}

bool SxColorRegionMap::hasColourOfRegion (const SxImageRgbaBytes& picture, const SxColorRegion& region, int key) const
{
    return hasRegion (key) && ! region.pixels.empty()
           && pointsHaveCode (picture, codeOf (pixelUnder (picture, region.pixels.front())), regions.at (key).pixels);
}

bool SxColorRegionMap::pointsHaveCode (const SxImageRgbaBytes& picture, int code,
                                       const SxColorRegion::Positions& points)
{
    return std::all_of (points.begin(), points.end(),
                        [&] (int64 at) { return codeOf (pixelUnder (picture, at)) == code; });
}

void SxColorRegionMap::sortKeysBySize()
{
    const auto rankOf = [this] (int key) { return std::pair (-(int64) regions.at (key).pixels.size(), key); };
    std::sort (keys.begin(), keys.end(), [&] (int a, int b) { return rankOf (a) < rankOf (b); });
}

void SxColorRegionMap::sortPairsByFirst (std::vector<KeyPair>& pairs, bool descending)
{
    std::sort (pairs.begin(), pairs.end());

    if (descending)
        std::reverse (pairs.begin(), pairs.end());
}
