#pragma once

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/pictures/ExportPictures.h"

struct KelvaneSvgExportOptions;

/** How an export has ended. */
struct KelvaneExportOutcome
{
    bool isComplete() const { return isWritten && missingPictures.isEmpty(); }

    bool isWritten = false;                // the cut files and the instructions; else the folder is as it was
    String failure;                        // why not, unless the folder could not be written
    StringArray missingPictures;           // the names of those that could not be made
    std::map<String, String> renamedFiles; // of the user's, which had names that the export needed: old and new
    StringArray strayFiles;                // that look like an earlier export's, but were not taken away
};

/** Writes the project as a folder of files for its style. The cut files and the instructions appear together as soon as
    they are whole, then one picture after another. Every file name begins with the folder's name.

    On any thread; the pictures take a long time. */
KelvaneExportOutcome exportProject (const KelvaneExportProject&, const File& folder, const KelvaneSvgExportOptions&,
                                    const KelvaneExportPictures&);

/** Whether the cut files of an earlier export have the parts of a box. */
bool hasBox (const File& exportFolder);
