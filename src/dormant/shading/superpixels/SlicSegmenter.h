#pragma once

#include "dormant/shading/superpixels/LabelTools.h"

/** Divides a picture into compact, connected superpixels by clustering its pixels around a grid of centres, by colour
    and place. Each cluster measures colour against the largest difference it has met. One thread at a time. */
class SlicSegmenter
{
public:
    using Channel = Plane<double>;

    virtual ~SlicSegmenter() = default;

    // The labels take the picture's size and run from 0 to the count less 1.

    /** Centres so many pixels apart. */
    void segmentWithStep (const SxImageRgbaBytes& picture, LabelPlane& labels, int& labelCount, int step);

    /** About so many centres. They look five times as far, so that the superpixels follow the colours more freely. */
    void segmentWithCount (const SxImageRgbaBytes& picture, LabelPlane& labels, int& labelCount, int count);

    void fillWithRandomColours (SxImageRgbaBytes& picture, int count);

    // The target holds a value for each label. The first draws lines one pixel wide, the second 0xFFFFFF edged with 0.
    static void traceBorders (uint32* target, const LabelPlane& labels, uint32 colour);
    static void traceBordersTwoTone (uint32* target, const LabelPlane& labels);

    // From sRGB bytes, relative to D65
    static void pixelToXyz (int red, int green, int blue, double& x, double& y, double& z);
    static void pixelToLab (int red, int green, int blue, double& l, double& a, double& b);
    static void toLabPlanes (const SxImageRgbaBytes& picture, Channel& l, Channel& a, Channel& b);
    static void framesToLabPlanes (const std::vector<const SxImageRgbaBytes*>& frames, std::vector<Channel>& l,
                                   std::vector<Channel>& a, std::vector<Channel>& b);

private:
    struct Centre
    {
        double l = 0, a = 0, b = 0, x = 0, y = 0;
    };

    int segment (const SxImageRgbaBytes&, LabelPlane&, const std::vector<Point<int>>& seeds, int step, int iterations,
                 int expectedCount);
    double edgeStrength (Point<int>) const;
    Centre centreNear (Point<int> seed) const;
    void cluster (std::vector<Centre>, LabelPlane&, int step, int iterations) const;
    std::vector<Centre> meansOf (const LabelPlane&, size_t count) const;

    Channel lPlane, aPlane, bPlane;
};
