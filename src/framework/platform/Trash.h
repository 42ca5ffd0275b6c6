#pragma once

#include "framework/core/toolkit.h"

/** Puts a file where the user's desktop keeps deleted ones, from which it can be brought back. */
bool moveToTrash (const File&);
