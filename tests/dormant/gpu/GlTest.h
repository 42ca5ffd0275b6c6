#pragma once

#include "dormant/gpu/chain/SxGpuTextureSource.h"
#include "framework/image/SxImageAlphaByte.h"

#include <gtest/gtest.h>

/** Fails a test in which the driver reports an error or a shader that does not compile, whether or not our code has
    taken the error since, and one that leaves the context bound. */
class GlTest : public testing::Test
{
protected:
    void SetUp() override;
    void TearDown() override;

    /** For tests that provoke errors: those so far, which then no longer count. */
    static StringArray takeReportedErrors();
};

/** What the driver holds, by asking it about every name. */
struct GlObjectCounts
{
    int textures = 0, framebuffers = 0, buffers = 0, programs = 0, shaders = 0;

    static GlObjectCounts now();
    std::array<int, 5> asArray() const { return { textures, framebuffers, buffers, programs, shaders }; }
};

/** Runs the work on a thread that cannot get the context, so that none of its GL calls does anything. */
void runWithoutGl (const std::function<void()>& work);

using Picture = SxRef<SxImageRgbaBytes>;
using Mask = SxRef<SxImageAlphaByte>;

constexpr SxRgbaPixel grey (int level) { return { 255, (uint8) level, (uint8) level, (uint8) level }; }

Picture makePicture (int width, int height, const std::function<SxRgbaPixel (int x, int y)>& pixelAt);
Mask makeMask (int width, int height, const std::function<int (int x, int y)>& valueAt);
Picture flatPicture (int width, int height, SxRgbaPixel colour);

/** Every byte random, the same on each run. */
Picture randomPicture (int width, int height, bool opaque = true);

/** Opaque, with ramps, curved edges and some grain. */
Picture scenePicture (int width, int height);

inline Picture copyOf (const Picture& picture) { return SxImageRgbaBytes::createCopy (picture.get()); }

/** The picture after one run through an initialised filter; null when the read-back fails. */
Picture filtered (const Picture&, SxGpuTextureSource& filter);

// The largest difference of any byte, leaving out a border; 256 for a missing picture or unequal sizes.
int difference (SxRgbaPixel, SxRgbaPixel);
int difference (const Picture&, const Picture&, int border = 0);

void PrintTo (const SxRgbaPixel&, std::ostream*);
