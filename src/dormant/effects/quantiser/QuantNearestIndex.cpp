#include "dormant/effects/quantiser/QuantNearestIndex.h"

namespace
{
using Entries = std::vector<QuantPaletteEntry>;

/** The wanted number of entries nearest to the anchor. Those deep inside the group are skipped from then on. */
QuantNearestGroup buildNearestGroup (const Entries& entries, std::vector<bool>& skipped, const QuantColor& anchor,
                                     size_t wanted)
{
    std::vector<std::pair<float, uint32>> byDistance;

    for (uint32 i = 0; i < entries.size(); ++i)
        if (! skipped[i])
            byDistance.emplace_back (colourDifference (anchor, entries[i].colour), i);

    std::sort (byDistance.begin(), byDistance.end());
    byDistance.resize (jmin (wanted, byDistance.size()));
    QuantNearestGroup group { anchor };

    if (! byDistance.empty())
        group.radius = sumOfColourGaps (anchor, entries[byDistance.back().second].colour,
                                        [] (double a, double b) { return jmin (a, b); })
                       / 4;

    for (auto [distance, index] : byDistance)
    {
        group.candidates.push_back ({ entries[index].colour, index });
        skipped[index] = distance < group.radius / 4 - 1.0f / 128;
    }

    return group;
}

/** Corners and middles of the colour space's edges: what lies nearest to them serves colours outside all groups. */
std::vector<QuantColor> getExtremeColours()
{
    std::vector<QuantColor> colours (1);

    for (float r : { 0.0f, 0.5f, 1.0f })
    {
        for (float g : { 0.0f, 0.5f, 1.0f })
        {
            for (float b : { 0.0f, 0.5f, 1.0f })
            {
                const int halves = (r == 0.5f) + (g == 0.5f) + (b == 0.5f);

                if (halves == 0)
                    colours.push_back ({ 0.5f, r, g, b });

                if (halves <= 1)
                    colours.push_back ({ 1, r, g, b });
            }
        }
    }

    return colours;
}

size_t nearestOfAll (const Entries& entries, const QuantColor& colour)
{
    const auto isNearer = [&] (auto& a, auto& b)
    { return colourDifference (colour, a.colour) < colourDifference (colour, b.colour); };
    return (size_t) (std::min_element (entries.begin(), entries.end(), isNearer) - entries.begin());
}
}

QuantNearestIndex QuantNearestIndex::create (const QuantPalette& palette)
{
    const auto& entries = palette.entries;
    const auto& anchors = palette.early.empty() ? entries : palette.early;
    const size_t numAnchors = entries.size() <= 16 ? 0 : jmin (anchors.size(), entries.size() / 4);
    std::vector<bool> skipped (entries.size());
    QuantNearestIndex index;

    for (size_t i = 0; i < numAnchors; ++i)
    {
        const auto left = (size_t) std::count (skipped.begin(), skipped.end(), false);

        if (left == 0)
            break;

        index.groups.push_back (
            buildNearestGroup (entries, skipped, anchors[i].colour, left / ((numAnchors - i + 1) / 2) + 1));
    }

    if (! entries.empty())
        for (auto& colour : getExtremeColours())
            skipped[nearestOfAll (entries, colour)] = false;

    index.groups.push_back (buildNearestGroup (entries, skipped, {}, entries.size()));
    index.groups.back().radius = 1.0e20f;
    return index;
}

uint32 QuantNearestIndex::findNearest (const QuantColor& colour, float opaqueLimit, float* distance) const
{
    const auto group = std::find_if (groups.begin(), groups.end() - 1,
                                     [&] (auto& g) { return colourDifference (colour, g.anchor) <= g.radius; });
    const float penalty = colour.a > opaqueLimit ? 1.0f / 1024 : 0;
    float smallest = std::numeric_limits<float>::max();
    uint32 nearest = 0;

    for (auto& candidate : group->candidates)
    {
        if (const float difference =
                colourDifference (colour, candidate.colour) + (candidate.colour.a < 1 ? penalty : 0);
            difference < smallest)
        {
            smallest = difference;
            nearest = candidate.paletteIndex;
        }
    }

    if (distance != nullptr)
        *distance = smallest;

    return nearest;
}
