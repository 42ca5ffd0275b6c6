#pragma once

#include "engine/export/pictures/KelvaneBoxPictureOptions.h"

class StagedFolder;
struct KelvaneExportProject;
struct KelvaneLightboxPlan;
struct KelvaneSvgExportOptions;

/** What the pictures of an export are made from, besides the project. */
struct KelvaneExportPictures
{
    Image document; // the whole layer stack at full size
    KelvaneBoxPictureOptions digitalBox;
    KelvaneBoxPictureOptions papercut = KelvaneBoxPictureOptions::papercutDefaults();
    int size = 2400; // pixels of the longer side of the photo-like ones; 0 leaves them out
};

/** The design, and all pictures and prints of the project's style. Returns the names of those that could not be made;
    where there is nothing to picture there is no file, and that is no failure. */
StringArray writeExportPictures (const KelvaneExportProject&, const KelvaneSvgExportOptions&,
                                 const KelvaneLightboxPlan&, const KelvaneExportPictures&, const String& projectName,
                                 StagedFolder&);
