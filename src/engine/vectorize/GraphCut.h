#pragma once

#include "framework/core/OpenCv.h"
#include "framework/core/Parallel.h"

/** Parts subject and background by their colours. Seeds OpenCV's random numbers, so that a selection can be repeated,
   and leaves them as they were. Throws Cancelled.
    @param colours  8-bit blue, green, red
    @param labels   GrabCut's four labels; both sides have to occur. Probable ones are decided, and may become sure */
void cutGraph (const cv::Mat& colours, cv::Mat& labels, const CancelCallback& cancelled);

/** Whether both subject and background occur. */
inline bool hasBothSides (const cv::Mat& labels)
{
    const auto numForeground = cv::countNonZero (labels & 1);
    return numForeground > 0 && numForeground < (int) labels.total();
}
