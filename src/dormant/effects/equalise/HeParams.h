#pragma once

#include "framework/core/toolkit.h"

// Local histogram equalisation. A pixel's rank among the grey levels around it is not counted but summed from a sine
// series, each of whose terms needs only the local means of a sine and a cosine of the grey level.

/** One term of the series. */
struct HeTerm
{
    double coefficient = 0, windowFactor = 1, addbackCoefficient = 0;

    // Half the sides of the windows; for biased diffusion the widths count sweeps.
    int cosineWidth = 0, cosineHeight = 0, sineWidth = 0, sineHeight = 0;
};

/** The settings of a run and the series that follows from them. */
struct HeParams
{
    enum class Diagnostic
    {
        none,
        rawCosine,
        filteredCosine,
        rawSine,
        filteredSine
    };
    enum class Io
    {
        colour,
        colourToGrey,
        grey
    };
    enum class Series
    {
        signFunction,
        listed,
        powerLaw
    };
    enum class Windows
    {
        listed,
        uniform
    };
    enum class Addback
    {
        none,
        zeroInput,
        localMean
    };

    /** Terms count from 1. */
    HeTerm& term (int n) { return terms[(size_t) n - 1]; }
    const HeTerm& term (int n) const { return terms[(size_t) n - 1]; }

    // The series
    Series seriesSource = Series::powerLaw;
    int termCount = 10;
    float heFactor = 0;   // the power law's exponent: 0 equalises fully, 1 not at all
    float passFactor = 1; // the share of the input that passes through
    float prescale = 1;   // of the grey axis
    bool prescaleSet = true;
    float inputOffset = 127.5f;
    bool hammingWindow = true, gaussianSmoothing = true;
    float smootherWidth = 0; // grey levels
    float tolerance = 0;     // last terms that sum to less are dropped; 0 takes a default

    // What is added back of the local mean; when not set, none, and passFactor follows heFactor
    Addback addbackMode = Addback::none;
    float addbackFactor = 0;
    bool addbackSet = true, windowAddback = true;

    // The neighbourhood
    Windows windowSource = Windows::uniform;
    int windowWidth = 25, windowHeight = 25;
    bool biasedDiffusion = false, separateReference = false;

    // Input and output
    Io ioType = Io::grey;
    int colourMode = 0; // see heWriteOutput
    bool twoBytePrecision = false, twoByteGreyOutput = false;
    Diagnostic diagnosticMode = Diagnostic::none; // shows a field of the last term in place of the result
    bool clippingFieldOutput = false;             // shows where the result leaves the range
    bool verbose = false;

    // Worked out from the above; listed coefficients and windows are taken as they stand here.
    std::vector<HeTerm> terms;
    int firstTerm = 0, activeTerms = 0;
};

/** Coefficient n of the series of sign (u) |2u| ^ exponent in sin ((n - 0.5) pi u). */
double heSeriesCoefficient (float exponent, int n);

/** Fills in the terms, with their addback and with the window applied to the coefficients. */
void hePrepareSeries (HeParams& params);

/** Rounds the coefficients, finds the last term that matters and, when verbose, writes the report to the error stream.
 */
void heTrimAndReport (HeParams& params);

String heReport (const HeParams& params);

/** What is wrong with the first window that does not suit a picture of that size; empty when all do. */
String heCheckWindows (const HeParams& params, int width, int height);
