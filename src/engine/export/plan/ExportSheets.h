#pragma once

#include "engine/export/KelvaneExportProject.h"

/** A sheet as it lies on the page; paths are in page millimetres. */
struct KelvaneExportSheet
{
    String name;
    FillType fill; // its material
    Path outline;
    Path engraving;
};

/** What the export dialog and the product styles know of the project. */
struct KelvaneExportSheets
{
    /** Of what is cut out: the page, or the cutout on it. */
    Point<double> getPieceSizeMM() const;

    std::vector<KelvaneExportSheet> sheets; // the top sheet first
    String loosePieces;                     // see describeLoosePieces
    double pageWidthMM = 0, pageHeightMM = 0;
    Path backgroundOutline; // the page, or the cutout with its openings
    Path backgroundOuter;   // the same without openings
    FillType backgroundFill { Colour (0xff555555) };
    bool hasBackground = false;
};

KelvaneExportSheets collectExportSheets (const KelvaneExportProject&);
