#pragma once

#include "framework/core/toolkit.h"

// The text form in which paths are saved: the toolkit's path stream in its base-64 form.

String pathToText (const Path&);

/** No text at all for an empty path. */
String pathToTextOrNothing (const Path&);

// Reading gives an empty path when the text does not decode, or when a point lies where no drawing of ours has any.

Path pathFromText (const String&);

/** The toolkit's own readable form (Path::toString). */
Path pathFromReadableText (const String&);

/** A path with its text, as it was last saved: paths of many thousand points are encoded again only when they have
    changed. */
struct EncodedPath
{
    const String& update (const Path&, String (*encode) (const Path&));

    /** Takes a text over with the path that it holds. */
    Path read (const String&, Path (*decode) (const String&));

    Path path;
    String text;
};

/** The path data of an SVG file: "M 0.00 1.50 L 2.00 3.00 Z". */
String pathToSvgPathData (const Path&, int decimals);
