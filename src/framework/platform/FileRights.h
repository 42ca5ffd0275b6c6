#pragma once

#include "framework/core/toolkit.h"

/** Whether the user may put another file in the place of one that exists. */
bool mayReplace (const File&);
