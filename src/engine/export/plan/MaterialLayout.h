#pragma once

#include "framework/core/toolkit.h"

struct KelvaneLayoutUnit;
struct KelvaneLightboxPlan;

constexpr double materialMarginMM = 2;  // stays free at every edge of the material
constexpr double materialPartGapMM = 3; // and between the parts on it

struct KelvaneMaterialPlacement
{
    int unit = 0;            // index in the list of units
    double xMM = 0, yMM = 0; // top left corner
    bool turned = false;     // by a quarter turn
};

/** One piece of material, cut in one job. */
struct KelvaneMaterialSheet
{
    std::vector<KelvaneMaterialPlacement> placements;
    double widthMM = 0, heightMM = 0;
    bool oversize = false; // as large as its only unit needs, which fits no piece of the chosen material
};

/** Packs the units onto as many pieces as it takes; without keepOrder the tallest first. Oversize pieces come last. */
std::vector<KelvaneMaterialSheet> layoutOnMaterial (const std::vector<KelvaneLayoutUnit>&, double materialWidthMM,
                                                    double materialHeightMM, bool keepOrder);

/** In the given order, unless sorting saves a piece. */
std::vector<KelvaneMaterialSheet> layoutSheetUnits (const std::vector<KelvaneLayoutUnit>&, const KelvaneLightboxPlan&);
