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
    std::vector<KelvaneExportSheet> sheets; // the top sheet first
    double pageWidthMM = 0, pageHeightMM = 0;
    Path backgroundOutline; // the page, or the cutout with its openings
    Path backgroundOuter;   // the same without openings
    FillType backgroundFill { Colour (0xff555555) };
    bool hasBackground = false;
};

KelvaneExportSheets collectExportSheets (const KelvaneExportProject&);

/** What to tell the user about the first visible sheet that could not be built; empty when all is well. */
String findFirstSheetBuildFailure (const KelvaneExportProject&);

/** The visible Design sheets that are built, lowest first, those in groups too. */
std::vector<KelvaneEffect*> listExportSheetLayers (const KelvaneExportProject&);

/** Every Design sheet, lowest first, hidden ones too. A sheet's number in the cut files is its place here plus 1. */
std::vector<KelvaneEffect*> listDesignSheets (const KelvaneExportProject&);
StringArray listDesignSheetIds (const KelvaneExportProject&);

/** From the millimetres of a sheet's design to those of the page. */
AffineTransform getDesignToPageTransform (const KelvaneEffect&);
