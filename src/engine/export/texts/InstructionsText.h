#pragma once

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/texts/LengthText.h"

struct KelvaneSvgExportOptions;

/** A text that tells how to build an exported project: what those of all project styles share. */
class InstructionsText
{
protected:
    InstructionsText (const KelvaneExportProject& openProject, const String& projectName,
                      const KelvaneSvgExportOptions& exportOptions)
        : project (openProject)
        , options (exportOptions)
        , name (projectName)
    {
        text << name << " - exported by Tamso Kelvane Studio\n";

        if (const auto loose = describeLoosePieces (project); loose.isNotEmpty())
            text << loose << "\n";
    }

    static String quoted (const String& fileName) { return "\"" + fileName + "\""; }
    String length (double lengthMM) const { return formatDocumentLength (project.document, lengthMM); }

    /** Begins the next step. */
    String step() { return "  " + String (++steps) + ". "; }

    const KelvaneExportProject& project;
    const KelvaneSvgExportOptions& options;
    const String name;
    String text;

private:
    int steps = 0;
};
