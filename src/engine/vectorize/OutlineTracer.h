#pragma once

#include "framework/core/OpenCv.h"
#include "framework/core/Parallel.h"
#include "framework/core/toolkit.h"

#include <potracelib.h>

/** Follows the edges of equally labelled pixels with smooth curves. */
class OutlineTracer
{
public:
    /** @param smallestArea  specks of fewer square pixels are left out
        @param smoothness    0 keeps every corner, from 1.334 on there are none
        @param tolerance     how far a curve may stray to take the place of several, in pixels */
    OutlineTracer (int smallestArea, double smoothness, double tolerance);

    /** All areas with that label, in pixels from the top left, to be filled by the even-odd rule.
        Throws TraceStopped or Cancelled.
        @param labels  32-bit, one channel */
    Path trace (const cv::Mat& labels, int label, const CancelCallback& cancelled) const;

private:
    std::unique_ptr<potrace_param_t, void (*) (potrace_param_t*)> parameters;
};
