#include "engine/design/BorderFrame.h"

BorderFrame::BorderFrame (const KelvaneDesign& design, const Path& materialToStayOn)
    : width (design.widthMM)
    , height (design.heightMM)
    , isThere (! design.fullSheet)
    , sheet (design.textSheet)
    , cutout (pathToPolygons (design.sheetOutline))
    , material (materialToStayOn)
{
}

void BorderFrame::hold (KelvaneBridge& bridge, const KelvaneBridge& before, const BorderFrame& frameBefore) const
{
    const Point<float> first (before.x1, before.y1), second (before.x2, before.y2);
    const bool wasFirstIn = frameBefore.getGap (first) <= 0, wasSecondIn = frameBefore.getGap (second) <= 0;

    // A short one can lie there whole while the sheet is narrow.
    if (! isThere || (wasFirstIn && wasSecondIn && frameBefore.getGap ((first + second) / 2) <= 0))
        return;

    if (wasFirstIn)
        lengthen (bridge.x1, bridge.y1, { bridge.x2, bridge.y2 });

    if (wasSecondIn)
        lengthen (bridge.x2, bridge.y2, { bridge.x1, bridge.y1 });
}

void BorderFrame::lengthen (float& x, float& y, Point<float> otherEnd) const
{
    const Point<float> end (x, y), along = end - otherEnd;
    const auto length = std::hypot (along.x * width, along.y * height);
    double further = 0;

    if (material.contains ((float) (x * width), (float) (y * height)))
        return;

    for (double gap; length > 0 && (gap = getGap (end + along * (further / length))) > 0;)
        further += gap + 0.05;

    if (further > 0)
    {
        x += (float) (along.x * (further + sheet.bridgeMM / 2) / length);
        y += (float) (along.y * (further + sheet.bridgeMM / 2) / length);
    }
}

double BorderFrame::getGap (Point<float> place) const
{
    const PolygonPoint p (place.x * width, place.y * height);
    const auto &left = sheet.borderLeftMM, &top = sheet.borderTopMM, &right = sheet.borderRightMM,
               &bottom = sheet.borderBottomMM;
    const auto gap = jmin (p.x - left, p.y - top, width - right - p.x, height - bottom - p.y);

    if (cutout.size() == 0)
        return gap;

    EdgeTree::Nearest edge;
    cutout.findNearer (p, edge);
    return cutout.contains (p) ? jmin (gap, std::sqrt (edge.squaredDistance) - jmin (left, top, right, bottom)) : 0;
}
