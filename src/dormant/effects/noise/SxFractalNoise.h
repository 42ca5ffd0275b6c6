#pragma once

#include "dormant/effects/noise/LatticeHash.h"

/** Smooth, repeatable noise over the plane: octaves of values on a lattice, summed. The setters keep the octave tables
    up to date. Any number of threads may sample one record; all samples lie in 0 .. 1. */
struct SxFractalNoise
{
    static constexpr int maxOctaves = 8;

    explicit SxFractalNoise (int initialSeed = 0) { init (initialSeed); }

    /** Gain 0.5, period 10, divisor 1 and four octaves. */
    SxFractalNoise& init (int newSeed);

    void setSeed (int newSeed) { seed = (float) newSeed; }
    void setPeriod (float);
    void setGain (float);
    void setDivisor (float);
    void setOctaveCount (int);
    void rebuildOctaves();

    float sample (float x, float y) const;

    /** Repeats along y, from 0 on, every period. */
    float sampleTiled (float x, float y) const;

    /** With every octave folded at its middle. */
    float sampleTurbulence (float x, float y) const;

    /** At a point that the noise itself has moved: types 1 and 5 diagonally, type 2 along y; other types give 0. */
    float sampleWarped (float x, float y, int type) const;

    /** One octave along a line, with cells of one unit. */
    float sample1D (float x) const;

    /** What the columns of a lattice row are hashed with. */
    int getRowKey (int row) const { return wholeBits ((float) hashLatticePair (wholeBits (seed), row) + seed); }

    float seed = 0;
    float gain = 0.5f; // from one octave's amplitude to the next
    float period = 10; // every octave has a whole number of cells in it
    float divisor = 1; // about the size of the first octave's cells
    std::array<int, maxOctaves> octaveFrequencies {};
    std::array<float, maxOctaves> octaveAmplitudes {}, octaveScales {};
    int octaveCount = 4;

private:
    /** Only the low bits of a seed count, also when it lies at the end of the range. */
    static int wholeBits (float value) { return (int) ((int64) value & 0xffffff); }

    /** One octave at lattice coordinates, from 0 to 65535. */
    float latticeValue (float u, float v) const;
};
