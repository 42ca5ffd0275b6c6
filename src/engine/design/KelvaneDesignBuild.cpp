#include "engine/design/KelvaneDesign.h"
#include "engine/sheetbuild/geometry/SheetPieces.h"
#include "framework/core/Attempt.h"

namespace
{
/** The parts of a lettering that can get lost: dots, or the insides of letters that are cut out. */
Polygons findSmallParts (const KelvaneDesignItem& lettering, const KelvaneDesign& design)
{
    auto material = normalisePathPolygons (lettering.getOutlineOnSheet (design.widthMM, design.heightMM));

    if (lettering.subtract)
        material = subtractPolygons (outermostContours (material, FillRule::NonZero), material);

    Polygons small;

    for (auto& part : sortIntoPieces (material))
        if (netArea (part) < square (design.textSheet.bridgeMM))
            small.insert (small.end(), part.begin(), part.end());

    return small;
}

/** In a picture nobody misses what strong supports leave out, but a name loses its dots. */
bool losesDots (const KelvaneDesign& design, const KelvaneSheetResult& result)
{
    const auto leftOut = pathToPolygons (result.leftOut);
    return ! leftOut.empty()
           && std::any_of (design.items.begin(), design.items.end(),
                           [&] (auto& item)
                           {
                               return item.type == KelvaneDesignItem::text && item.visible && ! item.engraveLayer
                                      && ! intersectPolygons (findSmallParts (item, design), leftOut).empty();
                           });
}
}

bool KelvaneDesign::startsWhole() const
{
    const auto hasShape = [this] (bool cuts)
    {
        return std::any_of (items.begin(), items.end(),
                            [cuts] (auto& item) {
                                return item.visible && item.hasOutline() && ! item.engraveLayer
                                       && item.subtract == cuts;
                            });
    };

    return isCutout ? hasShape (true) && ! hasShape (false) : fullSheet;
}

KelvaneSheetResult KelvaneDesign::buildSheet (const CancelCallback& cancelled, bool planSupports,
                                              const KelvaneSheetSolution* previousSolution,
                                              const SheetNeighbours& neighbours) const
{
    const auto fail = [] (const String& error)
    {
        KelvaneSheetResult result;
        result.error = error;
        return result;
    };

    std::vector<KelvaneSheetShape> shapes;

    try
    {
        for (const auto& item : items)
        {
            if (cancelled != nullptr && cancelled())
                return fail ("Cancelled");

            if (! item.visible || item.isPlaceholder())
                continue;

            KelvaneSheetShape shape;

            if (item.engraveLayer)
            {
                shape.engrave = item.getOutlineOnSheet (widthMM, heightMM);
            }
            else
            {
                shape.outline = item.getOutlineOnSheet (widthMM, heightMM);
                shape.subtract = item.subtract;

                if (! item.subtract)
                    shape.engrave = item.getEngraveOnSheet (widthMM, heightMM);
            }

            shapes.push_back (std::move (shape));
        }
    }
    catch (const std::exception& e) // an outline whose silhouette cannot be computed
    {
        return fail (describeFailure (e));
    }

    auto settings = textSheet;
    const bool isWhole = startsWhole();

    if (isWhole)
        settings.borderLeftMM = settings.borderTopMM = settings.borderRightMM = settings.borderBottomMM = 0;

    auto result = buildSheetGeometry (shapes, isWhole, widthMM, heightMM, settings, cancelled, planSupports,
                                      sheetOutline.isEmpty() ? nullptr : &sheetOutline, previousSolution, neighbours);

    attempt ("Lost dots are not told",
             [&]
             {
                 if (result.error.isEmpty() && result.warning.isEmpty() && losesDots (*this, result))
                     result.warning =
                         "Small parts of the text, such as dots, are left out. Choose narrower bridges, or "
                         "\"Smart\" ones.";
             });

    return result;
}

KelvaneSheetResult KelvaneDesign::buildChangedSheet (bool wasWhole) const
{
    if (! wasWhole || textSheet.leavesLoose || textSheet.autoSupports || textSheet.bridges.empty())
        return buildSheet();

    auto tied = *this;
    tied.textSheet.autoSupports = true;
    const KelvaneSheetSolution noOthers; // none are planned, and what is loose with the fixed ones is tied
    auto result = tied.buildSheet ({}, true, &noOthers);
    result.drawnBridgeMaterial.addPath (std::exchange (result.automaticBridgeMaterial, {}));
    result.supports = result.internalSupports = 0;
    return result;
}

KelvaneSheetResult KelvaneDesign::rebuildSheet (const KelvaneSheetResult& former) const
{
    if (textSheet.autoSupports)
    {
        const KelvaneSheetSolution bridges { former.solvedBridges, former.internalSupports, former.pieces };
        return buildSheet ({}, true, former.valid ? &bridges : nullptr);
    }

    return buildChangedSheet (former.pieces == 1);
}

KelvaneSheetResult buildTextSheet (const Path& placedText, double widthMM, double heightMM,
                                   const KelvaneTextSheet& settings, const CancelCallback& cancelled,
                                   const Path* sheetOutline)
{
    std::vector<KelvaneSheetShape> shapes { { placedText, settings.cutout, {} } };

    for (const auto& opening : settings.openings)
        shapes.push_back ({ opening.getOutline (widthMM, heightMM), true, {} });

    return buildSheetGeometry (shapes, settings.cutout, widthMM, heightMM, settings, cancelled, true, sheetOutline);
}
