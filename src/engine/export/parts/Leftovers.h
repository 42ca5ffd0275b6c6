#pragma once

#include "engine/render/AssemblyScene.h"

struct KelvaneExportLayer;
struct KelvaneExportProject;

// The scraps that cutting this design leaves over, for the floor in front of a pictured piece. A seed always gives the
// same ones.

/** Of the sheets' material, for a box. */
std::vector<KelvaneLeftoverPiece> collectLeftoverPieces (const KelvaneExportProject&, double thicknessMM, int seed);

/** Of coloured paper, for a framed papercut. */
std::vector<KelvaneLeftoverPiece> collectLeftoverPaper (const std::vector<KelvaneExportLayer>&, Rectangle<float> pageMM,
                                                        int seed);
