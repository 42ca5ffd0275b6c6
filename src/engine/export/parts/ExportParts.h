#pragma once

#include "framework/core/toolkit.h"

struct KelvaneLightboxPlan;

/** A part to cut; paths are in millimetres. */
struct KelvaneExportPart
{
    String id; // "box-back"
    String label;
    Path cut;
    Path engrave;
};

/** Parts that make one layer of a cut file. */
struct KelvaneExportPartGroup
{
    String name;
    Colour colour;
    std::vector<KelvaneExportPart> parts;
};

struct KelvaneLayoutUnitItem
{
    int group = 0; // index in the list of groups
    String id, label;
    Path cut, engrave;
};

/** Parts that go onto the material as one piece, from (0, 0). */
struct KelvaneLayoutUnit
{
    std::vector<KelvaneLayoutUnitItem> items;
    String label;
    double widthMM = 0, heightMM = 0;
    bool strip = false;           // lies along the material
    bool keepOrientation = false; // turned only when it does not fit otherwise
};

/** The jig's layers form one unit where they nest, every other part one of its own. */
std::vector<KelvaneLayoutUnit> buildLayoutUnits (const std::vector<KelvaneExportPartGroup>&,
                                                 const KelvaneLightboxPlan&);

/** The groups named "Jig", or all others. */
std::vector<KelvaneExportPartGroup> filterPartGroups (const std::vector<KelvaneExportPartGroup>&, bool jig);

/** The bounds of all that is cut. */
Rectangle<double> getPartsArea (const std::vector<KelvaneExportPartGroup>&);

/** To a thousandth: paths hold single precision, and a part of 296 mm must fit where 296 mm are free. */
double roundedMM (double lengthMM);

Path rectanglePath (double x, double y, double width, double height);
Path rectanglePath (Rectangle<double>);
Path movedPath (Path, double x, double y);
