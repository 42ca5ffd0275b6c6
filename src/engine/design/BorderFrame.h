#pragma once

#include "engine/design/KelvaneDesign.h"
#include "engine/sheetbuild/geometry/EdgeTree.h"

/** The border frame of a sheet. It keeps one width on every page and runs along the cutout, while bridges keep their
    place on the sheet, or move with the artwork. */
class BorderFrame
{
public:
    /** @param materialToStayOn  ends that lie on it stay where they are */
    explicit BorderFrame (const KelvaneDesign&, const Path& materialToStayOn = {});

    /** Lengthens a bridge that ended in the frame before, and does not reach it now. */
    void hold (KelvaneBridge&, const KelvaneBridge& before, const BorderFrame& frameBefore) const;

private:
    void lengthen (float& x, float& y, Point<float> otherEnd) const;

    /** How many millimetres a place, in fractions of the sheet, lies away from the frame; none in it and beyond. */
    double getGap (Point<float> place) const;

    const double width, height;
    const bool isThere;
    const KelvaneTextSheet sheet;
    const EdgeTree cutout;
    const Path material;
};
