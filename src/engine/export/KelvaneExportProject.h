#pragma once

#include "engine/design/KelvaneDocument.h"

class KelvaneEffect;

/** The open project as an export reads it: made anew for each call, valid while the layer stack does not change. */
struct KelvaneExportProject
{
    /** The first Background sheet, or null. */
    KelvaneEffect* getBackgroundSheet() const;

    /** The shape to which everything is cut, in page millimetres; empty for the whole page. */
    Path getCutoutOutline() const;

    Rectangle<float> getPage() const { return { (float) document.widthMM, (float) document.heightMM }; }

    KelvaneDocument document;
    Point<int> canvasPixels;            // of the working picture; (0, 0) while no project is open
    std::vector<KelvaneEffect*> sheets; // of the layer stack, lowest first; groups hold more

    /** Gives the whole document's picture at full size to a job. True when there was a picture and the job answered true.
        Without this function an export has no pictures. */
    std::function<bool (const std::function<bool (const Image&)>& job)> renderFullSize;
};
