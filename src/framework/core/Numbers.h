#pragma once

#include "framework/core/toolkit.h"

// Number texts as the program's files hold them: always with a dot, whatever locale a file dialog has left behind.

/** The shortest general notation with at most that many significant digits (6, 9, 15 or 17): 0.1, 297, 1.5e-07. */
String generalNumber (double value, int significantDigits);

/** Exactly that many decimals, halves rounded away from zero: fixedNumber (2.345, 2) is 2.35. Never "-0.00". */
String fixedNumber (double value, int decimals);

/** Reads the number at the start of a text; the default when there is none or when it is not finite. */
double finiteNumber (const String& text, double defaultValue);

/** The value itself, or the default when it is not finite. */
double finiteOr (double value, double defaultValue);

/** The value as a float, or the default when it is not finite as one, as with 1e39. */
float finiteFloat (double value, float defaultValue);
