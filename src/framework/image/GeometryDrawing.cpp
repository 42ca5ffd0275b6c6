#include "framework/image/GeometryDrawing.h"

#include "framework/core/Numbers.h"
#include "framework/core/Polyline.h"
#include "framework/core/SharedHelpers.h"
#include "framework/core/SxEllipseShape.h"
#include "framework/image/Compositing.h"
#include "framework/image/PixelArea.h"

#include <list>

namespace
{
/** A polygon's edge on its way down; x follows it in whole steps with the fraction kept in error. */
struct Edge
{
    int bottom, x, dx, dy, error = 0;

    void step()
    {
        if (dx == 0)
            return;

        x += dx / dy;
        error += 2 * (dx % dy);

        if (std::abs (error) > dy)
        {
            x += dx > 0 ? 1 : -1;
            error += dx > 0 ? -2 * dy : 2 * dy;
        }
    }

    bool belongsBefore (const Edge& other) const
    {
        return other.x > x || (other.x == x && (int64) dy * other.dx >= (int64) dx * other.dy);
    }
};

/** Edges are walked row by row from their tops, so no corner may lie endlessly far away. */
Point<int> pixelOfCorner (const SxPoint& corner)
{
    constexpr float farthest = 100000;
    const auto limited = [] (float value) { return (int) jlimit (-farthest, farthest, finiteFloat (value, 0)); };
    return { limited (corner.x), limited (corner.y) };
}

/** How much of the colour a place gets: 0 in the inner part, 1 at and beyond the rim. */
float falloffAt (const SxEllipseShape& ellipse, int x, int y)
{
    const auto distance = ellipse.normalisedDistance ({ (float) x, (float) y });
    const auto t = jlimit (0.0, 1.0, (distance - ellipse.inner) / (1 - ellipse.inner));
    return (float) (t * t * (3 - 2 * t));
}

/** Calls draw (from, to) for short pieces of the rim. */
template <class Draw>
void walkRim (const SxEllipseShape& ellipse, float stepLength, float largestStep, Draw&& draw)
{
    const float size = std::sqrt (ellipse.radius.x * ellipse.radius.x + ellipse.radius.y * ellipse.radius.y);

    if (! (size > 0))
        return;

    constexpr double fullTurn = MathConstants<double>::twoPi;
    const double step = jmin (stepLength / size, largestStep);
    auto previous = ellipse.pointAtAngle (fullTurn - step);

    for (double angle = 0; angle < fullTurn; angle += step)
    {
        const auto current = ellipse.pointAtAngle (angle);
        draw (previous, current);
        previous = current;
    }
}

constexpr SxRgbaPixel white { 255, 255, 255, 255 }, black { 255, 0, 0, 0 }, transparent;
}

void fillPolygonInMask (std::vector<SxPoint>& polygon, SxImageAlphaByte& mask, uint8 value)
{
    if (polygon.empty())
        return;

    if (polygon.front().x != polygon.back().x || polygon.front().y != polygon.back().y)
        polygon.push_back (SxPoint (polygon.front()));

    std::map<int, std::vector<Edge>> edgesByTop;

    for (size_t i = 0; i < polygon.size(); ++i)
    {
        auto top = pixelOfCorner (polygon[i]);
        auto bottom = pixelOfCorner (polygon[(i + 1) % polygon.size()]);

        if (top.y == bottom.y)
            continue;

        if (top.y > bottom.y)
            std::swap (top, bottom);

        auto& edges = edgesByTop[top.y];
        edges.insert (edges.begin(), { bottom.y, top.x, bottom.x - top.x, bottom.y - top.y });
    }

    std::list<Edge> active;

    if (edgesByTop.empty())
        return;

    for (int y = edgesByTop.begin()->first; y < mask.height && ! (active.empty() && edgesByTop.empty()); ++y)
    {
        active.remove_if ([y] (const Edge& edge) { return edge.bottom == y; });

        for (auto& edge : active)
            edge.step();

        if (const auto starting = edgesByTop.find (y); starting != edgesByTop.end())
        {
            for (auto& edge : starting->second)
                active.insert (std::find_if (active.begin(), active.end(),
                                             [&] (const Edge& other) { return edge.belongsBefore (other); }),
                               edge);

            edgesByTop.erase (starting);
        }

        if (y < 0)
            continue;

        for (auto first = active.begin(); first != active.end() && std::next (first) != active.end();
             std::advance (first, 2))
        {
            const int left = jmax (first->x + 1, 0), right = jmin (std::next (first)->x - 1, mask.width - 1);

            if (left <= right)
                std::memset (mask.getRowPointer (y) + left, value, (size_t) (right - left + 1));
        }
    }
}

void drawPolylineInImage (const std::vector<SxPoint>& line, SxImageRgbaBytes& picture)
{
    auto thinned = line;
    thinPolyline (thinned, 1.0f);

    for (size_t i = 2; i < thinned.size(); ++i)
        picture.drawLine (thinned[i - 1], thinned[i], white);
}

void drawPolylineInMask (const std::vector<SxPoint>& line, SxImageAlphaByte& mask)
{
    auto thinned = line;
    thinPolyline (thinned, 1.0f);

    for (size_t i = 2; i < thinned.size(); ++i)
        mask.drawLine (thinned[i - 1], thinned[i], 255);
}

void SxEllipseShape::renderFalloffMask (SxImageAlphaByte& mask, bool invert, bool boundsOnly)
{
    updateAngleCache();
    const auto bounds = getPixelBounds();
    const auto area = PixelArea::ofSet (boundsOnly ? &bounds : nullptr, mask.width, mask.height);

    for (int y = area.top; y <= area.bottom; ++y)
    {
        for (int x = area.left; x <= area.right; ++x)
        {
            const auto falloff = falloffAt (*this, x, y);
            const auto dither = (randomUnitFloat() - 0.5f) * 3;
            mask.getRowPointer (y)[x] =
                (uint8) jlimit (0.0f, 255.0f, dither + (invert ? 1 - falloff : falloff) * 255.0f);
        }
    }
}

void SxEllipseShape::drawOutlineInMask (SxImageAlphaByte& mask, bool erase)
{
    updateAngleCache();
    walkRim (*this, 30.0f, 0.5f,
             [&] (const SxPoint& from, const SxPoint& to) { mask.drawLine (from, to, erase ? 0 : 255); });
}

void SxEllipseShape::drawOutlineInImage (SxImageRgbaBytes& picture, bool erase)
{
    updateAngleCache();
    walkRim (*this, 5.0f, MathConstants<float>::twoPi,
             [&] (const SxPoint& from, const SxPoint& to)
             { picture.drawLine (from, to, erase ? transparent : white); });
}

void SxEllipseShape::drawHandlesInImage (SxImageRgbaBytes& picture, bool erase, int dotRadius, int crossHalfLength,
                                         bool drawCentre)
{
    updateAngleCache();
    const auto colour = erase ? transparent : white;
    const auto cross = (float) crossHalfLength, dot = (float) dotRadius;

    if (crossHalfLength > 0)
    {
        picture.drawLine ({ center.x, center.y - cross }, { center.x, center.y + cross }, colour);
        picture.drawLine ({ center.x - cross, center.y }, { center.x + cross, center.y }, colour);
    }

    if (drawCentre)
    {
        picture.fillCircle (center, dot + 1, erase ? transparent : black);
        picture.fillCircle (center, dot, colour);
    }

    for (int handle = 0; handle < 4; ++handle)
        picture.fillCircle (getHandlePosition (handle), dot, colour);
}

void SxEllipseShape::renderFalloffInImage (SxImageRgbaBytes& picture, SxRgbaPixel colour, bool invert)
{
    updateAngleCache();

    for (int y = 0; y < picture.height; ++y)
    {
        for (int x = 0; x < picture.width; ++x)
        {
            const auto falloff = falloffAt (*this, x, y);
            auto covering = colour;
            covering.alpha = (uint8) ((float) colour.alpha * (invert ? 1 - falloff : falloff));
            blendPixelOver (picture.getRowPointer (y)[x], covering);
        }
    }
}
