#include "dormant/effects/cimg/TensorField.h"
#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/support/SxShortPlane.h"

namespace
{
/** For each of a picture's columns or rows the one of a field that is stretched over it. */
std::vector<int> stretchedIndices (int size, int fieldSize)
{
    std::vector<int> indices;

    for (int64 i = 0; i < size; ++i)
        indices.push_back ((int) (i * fieldSize / size));

    return indices;
}

/** One explicit step in place: later pixels see the new values of the earlier ones. */
void diffuse (SxShortPlane& plane, const TensorField& tensors, float tensorScale)
{
    const auto columns = stretchedIndices (plane.width, tensors.getWidth()),
               rows = stretchedIndices (plane.height, tensors.getHeight());

    for (int y = 0; y < plane.height; ++y)
    {
        const auto *above = plane.getRowPointer (jmax (y - 1, 0)),
                   *below = plane.getRowPointer (jmin (y + 1, plane.height - 1));
        auto* row = plane.getRowPointer (y);

        for (int x = 0; x < plane.width; ++x)
        {
            const int left = jmax (x - 1, 0), right = jmin (x + 1, plane.width - 1), i = columns[(size_t) x],
                      j = rows[(size_t) y];
            const auto dxx = (float) (row[right] + row[left] - 2 * row[x]),
                       dyy = (float) (below[x] + above[x] - 2 * row[x]);
            const float dxy = 0.25f * (float) (below[right] + above[left] - above[right] - below[left]);
            const float flow =
                pixelAt (tensors.a, i, j) * dxx + 2 * pixelAt (tensors.b, i, j) * dxy + pixelAt (tensors.c, i, j) * dyy;
            row[x] = (uint16) jlimit (0, 65535, toInt (row[x] + 0.3f * tensorScale * flow));
        }
    }
}

/** Where the tensors turn one direction: steps of 1.1 pixels, kept in 64ths around 128. */
class Directions
{
public:
    Directions (const TensorField& tensors, const SxImageRgbaBytes& image, double degrees)
        : codes (tensors.getWidth(), tensors.getHeight())
        , columns (stretchedIndices (image.width, codes.width))
        , rows (stretchedIndices (image.height, codes.height))
    {
        const auto vx = (float) std::cos (degreesToRadians (degrees)),
                   vy = (float) std::sin (degreesToRadians (degrees));

        pixelsOf (codes, tensors.a, tensors.b, tensors.c)
            .forEach (
                [=] (Point<uint8>& code, float a, float b, float c)
                {
                    const Point turned (a * vx + b * vy, b * vx + c * vy);
                    const auto step = turned * 1.1f / lengthOf (turned);
                    code = { toByte (step.x * 64 + 128), toByte (step.y * 64 + 128) };
                });
    }

    Point<float> at (int x, int y) const
    {
        return (pixelAt (codes, columns[(size_t) x], rows[(size_t) y]).toFloat() - Point (128.0f, 128.0f)) / 64.0f;
    }

    static float lengthOf (Point<float> p) { return std::sqrt (p.x * p.x + 0.00001f + p.y * p.y); }

private:
    Plane<Point<uint8>> codes;
    std::vector<int> columns, rows;
};

using ColourSum = std::array<float, 3>;

/** Adds the mean colour on a walk of that many steps, which takes in at least its start. */
void addMeanAlong (ColourSum& total, const SxImageRgbaBytes& image, const Directions& directions, Point<float> position,
                   int steps)
{
    const Point last ((float) image.width - 1, (float) image.height - 1);
    int sums[3] = {}, count = 0;

    do
    {
        const int x = (int) (position.x + 0.5f), y = (int) (position.y + 0.5f);
        const auto pixel = pixelAt (image, x, y);
        sums[0] += pixel.red;
        sums[1] += pixel.green;
        sums[2] += pixel.blue;
        position += directions.at (x, y);
    } while (++count < steps && position.x >= 0 && position.y >= 0 && position.x <= last.x && position.y <= last.y);

    for (size_t i = 0; i < total.size(); ++i)
        total[i] += (float) sums[i] / (float) count;
}
}

void SxImageAlphaByte::tensorDiffusion (float strength, const TensorField* tensors)
{
    const auto own = tensors == nullptr ? makeReducedDiffusionTensors (*this, 700) : TensorField();
    const auto& field = tensors == nullptr ? own : *tensors;

    if (field.a.getNumPixels() == 0)
        return;

    // The step stays stable only for tensors up to about 1.5: larger ones are applied in parts.
    const float scale = tensors == nullptr ? (float) width / (float) own.getWidth() : 1;
    const int parts = jmax (1, (int) std::ceil (scale / 1.5f));
    SxShortPlane plane (*this);

    // Beyond a sweep for each pixel of the longer side, more would only take longer.
    const int sweeps = 1 + jlimit (0, jmax (width, height), toInt (strength * 12 * sizeScale (*this)));

    for (int64 left = (int64) parts * sweeps; left > 0; --left)
        diffuse (plane, field, scale / (float) parts);

    pixelsOf (*this, plane).forEach ([] (uint8& out, uint16 in) { out = (uint8) (in >> 8); });
}

void SxImageRgbaBytes::tensorDiffusion (float strength)
{
    const auto tensors = makeDiffusionTensors (SxImageAlphaByte (*this));
    SxImageAlphaByte colours[] { { width, height }, { width, height }, { width, height } };

    for (int i = 0; i < 3; ++i)
        extractChannel (colours[i], i + 1);

    parallelFor (3, [&] (int i) { colours[i].tensorDiffusion (strength, &tensors); });

    for (int i = 0; i < 3; ++i)
        insertChannel (colours[i], i + 1);
}

void lineIntegralBlur (SxImageRgbaBytes& image, const TensorField& tensors, float amplitude, float stepLength,
                       float angleStepDegrees, float precision, const SxImageAlphaByte* weights)
{
    if (tensors.a.getNumPixels() == 0 || (weights != nullptr && weights->getNumPixels() == 0))
        return;

    constexpr int mostSteps = 1 << 16;
    const double angleStep = angleStepDegrees >= 1 ? jmin (angleStepDegrees, 360.0f) : 1;
    const float reach = std::sqrt (2 * amplitude) * precision;
    Plane<ColourSum> totals (image.width, image.height);
    float numDirections = 0;

    for (double degrees = 360 % (int) angleStep * 0.5; degrees < 360; degrees += angleStep, ++numDirections)
    {
        const Directions directions (tensors, image, degrees);

        const auto walk = [&] (int x, int y)
        {
            const float weight = weights != nullptr ? (float) clampedPixel (*weights, x, y) / 255 : 1;
            const float length = Directions::lengthOf (directions.at (x, y)) * reach * weight;
            addMeanAlong (pixelAt (totals, x, y), image, directions, { (float) x, (float) y },
                          jmin (mostSteps, toInt (std::ceil (length / stepLength))));
        };

        forEachPosition (areaOf (nullptr, image), walk, 16);
    }

    pixelsOf (image, totals)
        .forEach (
            [=] (SxRgbaPixel& p, const ColourSum& total)
            {
                p = { p.alpha, toByte (total[0] / numDirections), toByte (total[1] / numDirections),
                      toByte (total[2] / numDirections) };
            });
}

void SxImageRgbaBytes::anisotropicBlurCImg (float amplitude, float stepLength, float angleStepDegrees, float precision,
                                            const TensorField* tensors, const SxImageAlphaByte* weights)
{
    const auto own = tensors == nullptr ? makeDiffusionTensors (SxImageAlphaByte (*this)) : TensorField();
    lineIntegralBlur (*this, tensors == nullptr ? own : *tensors, amplitude, stepLength, angleStepDegrees, precision,
                      weights);
}
