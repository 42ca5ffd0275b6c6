#include "engine/sheetbuild/ComposedShapes.h"

#include "engine/sheetbuild/SharedCancel.h"
#include "engine/sheetbuild/geometry/PolygonClipper.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"

ComposedShapes shapesWithin (const Polygons& inner, const Polygons& sheetArea,
                             const std::vector<KelvaneSheetShape>& shapes)
{
    ComposedShapes composed (shapes.size());
    const auto bounds = boundsOf (inner);
    const auto isRectangle =
        inner.size() == 1 && std::abs (signedArea (inner.front())) == bounds.getWidth() * bounds.getHeight();

    // Along slanted edges rounding would leave cuts between a border and material that only touches it, and threads of
    // material along the edge of the sheet. So cuts reach a hair beyond the inner area, and material beyond the cuts.
    constexpr double overlap = 0.003;
    const auto forCuts = isRectangle ? inner : offsetPolygons (inner, overlap);
    const auto forMaterial = isRectangle ? inner : intersectPolygons (offsetPolygons (inner, 2 * overlap), sheetArea);

    SharedCancel::forEach (shapes.size(),
                           [&] (size_t i)
                           {
                               auto& shape = composed[i];
                               shape = { normalisePathPolygons (shapes[i].outline), shapes[i].subtract };

                               if (! (isRectangle && bounds.contains (boundsOf (shape.area))))
                                   shape.area = intersectPolygons (shape.area, shape.subtract ? forCuts : forMaterial);
                           });

    return composed;
}

std::vector<Polygons> composeMaterial (const Polygons& start, bool fullSheet, const ComposedShapes& shapes,
                                       double narrowest, SharedCancel& cancel)
{
    std::vector<PolygonBox> boxes;

    for (auto& shape : shapes)
        boxes.push_back (boundsOf (shape.area));

    // Where shapes overlap the last one in the list decides. So all that a whole sheet loses is what its cuts have left
    // of them when later shapes filled them again, and all that a frame gains is what later cuts leave of its shapes.
    std::vector<Polygons> changes (shapes.size());

    SharedCancel::forEach (
        shapes.size(),
        [&] (size_t i)
        {
            if (shapes[i].subtract != fullSheet || shapes[i].area.empty())
                return;

            cancel.check();
            const auto& box = boxes[i];
            Polygons later;

            for (auto k = i + 1; k < shapes.size(); ++k)
                if (shapes[k].subtract != fullSheet && ! shapes[k].area.empty() && squaredGap (box, boxes[k]) == 0)
                {
                    const auto near =
                        PolygonClipper (shapes[k].area)
                            .clip (box.getX() - 1, box.getY() - 1, box.getRight() + 1, box.getBottom() + 1);
                    later.insert (later.end(), near.begin(), near.end());
                }

            changes[i] = later.empty() ? shapes[i].area : subtractPolygons (shapes[i].area, later);
        });

    cancel.check();
    return combineIntoPieces (fullSheet ? ClipType::Difference : ClipType::Union, start, joinPieces (changes),
                              narrowest);
}
