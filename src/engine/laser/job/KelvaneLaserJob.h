#pragma once

#include "engine/laser/job/KelvaneGcodeProgram.h"
#include "engine/laser/job/KelvaneLaserSheet.h"
#include "engine/laser/job/KelvaneLaserSheetSetup.h"

/** One sheet to be turned into G-code. It is centred on the bed; millimetres count from the top left corner of the
    sheet and of the bed, and no axis is mirrored. */
struct KelvaneLaserJob
{
    KelvaneLaserSheet sheet; // its width and height are those of the output
    KelvaneLaserSheetSetup setup;
    Path outline; // in output millimetres
    double bedWidth = 150, bedHeight = 150;
};

/** The largest factor up to 1 at which a sheet fits the bed; 1 when not enabled or when a size makes no sense. */
double fitSheetScale (double width, double height, double bedWidth, double bedHeight, bool enabled);

/** The first reason why the job cannot be built, as a sentence for the user; empty when there is none. */
String validateSheetJob (const KelvaneLaserJob&);

/** The job that runs once around the outline's bounds with the laser off. On failure the program is empty. */
bool buildFrameJob (Rectangle<float> outlineBounds, double outputWidth, double outputHeight, KelvaneGcodeProgram&,
                    String& error, double bedWidth, double bedHeight);

/** The design item that an operation burns; null when it is missing, hidden or only a placeholder. */
const KelvaneDesignItem* findArtwork (const KelvaneDesign&, const String& itemId);

inline bool isArtwork (const KelvaneDesignItem& item)
{
    return item.visible && item.type >= KelvaneDesignItem::text && ! item.isPlaceholder();
}
