#include "dormant/effects/support/LineFilters.h"
#include "dormant/effects/support/SxFloatPlane.h"

namespace
{
/** Wider than any picture, and small enough for tables of weights. */
constexpr int largestRadius = 1 << 16;

/** One channel of a line, four bytes from pixel to pixel, under triangle weights. */
void stackBlurChannel (const uint8* in, uint8* out, int length, int radius)
{
    const auto at = [=] (int i) -> int64 { return in[4 * jlimit (0, length - 1, i)]; };
    const int64 totalWeight = squared ((int64) radius + 1);
    int64 sum = 0, falling = 0, rising = 0; // the values whose weights fall and rise with the next step

    for (int k = -radius; k <= radius; ++k)
    {
        sum += (radius + 1 - std::abs (k)) * at (k);
        (k <= 0 ? falling : rising) += at (k);
    }

    for (int i = 0; i < length; ++i)
    {
        out[4 * i] = (uint8) ((double) sum / (double) totalWeight);
        rising += at (i + radius + 1);
        sum += rising - falling;
        falling += at (i + 1) - at (i - radius);
        rising -= at (i + 1);
    }
}

/** Gaussian weights for the offsets -radius to radius - 1, kept as running totals: a run of equal values then costs one
    product. */
class RunGaussian
{
public:
    explicit RunGaussian (double size)
    {
        const double reach = jmin<double> (1.35f * size + 1, largestRadius), spread = reach * reach / std::log (255.0);
        radius = (int) std::ceil (reach);

        for (int i = -radius; i < radius; ++i)
            totals.push_back (totals.back() + (int) (255 * std::exp (-squared ((double) i) / spread)));
    }

    void operator() (const uint8* in, uint8* out, int length) const
    {
        std::vector<int> runEnds ((size_t) length, length + radius); // the last run goes on beyond the line

        for (int i = length - 2; i >= 0; --i)
            runEnds[(size_t) i] = in[i] == in[i + 1] ? runEnds[(size_t) i + 1] : i + 1;

        const int64* totalBefore = totals.data() + radius;

        for (int i = 0; i < length; ++i)
        {
            int64 sum = 0;

            for (int offset = -radius; offset < radius;)
            {
                const int at = jmax (0, i + offset), next = jmin (radius, runEnds[(size_t) at] - i);
                sum += in[at] * (totalBefore[next] - totalBefore[offset]);
                offset = next;
            }

            out[i] = (uint8) (sum / totals.back());
        }
    }

private:
    int radius;
    std::vector<int64> totals { 0 };
};

/** The first steps of the pixel line that leaves (0, 0) at that angle; each one advances along the longer axis. */
std::vector<Point<int>> stepsAlong (int length, float angle, int mostSteps)
{
    const int dx = toInt (std::cos (angle) * (float) length), dy = toInt (std::sin (angle) * (float) length);
    const int64 major = jmax (std::abs (dx), std::abs (dy)), minor = jmin (std::abs (dx), std::abs (dy));
    Point<int> majorStep (dx < 0 ? -1 : 1, 0), minorStep (0, dy < 0 ? -1 : 1), position;

    if (std::abs (dy) > std::abs (dx))
        std::swap (majorStep, minorStep);

    std::vector<Point<int>> steps;

    for (int64 error = 2 * minor - major; (int) steps.size() < jmin (length, mostSteps); error += 2 * minor)
    {
        steps.push_back (position);
        position += majorStep;

        if (error >= 0)
        {
            position += minorStep;
            error -= 2 * major;
        }
    }

    return steps;
}

/** Sums pixels, the colours weighted by alpha. */
struct WeightedSum
{
    void add (SxRgbaPixel p)
    {
        alpha += p.alpha;
        red += p.alpha * p.red;
        green += p.alpha * p.green;
        blue += p.alpha * p.blue;
        ++count;
    }

    void writeTo (SxRgbaPixel& p) const
    {
        p.alpha = (uint8) (alpha / count);

        if (p.alpha != 0)
            p = { p.alpha, (uint8) (red / alpha), (uint8) (green / alpha), (uint8) (blue / alpha) };
    }

    int64 alpha = 0, red = 0, green = 0, blue = 0, count = 0;
};
}

void SxImageRgbaBytes::stackBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float radius)
{
    dest.copyPixelsFrom (source);

    if (! (radius >= 1))
        return;

    const auto blurLine =
        [whole = jmin (toInt (radius), largestRadius)] (const SxRgbaPixel* in, SxRgbaPixel* out, int length)
    {
        for (int channel = 0; channel < 4; ++channel)
            stackBlurChannel ((const uint8*) in + channel, (uint8*) out + channel, length, whole);
    };

    filterRows (dest, blurLine);
    filterColumns (dest, blurLine);
}

void SxFloatPlane::cosineWindowBlurInto (const SxFloatPlane& source, SxFloatPlane& dest, float radius,
                                         const SxRect* rect)
{
    const Unchanged input (source, dest);
    const auto area = areaOf (rect, source, dest);
    const int whole = jlimit (0, largestRadius, toInt (radius + 0.5f));
    std::vector<float> weights;

    if (area.isEmpty())
        return;

    for (int i = 0; i <= whole; ++i)
        weights.push_back ((std::cos ((float) i / (float) (whole + 1) * 3.141592f) + 1) * 0.5f);

    // Calls add (index, weight) over the window and returns the sum of the weights.
    const auto overWindow = [&] (int middle, int size, auto&& add)
    {
        float total = 0;

        for (int i = jmax (0, middle - whole); i <= jmin (size - 1, middle + whole); ++i)
        {
            add (i, weights[(size_t) std::abs (i - middle)]);
            total += weights[(size_t) std::abs (i - middle)];
        }

        return total;
    };

    const int left = jmax (0, area.left - whole), right = jmin (source.width - 1, area.right + whole);

    forEachRow (area.top, area.bottom, (int64) area.getWidth() * (whole + 1),
                [&] (int y)
                {
                    std::vector<float> columns ((size_t) source.width);

                    const float columnWeight = overWindow (y, source.height,
                                                           [&] (int row, float weight)
                                                           {
                                                               for (int x = left; x <= right; ++x)
                                                                   columns[(size_t) x] +=
                                                                       weight * pixelAt (*input, x, row);
                                                           });

                    for (int x = area.left; x <= area.right; ++x)
                    {
                        float sum = 0;
                        const float rowWeight =
                            overWindow (x, source.width,
                                        [&] (int column, float weight) { sum += weight * columns[(size_t) column]; });
                        pixelAt (dest, x, y) = sum / (rowWeight * columnWeight);
                    }
                });
}

void SxImageAlphaByte::gaussianBlur (double size)
{
    if (! (size > 0))
        return;

    const RunGaussian gaussian (size);
    filterColumns (*this, gaussian);
    filterRows (*this, gaussian);
}

void SxImageRgbaBytes::motionBlurInto (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, float length,
                                       float angleRadians, bool twoSided)
{
    const auto steps = stepsAlong (toInt (length), angleRadians, jmax (source.width, source.height));

    if (steps.empty())
        return;

    const Unchanged input (source, dest);

    const auto blurPixel = [&] (int x, int y)
    {
        WeightedSum sum;

        for (int sign = 1; sign >= (twoSided ? -1 : 1); sign -= 2)
        {
            for (auto step : steps)
            {
                if (! input->contains (x + sign * step.x, y + sign * step.y))
                    break;

                sum.add (pixelAt (*input, x + sign * step.x, y + sign * step.y));
            }
        }

        sum.writeTo (pixelAt (dest, x, y));
    };

    forEachPosition (areaOf (nullptr, source, dest), blurPixel, (int64) steps.size());
}
