#pragma once

#include "engine/export/KelvaneSvgExportOptions.h"

struct KelvaneExportProject;

/** A part that fits no piece of the chosen material. */
struct KelvaneOversizeItem
{
    String name;
    double widthMM = 0, heightMM = 0;
};

/** How the lightbox is put together and what it takes. Lengths are millimetres. */
struct KelvaneLightboxPlan
{
    /** The number in the file name of the sheet at that place in the stack; places count from 1 for the lowest. The
        two differ where a sheet is hidden. */
    int getSheetNumber (int place) const
    {
        return isPositiveAndBelow (place - 1, sheetNumbers.size()) ? sheetNumbers[(size_t) place - 1] : place;
    }

    int sheetCount = 0;
    std::vector<int> sheetNumbers; // lowest first
    int spacerGaps = 0;
    int engravedSheetCount = 0;
    int spacerMode = noSpacers; // in effect
    int spacerPieces = 0;
    bool backdrop = false;
    bool lightHole = false;
    bool bottomAsBack = false; // the lowest layer closes the box
    double lightSpaceMM = 0;
    double pageWidthMM = 0, pageHeightMM = 0;
    double pieceWidthMM = 0, pieceHeightMM = 0; // the page, or the cutout on it
    double boxDepthMM = 0;                      // of the walls, inside
    double spacerWidthMM = 0;
    String topSheetName, bottomSheetName;

    bool jigAvailable = false;
    bool jigWithBox = false; // with a step for the box front
    bool jig = false;
    int jigLayers = 0;
    int jigSteps = 0; // stacked parts that the jig must hold
    double jigArmWidthMM = 0, jigArmLengthMM = 0;
    bool jigModelSuits = false; // the one to 3D print serves as well
    int jigNestDepth = 1;       // layers that are laid out as one unit
    bool jigPaired = false;     // two and two, the second turned half a turn

    double materialWidthMM = 0, materialHeightMM = 0;
    int partSheets = 0;  // pieces of material for box, spacers and backdrop
    int jigSheets = 0;   // for the jig
    int layerSheets = 0; // for the sheets
    std::vector<KelvaneOversizeItem> tooLarge;
};

KelvaneLightboxPlan planLightbox (const KelvaneExportProject&, const KelvaneSvgExportOptions&);

/** Whether a part fits the plan's material, upright or turned. */
bool materialFits (double widthMM, double heightMM, const KelvaneLightboxPlan&);

/** How many parts a by b fit on an area, all the same way round. */
int countFits (double a, double b, double usableWidth, double usableHeight);

/** Whether the cutout leaves the page's whole outer edge standing, against which a jig can lie. */
bool cutoutKeepsPageEdge (const KelvaneExportProject&);
