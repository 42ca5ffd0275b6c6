#pragma once

#include "engine/export/parts/ExportParts.h"

struct KelvaneExportProject;
struct KelvaneSvgExportOptions;

// The parts of a lightbox. With `exact` off only their outer sizes are right, which is enough for planning.

enum class LightboxPart
{
    backPanel,
    walls,
    spacers,
    backdrop,
    jig
};

/** What a part is cut in: the colours of parts follow those of the sheets. */
Colour getPartColour (const KelvaneExportProject&, LightboxPart);

/** Back panel and walls. */
std::vector<KelvaneExportPartGroup> buildBoxParts (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                                   const KelvaneLightboxPlan&, bool exact);

/** What closes the box, a panel or the backdrop, in the page's coordinates. It is as large as the front and has the
    openings of the cord and of the cutout: a nail in the wall meets it first. */
Path buildBoxBack (const KelvaneExportProject&, const KelvaneLightboxPlan&, double thicknessMM, bool exact);

/** The slot for the LED cord, on the back panel. */
Path buildCordHole (const KelvaneLightboxPlan&, double thicknessMM);

std::vector<KelvaneExportPartGroup> buildBackdropParts (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                                        const KelvaneLightboxPlan&, bool exact);

/** What lies in one gap between sheets: a frame or two strips. */
struct KelvaneSpacerShapes
{
    std::vector<Path> shapes;
    std::vector<Rectangle<double>> areas; // one for each shape
};

/** Empty when the plan has no gaps, and when the spacers cannot be built. */
KelvaneSpacerShapes buildSpacerShapes (const KelvaneExportProject&, const KelvaneLightboxPlan&, bool exact);

std::vector<KelvaneExportPartGroup> buildSpacerParts (const KelvaneExportProject&, const KelvaneLightboxPlan&,
                                                      bool exact);

/** The layers of an L that keeps the stack square while it is glued. */
std::vector<KelvaneExportPartGroup> buildJigParts (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                                   const KelvaneLightboxPlan&);

/** All of them; false when spacers or the backdrop are planned but could not be built. */
bool buildLightboxPartGroups (const KelvaneExportProject&, const KelvaneSvgExportOptions&, const KelvaneLightboxPlan&,
                              bool exact, std::vector<KelvaneExportPartGroup>&);
