#pragma once

#include "engine/design/KelvaneTraceResult.h"

/** Neighbouring colours are smoothed one by one, which leaves hair-thin gaps between them, and a sheet of several
    colours would be cut there. Adds to each colour what lies beside it of those gaps. */
void closeSeams (KelvaneTraceResult&);
