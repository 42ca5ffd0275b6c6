#include "framework/core/RectangleFitting.h"

void aspectFitRectangle (SxRect& r, const SxRect& box)
{
    const auto width = (int64_t) (r.right - r.left);
    const auto height = (int64_t) (r.bottom - r.top);

    if (width == 0 || height == 0)
        return;

    const auto boxWidth = (int64_t) (box.right - box.left);
    const auto boxHeight = (int64_t) (box.bottom - box.top);
    auto fittedWidth = boxWidth;
    auto fittedHeight = height * boxWidth / width;

    if (boxHeight < fittedHeight)
    {
        fittedWidth = width * boxHeight / height;
        fittedHeight = boxHeight;
    }

    r.left = (float) ((boxWidth - fittedWidth) / 2);
    r.top = (float) ((boxHeight - fittedHeight) / 2);
    r.right = r.left + (float) fittedWidth;
    r.bottom = r.top + (float) fittedHeight;
}

void aspectCoverRectangle (SxRect& r, const SxRect& box)
{
    const auto width = (int) (r.right - r.left + 1);
    const auto height = (int) (r.bottom - r.top + 1);

    if (width == 0 || height == 0)
        return;

    const auto aspect = (double) width / height;
    const double boxWidth = (int) (box.right - box.left + 1);
    const double boxHeight = (int) (box.bottom - box.top + 1);
    auto coveringWidth = boxWidth;
    auto coveringHeight = boxWidth / aspect;

    if (boxHeight > coveringHeight)
    {
        coveringHeight = boxHeight;
        coveringWidth = boxHeight * aspect;
    }

    r.left = (float) (box.left - (coveringWidth - boxWidth) / 2);
    r.top = (float) (box.top - (coveringHeight - boxHeight) / 2);
    r.right = (float) (r.left + coveringWidth - 1);
    r.bottom = (float) (r.top + coveringHeight - 1);
}
