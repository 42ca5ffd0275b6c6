#pragma once

#include "framework/core/toolkit.h"

/** The rows of file types that a file dialog offers. */
struct FileDialogRows
{
    struct Row
    {
        String label, patterns;
    };

    std::vector<Row> rows;
    int selected = 0;

    /** For a name typed without one, without the dot. */
    String defaultExtension;

    /** The selected row's patterns in small and capital letters, which the desktop's dialogs tell apart. */
    String getSelectedPatterns() const;
};

/** Picture filters become a row for each format, known file types get their names, anything else is a row of its own.
    @param start  its extension selects the format when saving */
FileDialogRows getFileDialogRows (const String& filter, bool save, const File& start);
