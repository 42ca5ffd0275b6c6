#pragma once

#include "framework/core/toolkit.h"

#include <optional>

/** A length as people type it, in millimetres: "0.5", "0,5", "3/4", "8 1/2", "12 in", "30 cm". Without a unit a
   fraction counts in inches, anything else in the given one. Nothing for any other text. */
std::optional<double> readTypedLength (const String& text, double unitMM);
