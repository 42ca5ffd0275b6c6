#pragma once

#include "framework/core/toolkit.h"

/** The picture file that the desktop's menu shows for a program: the one that the desktop entry which starts it names,
    by its path or as a PNG among the installed icons. No file when there is none. */
File findProgramIconFile (const File& program);
