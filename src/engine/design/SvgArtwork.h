#pragma once

#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

// Drawings from SVG files. Only small files of plain shapes are taken; whatever relies on clipping, masks, filters,
// text or pictures is refused with a sentence that tells the user what to do.

constexpr int64 maxSvgBytes = 2 * 1024 * 1024;

/** Reads a drawing; null with the error set when it is refused. Needs the message-manager lock. */
std::unique_ptr<Drawable> loadSvgDrawable (const String& svgText, String& error);

/** Whether data are SVG text rather than a picture, by their beginning. */
bool looksLikeSvg (const MemoryBlock&);

/** The visible shapes of a drawing in its own units, strokes as the area they cover. */
struct SvgShapes
{
    std::vector<Path> allPaths;
    std::vector<Path> engravePaths; // fills of a plain mid grey, which are to be engraved
    std::vector<Path> outlinePaths; // all the rest
};

/** Collects the shapes, on any thread. False with the error set when the drawing is refused or the work cancelled. */
bool visitSvgDrawables (const String& svgText, SvgShapes&, String& error, const CancelCallback& = {});

// Outline and engraving of a drawing. Each returns false with the error set when nothing is visible, and may end with
// Cancelled.

/** Everything that is visible as one outline. */
bool loadSvgOutlineOnly (const String& svgText, Path& outline, String& error, const CancelCallback& = {});

/** Everything as the outline, and the mid-grey fills once more as engraving. */
bool loadSvgOutline (const String& svgText, Path& outline, Path& engrave, String& error, const CancelCallback& = {});

/** The mid-grey fills as engraving, the rest as the outline; a drawing in grey alone is both. */
bool loadSvgOutlineAndEngrave (const String& svgText, Path& outline, Path& engrave, String& error,
                               const CancelCallback& = {});
