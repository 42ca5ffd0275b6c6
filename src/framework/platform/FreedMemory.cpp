#include "framework/platform/FreedMemory.h"

#include <malloc.h>

void returnFreedMemory() { malloc_trim (0); }
