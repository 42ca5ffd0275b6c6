#include "dormant/effects/masks/SusanEdges.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
using Offset = Point<int>;

bool isEdgePoint (uint8 state) { return state < 8; }

PixelArea innerArea (int width, int height, int margin)
{
    return { margin, margin, width - 1 - margin, height - 1 - margin };
}

struct Detector
{
    std::vector<int> halfWidths; // of the mask's rows
    int maximumResponse;
    int smallestGradientArea;
    float gradientShare;
    int suppressionSteps;
};

/** Sums of the likeness under the mask, weighted by powers of the offsets. */
struct Moments
{
    Moments (const SxImageAlphaByte& image, int atX, int atY, const Detector& detector,
             const SusanBrightnessTable& table)
    {
        const int reach = (int) detector.halfWidths.size() / 2, centre = pixelAt (image, atX, atY);

        for (int dy = -reach; dy <= reach; ++dy)
        {
            for (int halfWidth = detector.halfWidths[(size_t) (dy + reach)], dx = -halfWidth; dx <= halfWidth; ++dx)
            {
                const int likeness = table[centre - pixelAt (image, atX + dx, atY + dy)];
                area += likeness;
                x += likeness * dx;
                y += likeness * dy;
                xx += likeness * dx * dx;
                yy += likeness * dy * dy;
                xy += likeness * dx * dy;
            }
        }
    }

    int area = 0, x = 0, y = 0, xx = 0, yy = 0, xy = 0;
};

/** The step across an edge whose normal has that slope. */
Offset stepAcross (int rise, int run, bool fallsToTheRight)
{
    const float slope = run == 0 ? 1000000 : std::abs ((float) rise / (float) run);
    return slope < 0.5f ? Offset (1, 0) : (slope > 2 ? Offset (0, 1) : Offset (1, fallsToTheRight ? 1 : -1));
}

void detect (const SxImageAlphaByte& image, Plane<int>& responses, Plane<uint8>& states,
             const SusanBrightnessTable& table, const Detector& detector)
{
    const int reach = (int) detector.halfWidths.size() / 2;
    responses.fill (0);

    forEachPosition (innerArea (image.width, image.height, reach),
                     [&] (int x, int y) {
                         pixelAt (responses, x, y) =
                             jmax (0, detector.maximumResponse - Moments (image, x, y, detector, table).area);
                     });

    forEachPosition (innerArea (image.width, image.height, reach + 1),
                     [&] (int x, int y)
                     {
                         const int response = pixelAt (responses, x, y);

                         if (response <= 0)
                             return;

                         const Moments m (image, x, y, detector, table);
                         const bool byGradient =
                             m.area > detector.smallestGradientArea
                             && std::hypot ((float) m.x, (float) m.y) > detector.gradientShare * (float) m.area;
                         const auto step = byGradient ? stepAcross (m.y, m.x, (m.x > 0) == (m.y > 0))
                                                      : stepAcross (m.xx, m.yy, m.xy <= 0);

                         for (int i = 1; i <= detector.suppressionSteps; ++i)
                             if (response <= pixelAt (responses, x + i * step.x, y + i * step.y)
                                 || response < pixelAt (responses, x - i * step.x, y - i * step.y))
                                 return;

                         pixelAt (states, x, y) = byGradient ? susanByGradient : susanBySymmetry;
                     });
}

/** Looks at one edge point and its neighbours, and mends the line there. */
class LineMender
{
public:
    LineMender (const Plane<int>& responsesToUse, Plane<uint8>& statesToUse, Offset point)
        : responses (responsesToUse)
        , states (statesToUse)
        , centre (point)
    {
        for (int i = 0; i < 8; ++i)
            isSet[i] = isEdgeAt (ring[i]);
    }

    /** The offset to the place after which the scan has to go on, when it has to look again. */
    std::optional<Offset> mend()
    {
        const auto count = std::count (isSet.begin(), isSet.end(), true);

        if (count == 1)
            return stateAt ({}) < susanLastExtension ? extend() : std::nullopt;

        if (count == 0)
        {
            stateAt ({}) = susanNoEdge;
        }
        else if (count == 2 && (isSet[nw] || isSet[se]) && (isSet[ne] || isSet[sw]))
        {
            moveIntoLine();
        }
        else if (count == 2 ? isNeedlessCorner() : isNeedlessJoint())
        {
            stateAt ({}) = susanNoEdge;
            return Offset (-2, -1);
        }

        return {};
    }

private:
    enum Direction
    {
        nw,
        n,
        ne,
        e,
        se,
        s,
        sw,
        w
    };

    static constexpr Offset ring[8] { { -1, -1 }, { 0, -1 }, { 1, -1 }, { 1, 0 },
                                      { 1, 1 },   { 0, 1 },  { -1, 1 }, { -1, 0 } };

    uint8& stateAt (Offset offset) const { return pixelAt (states, centre.x + offset.x, centre.y + offset.y); }
    int responseAt (Offset offset) const { return pixelAt (responses, centre.x + offset.x, centre.y + offset.y); }
    bool isEdgeAt (Offset offset) const { return isEdgePoint (stateAt (offset)); }

    /** Whether a point lies two steps that way and one to either side. */
    bool hasKnightsMove (Offset step) const
    {
        const Offset aside (step.y, step.x);
        return isEdgeAt (step * 2 + aside) || isEdgeAt (step * 2 - aside);
    }

    /** Adds the strongest neighbour, favouring those that continue the line. */
    std::optional<Offset> extend()
    {
        const auto from = (int) (std::find (isSet.begin(), isSet.end(), true) - isSet.begin());
        int64 strongest = 0;
        Offset picked;

        for (int direction : { nw, n, ne, w, e, sw, s, se })
        {
            const int turn = jmin ((direction - from) & 7, (from - direction) & 7);

            if (const auto weighted = (int64) responseAt (ring[direction]) * (turn < 2 ? 0 : turn);
                weighted > strongest)
            {
                strongest = weighted;
                picked = ring[direction];
            }
        }

        if (strongest == 0)
            return {};

        stateAt (picked) = (uint8) jmax<int> (susanFirstExtension, stateAt ({}) + 1);
        const bool wasPassed = picked.y < 0 || picked == ring[w];
        return wasPassed ? std::optional (picked.translated (-1, 0)) : std::nullopt;
    }

    void moveIntoLine()
    {
        const auto step = ring[isSet[nw] ? (isSet[ne] ? n : w) : (isSet[ne] ? e : s)];

        if ((float) responseAt (step) > 0.7f * (float) responseAt ({}) && ! isEdgeAt (step * 2)
            && ! hasKnightsMove (step))
        {
            stateAt ({}) = susanNoEdge;
            stateAt (step) = susanMovedIntoLine;
        }
    }

    bool isNeedlessCorner() const
    {
        return (isSet[n] || isSet[s]) && (isSet[w] || isSet[e])
               && (hasKnightsMove (ring[isSet[n] ? n : s]) || hasKnightsMove (ring[isSet[w] ? w : e]));
    }

    /** Whether the neighbours hang together without this point. */
    bool isNeedlessJoint() const
    {
        const auto pairBefore = [this] (int side)
        { return isSet[(size_t) side & 7] || isSet[(size_t) (side - 1) & 7]; };
        int sides = 0, groups = 0;

        for (int side : { n, e, s, w })
        {
            sides += isSet[side];
            groups += pairBefore (side) - (isSet[side] && pairBefore (side + 2));
        }

        return sides >= 2 && groups < 2;
    }

    const Plane<int>& responses;
    Plane<uint8>& states;
    const Offset centre;
    std::array<bool, 8> isSet;
};
}

SusanBrightnessTable susanBrightnessTable (float threshold, int form)
{
    SusanBrightnessTable table;

    for (int difference = -256; difference <= 256; ++difference)
        table.values[(size_t) (difference + 256)] =
            difference == 0 ? 100
                            : toByte (100 * std::exp (-std::pow ((double) difference / threshold, form == 6 ? 6 : 2)));

    return table;
}

void susanEdgesSmall (const SxImageAlphaByte& image, Plane<int>& responses, Plane<uint8>& states,
                      const SusanBrightnessTable& table)
{
    detect (image, responses, states, table, { { 1, 1, 1 }, 730, 250, 0.4f, 1 });
}

void susanEdges (const SxImageAlphaByte& image, Plane<int>& responses, Plane<uint8>& states,
                 const SusanBrightnessTable& table, int maximumResponse)
{
    detect (image, responses, states, table, { { 1, 2, 3, 3, 3, 2, 1 }, maximumResponse, 600, 0.9f, 2 });
}

void susanThin (const Plane<int>& responses, Plane<uint8>& states)
{
    const auto area = innerArea (states.width, states.height, 4);

    // Extending and removing can undo each other for ever: no point sends the scan back more often than this.
    Plane<uint8> jumpsLeft (states.width, states.height, 8);

    for (int y = area.top; y <= area.bottom; ++y)
    {
        for (int x = area.left; x <= area.right; ++x)
        {
            if (! isEdgePoint (pixelAt (states, x, y)))
                continue;

            if (const auto jump = LineMender (responses, states, { x, y }).mend();
                jump && pixelAt (jumpsLeft, x, y) > 0)
            {
                --pixelAt (jumpsLeft, x, y);
                x = jmax (area.left, x + jump->x);
                y = jmax (area.top, y + jump->y);
            }
        }
    }
}

void susanDrawEdges (SxImageAlphaByte& image, const Plane<uint8>& states, int mode)
{
    static constexpr Offset rim[] { { -1, -1 }, { 0, -1 }, { 1, -1 }, { -1, 0 }, { -2, 1 }, { -1, 1 }, { 0, 1 } };

    forEachPositionInOrder (areaOf (nullptr, image, states),
                            [&] (int x, int y)
                            {
                                if (mode == 0 && isEdgePoint (pixelAt (states, x, y)))
                                    for (auto offset : rim)
                                        if (image.contains (x + offset.x, y + offset.y))
                                            pixelAt (image, x + offset.x, y + offset.y) = 255;
                            });

    pixelsOf (image, states).forEach ([] (uint8& value, uint8 state) { value = isEdgePoint (state) ? 0 : value; });
}

void SxImageAlphaByte::susanEdgeLines()
{
    Plane<int> responses (width, height);
    Plane<uint8> states (width, height, susanNoEdge);
    susanEdgesSmall (*this, responses, states, susanBrightnessTable (20, 6));
    susanThin (responses, states);
    pixelsOf (*this, states).forEach ([] (uint8& value, uint8 state) { value = isEdgePoint (state) ? 0 : 255; });
}
