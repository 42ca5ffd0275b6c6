#include "framework/core/InterpolationKernels.h"
#include "framework/core/Polyline.h"

#include <gtest/gtest.h>

namespace
{
using Points = std::vector<SxPoint>;

void expectLine (const Points& line, const Points& expected)
{
    ASSERT_EQ (line.size(), expected.size());

    for (size_t i = 0; i < line.size(); ++i)
    {
        EXPECT_NEAR (line[i].x, expected[i].x, 1.0e-4) << i;
        EXPECT_NEAR (line[i].y, expected[i].y, 1.0e-4) << i;
    }
}
}

TEST (InterpolationKernels, passThroughTheirPoints)
{
    EXPECT_EQ (cubicConvolutionWeight (0), 1);
    EXPECT_EQ (cubicConvolutionWeight (-1), 0);
    EXPECT_EQ (cubicConvolutionWeight (2), 0);
    EXPECT_EQ (cubicConvolutionWeight (1.5f), -0.0625f);
    EXPECT_EQ (interpolateFourPointsSmooth (0.5f, 0, 0, 10, 10), 5);
    EXPECT_EQ (interpolateFourPointsSmooth (0, 3, 4, 9, 1), 4);
    EXPECT_EQ (interpolateFourPointsSmooth (1, 3, 4, 9, 1), 9);
}

TEST (Polyline, thinsAndResamples)
{
    Points line { { 0, 0 }, { 1, 0 }, { 2, 0 }, { 6, 0 }, { 7, 0 }, { 20, 0 } };
    thinPolyline (line, 5);
    expectLine (line, { { 0, 0 }, { 6, 0 }, { 20, 0 } });
    line = { { 0, 0 }, { 6, 0 }, { 7, 0 } };
    thinPolyline (line, 5);
    expectLine (line, { { 0, 0 }, { 6, 0 }, { 7, 0 } });

    line = { { 0, 0 }, { 25, 0 } };
    expectLine (resamplePolyline (line, 10), { { 0, 0 }, { 10, 0 }, { 20, 0 }, { 25, 0 } });
    expectLine (resamplePolyline (line, 0), line);
    expectLine (subdividePolyline ({ { 0, 0 }, { 10, 0 }, { 10, 10 } }, 2),
                { { 5, 0 }, { 10, 0 }, { 10, 5 }, { 10, 10 } });
}

TEST (Polyline, smoothsAndCleans)
{
    Points line { { 0, 0 }, { 10, 10 }, { 20, 0 } };
    line[0].attr[1] = 7;
    smoothPolyline (line, 1);
    expectLine (line, { { 0, 0 }, { 10, 0 }, { 20, 0 } });
    EXPECT_EQ (line[1].attr[1], 7);

    line = { { 0, 0 }, { 10, 0 }, { 20, 5 }, { 30, 5 } };
    splinePolyline (line);
    ASSERT_EQ (line.size(), 41u);
    EXPECT_NEAR (line[21].x, 20, 1.0e-4);

    line = { { 0, 0 }, { 10, 0 }, { 0, 0 } };
    cleanPolyline (line);
    expectLine (line, { { 0, 0 }, { 0, 0 } });
    line = { { 0, 0 }, { 2, 0 }, { 10, 0 } };
    cleanPolyline (line);
    expectLine (line, { { 0, 0 }, { 10, 0 } });
}

TEST (Polyline, isSmoothedAroundATurnBackAndMoved)
{
    // The third point goes; then each inner one takes the middle of its neighbours, from the first on.
    Points line { { 0, 0 }, { 10, 0 }, { 20, 0 }, { 12, 8 }, { 12, 20 } };
    cleanPolyline (line);
    offsetPolyline (line, { 1, 2 });
    expectLine (line, { { 1, 2 }, { 7, 6 }, { 10, 14 }, { 13, 22 } });
}
