#include "dormant/effects/records/SxBezierCurve.h"

#include "dormant/effects/records/StoredRecords.h"

void SxBezierCurve::saveToPropertySet (SxPropertySet& set, const String& key) const
{
    MemoryOutputStream block;

    for (int number : { recordBlockTag, (int) Closed, (int) PositivePath, (int) nodes.size() })
        block.writeInt (number);

    for (auto& node : nodes)
        for (auto& point : { node.mAnchor, node.mHandle1, node.mHandle2 })
            writeCoordinates (block, point);

    set.setStringValue (key, block.getMemoryBlock().toBase64Encoding());
}

void SxBezierCurve::loadFromPropertySet (const SxPropertySet& set, const String& key)
{
    nodes.clear();

    if (const auto nested = findNestedSet (set, key))
    {
        Closed = nested->getIntValue ("Closed") != 0;
        PositivePath = nested->getIntValue ("PositivePath") != 0;

        for (int i = 0, count = readCount (*nested, "PointCount"); i < count; ++i)
        {
            const auto point = [&] (const char* name) {
                return SxPoint (readFloat (*nested, String (i) + name + ".x"),
                                readFloat (*nested, String (i) + name + ".y"));
            };

            nodes.push_back ({ point ("mAnchor"), point ("mHandle1"), point ("mHandle2") });
        }
    }
    else if (const auto text = set.getValue (key); text.isNotEmpty())
    {
        constexpr int nodeBytes = 24;
        MemoryInputStream block (decodeBlock (text));
        block.readInt(); // the tag
        Closed = block.readInt() != 0;
        PositivePath = block.readInt() != 0;

        for (int left = readCount (block, nodeBytes); left > 0; --left)
            nodes.push_back ({ readCoordinates (block), readCoordinates (block), readCoordinates (block) });
    }
}

int SxBezierCurve::getNumSegments() const
{
    return nodes.empty() ? 0 : jmax (1, (int) nodes.size() - (Closed ? 0 : 1));
}

void SxBezierCurve::getSegment (SxBezierSegment& segment, int index) const
{
    const auto &from = nodes[(size_t) index], &to = nodes[(size_t) (index + 1) % nodes.size()];
    initBezierSegment (segment, from.mAnchor, from.mHandle2, nodes.size() == 1 ? to.mAnchor : to.mHandle1, to.mAnchor);
}

void SxBezierCurve::flatten (std::vector<SxPoint>& points, float steps) const
{
    if (nodes.empty())
        return;

    const double step = steps > 0 ? 1.0 / steps : 1.0;

    for (int i = 0; i < getNumSegments(); ++i)
    {
        SxBezierSegment segment;
        getSegment (segment, i);

        for (double t = 0; t <= 1 + 0.1 * step; t += step)
            points.push_back (segment.getPointAt (t));
    }

    if (const auto first = points.front(); Closed && (first.x != points.back().x || first.y != points.back().y))
        points.push_back (first);
}

void SxBezierCurve::smoothHandles (float tension)
{
    for (size_t i = 1; i + 1 < nodes.size(); ++i)
    {
        auto& node = nodes[i];
        const auto &previous = nodes[i - 1].mAnchor, &next = nodes[i + 1].mAnchor;
        const float span = pointDistance (previous, next);

        if (! (span > 0))
            continue;

        const auto moved = [&] (const SxPoint& handle, float reach)
        {
            auto result = node.mAnchor;
            result.x = (1 - tension) * handle.x + tension * (result.x + (next.x - previous.x) / span * reach);
            result.y = (1 - tension) * handle.y + tension * (result.y + (next.y - previous.y) / span * reach);
            return result;
        };

        node.mHandle1 = moved (node.mHandle1, -0.5f * pointDistance (node.mAnchor, previous));
        node.mHandle1.attr[3] = 0;
        node.mHandle2 = moved (node.mHandle2, 0.5f * pointDistance (node.mAnchor, next));
    }
}

std::vector<SxBezierCurve> SxBezierCurve::splitByLength (float length) const
{
    std::vector<SxBezierCurve> pieces;
    size_t first = 0;
    float walked = 0;

    for (size_t i = 1; i < nodes.size(); ++i)
    {
        walked += pointDistance (nodes[i - 1].mAnchor, nodes[i].mAnchor);

        if (walked > length || (i + 1 == nodes.size() && walked != 0))
        {
            pieces.emplace_back().nodes.assign (&nodes[first], &nodes[i] + 1);
            first = i;
            walked = 0;
        }
    }

    return pieces;
}

void SxBezierCurve::thinByDistance (float distance)
{
    std::vector<SxBezierPoint> kept;

    for (auto& node : nodes)
        if (kept.empty() || &node == &nodes.back() || pointDistance (node.mAnchor, kept.back().mAnchor) >= distance)
            kept.push_back (node);

    nodes = std::move (kept);
}
