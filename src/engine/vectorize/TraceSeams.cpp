#include "engine/vectorize/TraceSeams.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/LargeAreas.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

namespace
{
/** Curves are flattened for millimetres of a sheet, on which a pixel is about this long. */
constexpr double pixel = 0.25;

constexpr double widestGap = pixel, narrowestGap = 0.05 * pixel;
constexpr double reach = 0.6 * pixel;   // of a colour into a gap, so that two meet in its middle
constexpr double overlap = 0.1 * pixel; // with what lies around the gap

Polygons toPolygons (Path outline)
{
    outline.applyTransform (AffineTransform::scale ((float) pixel));
    return pathToPolygons (outline);
}

std::vector<Polygons> findGaps (const std::vector<Polygons>& colours, const Polygons& leftOut)
{
    const auto find = [] (const std::vector<Polygons>& areas)
    {
        const auto covered = unitePolygons (areas[0]);
        const auto closed = offsetPolygons (offsetPolygons (covered, widestGap / 2), -widestGap / 2);
        return subtractPolygons (closed, joinPieces ({ covered, areas[1] }));
    };

    const auto all = joinPieces (colours);
    return sortIntoPieces (computeInStrips ({ &all, &leftOut }, 2 * widestGap, find), narrowestGap);
}

Path findGapsBeside (const Polygons& colour, const std::vector<Polygons>& gaps)
{
    const PolygonClipper clipper (colour);
    std::vector<Polygons> parts (gaps.size());

    SharedCancel::forEach (gaps.size(),
                           [&] (size_t i)
                           {
                               const auto box = boundsOf (gaps[i].front()).expanded (2 * reach);
                               const auto near = clipper.clip (box.getX(), box.getY(), box.getRight(), box.getBottom());

                               if (! near.empty())
                                   parts[i] = simplifyPolygons (intersectPolygons (offsetPolygons (gaps[i], overlap),
                                                                                   offsetPolygons (near, reach)),
                                                                overlap / 2);
                           });

    auto path = polygonsToPath (joinPieces (parts));
    path.applyTransform (AffineTransform::scale ((float) (1 / pixel)));
    return path;
}
} // namespace

void closeSeams (KelvaneTraceResult& trace)
{
    if (trace.pieces.size() < 2)
        return;

    std::vector<Polygons> colours;

    for (auto& piece : trace.pieces)
        colours.push_back (toPolygons (piece.outline));

    const auto gaps = findGaps (colours, toPolygons (trace.leftOut));

    for (size_t i = 0; i < colours.size(); ++i)
        if (const auto added = findGapsBeside (colours[i], gaps); ! added.isEmpty())
        {
            trace.pieces[i].outline.addPath (added);
            trace.pieces[i].outline.setUsingNonZeroWinding (true); // the added areas overlap the colour's own
        }
}
