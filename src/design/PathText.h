#pragma once

#include "core/toolkit.h"

// The text form in which paths are saved: the toolkit's path stream in its base-64 form.

String pathToText (const Path&);

/** An empty path when the text does not decode. */
Path pathFromText (const String&);

/** Reads the toolkit's own readable form (Path::toString); an empty path when a number in it is not finite. */
Path pathFromReadableText (const String&);

/** The path data of an SVG file: "M 0.00 1.50 L 2.00 3.00 Z". */
String pathToSvgPathData (const Path&, int decimals);
