#pragma once

#include "framework/core/toolkit.h"

/** The bytes that this process can have at most: the machine's memory, or less where a limit is set. */
int64 getMemoryLimit();
