#pragma once

#include "framework/core/toolkit.h"

/** One shape of a sheet as the builder takes it, in sheet millimetres. Shapes apply in list order. */
struct KelvaneSheetShape
{
    Path outline;          // empty: the shape only engraves
    bool subtract = false; // cuts material away instead of adding it
    Path engrave;
};
