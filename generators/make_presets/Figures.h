#pragma once

#include "framework/core/toolkit.h"

// The figures that presets are drawn from, in millimetres on a square page; y runs downwards.

constexpr float pageMM = 200;
constexpr Point<float> pageCentre { pageMM / 2, pageMM / 2 };

using Numbers = std::vector<float>;

// Ground, from side to side and down to the lower edge

/** A smooth line through heights that are spread evenly over the width. */
Path makeHills (const Numbers& heights);

/** The same with spruces of about that size standing close along it. */
Path makeWoods (float treeHeight, const Numbers& heights);

/** A rocky line through pairs of x and y. */
Path makePeaks (const Numbers& points);

/** Crests that lean to the right; the phase is in waves. */
Path makeWaves (float y, float height, float count, float phase);

// Plants; another seed grows another one.
Path makeSpruce (int seed);
Path makeTree (int seed, bool hasLeaves);

// Ornaments about the page's centre. What is not round points upwards, between two distances from the centre.
Path makeCircle (float radius, float distance = 0);
Path makePetal (float from, float to, float width);
Path makeKite (float from, float widest, float to, float width);

Path makeStroke (const Path& line, float width);
