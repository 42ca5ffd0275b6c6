#pragma once

#include "engine/design/SvgDrawing.h"
#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

// Drawings from SVG files. Only small files of plain shapes are taken; whatever relies on clipping, masks, filters,
// text or pictures is refused with a sentence that tells the user what to do.

constexpr int64 maxSvgBytes = 2 * 1024 * 1024;

/** Reads a drawing, on any thread; null with the error set when it is refused. */
std::unique_ptr<SvgDrawing> loadSvgDrawable (const String& svgText, String& error);

/** The text of a drawing, in whatever encoding drawing programs write it. */
String decodeSvgText (const MemoryBlock&);

/** The same of a file; empty when it cannot be read. */
String readSvgFile (const File&);

/** Whether data are SVG text rather than a picture, by their beginning. */
bool looksLikeSvg (const MemoryBlock&);

/** The visible shapes of a drawing in its own units, strokes as the area they cover. */
struct SvgShapes
{
    std::vector<Path> allPaths;
    std::vector<Path> engravePaths; // fills of a plain mid grey, which are to be engraved
    std::vector<Path> outlinePaths; // all the rest
};

// All that follows runs on any thread and ends with Cancelled when told to stop. False with the error set means that
// the drawing was refused or that nothing in it is visible.

bool visitSvgDrawables (const String& svgText, SvgShapes&, String& error, const CancelCallback& = {});

/** Everything that is visible as one outline. */
bool loadSvgOutlineOnly (const String& svgText, Path& outline, String& error, const CancelCallback& = {});

/** Everything as the outline, and the mid-grey fills once more as engraving. */
bool loadSvgOutline (const String& svgText, Path& outline, Path& engrave, String& error, const CancelCallback& = {});

/** The mid-grey fills as engraving, the rest as the outline; a drawing in grey alone is both. */
bool loadSvgOutlineAndEngrave (const String& svgText, Path& outline, Path& engrave, String& error,
                               const CancelCallback& = {});
