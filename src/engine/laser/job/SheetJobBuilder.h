#pragma once

#include "engine/laser/job/KelvaneLaserJob.h"

/** The G-code of a sheet: its engravings first, then the cut, every hole before the edge around it.
    Never throws. On failure the program is empty and the error is a sentence for the user. */
bool buildSheetJob (const KelvaneLaserJob&, KelvaneGcodeProgram&, String& error, const CancelCallback&);
