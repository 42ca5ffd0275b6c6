#pragma once

#include "framework/core/SxPoint.h"

// Strokes and hand-drawn lines as lists of points. Points made in between have the attributes 1, 0, 0, 0.

void assignPolyline (std::vector<SxPoint>& line, const std::vector<SxPoint>& source);
void offsetPolyline (std::vector<SxPoint>& line, const SxPoint& offset);

/** Moves the inner points towards the middle of their neighbours, by an amount from 0 to 1. */
void smoothPolyline (std::vector<SxPoint>& line, float amount);

/** Drops points closer than the distance to the last one kept; both ends stay. */
void thinPolyline (std::vector<SxPoint>& line, float minimumDistance);

/** Thins the line, then gives points the spacing apart along it, cutting its corners, and its last point. */
std::vector<SxPoint> resamplePolyline (std::vector<SxPoint>& line, float spacing);

/** Cuts every segment into equal steps; the first point is left out. */
std::vector<SxPoint> subdividePolyline (const std::vector<SxPoint>& line, int steps);

/** Replaces the line by its first point and a smooth curve through the inner segments, 20 points each. */
void splinePolyline (std::vector<SxPoint>& line);

/** Removes points where the line turns back, smoothing around them, and points closer than 4 to the one before. */
void cleanPolyline (std::vector<SxPoint>& line);
