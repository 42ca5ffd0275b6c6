#pragma once

#include "engine/design/KelvaneDesign.h"

/** A copy of one Design sheet of the document, as the laser gets it. */
struct KelvaneLaserSheet
{
    String id; // of the layer; ties the sheet to its stored setup and defaults
    String name;
    bool visible = true;
    double width = 0, height = 0; // on the page, in millimetres
    KelvaneDesign design;
    KelvaneSheetResult result; // of its last build, in the design's millimetres

    bool hasEngravingRegions() const { return ! result.engraving.isEmpty(); }

    /** From the design's millimetres to a sheet of that size. */
    AffineTransform scaleDesignTo (double widthMM, double heightMM) const
    {
        return AffineTransform::scale ((float) (widthMM / design.widthMM), (float) (heightMM / design.heightMM));
    }
};
