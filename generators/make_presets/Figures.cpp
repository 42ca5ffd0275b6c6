#include "Figures.h"

#include "engine/sheetbuild/geometry/SheetPaths.h"

namespace
{
using Place = Point<float>;

float vary (Random& random, float low, float high) { return jmap (random.nextFloat(), low, high); }

/** Clockwise from upwards. */
Place towards (float angle, float length) { return { length * std::sin (angle), -length * std::cos (angle) }; }

Path makePolygon (const std::vector<Place>& corners)
{
    Path path;

    for (auto& corner : corners)
        &corner == &corners.front() ? path.startNewSubPath (corner) : path.lineTo (corner);

    path.closeSubPath();
    return path;
}

Path closeToGround (std::vector<Place> line)
{
    line.push_back ({ line.back().x, pageMM });
    line.push_back ({ line.front().x, pageMM });
    return makePolygon (line);
}

/** A Catmull-Rom spline. */
float getHeightAt (const Numbers& heights, float x)
{
    const int last = (int) heights.size() - 1;
    const float position = x / pageMM * (float) last, t = position - std::floor (position);
    const auto at = [&] (int step) { return heights[(size_t) jlimit (0, last, (int) position + step)]; };
    const float a = at (-1), b = at (0), c = at (1), d = at (2);
    return b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a))) / 2;
}

void addRockyLine (std::vector<Place>& line, Place end, Random& random)
{
    const auto start = line.back();
    const float length = start.getDistanceFrom (end);

    if (length < 7)
        return line.push_back (end);

    const auto middle = start + (end - start) * vary (random, 0.35f, 0.65f);
    addRockyLine (line, middle.translated (0, length * vary (random, -0.12f, 0.12f)), random);
    addRockyLine (line, end, random);
}

Path makeLeaf (Place stem, float angle, float length, float width)
{
    Path leaf;
    leaf.startNewSubPath (0, 0);
    leaf.cubicTo (width * 0.8f, -length * 0.25f, width * 0.55f, -length * 0.62f, 0, -length);
    leaf.cubicTo (-width * 0.55f, -length * 0.62f, -width * 0.8f, -length * 0.25f, 0, 0);
    leaf.closeSubPath();
    leaf.applyTransform (AffineTransform::rotation (angle).translated (stem));
    return leaf;
}

/** Grows a tree of about 100 in height, fork by fork. */
struct TreeGrower
{
    static constexpr float twigWidth = 1.3f; // what still holds when it is cut

    void grow (Place start, float angle, float length, float width, int forks)
    {
        constexpr int steps = 6;
        const float bend = vary (random, -0.07f, 0.07f), endWidth = jmax (twigWidth, width * 0.68f);

        for (int i = 0; i < steps; ++i)
        {
            angle += (i < steps / 2 ? bend : -bend) - angle * 0.012f;
            const auto end = start + towards (angle, length / steps);
            Path piece;
            piece.startNewSubPath (start);
            piece.lineTo (end);
            parts.push_back (makeStroke (piece, jmap ((float) i / (steps - 1), width, endWidth)));
            start = end;
        }

        for (float side : { -1.0f, 1.0f })
        {
            if (forks > 0)
                grow (start, angle + side * vary (random, 0.28f, 0.52f), length * vary (random, 0.68f, 0.86f), endWidth,
                      forks - 1);

            if (hasLeaves && forks <= 1)
                addLeaf (start - towards (angle, length * vary (random, 0.25f, 0.6f)), angle + side * 0.95f);
        }

        if (hasLeaves && forks == 0)
            addLeaf (start, angle);
    }

    void addLeaf (Place stem, float angle) { parts.push_back (makeLeaf (stem - towards (angle, 1), angle, 9, 3.8f)); }

    Random random;
    bool hasLeaves;
    std::vector<Path> parts;
};
}

Path makeHills (const Numbers& heights)
{
    std::vector<Place> line;

    for (float x = 0; x <= pageMM; x += 0.5f)
        line.push_back ({ x, getHeightAt (heights, x) });

    return closeToGround (line);
}

Path makeWoods (float treeHeight, const Numbers& heights)
{
    Random random (roundToInt (heights.front()));
    std::vector<Path> parts { makeHills (heights) };

    for (float x = 5; x < pageMM - 5; x += treeHeight * vary (random, 0.2f, 0.38f))
    {
        const float height = treeHeight * vary (random, 0.7f, 1.25f);
        auto& tree = parts.emplace_back (makeSpruce (random.nextInt()));
        tree.applyTransform (
            AffineTransform::scale (height / 100).translated (x, getHeightAt (heights, x) + height * 0.35f));
    }

    return fillPathHoles (unionPaths (parts));
}

Path makePeaks (const Numbers& points)
{
    Random random (roundToInt (points[1]));
    std::vector<Place> line { { points[0], points[1] } };

    for (size_t i = 2; i + 1 < points.size(); i += 2)
        addRockyLine (line, { points[i], points[i + 1] }, random);

    return closeToGround (line);
}

Path makeWaves (float y, float height, float count, float phase)
{
    const float length = pageMM / count;
    float x = (phase - 1) * length;
    Path sea;
    sea.startNewSubPath (x, pageMM);
    sea.lineTo (x, y);

    for (; x < pageMM; x += length)
    {
        sea.cubicTo (x + length * 0.3f, y, x + length * 0.42f, y - height * 1.25f, x + length * 0.8f,
                     y - height * 0.92f);
        sea.cubicTo (x + length * 0.64f, y - height * 0.6f, x + length * 0.74f, y, x + length, y);
    }

    sea.lineTo (x, pageMM);
    sea.closeSubPath();

    Path page;
    page.addRectangle (0.0f, 0.0f, pageMM, pageMM);
    return intersectPaths (sea, page);
}

// 100 high, standing on the origin.
Path makeSpruce (int seed)
{
    constexpr int tiers = 9;
    Random random (seed);
    std::vector<Place> outline;

    for (float side : { 1.0f, -1.0f })
    {
        std::vector<Place> half { { 0, -100 } };

        for (int tier = 1; tier <= tiers; ++tier)
        {
            const float share = std::pow ((float) tier / tiers, 1.15f);
            const float y = -95 + 81 * share + vary (random, -1.2f, 1.2f);
            const float reach = (2.5f + 20 * share) * vary (random, 0.85f, 1.12f);
            half.push_back ({ side * reach * 0.68f, y - 3.2f });
            half.push_back ({ side * reach, y });
            half.push_back ({ side * (tier < tiers ? reach * 0.42f : 2.2f), y - 0.6f });
        }

        half.push_back ({ side * 2.6f, 0 });
        side > 0 ? outline.insert (outline.end(), half.begin(), half.end())
                 : outline.insert (outline.end(), half.rbegin(), half.rend());
    }

    return makePolygon (outline);
}

Path makeTree (int seed, bool hasLeaves)
{
    TreeGrower grower { Random (seed), hasLeaves, {} };

    // Shorter boughs at the sides make a round crown.
    for (float angle : { -0.95f, -0.3f, 0.3f, 0.95f })
        grower.grow ({ angle * 1.5f, -30 }, angle, 26 - 12 * std::abs (angle), 4.6f, hasLeaves ? 3 : 4);

    grower.parts.push_back (Drawable::parseSVGPath ("M-14 0C-4 -4 -3 -16 -3.9 -31L3.9 -31C3 -16 4 -4 14 0Z"));
    return unionPaths (grower.parts);
}

Path makeCircle (float radius, float distance)
{
    Path circle;
    circle.addEllipse (Rectangle<float> (2 * radius, 2 * radius).withCentre (pageCentre.translated (0, -distance)));
    return circle;
}

Path makePetal (float from, float to, float width)
{
    return makeLeaf (pageCentre.translated (0, -from), to > from ? 0 : MathConstants<float>::pi, std::abs (to - from),
                     width);
}

Path makeKite (float from, float widest, float to, float width)
{
    return makePolygon ({ pageCentre.translated (0, -from), pageCentre.translated (width / 2, -widest),
                          pageCentre.translated (0, -to), pageCentre.translated (-width / 2, -widest) });
}

Path makeStroke (const Path& line, float width)
{
    Path area;
    PathStrokeType (width, PathStrokeType::curved, PathStrokeType::rounded).createStrokedPath (area, line, {}, 10.0f);
    return area;
}
