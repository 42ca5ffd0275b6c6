#include "engine/render/basics/RenderBuffer.h"

namespace KelvaneAssemblyRender
{
namespace
{
constexpr int runLength = 128;

/** Blurs lines that lie side by side in memory; "step" pixels lead from one place of a line to the next. */
void blurLines (const StoredRgb* in, StoredRgb* out, int numLines, int lineLength, size_t step, int radius)
{
    const auto at = [&] (int i) { return in + (size_t) jlimit (0, lineLength - 1, i) * step; };
    const auto count = (float) (2 * radius + 1);

    for (const auto channel : { &StoredRgb::r, &StoredRgb::g, &StoredRgb::b })
    {
        std::array<float, runLength> sums {};

        for (int i = -radius; i <= radius; ++i)
            for (int line = 0; line < numLines; ++line)
                sums[(size_t) line] += at (i)[line].*channel;

        for (int i = 0; i < lineLength; ++i)
        {
            const auto *entering = at (i + radius + 1), *leaving = at (i - radius);

            for (int line = 0; line < numLines; ++line)
            {
                out[(size_t) i * step + (size_t) line].*channel = sums[(size_t) line] / count;
                sums[(size_t) line] += entering[line].*channel - leaving[line].*channel;
            }
        }
    }
}

int countRuns (int width) { return (width + runLength - 1) / runLength; }
}

void RenderBuffer::fill (const Workers& workers, const std::function<void (const PixelRun&)>& fillRun)
{
    const auto runsPerRow = countRuns (width);

    workers.forEach (runsPerRow * height,
                     [&] (int run)
                     {
                         const auto row = run / runsPerRow, begin = run % runsPerRow * runLength;
                         fillRun ({ row, begin, jmin (begin + runLength, width), getRow (row) });
                     });
}

void boxBlur (RenderBuffer& image, int radius, const Workers& workers)
{
    RenderBuffer across (image.width, image.height);

    workers.forEach (image.height,
                     [&] (int y) { blurLines (image.getRow (y), across.getRow (y), 1, image.width, 1, radius); });

    workers.forEach (countRuns (image.width),
                     [&] (int run)
                     {
                         const auto x = run * runLength;
                         blurLines (across.getRow (0) + x, image.getRow (0) + x, jmin (runLength, image.width - x),
                                    image.height, (size_t) image.width, radius);
                     });
}

RenderBuffer blurred (RenderBuffer image, int radius, const Workers& workers)
{
    for (int pass = 0; pass < 3; ++pass)
        boxBlur (image, radius, workers);

    return image;
}
}
