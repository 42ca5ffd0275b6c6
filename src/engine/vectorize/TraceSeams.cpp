#include "engine/vectorize/TraceSeams.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"
#include "framework/core/Attempt.h"

namespace
{
/** The length of a pixel for operations that are made for millimetres: small, since the curves of a photograph would
    else be flattened into millions of points. */
constexpr double pixel = 0.1;
constexpr double narrowestGap = 0.03 * pixel;

Polygons toPolygons (Path outline)
{
    outline.applyTransform (AffineTransform::scale ((float) pixel));
    return pathToPolygons (outline);
}

Polygons clipTo (Rectangle<double> box, const PolygonClipper& area)
{
    return area.clip (box.getX(), box.getY(), box.getRight(), box.getBottom());
}

/** What no colour covers of a square of the raster, but for what was left out and half a pixel around it. */
std::vector<Polygons> findGaps (const std::vector<PolygonClipper>& colours, const PolygonClipper& leftOut,
                                Rectangle<double> square)
{
    constexpr size_t mostPoints = 4000; // more is grain, of which no sheet can be cut
    const auto around = square.expanded (pixel);
    std::vector<Polygons> covered { offsetPolygons (clipTo (around, leftOut), 0.5 * pixel) };

    for (auto& colour : colours)
        covered.push_back (clipTo (around, colour));

    Path outline;
    outline.addRectangle (square.toFloat());
    const auto gaps =
        combineIntoPieces (ClipType::Difference, pathToPolygons (outline), joinPieces (covered), narrowestGap);
    return countPoints (joinPieces (gaps)) > mostPoints ? std::vector<Polygons>() : gaps;
}

/** The same for the whole raster. Square by square, since the gaps of a detailed picture are one net. */
std::vector<Polygons> findGaps (const KelvaneTraceResult& trace, const std::vector<PolygonClipper>& colours)
{
    constexpr int side = 64;
    const auto areasLeftOut = toPolygons (trace.leftOut);
    const PolygonClipper leftOut (areasLeftOut);
    const auto numColumns = (trace.width + side - 1) / side, numRows = (trace.height + side - 1) / side;
    std::vector<std::vector<Polygons>> found ((size_t) (numColumns * numRows));

    SharedCancel::forEach (
        found.size(),
        [&] (size_t i)
        {
            const auto x = (int) i % numColumns * side, y = (int) i / numColumns * side;
            const auto square = Rectangle<int> (x, y, side, side).getIntersection ({ trace.width, trace.height });
            found[i] = findGaps (colours, leftOut, square.toDouble() * pixel);
        });

    std::vector<Polygons> gaps;

    for (auto& inSquare : found)
        gaps.insert (gaps.end(), inSquare.begin(), inSquare.end());

    return gaps;
}

/** The part of a gap that each colour gets. It lies beside the colour, which does not run on along a gap between
    others, where it would be a hair of material. */
std::vector<Polygons> shareGap (const std::vector<PolygonClipper>& colours, const Polygons& gap)
{
    constexpr double overlap = 0.1 * pixel;
    const auto reach = jmax (0.6 * pixel, 1.2 * meanWidth (gap));
    const auto box = boundsOf (gap.front()).expanded (2 * reach);
    std::vector<Polygons> parts (colours.size());
    auto rest = gap;

    for (const auto distance : { reach, 2 * reach }) // further away is the middle of a place where the gap widens
        for (size_t i = 0; i < colours.size() && ! rest.empty(); ++i)
        {
            const auto near = clipTo (box, colours[i]);

            if (near.empty())
                continue;

            const auto part = intersectPolygons (offsetPolygons (rest, overlap), offsetPolygons (near, distance));
            parts[i] = joinPieces ({ parts[i], simplifyPolygons (part, overlap / 2) });
            rest = joinPieces (combineIntoPieces (ClipType::Difference, rest, part, narrowestGap));
        }

    return parts;
}

void addGaps (KelvaneTraceResult& trace)
{
    std::vector<Polygons> colours;

    for (auto& piece : trace.pieces)
        colours.push_back (toPolygons (piece.outline));

    const std::vector<PolygonClipper> clippers (colours.begin(), colours.end());
    const auto gaps = findGaps (trace, clippers);
    std::vector<std::vector<Polygons>> parts (gaps.size());
    SharedCancel::forEach (gaps.size(), [&] (size_t i) { parts[i] = shareGap (clippers, gaps[i]); });

    for (size_t i = 0; i < colours.size(); ++i)
    {
        Path added;

        for (auto& partsOfGap : parts)
            added.addPath (polygonsToPath (partsOfGap[i]));

        if (added.isEmpty())
            continue;

        added.applyTransform (AffineTransform::scale ((float) (1 / pixel)));
        trace.pieces[i].outline.addPath (added);
        trace.pieces[i].outline.setUsingNonZeroWinding (true); // the parts overlap the colour's own area
    }
}
} // namespace

void closeSeams (KelvaneTraceResult& trace, const CancelCallback& cancelled)
{
    if (trace.pieces.size() < 2)
        return;

    // The colours are whole without it.
    attempt ("Gaps between traced colours stay open",
             [&]
             {
                 const SharedCancel cancel (cancelled);
                 addGaps (trace);
             });

    throwIfCancelled (cancelled);
    trace.leftOut.clear();
}
