#pragma once

#include "dormant/effects/quantiser/QuantPalette.h"

struct QuantNearestCandidate
{
    QuantColor colour;
    uint32 paletteIndex;
    float fromAnchor; // the root of their colour difference
};

/** Serves the colours within a radius of an anchor: the entries in the order of their distance from it. */
struct QuantNearestGroup
{
    QuantColor anchor;
    float radius = 0;
    std::vector<QuantNearestCandidate> candidates;
};

/** Finds a palette's nearest entry without trying them all. It holds copies of the colours, so a changed palette needs
   a new index; any number of threads may search. */
class QuantNearestIndex
{
public:
    static QuantNearestIndex create (const QuantPalette& palette);

    /** For a colour whose alpha is above the limit, opaque entries are preferred a little. 0 for an empty palette. */
    uint32 findNearest (const QuantColor& colour, float opaqueLimit, float* distance = nullptr) const;

private:
    std::vector<QuantNearestGroup> groups; // the last one takes every colour
};
