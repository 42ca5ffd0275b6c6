#pragma once

#include "framework/core/SxPoint.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"

/** Fills the inside of a polygon, without its edge columns. Afterwards the list ends with its first point. */
void fillPolygonInMask (std::vector<SxPoint>& polygon, SxImageAlphaByte& mask, uint8 value);

/** Draw a line through the points from the second one on, in white. */
void drawPolylineInImage (const std::vector<SxPoint>& line, SxImageRgbaBytes& picture);
void drawPolylineInMask (const std::vector<SxPoint>& line, SxImageAlphaByte& mask);
