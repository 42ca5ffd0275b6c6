#include "dormant/effects/quantiser/PlaneFilters.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
template <class Pick>
void filterCross (const float* source, float* dest, int width, int height, Pick pick)
{
    const auto at = [=] (int x, int y)
    { return source[(ptrdiff_t) jlimit (0, height - 1, y) * width + jlimit (0, width - 1, x)]; };

    forEachPosition (PixelArea::whole (width, height),
                     [&] (int x, int y)
                     {
                         dest[(ptrdiff_t) y * width + x] =
                             pick ({ at (x, y), at (x - 1, y), at (x + 1, y), at (x, y - 1), at (x, y + 1) });
                     });
}

/** Blurs the rows and writes them as columns. */
void blurRowsTurned (const float* source, float* dest, int width, int height, int radius)
{
    forEachRow (0, height - 1, width,
                [=] (int y)
                {
                    const float* row = source + (ptrdiff_t) y * width;
                    float sum = (float) radius * row[0];

                    for (int x = 0; x < radius; ++x)
                        sum += row[x];

                    for (int x = 0; x < width; ++x)
                    {
                        sum += row[jmin (x + radius, width - 1)] - row[jmax (x - radius, 0)];
                        dest[(ptrdiff_t) x * height + y] = sum / (float) (2 * radius);
                    }
                });
}
}

void maxFilterCross (const float* source, float* dest, int width, int height)
{
    filterCross (source, dest, width, height, [] (std::initializer_list<float> values) { return std::max (values); });
}

void minFilterCross (const float* source, float* dest, int width, int height)
{
    filterCross (source, dest, width, height, [] (std::initializer_list<float> values) { return std::min (values); });
}

void boxBlurFloatPlane (const float* source, float* temporary, float* dest, int width, int height, int radius)
{
    if (radius < 1 || radius > (jmin (width, height) - 1) / 2)
        return;

    blurRowsTurned (source, temporary, width, height, radius);
    blurRowsTurned (temporary, dest, height, width, radius);
}
