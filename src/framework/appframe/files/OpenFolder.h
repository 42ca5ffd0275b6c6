#pragma once

#include "framework/core/toolkit.h"

// Choosers for pictures and drawings begin where the user has last found one.

/** Nothing for a file that is not there. */
void rememberOpenFolder (const File& opened);

/** The folder of the last file that was opened, else of the last that was saved; the fallback when it has gone. */
File getOpenFolder (File::SpecialLocationType fallback);
