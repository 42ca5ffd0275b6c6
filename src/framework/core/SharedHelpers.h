#pragma once

#include "framework/core/SxPoint.h"

// With floats and doubles the second value is returned whenever the comparison fails, also for a NaN.
constexpr int minInt (int a, int b) { return a < b ? a : b; }
constexpr int maxInt (int a, int b) { return a > b ? a : b; }
constexpr float minFloat (float a, float b) { return a < b ? a : b; }
constexpr float maxFloat (float a, float b) { return a > b ? a : b; }
constexpr double minDouble (double a, double b) { return a < b ? a : b; }
constexpr double maxDouble (double a, double b) { return a > b ? a : b; }

SxPoint absPoint (const SxPoint&);
constexpr bool returnFalse() { return false; }

int getNumCpusCached();

/** Physical memory in MiB plus 1. */
int getSystemMemoryMegabytes();

/** From the toolkit's shared generator, in [0, 1). */
float randomUnitFloat();

/** Removes every "Class ", in any letter case: run-time type names become the class names that are saved. */
String stripClassPrefix (const String&);

// Two stopwatches for the log: a line is the message, "Total : " and the seconds since the start.
void markTimingStart();
void markTimingStart2();
void logTimingTotal (const String& message);
void logTimingTotal2 (const String& message);

// A log file of its own, each line with the seconds since its start. Without one the other two do nothing.
void startFileLog (const String& path);
void logFileTimed (const String& message);
void endFileLog (const String& message);
