#include "dormant/effects/records/MaskTracing.h"

#include "dormant/effects/support/PixelLoops.h"
#include "framework/image/GeometryDrawing.h"

#include <potracelib.h>

namespace
{
constexpr int bitsPerWord = 8 * sizeof (potrace_word);

/** One bit for each pixel, the leftmost in a word's highest bit. */
struct TraceBitmap
{
    void set (int x, int y)
    {
        record.map[(size_t) y * (size_t) record.dy + (size_t) (x / bitsPerWord)] |=
            (potrace_word) 1 << (bitsPerWord - 1 - x % bitsPerWord);
    }

    HeapBlock<potrace_word> words;
    potrace_bitmap_t record;
};

/** All bits clear; null when there is no memory for it. */
std::unique_ptr<TraceBitmap> newTraceBitmap (int width, int height)
{
    auto bitmap = std::make_unique<TraceBitmap>();
    const int wordsPerRow = (width + bitsPerWord - 1) / bitsPerWord;
    bitmap->words.calloc ((size_t) wordsPerRow * (size_t) height);
    bitmap->record = { width, height, wordsPerRow, bitmap->words };
    return bitmap->words != nullptr ? std::move (bitmap) : nullptr;
}

struct TraceSettings
{
    int turdSize, low, high;
    float alphaMax = 1;
    int margin = 0; // of pixels that count as clear
};

/** Calls use (path) for each traced path. */
template <class Use>
void tracePaths (const SxImageAlphaByte& mask, const TraceSettings& settings, Use&& use)
{
    const auto bitmap = mask.getNumPixels() > 0 ? newTraceBitmap (mask.width, mask.height) : nullptr;

    if (bitmap == nullptr)
        return;

    const auto band = settings.low == traceByThreshold ? std::pair (76, 255) : std::pair (settings.low, settings.high);
    const int margin = settings.margin;

    forEachPosition ({ margin, margin, mask.width - 1 - margin, mask.height - 1 - margin },
                     [&] (int x, int y)
                     {
                         if (const int value = pixelAt (mask, x, y); value >= band.first && value <= band.second)
                             bitmap->set (x, y);
                     });

    const std::unique_ptr<potrace_param_t, void (*) (potrace_param_t*)> parameters (potrace_param_default(),
                                                                                    potrace_param_free);

    if (parameters == nullptr)
    {
        std::fprintf (stderr, "Cannot prepare the outline tracing: %s\n", std::strerror (errno));
        return;
    }

    parameters->turdsize = settings.turdSize;
    parameters->alphamax = settings.alphaMax;
    const std::unique_ptr<potrace_state_t, void (*) (potrace_state_t*)> state (
        potrace_trace (parameters.get(), &bitmap->record), potrace_state_free);

    if (state == nullptr || state->status != POTRACE_STATUS_OK)
    {
        std::fprintf (stderr, "Cannot trace the mask: %s\n", std::strerror (errno));
        return;
    }

    for (auto* path = state->plist; path != nullptr; path = path->next)
        if (path->curve.n > 0)
            use (*path);
}

SxPoint toPoint (const potrace_dpoint_t& point) { return { (float) point.x, (float) point.y }; }

SxBezierCurve openCurveOf (const potrace_path_t& path)
{
    const auto& traced = path.curve;
    SxBezierCurve curve;
    curve.PositivePath = path.sign == '+';
    curve.nodes.push_back (SxBezierPoint::corner (toPoint (traced.c[traced.n - 1][2])));

    for (int i = 0; i < traced.n; ++i)
    {
        const auto middle = toPoint (traced.c[i][1]), end = toPoint (traced.c[i][2]);

        if (traced.tag[i] == POTRACE_CORNER)
        {
            curve.nodes.push_back (SxBezierPoint::corner (middle));
            curve.nodes.push_back (SxBezierPoint::corner (end));
        }
        else
        {
            curve.nodes.back().mHandle2 = toPoint (traced.c[i][0]);
            curve.nodes.push_back ({ end, middle, end });
        }
    }

    return curve;
}

SxBezierCurve closedCurveOf (const potrace_path_t& path)
{
    const auto& traced = path.curve;
    SxBezierCurve curve;
    curve.Closed = true;
    curve.PositivePath = path.sign == '+';

    for (int i = 0; i < traced.n; ++i)
    {
        const int next = (i + 1) % traced.n;
        const auto end = toPoint (traced.c[i][2]), middle = toPoint (traced.c[i][1]);
        const auto outgoing = traced.tag[next] == POTRACE_CORNER ? end : toPoint (traced.c[next][0]);

        if (traced.tag[i] == POTRACE_CORNER)
            curve.nodes.push_back (SxBezierPoint::corner (middle));

        curve.nodes.push_back ({ end, traced.tag[i] == POTRACE_CORNER ? end : middle, outgoing });
    }

    return curve;
}

void smoothCurve (SxBezierCurve& curve, float smoothing)
{
    for (size_t i = 1; i + 1 < curve.nodes.size(); ++i)
    {
        const auto middle = pointMidpoint (curve.nodes[i - 1].mAnchor, curve.nodes[i + 1].mAnchor);
        auto& anchor = curve.nodes[i].mAnchor;
        anchor = { (1 - smoothing) * anchor.x + smoothing * middle.x,
                   (1 - smoothing) * anchor.y + smoothing * middle.y };
    }

    curve.smoothHandles (smoothing);
    curve.smoothHandles (smoothing);
}
}

void traceMaskToBezierCurves (std::vector<SxBezierCurve>& curves, const SxImageAlphaByte& mask, int turdSize, int low,
                              int high, float alphaMax)
{
    tracePaths (mask, { turdSize, low, high, alphaMax }, [&] (auto& path) { curves.push_back (openCurveOf (path)); });
}

void traceMaskToClosedBezierCurves (std::vector<SxBezierCurve>& curves, const SxImageAlphaByte& mask, int turdSize,
                                    int low, int high)
{
    tracePaths (mask, { turdSize, low, high }, [&] (auto& path) { curves.push_back (closedCurveOf (path)); });
}

void smoothMaskByTracing (const SxImageAlphaByte& source, SxImageAlphaByte& dest, int turdSize, int low, int high,
                          float smoothing)
{
    tracePaths (source, { turdSize, low, high, 1, low == traceByThreshold ? 0 : 1 },
                [&] (auto& path)
                {
                    auto curve = closedCurveOf (path);
                    smoothCurve (curve, smoothing);

                    std::vector<SxPoint> polygon;
                    curve.flatten (polygon, 100);
                    fillPolygonInMask (polygon, dest, curve.PositivePath ? 255 : 0);
                });
}
