#include "dormant/shading/strokes/PencilStrokes.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/records/SxBezierCurve.h"
#include "dormant/effects/records/SxBrush.h"
#include "dormant/shading/strokes/SketchLines.h"
#include "framework/image/ResampleMode.h"

namespace
{
constexpr float widestGap = 5, sharpestTurnRadians = 0.875f, shortestLoneSegment = 10;

/** Finds the segments that continue one another, without trying them all: they are filed by the cell they start in. */
class Chainer
{
public:
    explicit Chainer (const std::vector<SxSegment>& segmentsToChain)
        : segments (segmentsToChain)
    {
        for (auto& segment : segments)
        {
            starts[cellOf (segment.mPt1, 0, 0)].push_back (directions.size());
            directions.push_back (std::atan2 (segment.mPt2.x - segment.mPt1.x, segment.mPt2.y - segment.mPt1.y));
        }
    }

    /** Goes through the list twice and takes every segment that continues the one taken last. */
    SxBezierCurve chainFrom (size_t last) const
    {
        SxBezierCurve chain;
        chain.nodes = { { segments[last].mPt1 }, { segments[last].mPt2 } };

        for (int pass = 0; pass < 2; ++pass)
        {
            for (auto next = findNext (last, 0); next < segments.size(); next = findNext (last, next + 1))
            {
                chain.nodes.push_back ({ segments[next].mPt2 });
                last = next;
            }
        }

        return chain;
    }

private:
    static int64 cellOf (const SxPoint& point, int right, int down)
    {
        return (int64) (toInt (std::floor (point.y / widestGap)) + down) * ((int64) 1 << 32)
               + toInt (std::floor (point.x / widestGap)) + right;
    }

    /** The first from an index on, or the length of the list. */
    size_t findNext (size_t last, size_t from) const
    {
        const auto& end = segments[last].mPt2;
        auto found = segments.size();

        for (int down : { -1, 0, 1 })
            for (int right : { -1, 0, 1 })
                if (const auto cell = starts.find (cellOf (end, right, down)); cell != starts.end())
                    for (auto index : cell->second)
                        if (index >= from && index < found && pointDistance (end, segments[index].mPt1) < widestGap
                            && std::abs (directions[last] - directions[index]) < sharpestTurnRadians)
                            found = index;

        return found;
    }

    const std::vector<SxSegment>& segments;
    std::vector<float> directions;
    std::unordered_map<int64, std::vector<size_t>> starts;
};

void appendInFifths (std::vector<SxStroke>& strokes, const SxBezierCurve& chain, const SxImageRgbaBytes& colours)
{
    constexpr size_t pieces = 5;
    std::vector<SxPoint> line;
    chain.resampleThroughAnchors (line, 5);

    for (size_t piece = 0; piece < pieces; ++piece)
    {
        const auto first = piece * line.size() / pieces,
                   last = jmin ((piece + 1) * line.size() / pieces, line.size() - 1);
        strokes.push_back (strokeOver (colours, { &line[first], &line[last] + 1 }));
    }
}

void findPencilSegments (std::vector<SxSegment>& segments, const SxImageAlphaByte& lines)
{
    lines.findLineSegments (segments, 5, 50, 4, 1);
}

/** One more than fits into a square of 1500 pixels. */
Point<int> outlineWorkingSize (int64 width, int64 height)
{
    constexpr int side = 1500;
    const auto fittedHeight = height * side / width;
    return fittedHeight <= side ? Point (side + 1, (int) fittedHeight + 1)
                                : Point ((int) (width * side / height) + 1, side + 1);
}
}

void appendChainedStrokes (std::vector<SxStroke>& strokes, const std::vector<SxSegment>& segments,
                           const SxImageRgbaBytes& colours, int density, int seed, float diameter)
{
    if (density <= 0)
        return;

    const Chainer chainer (segments);
    const auto step = (size_t) jmax (1, 1000 / density * 2 / 3), firstNew = strokes.size();
    auto shake = [seed, counter = 0]() mutable { return 5 * hashedRandomFloat (counter++, seed) - 2.5f; };

    for (size_t start = 0; start < segments.size(); start += step)
    {
        const auto &from = segments[start].mPt1, &to = segments[start].mPt2;

        if (auto chain = chainer.chainFrom (start); chain.nodes.size() > 2)
        {
            for (auto& node : chain.nodes)
            {
                node.mAnchor.y += shake();
                node.mAnchor.x += shake();
            }

            appendInFifths (strokes, chain, colours);
        }
        else if (pointDistance (from, to) > shortestLoneSegment)
        {
            strokes.push_back (strokeOver (colours, { { from.x, from.y }, to }));
        }
    }

    for (auto i = firstNew; i < strokes.size(); ++i)
        strokes[i].setDiameter (diameter);
}

void SxImageRgbaBytes::generatePencilStrokes (std::vector<SxStroke>& strokes, int density, int seed,
                                              float contrastRadius, const SxBrush& brush) const
{
    const auto detail = fineDetailOf (*this, 6);
    blendOverlay (*detail, *detail, *detail);

    std::vector<SxSegment> segments;
    findPencilSegments (segments, *findDarkLines (*this, contrastRadius, usualWhiteShare));
    findPencilSegments (segments, *findDarkLines (*detail, contrastRadius, usualWhiteShare));
    appendChainedStrokes (strokes, segments, *this, density, seed, brush.diameter);
}

void SxImageRgbaBytes::generateEdgePencilStrokes (std::vector<SxStroke>& strokes, int density, int seed, float detail,
                                                  const SxBrush& brush) const
{
    SxImageAlphaByte grey (*this), edges (*this);
    grey.buildEdgeMask (edges, 0.75f, detail, 0, true, (float) jmax (width, height) / 1400);

    std::vector<SxSegment> segments;
    findPencilSegments (segments, edges);
    appendChainedStrokes (strokes, segments, *this, density, seed, brush.diameter);
}

void SxImageRgbaBytes::traceOutlineStrokes (std::vector<SxStroke>& strokes, int density, int seed, float diameter,
                                            SxRgbaPixel colour, float detail) const
{
    if (getNumPixels() == 0)
        return;

    const auto size = outlineWorkingSize (width, height);
    SxImageRgbaBytes working (size.x, size.y);
    working.resampleFrom (*this, wholeRect (width, height), wholeRect (size.x, size.y), ResampleMode::bilinear);

    const auto firstNew = strokes.size();
    working.generateEdgePencilStrokes (strokes, density, seed, detail, SxBrush (std::trunc (diameter)));

    for (auto i = firstNew; i < strokes.size(); ++i)
    {
        strokes[i].rescale ({ (float) width, (float) height }, { (float) size.x, (float) size.y });
        strokes[i].setColor (colour);
    }
}
