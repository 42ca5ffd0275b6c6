#pragma once

#include "engine/design/KelvaneTraceResult.h"
#include "framework/core/Parallel.h"

/** Neighbouring colours are smoothed one by one, which leaves hair-thin gaps between them, and a sheet of several
    colours would be cut there. Gives each of those gaps to the colours beside it. Throws Cancelled. */
void closeSeams (KelvaneTraceResult&, const CancelCallback& cancelled = {});
