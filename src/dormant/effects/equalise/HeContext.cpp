#include "dormant/effects/equalise/HeContext.h"

#include "dormant/effects/support/PixelLoops.h"

namespace
{
// What stands for 1 in a field: window filters work in 32 bits, diffusion and raw fields in 16.
constexpr double wideUnit = 255.0 * (1 << 23), narrowUnit = 255.0 * (1 << 7);

using Diagnostic = HeParams::Diagnostic;

bool isRaw (const HeParams& params)
{
    return params.diagnosticMode == Diagnostic::rawCosine || params.diagnosticMode == Diagnostic::rawSine;
}
bool usesWindows (const HeParams& params) { return ! params.biasedDiffusion && ! isRaw (params); }

int largestHalfWidth (const HeBuffers& buffers) { return (buffers.greyImage.width - 2) / 2; }
int largestHalfHeight (const HeBuffers& buffers) { return (buffers.greyImage.height - 1) / 2; }

HeTermState heTermScales (const HeParams& params, const HeBuffers& buffers, int n, bool cosinePass)
{
    const auto& term = params.term (n);
    HeTermState state { n, cosinePass, cosinePass ? term.cosineWidth : term.sineWidth,
                        cosinePass ? term.cosineHeight : term.sineHeight };
    state.omega = (float) (2 * n - 1) * MathConstants<float>::pi / 255 * params.prescale * 0.5f;
    state.areaScale = narrowUnit;

    if (usesWindows (params))
    {
        state.halfWidth = jmin (state.halfWidth, largestHalfWidth (buffers));
        state.halfHeight = jmin (state.halfHeight, largestHalfHeight (buffers));
        state.areaScale = (float) (std::frexp (1.0 / (float) ((2.0 * state.halfWidth + 1) * (2 * state.halfHeight + 1)),
                                               &state.areaShift)
                                   * wideUnit);
        state.areaShift = -state.areaShift;
    }

    // Both scales share the larger exponent; the tiny sum keeps that of a zero out of the way.
    const auto scaled = [&] (double value) {
        return value * 255 / (usesWindows (params) ? wideUnit : narrowUnit) / heUnit
               + std::numeric_limits<float>::min();
    };
    const double coefficient = scaled (term.coefficient), addback = scaled (cosinePass ? 0 : term.addbackCoefficient);
    int exponent;
    std::frexp (jmax (std::abs (coefficient), std::abs (addback)), &exponent);

    state.coefficientScale = (float) (std::ldexp (coefficient, -exponent) * heUnit);
    state.addbackScale = (float) (std::ldexp (addback, -exponent) * heUnit);
    state.accumulateShift = jmax (1, (usesWindows (params) ? -22 : -6) - exponent);
    return state;
}

/** A function of the angle omega * (level - offset), for all levels that count. */
class LevelTable
{
public:
    template <class Function>
    LevelTable (const HeParams& params, const HeTermState& state, Function&& valueAt)
        : droppedBits (params.twoBytePrecision ? 0 : 8)
    {
        constexpr double most = std::numeric_limits<int32>::max();

        for (int level = 0; level < 65536; level += 1 << droppedBits)
        {
            const double value = valueAt (((float) level / 256 - params.inputOffset) * state.omega) + 0.5;
            values.push_back (std::isnan (value) ? 0 : (int32) jlimit (-most, most, value)); // above toInt's limit
        }
    }

    int32 operator[] (uint16 level) const { return values[(size_t) level >> droppedBits]; }

private:
    int droppedBits;
    std::vector<int32> values;
};

LevelTable heBuildFieldTable (const HeParams& params, const HeTermState& state, float scale)
{
    return { params, state, [&] (double angle) {
                return (state.cosinePass ? std::cos (angle) : std::sin (angle)) * (scale * state.areaScale);
            } };
}

LevelTable heBuildPixelTable (const HeParams& params, const HeTermState& state)
{
    return { params, state,
             [&] (double angle)
             {
                 return state.cosinePass ? std::sin (angle) * state.coefficientScale
                                         : state.addbackScale - std::cos (angle) * state.coefficientScale;
             } };
}

/** Window means of the field table's values. Near the border the first whole window stands in. */
void heBoxFilterField (const HeParams& params, const HeTermState& state, const Plane<uint16>& levels,
                       Plane<int32>& field)
{
    // The scale lets a row's sum just fit, and the shift makes room for the sum of the rows.
    const int width = field.width, height = field.height, w = state.halfWidth, h = state.halfHeight;
    int exponent;
    std::frexp (state.areaScale * (2.0 * w + 1) / wideUnit, &exponent);
    const int shift = state.areaShift - exponent;
    const auto table = heBuildFieldTable (params, state, std::ldexp (1.0f, -exponent));
    Plane<int32> rows (width, height);

    forEachRow (0, height - 1, width,
                [&] (int y)
                {
                    const auto* in = levels.getRowPointer (y);
                    auto* out = rows.getRowPointer (y);
                    int64 sum = 0;

                    for (int x = 0; x < 2 * w; ++x)
                        sum += table[in[x]];

                    for (int x = w; x < width - w; ++x)
                    {
                        sum += table[in[x + w]];
                        out[x] = (int32) (sum >> shift);
                        sum -= table[in[x - w]];
                    }

                    std::fill (out, out + w, out[w]);
                    std::fill (out + width - w, out + width, out[width - w - 1]);
                });

    std::vector<int32> sums ((size_t) width);
    const auto change = [&] (int y, auto operation)
    { std::transform (sums.begin(), sums.end(), rows.getRowPointer (y), sums.begin(), operation); };

    for (int y = 0; y <= 2 * h; ++y)
        change (y, std::plus());

    for (int y = 0; y < height; ++y)
    {
        if (y > h && y < height - h)
        {
            change (y - h - 1, std::minus());
            change (y + h, std::plus());
        }

        std::copy (sums.begin(), sums.end(), field.getRowPointer (y));
    }
}

void diffuseOnce (HeBuffers& buffers)
{
    const auto before = buffers.field;

    forEachPosition ({ 1, 1, before.width - 2, before.height - 2 },
                     [&] (int x, int y)
                     {
                         const auto weightFrom = [=] (const Plane<uint8>& bias)
                         { return bias.contains (x, y) ? 2 * pixelAt (bias, x, y) + 1 : 256; };
                         const auto at = [&] (int dx, int dy) { return pixelAt (before, x + dx, y + dy); };
                         const int right = weightFrom (buffers.biasHorizontal),
                                   below = weightFrom (buffers.biasVertical);
                         pixelAt (buffers.field, x, y) =
                             (at (1, 0) * right + at (-1, 0) * (512 - right) + at (0, 1) * below
                              + at (0, -1) * (512 - below) + at (0, 0) * 1024)
                             >> 11;
                     });
}

void heFilterField (const HeParams& params, const HeTermState& state, HeBuffers& buffers)
{
    const bool hasReference = params.separateReference && buffers.reference.width == buffers.field.width
                              && buffers.reference.height == buffers.field.height;
    const auto& levels = hasReference ? buffers.reference : buffers.greyImage;

    if (usesWindows (params))
        return heBoxFilterField (params, state, levels, buffers.field);

    const auto table = heBuildFieldTable (params, state, 1);
    pixelsOf (buffers.field, levels).forEach ([&table] (int32& out, uint16 level) { out = table[level]; });

    for (int sweep = 0; sweep < state.halfWidth && ! isRaw (params); ++sweep)
        diffuseOnce (buffers);
}

void heAccumulateTerm (const HeParams& params, const HeTermState& state, HeBuffers& buffers)
{
    const auto table = heBuildPixelTable (params, state);
    const int fieldShift = usesWindows (params) ? 16 : 0, shift = state.accumulateShift;

    pixelsOf (buffers.accumulator, buffers.field, buffers.greyImage)
        .forEach (
            [=, &table] (int16& sum, int32 mean, uint16 level) {
                sum = (int16) (sum
                               + (((int64) (mean >> fieldShift) * table[level] + ((int64) 1 << (shift - 1))) >> shift));
            });
}

void heApplyTerm (const HeParams& params, const HeTermState& state, HeBuffers& buffers)
{
    if (params.diagnosticMode == Diagnostic::none)
    {
        if (state.accumulateShift >= 32 || state.term > params.activeTerms)
            return;

        heFilterField (params, state, buffers);
        heAccumulateTerm (params, state, buffers);
    }
    else if (state.cosinePass == (params.diagnosticMode <= Diagnostic::filteredCosine))
    {
        heFilterField (params, state, buffers);
        pixelsOf (buffers.accumulator, buffers.field)
            .forEach ([shift = usesWindows (params) ? 17 : 1] (int16& out, int32 value)
                      { out = (int16) (value >> shift); });
    }
}

void startWithPassThrough (const HeParams& params, HeBuffers& buffers)
{
    const auto base =
        (float) (int16) toInt (64 * (-(255 - 2 * params.inputOffset) * params.addbackFactor - params.passFactor * 255));
    const int counted = params.twoBytePrecision ? 0xffff : 0xff00;
    buffers.field = { buffers.greyImage.width, buffers.greyImage.height };
    buffers.accumulator = { buffers.greyImage.width, buffers.greyImage.height };

    pixelsOf (buffers.accumulator, buffers.greyImage)
        .forEach ([=, scale = params.passFactor / 2] (int16& out, uint16 level)
                  { out = (int16) toInt ((float) (level & counted) * scale + base); });
}

bool hasRoomForWindows (const HeParams& params, const HeBuffers& buffers)
{
    const auto fits = [&] (const HeTerm& term)
    {
        return std::min ({ term.cosineWidth, term.sineWidth, term.cosineHeight, term.sineHeight,
                           largestHalfWidth (buffers), largestHalfHeight (buffers) })
               >= 1;
    };

    return ! usesWindows (params) || std::all_of (params.terms.begin(), params.terms.end(), fits);
}
}

HeContext heCreateContext (SxImageRgbaBytes& output, const SxImageRgbaBytes& input)
{
    HeContext context { { &input, &output } };
    context.buffers.greyImage = { input.width, input.height };

    pixelsOf (context.buffers.greyImage, input)
        .forEach ([] (uint16& out, SxRgbaPixel p)
                  { out = (uint16) (toByte (0.71516 * p.green + 0.212671 * p.red + 0.072169 * p.blue) << 8); });

    return context;
}

void heRun (HeContext& context)
{
    hePrepareSeries (context.params);
    heTrimAndReport (context.params);
    context.images.currentTerm = 0;

    while (heStep (context))
    {
    }
}

bool heStep (HeContext& context)
{
    auto& [images, params, buffers] = context;

    if (images.currentTerm == 0)
    {
        if (! hasRoomForWindows (params, buffers))
        {
            pixelsOf (*images.output, *images.input)
                .forEach ([] (SxRgbaPixel& out, SxRgbaPixel in) { out = withAlpha (in, out.alpha); });
            return false;
        }

        startWithPassThrough (params, buffers);
        images.currentTerm = params.firstTerm;
    }

    if (images.currentTerm > params.termCount)
    {
        heWriteOutput (images, params, buffers);
        images.currentTerm = 0;
        return false;
    }

    for (bool cosinePass : { true, false })
        heApplyTerm (params, heTermScales (params, buffers, images.currentTerm, cosinePass), buffers);

    ++images.currentTerm;
    return true;
}

void SxImageRgbaBytes::equalizeHistogramLocal (const SxImageRgbaBytes& input, float windowSize, float equalisation,
                                               float precision, float smoothing, float strength)
{
    constexpr int mostTerms = 1000; // far more than 256 levels can tell apart
    auto context = heCreateContext (*this, input);
    auto& params = context.params;

    params.windowWidth = params.windowHeight = jmin (toInt ((100 * windowSize + 10) * sizeScale (*this)), width - 1);
    params.heFactor = toUnit (1 - equalisation);
    params.termCount = jmin (toInt (15 * precision), mostTerms);
    params.smootherWidth = 100 * smoothing;
    params.passFactor = 1 - strength;
    params.ioType = HeParams::Io::colour;
    params.colourMode = 1;
    heRun (context);
}

void SxImageRgbaBytes::equalizeHistogramLocalDefault() { equalizeHistogramLocal (*this, 0.5f, 1, 3, 0, 0.45f); }
