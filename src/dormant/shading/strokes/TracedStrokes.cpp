#include "dormant/shading/strokes/TracedStrokes.h"

#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/records/MaskTracing.h"
#include "dormant/shading/strokes/SketchLines.h"

namespace
{
using Curves = std::vector<SxBezierCurve>;

constexpr int pictureSpeckPixels = 10, maskSpeckPixels = 5;
constexpr float cornerThreshold = 1;

void traceBright (Curves& curves, const SxImageAlphaByte& mask, int speckPixels)
{
    traceMaskToBezierCurves (curves, mask, speckPixels, traceByThreshold, 255, cornerThreshold);
}

float anchorLength (const SxBezierCurve& curve)
{
    float length = 0;

    for (size_t i = 1; i < curve.nodes.size(); ++i)
        length += pointDistance (curve.nodes[i - 1].mAnchor, curve.nodes[i].mAnchor);

    return length;
}

Curves tidied (Curves curves, float thinning, float tension, float minimumLength)
{
    Curves kept;

    for (auto& curve : curves)
    {
        if (thinning != 0)
            curve.thinByDistance (thinning);

        if (minimumLength != 0 && ! (anchorLength (curve) > minimumLength))
            continue;

        if (tension != 0)
            curve.smoothHandles (tension);

        kept.push_back (std::move (curve));
    }

    return kept;
}

/** Anchors stray by up to 2.5 pixels, less where they lie close together. */
template <class Random>
SxBezierCurve jittered (const SxBezierCurve& piece, Random& random)
{
    auto copy = piece;

    for (size_t i = 0; i < piece.nodes.size(); ++i)
    {
        const auto later = jmax (i, (size_t) 1);
        const float spacing = pointDistance (piece.nodes[later - 1].mAnchor, piece.nodes[later].mAnchor);
        const float freedom = jlimit (0.125f, 1.0f, spacing / 30);
        copy.nodes[i].mAnchor.x += (random() * 5 - 2.5f) * freedom;
        copy.nodes[i].mAnchor.y += (random() * 5 - 2.5f) * freedom;
    }

    return copy;
}

/** The curves in pieces, each followed by one to ten jittered copies. */
Curves redrawn (const Curves& curves)
{
    constexpr float pieceLength = 200;
    auto random = [counter = 0]() mutable { return hashedRandomFloat (counter++, 0); };
    Curves pieces;

    for (auto& curve : curves)
    {
        for (auto& piece : curve.splitByLength (pieceLength))
        {
            pieces.push_back (piece);

            for (int copies = (int) (random() * 10 + 1); copies > 0; --copies)
                pieces.push_back (jittered (piece, random));
        }
    }

    return pieces;
}

void appendWhole (std::vector<SxStroke>& strokes, const Curves& curves, const SxImageRgbaBytes& image, float steps)
{
    for (auto& curve : curves)
    {
        std::vector<SxPoint> line;
        curve.flatten (line, steps);

        if (! line.empty())
            strokes.push_back (strokeOver (image, std::move (line)));
    }
}

void appendInPieces (std::vector<SxStroke>& strokes, const Curves& curves, const SxImageRgbaBytes& image)
{
    constexpr float pieceLength = 20, steps = 5;
    std::vector<std::vector<SxPoint>> lines;
    std::vector<SxStroke> pieces;

    for (auto& curve : curves)
        curve.splitIntoPolylines (lines, pieceLength, steps);

    for (auto& line : lines)
        pieces.emplace_back().mLine = std::move (line);

    colorStrokesFromImage (image, pieces);
    std::move (pieces.begin(), pieces.end(), std::back_inserter (strokes));
}
}

void traceJitteredEdgeStrokes (const SxImageRgbaBytes& image, std::vector<SxStroke>& strokes, float thinning,
                               float tension, float minimumLength)
{
    SxImageAlphaByte edges (image.width, image.height);
    SxImageRgbaBytes::localContrastMaskInto (image, edges, (float) image.width / 1024 * 24, 0.95f, 0.05f);
    edges.adjustBrightnessContrast (edges, -0.25f, 0.95f);

    Curves curves;
    traceBright (curves, edges, pictureSpeckPixels);
    curves = redrawn (tidied (std::move (curves), thinning, tension, minimumLength));
    appendWhole (strokes, tidied (std::move (curves), 0, tension, minimumLength), image, 20);
}

void traceSketchStrokes (const SxImageRgbaBytes& image, std::vector<SxStroke>& strokes, float contrastRadius,
                         float thinning, float tension, float minimumLength)
{
    Curves curves;
    traceBright (curves, *findDarkLines (image, contrastRadius, usualWhiteShare), pictureSpeckPixels);
    traceBright (curves, *findDarkLines (*fineDetailOf (image, 3), contrastRadius, 0.236f), pictureSpeckPixels);
    appendWhole (strokes, tidied (std::move (curves), thinning, tension, minimumLength), image, 5);
}

void traceMaskStrokes (const SxImageRgbaBytes& image, const SxImageAlphaByte& mask, std::vector<SxStroke>& strokes,
                       float thinning, float tension, float minimumLength)
{
    Curves curves;
    traceBright (curves, mask, maskSpeckPixels);
    appendInPieces (strokes, tidied (std::move (curves), thinning, tension, minimumLength), image);
}

void traceMaskBandStrokes (const SxImageRgbaBytes& image, const SxImageAlphaByte& mask, int low, int high,
                           std::vector<SxStroke>& strokes)
{
    Curves curves;
    traceMaskToBezierCurves (curves, mask, maskSpeckPixels, low, high, cornerThreshold);
    appendInPieces (strokes, curves, image);
}
