#include "engine/vectorize/TraceSeams.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/LargeAreas.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

namespace
{
/** Curves are flattened for millimetres of a sheet, on which a pixel is about this long. */
constexpr double pixel = 0.25;
constexpr double narrowestGap = 0.05 * pixel;

Polygons toPolygons (Path outline)
{
    outline.applyTransform (AffineTransform::scale ((float) pixel));
    return pathToPolygons (outline);
}

/** What no colour covers, but for what was left out and half a pixel around it. */
std::vector<Polygons> findGaps (const KelvaneTraceResult& trace, const std::vector<Polygons>& colours)
{
    Path raster;
    raster.addRectangle (0, 0, trace.width, trace.height);
    const auto leftOut = offsetPolygons (toPolygons (trace.leftOut), 0.5 * pixel);
    const auto covered = joinPieces ({ joinPieces (colours), leftOut });
    return sortIntoPieces (combineLargeAreas (ClipType::Difference, toPolygons (raster), covered), narrowestGap);
}

double meanWidthOf (const Polygons& gap)
{
    double length = 0;

    for (auto& contour : gap)
        length += outlineLength (contour);

    return 2 * netArea (gap) / length;
}

/** The part of a gap that lies beside the colour. Two colours meet in the middle, and neither runs on along a gap
    between others, where it would be a hair of material. */
Polygons findPartBeside (const PolygonClipper& colour, const Polygons& gap)
{
    constexpr double overlap = 0.1 * pixel;
    const auto reach = jmax (0.6 * pixel, 1.2 * meanWidthOf (gap));
    const auto box = boundsOf (gap.front()).expanded (2 * reach);
    const auto near = colour.clip (box.getX(), box.getY(), box.getRight(), box.getBottom());
    return near.empty()
               ? near
               : simplifyPolygons (intersectPolygons (offsetPolygons (gap, overlap), offsetPolygons (near, reach)),
                                   overlap / 2);
}

void addGaps (KelvaneTraceResult& trace)
{
    std::vector<Polygons> colours;

    for (auto& piece : trace.pieces)
        colours.push_back (toPolygons (piece.outline));

    const auto gaps = findGaps (trace, colours);

    for (size_t i = 0; i < colours.size(); ++i)
    {
        const PolygonClipper colour (colours[i]);
        std::vector<Polygons> parts (gaps.size());
        SharedCancel::forEach (gaps.size(), [&] (size_t gap) { parts[gap] = findPartBeside (colour, gaps[gap]); });

        auto added = polygonsToPath (joinPieces (parts));

        if (added.isEmpty())
            continue;

        added.applyTransform (AffineTransform::scale ((float) (1 / pixel)));
        trace.pieces[i].outline.addPath (added);
        trace.pieces[i].outline.setUsingNonZeroWinding (true); // the parts overlap the colour's own area
    }
}
} // namespace

void closeSeams (KelvaneTraceResult& trace)
{
    if (trace.pieces.size() < 2)
        return;

    try
    {
        addGaps (trace);
        addGaps (trace); // where one long gap widens, the first leaves its middle
    }
    catch (const std::exception&)
    {
        // The colours are whole without it.
    }
}
