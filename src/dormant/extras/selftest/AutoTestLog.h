#pragma once

#include "framework/core/toolkit.h"

/** "TamsoAutoTest.log" in the folder of temporary files. */
const File& getAutoTestLogFile();

/** Adds a line with the time of day. The first one of a process starts a session, in a new file when the old one has
    grown beyond 4 MiB. A write that fails is not reported. */
void appendAutoTestLog (const String& text);
