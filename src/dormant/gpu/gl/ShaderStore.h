#pragma once

#include "framework/core/toolkit.h"

// One constant for each file of resources/shaders; the README there tells their names.
#include "ShaderTexts.inc"

/** Stops at the first character outside the alphabet, white space too. */
std::string decodeShaderBase64 (const std::string& text);

/** Decodes a stored text and combines its bytes with the key's by exclusive or. Zero bytes are dropped. */
String descrambleShaderText (const String& key, const String& storedText);

/** Whether a fragment shader is given the conversions between RGB, HSV and HSL. */
enum class ColorFunctions
{
    without,
    with
};

/** A whole fragment shader: swizzleIn and swizzleOut, the colour functions when asked for, then the body. */
String fragmentShader (const String& body, ColorFunctions = ColorFunctions::without);
String fragmentShader (const SxGpuShaderTemplate& body, ColorFunctions = ColorFunctions::without);

// The two placeholders of the templates.
String withLoopLength (const String& source, const String& lengthText);
String withDocScale (const String& source, float docScale);

/** The number of steps that a length stands for: its whole part, at least 1. */
int loopSteps (float length);

/** Up to six significant digits, always in the form of a float: 4.0, 5.65685. */
String floatLiteral (float value);

/** Exactly two decimals, halves rounded away from zero. */
String twoDecimals (float value);
