#include "engine/design/KelvaneDesign.h"
#include "framework/core/Attempt.h"

bool KelvaneDesign::startsWhole() const
{
    const auto hasShape = [this] (bool cuts)
    {
        return std::any_of (items.begin(), items.end(),
                            [cuts] (auto& item)
                            {
                                return item.visible && ! item.isPlaceholder() && ! item.engraveLayer
                                       && ! item.outline.isEmpty() && item.subtract == cuts;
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

            if (! item.visible || item.type > KelvaneDesignItem::clipArt)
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

    return buildSheetGeometry (shapes, isWhole, widthMM, heightMM, settings, cancelled, planSupports,
                               sheetOutline.isEmpty() ? nullptr : &sheetOutline, previousSolution, neighbours);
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
