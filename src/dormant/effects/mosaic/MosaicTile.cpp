#include "dormant/effects/mosaic/MosaicTile.h"

#include "dormant/effects/noise/NoiseGenerator.h"

namespace
{
/** Calls use (from, to) for each side, in whole pixels times the scale, starting with the closing one. */
template <class Use>
void forEachSide (const MosaicPolygon& polygon, int scale, Use&& use)
{
    const auto corner = [&] (size_t i) { return polygon[i % polygon.size()].toInt() * scale; };

    for (size_t i = 0; i < polygon.size(); ++i)
        use (corner (i + polygon.size() - 1), corner (i));
}

/** Calls paint (x, y, coverage from 1 to 255, shade) for the picture's pixels under a tile. */
template <class Paint>
void forEachCoveredPixel (const MosaicPolygon& polygon, const MosaicFrame& frame, bool needsShade, Paint&& paint)
{
    const int scale = frame.settings.supersample ? 3 : 1;
    const MosaicSpans spans (polygon, scale);
    std::vector<BevelEdge> edges;

    if (needsShade)
        forEachSide (polygon, 1, [&] (auto from, auto to) { edges.push_back (makeBevelEdge (from, to, frame)); });

    const auto bounds = juce::Rectangle<float>::findAreaContainingPoints (polygon.data(), (int) polygon.size());
    const PixelArea area { (int) bounds.getX(), spans.top / scale, (int) bounds.getRight() + 1,
                           (spans.top + (int) spans.rows.size()) / scale - 1 };

    forEachPositionInOrder (
        area.within (frame.image.width, frame.image.height),
        [&] (int x, int y)
        {
            int covered = 0;

            for (int row = y * scale; row < (y + 1) * scale; ++row)
            {
                const auto span = spans.rows[(size_t) (row - spans.top)];
                covered += jmax (0, jmin (span.right, (x + 1) * scale) - jmax (span.left, x * scale));
            }

            if (covered > 0)
                paint (x, y, 255 * covered / squared (scale), bevelShade (edges, (float) x, (float) y, frame.settings));
        });
}

/** Both ends of the bevels' range have four equal bytes. */
int shaded (int level, float shade)
{
    return level
           + toInt ((float) (shade >= 0 ? MosaicFrame::highColour.alpha - level : level - MosaicFrame::lowColour.alpha)
                    * shade);
}

void store (SxImageRgbaBytes& image, int x, int y, SxRgbaPixel colour)
{
    if (image.contains (x, y))
        pixelAt (image, x, y) = colour;
}

void markInMask (const MosaicPolygon& polygon, SxImageAlphaByte* mask)
{
    if (mask == nullptr)
        return;

    std::vector<SxPoint> points;

    for (auto corner : polygon)
        points.emplace_back (corner.x, corner.y);

    mask->fillPolygon (points, 255);
}
}

MosaicSpans::MosaicSpans (const MosaicPolygon& polygon, int scale)
{
    if (polygon.empty())
        return;

    auto low = polygon.front().toInt() * scale, high = low;

    forEachSide (polygon, scale,
                 [&] (auto, Point<int> corner)
                 {
                     low = { jmin (low.x, corner.x), jmin (low.y, corner.y) };
                     high = { jmax (high.x, corner.x), jmax (high.y, corner.y) };
                 });

    top = low.y;
    rows.assign ((size_t) (high.y - low.y), { high.x, low.x });
    forEachSide (polygon, scale, [this] (auto from, auto to) { scanPolygonEdge (from, to); });
}

void MosaicSpans::scanPolygonEdge (Point<int> from, Point<int> to)
{
    if (from.y > to.y)
        std::swap (from, to);

    const float slope = (float) (to.x - from.x) / (float) jmax (1, to.y - from.y);
    float x = (float) from.x + slope * 0.5f;

    for (int y = from.y; y < to.y; ++y, x += slope)
    {
        auto& span = rows[(size_t) (y - top)];
        span = { jmin ((int) x, span.left), jmax ((int) x, span.right) };
    }
}

float nextMosaicDraw()
{
    static std::atomic<uint32> mosaicDrawCounter { 0 };
    return hashedRandomFloat ((int) ++mosaicDrawCounter, 0);
}

Point<float> centreOf (const MosaicPolygon& polygon)
{
    Point<float> sum;

    for (auto corner : polygon)
        sum += corner;

    return sum / (float) polygon.size();
}

void shrinkPolygon (MosaicPolygon& polygon, Point<float> centre, float factor)
{
    // Rounding must not move the corners of tiles that are to touch.
    if (factor != 1)
        for (auto& corner : polygon)
            corner = (corner - centre) * factor + centre;
}

BevelEdge makeBevelEdge (Point<int> from, Point<int> to, const MosaicFrame& frame)
{
    const auto side = (to - from).toDouble();
    const auto normal = (Point (-side.y, side.x) / jmax (1.0, side.getDistanceFromOrigin())).toFloat();
    return { (float) from.x, (float) from.y, normal.x, normal.y, normal.x * frame.lightX + normal.y * frame.lightY };
}

float bevelShade (const std::vector<BevelEdge>& edges, float x, float y, const MosaicSettings& settings)
{
    float sum = 0;

    for (auto& edge : edges)
    {
        float distance = std::abs ((y - edge.y0) * edge.normalY + (x - edge.x0) * edge.normalX);

        if (settings.bevelJitter)
            distance -= nextMosaicDraw() * distance;

        if (distance < 1)
            sum += edge.shade;
        else if (distance <= settings.bevelWidth)
            sum += (1 - distance / settings.bevelWidth) * edge.shade;
    }

    return sum * 0.25f;
}

void averageTileColour (const MosaicPolygon& polygon, float brightnessOffset, MosaicFrame& frame)
{
    int64 sums[4] = {}, count = 0;

    MosaicSpans (polygon).forEachPixel (frame.image,
                                        [&] (int x, int y)
                                        {
                                            for (int c = 0; c < 4; ++c)
                                                sums[c] += ((const uint8*) &pixelAt (frame.image, x, y))[c];

                                            ++count;
                                        });

    const auto mean = [&] (int c) { return toByte ((float) (sums[c] / count) + brightnessOffset); };

    if (count > 0)
        frame.tileColour = { mean (0), mean (1), mean (2), mean (3) };
}

void fillTile (const MosaicPolygon& polygon, MosaicFrame& frame)
{
    constexpr int low = MosaicFrame::lowColour.alpha;
    markInMask (polygon, frame.mask);

    forEachCoveredPixel (
        polygon, frame, frame.output != nullptr,
        [&] (int x, int y, int coverage, float shade)
        {
            if (frame.output == nullptr)
                store (frame.image, x, y, frame.settings.blackTiles ? greyPixel (255, 0) : frame.tileColour);
            else
                store (*frame.output, x, y,
                       mapChannels ([=] (int level)
                                    { return (coverage * shaded (level, shade) + (255 - coverage) * low) / 255; },
                                    frame.tileColour));
        });
}

void shadeTileInPlace (const MosaicPolygon& polygon, float brightnessOffset, MosaicFrame& frame)
{
    constexpr int low = MosaicFrame::lowColour.alpha;
    markInMask (polygon, frame.mask);

    forEachCoveredPixel (
        polygon, frame, true,
        [&] (int x, int y, int coverage, float shade)
        {
            const auto lit = [=] (int level)
            { return low + (coverage * (toByte ((float) shaded (level, shade) + brightnessOffset) - low) >> 8); };
            store (frame.output != nullptr ? *frame.output : frame.image, x, y,
                   mapChannels (lit, pixelAt (frame.image, x, y)));
        });
}
