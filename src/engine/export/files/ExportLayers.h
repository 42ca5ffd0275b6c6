#pragma once

#include "framework/core/toolkit.h"

struct KelvaneExportProject;

/** A sheet as a flat coloured layer in page millimetres. */
struct KelvaneExportLayer
{
    String name;
    Colour colour; // stands for the material
    FillType fill; // the material
    Path outline;
    Path engraving;
};

/** The sheets, lowest first.

    @param engravingAsCut  cuts the engraving out of the outlines
    @param knockOut        leaves of each layer only what shows past the layers above
    @param withBackground  begins with the Background card */
std::vector<KelvaneExportLayer> collectExportLayers (const KelvaneExportProject&, bool engravingAsCut, bool knockOut,
                                                     bool withBackground);
