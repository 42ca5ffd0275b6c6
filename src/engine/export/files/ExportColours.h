#pragma once

#include "framework/core/toolkit.h"

struct KelvaneDesign;
struct KelvaneExportProject;
struct KelvaneSvgExportOptions;

// Cutting software tells layers apart by their colour, so no two layers of a file share one.

/** Marks to engrave; never the colour of a layer. */
const Colour engravingColour { 0xff808080 };

/** One of an endless row of different colours; the first ones are those that cutting software expects. */
Colour identityColour (int index);

/** True when red, green and blue differ by at most 6 each. */
bool coloursNear (Colour, Colour);

/** The colour, or one beside it that is near neither the engraving's grey nor any reserved colour. */
Colour distinctColour (Colour, const std::vector<Colour>& reserved);

/** One colour that stands for a design's material. */
Colour averageMaterialColour (const KelvaneDesign&);

/** One colour for each of the project's sheets, hidden ones too. */
std::vector<Colour> collectSheetColours (const KelvaneExportProject&, const KelvaneSvgExportOptions&);
