#pragma once

#include "dormant/effects/records/SxStroke.h"
#include "framework/image/SxImageAlphaByte.h"

// These append strokes along traced outlines, in the picture's colours; their diameter and softness are the caller's to
// set. Outlines are thinned to anchors a distance apart, dropped unless longer than a minimum, and smoothed with a
// tension; 0 leaves a step out.

/** The picture's edges, each drawn several times over by a loose hand; the same way every time. */
void traceJitteredEdgeStrokes (const SxImageRgbaBytes&, std::vector<SxStroke>&, float thinning, float tension,
                               float minimumLength);

/** Its dark lines, and those of its fine detail. */
void traceSketchStrokes (const SxImageRgbaBytes&, std::vector<SxStroke>&, float contrastRadius, float thinning,
                         float tension, float minimumLength);

/** The bright shapes of a mask, in strokes of about 20 pixels. */
void traceMaskStrokes (const SxImageRgbaBytes&, const SxImageAlphaByte& mask, std::vector<SxStroke>&, float thinning,
                       float tension, float minimumLength);

/** The same for the bytes from low to high; with a low of -1, the bright ones. */
void traceMaskBandStrokes (const SxImageRgbaBytes&, const SxImageAlphaByte& mask, int low, int high,
                           std::vector<SxStroke>&);
