#include "dormant/effects/quantiser/QuantNearestIndex.h"

namespace
{
/** Its radius reaches half way to the last of the wanted number of entries. */
QuantNearestGroup buildNearestGroup (const std::vector<QuantPaletteEntry>& entries, const QuantColor& anchor,
                                     size_t wanted)
{
    QuantNearestGroup group { anchor };
    auto& candidates = group.candidates;

    for (uint32 i = 0; i < entries.size(); ++i)
        candidates.push_back ({ entries[i].colour, i, std::sqrt (colourDifference (anchor, entries[i].colour)) });

    std::stable_sort (candidates.begin(), candidates.end(),
                      [] (auto& a, auto& b) { return a.fromAnchor < b.fromAnchor; });

    if (! candidates.empty())
        group.radius = sumOfColourGaps (anchor, candidates[jmin (wanted, candidates.size()) - 1].colour,
                                        [] (double a, double b) { return jmin (a, b); })
                       / 4;

    return group;
}
}

QuantNearestIndex QuantNearestIndex::create (const QuantPalette& palette)
{
    const auto& entries = palette.entries;
    const auto& anchors = palette.early.empty() ? entries : palette.early;
    const size_t numAnchors = entries.size() <= 16 ? 0 : jmin (anchors.size(), entries.size() / 4);
    QuantNearestIndex index;

    for (size_t i = 0; i < numAnchors; ++i)
        index.groups.push_back (
            buildNearestGroup (entries, anchors[i].colour, entries.size() / ((numAnchors - i + 1) / 2) + 1));

    index.groups.push_back (buildNearestGroup (entries, {}, entries.size()));
    index.groups.back().radius = 1.0e20f;
    return index;
}

uint32 QuantNearestIndex::findNearest (const QuantColor& colour, float opaqueLimit, float* distance) const
{
    const auto group = std::find_if (groups.begin(), groups.end() - 1,
                                     [&] (auto& g) { return colourDifference (colour, g.anchor) <= g.radius; });

    constexpr float roundingMargin = 1.0e-5f;
    const float fromAnchor = std::sqrt (colourDifference (colour, group->anchor)) + roundingMargin;
    const float penalty = colour.a > opaqueLimit ? 1.0f / 1024 : 0;
    float smallest = std::numeric_limits<float>::max(), reach = smallest;
    uint32 nearest = 0;

    for (auto& candidate : group->candidates)
    {
        // By the triangle inequality nothing that lies further from the anchor can be nearer to the colour.
        if (candidate.fromAnchor > reach)
            break;

        if (const float difference =
                colourDifference (colour, candidate.colour) + (candidate.colour.a < 1 ? penalty : 0);
            difference < smallest)
        {
            smallest = difference;
            nearest = candidate.paletteIndex;
            reach = fromAnchor + std::sqrt (smallest);
        }
    }

    if (distance != nullptr)
        *distance = smallest;

    return nearest;
}
