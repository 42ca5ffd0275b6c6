#pragma once

#include "engine/laser/job/JobLimits.h"
#include "framework/core/toolkit.h"

#include <clipper2/clipper.h>

// The geometry of a job, in whole micrometres on the sheet. What fails throws std::runtime_error with a sentence for
// the user.

using Toolpath = Clipper2Lib::Path64;
using Toolpaths = Clipper2Lib::Paths64;

constexpr double micrometresPerMM = 1000;

/** One polyline for each sub-path, within 0.01 mm of its curves. That of a closed sub-path ends where it began. */
Toolpaths flattenPath (const Path& millimetres, JobLimits&);

/** The outer and hole contours of the area that the path fills. */
Toolpaths resolveContours (const Path& millimetres, JobLimits&);

/** The area that any of several resolved areas covers. */
Toolpaths combineContours (const Toolpaths&, JobLimits&);

/** What lies on the material, of open polylines or of an area. */
Toolpaths clipToSheet (const Toolpaths& subject, const Toolpaths& sheet, bool open, JobLimits&);

/** Lines that fill an area row by row, to the right in the first row and back in the next. */
Toolpaths hatchRegion (const Toolpaths& region, double intervalMM, double widthMM, double heightMM, JobLimits&);

/** Every contour after all that lie inside it, so that nothing is cut in a piece that has already dropped out. */
Toolpaths orderForCutting (const Toolpaths& sheet, JobLimits&);
