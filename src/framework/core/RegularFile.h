#pragma once

#include "framework/core/toolkit.h"

/** Whether there is something to read that also ends. A pipe would be waited for, and a device gives data for ever; to
    the toolkit both are files like any other. */
bool isRegularFile (const File&);

/** Null for any other kind of file, and for one that may not be read. */
std::unique_ptr<FileInputStream> openRegularFile (const File&);
