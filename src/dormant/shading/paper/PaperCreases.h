#pragma once

#include "dormant/effects/records/SxCreaseData.h"
#include "dormant/effects/support/SxFloatPlane.h"
#include "framework/core/SxSegment.h"

// Creases and folds, added to a plane of heights. Each segment goes with the record at the same place of the other
// list. The paper, which may be null, is stretched over the plane and roughens them.

/** Ridges, steps and grooves. The second plane may be null; it gets the ridges without their bumps, and a quarter of
    the others the opposite way. */
void renderPaperCreases (SxFloatPlane& plane, SxFloatPlane* secondPlane, const std::vector<SxSegment>&,
                         const std::vector<SxCreaseData>&, const SxImageAlphaByte* paper);

/** The same inside a band. */
void renderCreaseBand (SxFloatPlane& plane, SxFloatPlane* secondPlane, const std::vector<SxSegment>&,
                       const std::vector<SxCreaseData>&, const SxImageAlphaByte* paper, const SxRect& band);

/** One ridge of just the record's depth and width, whatever its type. The record has been prepared for the segment. */
void drawSoftCrease (SxSegment&, SxFloatPlane& plane, const SxCreaseData&, const SxImageAlphaByte* paper);

/** Flaps: each is cleared from the picture, and a share of it comes down on the other side of its line, red in the
    overlay and curled in the plane. */
void renderFolds (SxImageRgbaBytes& picture, SxImageRgbaBytes& overlay, SxFloatPlane& plane,
                  const std::vector<SxSegment>&, const std::vector<SxCreaseData>&, const SxImageAlphaByte* paper,
                  float amount);
