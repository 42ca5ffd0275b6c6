#include "framework/core/OpenCv.h"
#include "framework/image/RasterTools.h"

void medianFilterRgba (const SxImageRgbaBytes& source, SxImageRgbaBytes& dest, int radius)
{
    jassert (source.width == dest.width && source.height == dest.height);

    if (radius <= 0 || source.pixels == nullptr)
    {
        dest.copyPixelsFrom (source);
        return;
    }

    constexpr int largestRadius = 127; // the filter counts pixels in 16 bits
    const cv::Mat in (source.height, source.width, CV_8UC4, source.pixels);
    cv::Mat out (dest.height, dest.width, CV_8UC4, dest.pixels);
    cv::medianBlur (in, out, 2 * jmin (radius, largestRadius) + 1);
}
