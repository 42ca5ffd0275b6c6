#pragma once

#include "dormant/gpu/chain/SxGpuWindowStage.h"
#include "dormant/shading/relief/SxShading.h"

#include <optional>

/** Draws red where a relief hides a pixel from a light, and black elsewhere. Of its input it takes only the size. The
    planes are read during the set-up alone. */
class SxGpuDepthShadow : public SxGpuWindowStage
{
public:
    /** For planes that are tiles: the lowest (x) and highest (y) value of the whole plane, and its pixel scale. Called
        before the set-up, which otherwise goes by the plane it is given. */
    void setWholePlane (const SxPoint& range, float pixelScale) { wholePlane = { range, pixelScale }; }

    // One step of a ray is the shadow of this share of the range of heights, times the scale; it rises by depthScaler.
    struct March
    {
        const SxGpuShaderTemplate& body;
        int loopLength;
        float heightShare, depthScaler;
    };

    static const March paperMarch, dualMarch, dropMarch;

    /** How many pixels a ray of that march runs before it is above everything. */
    static int reach (const March&, const SxPoint& range, const SxShading&, int lightIndex, float scale);

protected:
    float pixelScaleFor (const SxFloatPlane&) const;
    void setupMarch (const March&, const SxFloatPlane&, const SxFloatPlane* secondPlane, const SxShading&,
                     int lightIndex, float scale);

private:
    std::optional<std::pair<SxPoint, float>> wholePlane;
    SxRef<SxImageRgbaBytes> depthImage;
};

class SxGpuRenderShadowPaper : public SxGpuDepthShadow
{
public:
    virtual void setup (const SxFloatPlane& plane, const SxShading* shading, int lightIndex, float scale)
    {
        setupMarch (paperMarch, plane, nullptr, *shading, lightIndex, scale);
    }
};

/** Its shadows grow with the plane's size. */
class SxGpuDropShadow : public SxGpuDepthShadow
{
public:
    virtual void setup (const SxFloatPlane& plane, const SxShading* shading, int lightIndex, float scale)
    {
        setupMarch (dropMarch, plane, nullptr, *shading, lightIndex, scale * pixelScaleFor (plane));
    }
};

/** Two thin sheets of the same size; the first takes the shadows of both. */
class SxGpuRenderShadowPaperDualDepth : public SxGpuDepthShadow
{
public:
    virtual void setup (const SxFloatPlane& plane, const SxFloatPlane& secondPlane, const SxShading* shading,
                        int lightIndex, float scale, float pixelScale)
    {
        setupMarch (dualMarch, plane, &secondPlane, *shading, lightIndex, scale * pixelScale);
        setFloatUniform (4 / 255.0f, "depthClosenessCheck");
        setFloatUniform (3, "closenessAccuracy");
    }
};
