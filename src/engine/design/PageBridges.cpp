#include "engine/design/PageBridges.h"

void addBridgesOnPage (PageBridges& page, const KelvaneBridgeList& bridges, const AffineTransform& sheetToPage)
{
    for (const auto& bridge : bridges)
        page.emplace_back (Point<float> (bridge.x1, bridge.y1).transformedBy (sheetToPage),
                           Point<float> (bridge.x2, bridge.y2).transformedBy (sheetToPage));
}

KelvaneBridgeList getBridgesOnSheet (const PageBridges& page, const AffineTransform& sheetToPage)
{
    const auto toSheet = sheetToPage.inverted();
    KelvaneBridgeList bridges;

    for (const auto& line : page)
    {
        const auto from = line.getStart().transformedBy (toSheet), to = line.getEnd().transformedBy (toSheet);
        bridges.push_back ({ from.x, from.y, to.x, to.y });
    }

    return bridges;
}
