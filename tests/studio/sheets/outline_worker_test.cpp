#include "studio/sheets/PathHitTests.h"
#include "studio/sheets/PlacementOutlineWorker.h"

#include <gtest/gtest.h>

namespace
{
std::unique_ptr<OutlineRequest> makeRequest (int id, int waves = 1)
{
    auto request = std::make_unique<OutlineRequest>();
    request->id = id;
    request->width = request->height = 400;
    request->outline.startNewSubPath (0, 200);

    // An even line at the end shows which request was drawn; the waves before it take time.
    for (int i = 0; i < waves; ++i)
        request->outline.cubicTo (100, (float) (i % 190), 300, (float) (i % 170), (float) (i % 400), 100);

    request->outline.startNewSubPath (0, 300.0f + (float) id);
    request->outline.lineTo (400, 300.0f + (float) id);
    request->lineWidth = 3;
    request->haloWidth = 9;
    return request;
}

Image waitForPicture (PlacementOutlineWorker& worker, WaitableEvent& ready, int id)
{
    for (int i = 0; i < 1200; ++i) // enough under a sanitizer on a busy machine
    {
        if (auto picture = worker.takePicture (id); picture.isValid())
            return picture;

        ready.wait (100);
    }

    return {};
}
}

TEST (OutlineWorker, HandsBackTheNewestPictureOnly)
{
    WaitableEvent ready;
    PlacementOutlineWorker worker ([&] { ready.signal(); });

    for (int id = 1; id <= 20; ++id)
        worker.post (makeRequest (id, 2000));

    const auto picture = waitForPicture (worker, ready, 20);
    ASSERT_TRUE (picture.isValid());
    EXPECT_FALSE (worker.takePicture (20).isValid());
    EXPECT_FALSE (worker.takePicture (19).isValid());
    EXPECT_EQ (picture.getPixelAt (350, 320), Colour (0xFF51C4D4));
    EXPECT_NEAR (picture.getPixelAt (350, 323).getFloatAlpha(), 0.65f, 0.01f);
    EXPECT_EQ (picture.getPixelAt (350, 319 - 8).getAlpha(), 0);

    // A drag that has ended wants no picture any more.
    worker.post (makeRequest (21, 2000));
    worker.cancel();
    worker.post (makeRequest (22));
    EXPECT_TRUE (waitForPicture (worker, ready, 22).isValid());
    EXPECT_FALSE (worker.takePicture (21).isValid());

    worker.post (makeRequest (23, 5000)); // deleted while it draws
}

TEST (OutlineWorker, LeavesOutPointsThatCannotBeSeen)
{
    Path path;
    path.startNewSubPath (0, 0);

    for (int i = 1; i <= 10; ++i)
        path.lineTo ((float) i * 0.01f, 0);

    path.startNewSubPath (5, 5);
    path.lineTo (5.1f, 5);
    path.lineTo (6, 5);
    path.lineTo (6, 6);
    path.closeSubPath();

    Path expected;
    expected.startNewSubPath (0, 0);
    expected.lineTo (2.0f * 0.1f, 0);
    expected.startNewSubPath (10, 10);
    expected.lineTo (12, 10);
    expected.lineTo (12, 12);
    expected.lineTo (10, 10);
    expected.closeSubPath();

    const auto thinned = decimateOutline (path, AffineTransform::scale (2), 0.3f);
    EXPECT_EQ (thinned.toString(), expected.toString());
}

TEST (PathHitTests, PathsAndRectanglesMeet)
{
    Path ring; // a hole from 40 to 60
    ring.addRectangle (20.0f, 20.0f, 60.0f, 60.0f);
    ring.addRectangle (40.0f, 40.0f, 20.0f, 20.0f);
    ring.setUsingNonZeroWinding (false);

    const struct
    {
        Rectangle<float> area;
        bool touches;
    } cases[] = {
        { { 0, 0, 20, 20 }, false },   // edge to edge
        { { 50, 0, 0, 200 }, false },  // no width
        { { 45, 45, 10, 10 }, false }, // in the hole
        { { 25, 25, 5, 5 }, true },    // in the material
        { { 0, 0, 100, 100 }, true },  // around everything
        { { 0, 45, 100, 10 }, true },  // across
        { { 35, 35, 30, 30 }, true },  // around the hole
    };

    for (const auto& test : cases)
        EXPECT_EQ (pathTouchesRect (ring, test.area), test.touches) << test.area.toString();
}
