#include "engine/vectorize/OutlineTracer.h"

#include "engine/vectorize/TraceStopped.h"

namespace
{
/** One bit for each pixel, the leftmost in the highest bit of a word. */
std::vector<potrace_word> makeBitmap (const cv::Mat& labels, int label, int wordsPerRow)
{
    constexpr int bitsPerWord = 8 * (int) sizeof (potrace_word);
    std::vector<potrace_word> words ((size_t) wordsPerRow * (size_t) labels.rows);

    for (int y = 0; y < labels.rows; ++y)
    {
        const auto* row = labels.ptr<int> (y);
        auto* bits = words.data() + (size_t) y * (size_t) wordsPerRow;

        for (int x = 0; x < labels.cols; ++x)
            if (row[x] == label)
                bits[x / bitsPerWord] |= (potrace_word) 1 << (bitsPerWord - 1 - x % bitsPerWord);
    }

    return words;
}

void addCurve (const potrace_curve_t& curve, Path& path)
{
    if (curve.n <= 0)
        return;

    const auto toPoint = [] (const potrace_dpoint_t& p) { return Point<double> (p.x, p.y).toFloat(); };
    path.startNewSubPath (toPoint (curve.c[curve.n - 1][2]));

    for (int i = 0; i < curve.n; ++i)
    {
        const auto& points = curve.c[i];

        if (curve.tag[i] == POTRACE_CORNER)
        {
            path.lineTo (toPoint (points[1]));
            path.lineTo (toPoint (points[2]));
        }
        else
        {
            path.cubicTo (toPoint (points[0]), toPoint (points[1]), toPoint (points[2]));
        }
    }

    path.closeSubPath();
}
} // namespace

OutlineTracer::OutlineTracer (int smallestArea, double smoothness, double tolerance)
    : parameters (potrace_param_default(), potrace_param_free)
{
    if (parameters == nullptr)
        throw TraceStopped { "There is not enough memory to trace this image." };

    parameters->turdsize = smallestArea;
    parameters->alphamax = smoothness;
    parameters->opttolerance = tolerance;
}

Path OutlineTracer::trace (const cv::Mat& labels, int label, const CancelCallback& cancelled) const
{
    constexpr int bitsPerWord = 8 * (int) sizeof (potrace_word);
    const auto wordsPerRow = (labels.cols + bitsPerWord - 1) / bitsPerWord;
    auto words = makeBitmap (labels, label, wordsPerRow);
    const potrace_bitmap_t bitmap { labels.cols, labels.rows, wordsPerRow, words.data() };

    const std::unique_ptr<potrace_state_t, void (*) (potrace_state_t*)> state (
        potrace_trace (parameters.get(), &bitmap),
        [] (auto* s)
        {
            if (s != nullptr)
                potrace_state_free (s);
        });
    throwIfCancelled (cancelled);

    if (state == nullptr || state->status != POTRACE_STATUS_OK)
        throw TraceStopped { "Tracing failed. Try a lower detail level." };

    Path outline;
    outline.setUsingNonZeroWinding (false);

    for (auto* path = state->plist; path != nullptr; path = path->next)
    {
        throwIfCancelled (cancelled);
        addCurve (path->curve, outline);
    }

    return outline;
}
