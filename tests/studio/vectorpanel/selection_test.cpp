#include "studio/vectorpanel/OutlineDetail.h"
#include "studio/vectorpanel/SubjectSelection.h"

#include <gtest/gtest.h>

static int getMaskValue (const SubjectSelection& selection, int x, int y)
{
    return selection.get().mask.getPixelAt (x, y).getAlpha();
}

TEST (SubjectSelection, paintsASoftEdge)
{
    SubjectSelection selection;
    selection.ensureMask (Image (Image::RGB, 100, 50, false));
    const Line<float> line (20.5f, 20.5f, 40.5f, 20.5f);

    // half a pixel to either side of the radius
    EXPECT_EQ (selection.paintLine (line, 5.25f, false), Rectangle<int> (15, 15, 31, 11));
    EXPECT_EQ (getMaskValue (selection, 30, 20), 0);
    EXPECT_EQ (getMaskValue (selection, 30, 24), 0);
    EXPECT_EQ (getMaskValue (selection, 30, 25), 64); // a quarter is kept
    EXPECT_EQ (getMaskValue (selection, 30, 26), 255);
    EXPECT_TRUE (selection.paintLine (line, 3, false).isEmpty()) << "nothing is left to remove there";

    // half of what is missing comes back at the radius itself
    selection.paintLine ({ 30.5f, 30.5f, 30.5f, 30.5f }, 5, true);
    EXPECT_EQ (getMaskValue (selection, 30, 25), 160);

    // the veil is red where the picture is left out
    EXPECT_EQ (selection.getVeil().getPixelAt (30, 26), Colours::transparentBlack);
    EXPECT_NEAR (selection.getVeil().getPixelAt (30, 20).getAlpha(), 173, 1);
    EXPECT_NEAR (selection.getVeil().getPixelAt (30, 20).getRed(), 239, 2);
}

TEST (SubjectSelection, neverPaintsOnAMaskThatOthersHold)
{
    SubjectSelection selection;
    const Image picture (Image::RGB, 5000, 2500, false);
    selection.ensureMask (picture);
    EXPECT_EQ (selection.get().mask.getBounds(), Rectangle<int> (2048, 1024));

    const auto request = selection.get(); // as it goes to the worker
    selection.ensureMask (picture);
    selection.paintLine ({ 10, 10, 50, 50 }, 8, false);
    EXPECT_EQ (request.mask.getPixelAt (20, 20).getAlpha(), 255);
    EXPECT_EQ (getMaskValue (selection, 20, 20), 0);
}

TEST (SubjectSelection, remembersTwelveStates)
{
    SubjectSelection selection;
    const Image picture (Image::RGB, 100, 50, false);

    for (int stroke = 0; stroke < 13; ++stroke)
    {
        selection.ensureMask (picture);
        selection.paintLine ({ (float) stroke * 7 + 3.5f, 20.5f, (float) stroke * 7 + 3.5f, 20.5f }, 2, false);
        selection.record();
    }

    int undone = 0;

    for (; selection.canStep (-1); ++undone)
        selection.step (-1);

    EXPECT_EQ (undone, 11);
    EXPECT_EQ (getMaskValue (selection, 10, 20), 0) << "the first two strokes have to stay";
    EXPECT_EQ (getMaskValue (selection, 17, 20), 255);

    // A new stroke takes the place of those undone.
    selection.step (1);
    selection.record();
    EXPECT_FALSE (selection.canStep (1));

    selection.reset();
    EXPECT_TRUE (selection.keepsWholePicture());
    EXPECT_TRUE (selection.getVeil().isNull());
}

TEST (OutlineDetail, countsLinesAndContours)
{
    Path squares;

    for (int i = 0; i < 1000; ++i)
        squares.addRectangle (i * 3, 0, 2, 2);

    int points = 0, contours = 0;
    EXPECT_TRUE (countPathPoints ({ squares, {}, squares }, points, contours, {}));
    EXPECT_EQ (points, 8000);
    EXPECT_EQ (contours, 2000);
    EXPECT_FALSE (countPathPoints ({ squares }, points, contours, [&] { return points > 2000; }));
    EXPECT_EQ (points, 2048);
}
