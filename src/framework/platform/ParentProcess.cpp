#include "framework/platform/ParentProcess.h"

#include <unistd.h>

String getParentProcessName()
{
    const File process ("/proc/" + String ((int) getppid()));
    const auto program = process.getChildFile ("exe").getLinkedTarget();

    // The link is readable for the user's own processes only; the short name, cut at 15 characters, for all.
    if (program.getFileName() != "exe" && program != File())
        return program.getFileName().upToFirstOccurrenceOf (" (deleted)", false, false);

    return process.getChildFile ("comm").loadFileAsString().trim();
}
