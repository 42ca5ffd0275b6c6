#pragma once

#include "framework/core/toolkit.h"

/** Thrown inside the vectoriser when there is nothing to trace or select; it never leaves the call. */
struct TraceStopped
{
    String message; // for the user
};
