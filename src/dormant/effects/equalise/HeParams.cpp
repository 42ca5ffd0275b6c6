#include "dormant/effects/equalise/HeParams.h"

#include "dormant/effects/support/Bytes.h"
#include "framework/core/Numbers.h"

#include <complex>

namespace
{
constexpr double pi = MathConstants<float>::pi;
constexpr double precision = 2.220446049250313e-15;

/** The gamma function from 1 to 2, by the polynomial of Abramowitz and Stegun. */
double gammaFunction (double s)
{
    double value = 0;

    for (double factor : { 0.035868343, -0.193527818, 0.482199394, -0.756704078, 0.918206857, -0.897056937, 0.988205891,
                           -0.577191652, 1.0 })
        value = value * (s - 1) + factor;

    return value;
}

/** The integral of u ^ (s - 1) sin (pi u / 2) from 0 to 1, as a power series. */
double firstIntegral (double s)
{
    double term = 1 / s, sum = term;

    for (int k = 1; std::abs (term) > std::abs (sum) * precision; ++k)
        sum += term *= -squared (pi / 2) / (s + 2 * k - 1) / (s + 2 * k);

    return std::abs (sum);
}

/** What that integral with sin (x u) lacks up to infinity: an incomplete gamma function's continued fraction. */
double remainingIntegral (double s, double x, double tolerance)
{
    using Complex = std::complex<double>;
    Complex denominator (0, x), oddDenominator (1), numerator (1), oddNumerator;
    double scale = 1, value = 1;

    for (int k = 1; k < 300 && tolerance < 1; ++k)
    {
        oddDenominator = (k - s) * scale * oddDenominator + denominator;
        oddNumerator = (k - s) * scale * oddNumerator + numerator;
        denominator = (double) k * denominator + Complex (0, x) * oddDenominator;
        scale = 1 / std::abs (denominator);
        denominator *= scale;
        numerator = ((double) k * numerator + Complex (0, x) * oddNumerator) * scale;

        if (const double previous = std::exchange (value, (numerator / denominator).real());
            std::abs (previous - value) <= tolerance)
            break;
    }

    return value;
}

/** Coefficient n of the straight line 2u. */
double lineCoefficient (int n) { return (n % 2 == 1 ? 16 : -16) / pi / pi / squared (2.0 * n - 1); }

double windowFactor (const HeParams& params, int n)
{
    const double odd = 2.0 * n - 1;
    const double hamming = 0.54 + 0.46 * std::cos ((float) (pi / (2.0 * params.termCount) * odd));
    const double gaussian = std::exp (-1.8972712322919827e-05 * squared (odd * params.prescale * params.smootherWidth));
    return (params.hammingWindow ? hamming : 1) * (params.gaussianSmoothing ? gaussian : 1);
}

void fillInDefaults (HeParams& params)
{
    params.termCount = jmax (0, params.termCount);
    params.firstTerm = params.diagnosticMode == HeParams::Diagnostic::none ? 1 : jmax (1, params.termCount);

    if (params.seriesSource != HeParams::Series::powerLaw)
        params.heFactor = 0;

    if (! params.prescaleSet)
        params.prescale = params.seriesSource == HeParams::Series::signFunction ? 1.7f : 1;

    if (! params.addbackSet)
    {
        params.passFactor = params.heFactor;
        params.addbackMode = HeParams::Addback::none;
        params.addbackFactor = 0;
    }

    if (params.tolerance == 0)
        params.tolerance = params.twoBytePrecision ? 1.0e-5f : 0.0025f;
}
}

double heSeriesCoefficient (float exponent, int n)
{
    const double s = exponent + 1, first = firstIntegral (s), x = (n - 0.5) * pi;

    if (n == 1)
        return std::exp2 (s) * first;

    return std::exp2 (s)
           * (std::pow (x, -s) * std::sin (s * pi / 2) * gammaFunction (s)
              + (1 - 2 * (n % 2)) * remainingIntegral (s, x, first * precision));
}

void hePrepareSeries (HeParams& params)
{
    fillInDefaults (params);
    params.terms.resize ((size_t) params.termCount);

    for (int n = 1; n <= params.termCount; ++n)
    {
        auto& term = params.term (n);

        if (params.windowSource == HeParams::Windows::uniform)
        {
            term.cosineWidth = term.sineWidth = params.windowWidth / (params.biasedDiffusion ? 1 : 2);
            term.cosineHeight = term.sineHeight = params.windowHeight / (params.biasedDiffusion ? 1 : 2);
        }

        if (params.seriesSource == HeParams::Series::powerLaw)
            term.coefficient = heSeriesCoefficient (params.heFactor, n);
        else if (params.seriesSource == HeParams::Series::signFunction)
            term.coefficient = 1.2732395f / (float) (2 * n - 1);

        // What passes through is added exactly, so the series leaves it out.
        term.coefficient -= params.passFactor * lineCoefficient (n);

        const double added =
            params.addbackMode == HeParams::Addback::zeroInput ? term.coefficient : lineCoefficient (n);
        term.addbackCoefficient = params.addbackMode == HeParams::Addback::none ? 0 : params.addbackFactor * added;
        term.windowFactor = windowFactor (params, n);
        term.coefficient *= term.windowFactor;
    }
}

void heTrimAndReport (HeParams& params)
{
    if (params.ioType == HeParams::Io::colour
        && (params.diagnosticMode != HeParams::Diagnostic::none || params.clippingFieldOutput))
        params.ioType = HeParams::Io::colourToGrey;

    const auto rounded = [] (double value) { return 1.0 - (float) (1 - value); };

    for (auto& term : params.terms)
    {
        term.addbackCoefficient = rounded (term.addbackCoefficient * (params.windowAddback ? term.windowFactor : 1));
        term.coefficient = rounded (term.coefficient);
    }

    float dropped = 0;

    for (params.activeTerms = params.termCount; params.activeTerms > 1; --params.activeTerms)
    {
        const auto& term = params.term (params.activeTerms);

        if ((dropped += (float) jmax (std::abs (term.coefficient), std::abs (term.addbackCoefficient)))
            >= params.tolerance)
            break;
    }

    if (params.verbose)
        std::fputs (heReport (params).toRawUTF8(), stderr);
}

String heReport (const HeParams& params)
{
    String report;

    const auto addIf = [&report] (bool condition, String text, auto... numbers)
    {
        ((text = text.replaceFirstOccurrenceOf ("%f", fixedNumber (numbers, 6))), ...);
        report += condition ? text : String();
    };

    const bool hasAddback = params.addbackMode != HeParams::Addback::none;
    const char* const diagnostics[] { "DIAGNOSTIC OUTPUT: Clipping field.\n", "DIAGNOSTIC OUTPUT: Raw cosine field.\n",
                                      "DIAGNOSTIC OUTPUT: Filtered cosine field.\n",
                                      "DIAGNOSTIC OUTPUT: Raw sine field.\n",
                                      "DIAGNOSTIC OUTPUT: Filtered sine field.\n" };

    addIf (params.seriesSource == HeParams::Series::powerLaw, "HE factor: %f.\n", params.heFactor);
    report += params.ioType != HeParams::Io::grey
                  ? "Colour input; "
                  : (params.twoBytePrecision ? "Two-byte gray input; " : "Gray input; ");
    report += params.twoByteGreyOutput
                  ? "two-byte gray output.\n"
                  : (params.ioType != HeParams::Io::colour ? "gray output.\n" : "colour output.\n");
    report += params.twoBytePrecision ? "Two-byte precision process.\n" : "Standard precision process.\n";
    addIf (params.gaussianSmoothing, "Gaussian smoother width: %f.\n", params.smootherWidth);
    addIf (params.hammingWindow, "Hamming windowing of HE series.\n");
    addIf (params.separateReference, "Using separate histogram reference image.\n");
    addIf (params.windowSource == HeParams::Windows::listed, "Filter dimensions from listfile.\n");
    addIf (params.seriesSource == HeParams::Series::listed, "HE series coefficients from listfile.\n");
    addIf (true, "Prescale: %f\tInput offset: %f.\n", params.prescale, params.inputOffset);
    addIf (params.passFactor > 0, "Pass-thru, factor %f.\n", params.passFactor);
    addIf (hasAddback,
           params.addbackMode == HeParams::Addback::zeroInput ? "Addback: zero-input, factor %f, "
                                                              : "Addback: local-mean, factor %f, ",
           params.addbackFactor);
    addIf (hasAddback,
           params.windowAddback ? "coefficients windowed/blurred.\n" : "coefficients NOT windowed/blurred.\n");
    addIf (true, "Coefficient tolerance %f; active terms " + String (params.activeTerms) + ".\n", params.tolerance);
    addIf (params.diagnosticMode != HeParams::Diagnostic::none || params.clippingFieldOutput,
           diagnostics[(int) params.diagnosticMode]);
    report += params.biasedDiffusion ? "Biased diffusion filtering.\nTerm:  cos-d sin-d; series; addback.\n"
                                     : "Window filtering.\nTerm:  cos-w cos-h sin-w sin-h; series; addback.\n";
    return report;
}

String heCheckWindows (const HeParams& params, int width, int height)
{
    for (int n = params.firstTerm; n <= params.termCount; ++n)
    {
        const auto& term = params.term (n);

        const std::tuple<const char*, int, int> sides[] { { "Sine window width", term.sineWidth, width },
                                                          { "Cosine window height", term.cosineHeight, height },
                                                          { "Sine window height", term.sineHeight, height },
                                                          { "Cosine window width", term.cosineWidth, width } };

        for (bool large : { true, false })
            for (auto [name, half, extent] : sides)
                if (large ? 2.0 * half >= extent : half < 2)
                    return name + String::formatted (" (%3d:%5d) ", n, half)
                           + (large ? "too large for image." : "too small.");
    }

    return {};
}
