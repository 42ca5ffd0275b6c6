#include "dormant/extras/selectivemask/SelectMaskData.h"

#include "dormant/effects/records/StoredRecords.h"
#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/GeometryDrawing.h"

namespace
{
constexpr float stepsPerSegment = 100;

bool isCorner (const SxBezierPoint& node)
{
    const auto isOnAnchor = [&] (const SxPoint& p) { return p.x == node.mAnchor.x && p.y == node.mAnchor.y; };
    return isOnAnchor (node.mHandle1) && isOnAnchor (node.mHandle2);
}

bool isFrame (const SxBezierCurve& curve, float width, float height)
{
    const auto& nodes = curve.nodes;

    if (! curve.Closed || nodes.size() != 4 || ! std::all_of (nodes.begin(), nodes.end(), isCorner))
        return false;

    const auto &a = nodes[0].mAnchor, &b = nodes[1].mAnchor, &c = nodes[2].mAnchor, &d = nodes[3].mAnchor;
    const bool isUpright = a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x;
    return isUpright && a.x <= -1 && a.y <= 0 && width <= b.x && height <= c.y;
}

SxBezierCurve makeFrame (float width, float height)
{
    const float left = -width, right = 2 * width, bottom = 1.01f * height;

    SxBezierCurve frame;
    frame.Closed = true;

    for (const auto& corner : { SxPoint (left, 0), { right, 0 }, { right, bottom }, { left, bottom } })
        frame.nodes.push_back (SxBezierPoint::corner (corner));

    return frame;
}

template <class Record>
void saveRecords (const std::vector<Record>& records, SxPropertySet& set, const String& prefix)
{
    set.setIntValue (prefix + "Count", (int) records.size());

    for (size_t i = 0; i < records.size(); ++i)
        records[i].saveToPropertySet (set, prefix + String (i));
}

template <class Record>
void loadRecords (std::vector<Record>& records, const SxPropertySet& set, const String& prefix)
{
    records.assign ((size_t) readCount (set, prefix + "Count"), Record());

    for (size_t i = 0; i < records.size(); ++i)
        records[i].loadFromPropertySet (set, prefix + String (i));
}
} // namespace

void SelectMaskData::clear()
{
    strokes.clear();
    curves.clear();
}

void SelectMaskData::rescale (const SxPoint& newSize, const SxPoint& oldSize)
{
    for (auto& stroke : strokes)
        stroke.rescale (newSize, oldSize);

    for (auto& curve : curves)
        for (auto& node : curve.nodes)
            for (auto* point : { &node.mAnchor, &node.mHandle1, &node.mHandle2 })
                point->scaleForFit (newSize, oldSize, 1);
}

// The counts stand under "StrokeCount" and "CurveCount".
void SelectMaskData::saveToPropertySet (SxPropertySet& parent, const String& key) const
{
    SxPropertySet set;
    saveRecords (strokes, set, "Stroke");
    saveRecords (curves, set, "Curve");
    parent.setPropertySetValue (key, set);
}

void SelectMaskData::loadFromPropertySet (const SxPropertySet& parent, const String& key)
{
    const auto set = findNestedSet (parent, key).value_or (SxPropertySet());
    loadRecords (strokes, set, "Stroke");
    loadRecords (curves, set, "Curve");
}

void SelectMaskData::invertCurves (int width, int height)
{
    for (auto& curve : curves)
        curve.PositivePath = ! curve.PositivePath;

    if (curves.empty() || ! isFrame (curves.front(), (float) width, (float) height))
        curves.insert (curves.begin(), makeFrame ((float) width, (float) height));
}

void SelectMaskData::fillCurves (SxImageAlphaByte& mask) const
{
    for (auto& curve : curves)
    {
        std::vector<SxPoint> polygon;
        curve.flatten (polygon, stepsPerSegment);
        fillPolygonInMask (polygon, mask, curve.PositivePath ? 255 : 0);
    }
}

void renderMaskListAverage (const std::vector<SelectMaskData>& list, SxImageAlphaByte& mask)
{
    std::fill_n (mask.pixels, mask.getNumPixels(), 0);

    for (auto& selection : list)
    {
        const float share = 1.0f / (float) list.size();

        SxImageAlphaByte covered (mask.width, mask.height);
        selection.fillCurves (covered);
        pixelsOf (mask, covered)
            .forEach ([share] (uint8& sum, uint8 value) { sum = (uint8) jmin (255, sum + (int) (value * share)); });
    }
}

void rescaleMaskList (std::vector<SelectMaskData>& list, const SxPoint& newSize, const SxPoint& oldSize)
{
    for (auto& selection : list)
        selection.rescale (newSize, oldSize);
}

void saveMaskList (const std::vector<SelectMaskData>& list, SxPropertySet& set, const String& prefix)
{
    saveRecords (list, set, prefix);
}

void loadMaskList (std::vector<SelectMaskData>& list, const SxPropertySet& set, const String& prefix)
{
    loadRecords (list, set, prefix);
}
