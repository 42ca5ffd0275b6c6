#pragma once

#include "dormant/gpu/GlTest.h"

/** One pipeline with settings that visibly change a picture; what else it needs is made of that picture. */
struct Pipeline
{
    std::string name;
    std::function<void (SxImageRgbaBytes&)> run;
};

std::vector<Pipeline> allPipelines();
