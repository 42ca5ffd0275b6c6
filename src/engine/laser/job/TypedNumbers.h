#pragma once

#include "framework/core/toolkit.h"

// The numbers that a user types for the laser: digits with at most one dot, and no sign, blank or exponent.

bool isNumberInRange (const String& text, double low, double high);
bool isNumberInRangeOrBlank (const String& text, double low, double high, bool allowBlank);

/** Of a text that has passed the test. */
double typedValue (const String& text);

// What a job can be built with
bool isValidSpeed (const String& mmPerMinute);
bool isValidPower (const String& percent);
bool isValidPasses (const String& count);
bool isValidScale (const String& percent);
bool isValidBedSize (const String& millimetres);

constexpr double smallestBedMM = 1, largestBedMM = 10000;
constexpr double smallestScalePercent = 0.1;
