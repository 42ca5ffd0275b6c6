#pragma once

#include "framework/core/toolkit.h"

/** Starts a program that goes on by itself. No shell is involved: each argument reaches it as it stands.

    @param arguments  the program, by path or by name, and what it is given
    @returns          false when it could not be started */
bool startProgram (const StringArray& arguments);

/** Whether the user may start that file. */
bool isProgram (const File&);

/** Opens a web page or a mail window with the desktop's own program. The caller has checked the address. */
bool openWithDesktop (const String& address);
