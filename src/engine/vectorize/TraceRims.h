#pragma once

#include "framework/core/OpenCv.h"
#include "framework/core/Parallel.h"

/** Where two areas meet, a picture mixes their colours, and the mixture can pass for a third one. Such a rim joins the
    area that it resembles more; a thin line of a colour of its own stays.
    @param labels  the colour of every pixel, 32-bit, -1 for none
    @param picture 8-bit red, green, blue, alpha */
void dissolveRims (cv::Mat& labels, const cv::Mat& picture, const CancelCallback& cancelled);
