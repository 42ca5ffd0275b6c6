#pragma once

#include "engine/sheetbuild/KelvaneBridge.h"
#include "framework/core/toolkit.h"

/** Bridges as lines in page millimetres, the coordinates in which sheets of different places and sizes meet. */
using PageBridges = std::vector<Line<float>>;

void addBridgesOnPage (PageBridges&, const KelvaneBridgeList&, const AffineTransform& sheetToPage);

/** In fractions of a sheet. */
KelvaneBridgeList getBridgesOnSheet (const PageBridges&, const AffineTransform& sheetToPage);
