#include "TestPictures.h"

#include "engine/sheetbuild/geometry/SheetPaths.h"
#include "engine/vectorize/KelvaneVectorizer.h"
#include "engine/vectorize/TraceSeams.h"

#include <gtest/gtest.h>

namespace
{
KelvaneTraceResult traceColours (const Image& picture, bool removeLightest)
{
    KelvaneTraceSettings settings;
    settings.colors = 3;
    settings.removeLightest = removeLightest;
    return KelvaneVectorizer::trace (picture, settings, {});
}

Path uniteWithout (const KelvaneTraceResult& trace, size_t hidden)
{
    std::vector<Path> outlines;

    for (size_t i = 0; i < trace.pieces.size(); ++i)
        if (i != hidden)
            outlines.push_back (trace.pieces[i].outline);

    return unionPaths (outlines);
}

/** Of gaps and notches narrower than 0.8 pixels, or with a negative distance of such hairs of material. */
double areaOfHairs (const Path& path, double distance = 0.4)
{
    const auto smooth = offsetPath (offsetPath (path, distance), -distance);
    return sheetPathsArea (distance > 0 ? subtractPaths (smooth, path) : subtractPaths (path, smooth));
}
} // namespace

TEST (TraceSeams, coloursThatMeetLeaveNoHairThinGaps)
{
    const auto leaves = drawPicture (600, 400,
                                     [] (Graphics& g)
                                     {
                                         g.fillAll (Colours::darkblue);

                                         for (float i = 0; i < 6; ++i)
                                         {
                                             fillEllipse (g, Colours::orangered, 100 * i, 20 * i, 130, 260);
                                             fillEllipse (g, Colours::white, 100 * i - 40, 230, 150, 60 + 20 * i);
                                         }
                                     });
    const auto traced = traceColours (leaves, false);
    const auto all = traced.pieces.size();
    ASSERT_EQ (all, 3u);
    auto closed = traced;
    EXPECT_THROW (closeSeams (closed, [] { return true; }), Cancelled);
    closeSeams (closed);

    for (size_t hidden = 0; hidden <= all; ++hidden)
    {
        const auto gaps = areaOfHairs (uniteWithout (traced, hidden));
        EXPECT_GT (gaps, 10) << "the picture shows no gaps without " << hidden;
        EXPECT_LT (areaOfHairs (uniteWithout (closed, hidden)), gaps / 4) << hidden;
    }

    for (size_t i = 0; i < all; ++i)
    {
        const auto &before = traced.pieces[i].outline, after = unionPaths ({ closed.pieces[i].outline });
        EXPECT_NEAR (sheetPathsArea (after) / sheetPathsArea (before), 1, 0.005);
        EXPECT_LT (areaOfHairs (after, -0.4), areaOfHairs (before, -0.4) + 3) << "whiskers on " << i;
    }
}

TEST (TraceSeams, aThinLineThatIsLeftOutStaysOpen)
{
    for (const float slope : { 0.0f, 50.0f, 190.0f })
    {
        const auto halves = drawPicture (600, 400,
                                         [=] (Graphics& g)
                                         {
                                             g.fillAll (Colours::darkblue);
                                             g.setColour (Colours::orangered);
                                             g.fillRect (0, 200, 600, 200);
                                             g.setColour (Colours::white);
                                             g.fillRect (0, 0, 600, 8);
                                             g.drawLine (0, 200 - slope, 600, 200 + slope, 1);
                                         });
        auto trace = traceColours (halves, true);
        closeSeams (trace);
        EXPECT_EQ (countPathPieces (uniteWithout (trace, 2)), 2) << slope;
    }
}
