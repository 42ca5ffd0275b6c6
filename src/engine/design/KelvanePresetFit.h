#pragma once

#include "engine/design/KelvaneDesignItem.h"

/** Fits the sheets of a preset, designed for one page, to a page of other proportions: what must not change its shape
   keeps it, and the spare room goes where it does no harm. Everything moves along one axis only. */
struct KelvanePresetFit
{
    /** A sheet to be fitted. It borrows everything; null pointers stand for nothing to fit. */
    struct FitSheet
    {
        std::vector<KelvaneDesignItem>* items = nullptr;
        double width = 0, height = 0;                                           // in the design's millimetres
        float borderLeft = 0, borderTop = 0, borderRight = 0, borderBottom = 0; // fractions; 0 for a full sheet
        bool fullSheet = false;
        bool visible = true;
        std::vector<KelvaneBridgeList*> bridgeLists;
        std::vector<KelvaneTextOpening>* openings = nullptr;
    };

    enum Mode
    {
        analyse, // finds out for each group of items what it can bear
        stretch,
        scaleUniformly
    };

    /** Changes the items, bridges and openings in place. Aspects are width by height.
        @returns the mode that was carried out, or the one given when there was nothing to do */
    static int fit (const std::vector<FitSheet>&, double authoredAspect, double targetAspect, int mode);

    /** Whether the shape that the items make is clearly not a box, as an ellipse is not, or too small a one to be
        stretched with the page. */
    static bool fallsShortOfItsBox (const FitSheet&);
};
