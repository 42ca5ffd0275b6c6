#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/core/SxRect.h"
#include "framework/core/SxTransform.h"
#include "framework/tools/SxTool.h"
#include "framework/widgets/host/GenericAppDocumentMouseInterceptCallback.h"
#include "support/EventLoop.h"

#include <gtest/gtest.h>

namespace
{
struct View
{
    View()
        : picture (makeRef<SxImageRgbaBytes> (400, 200))
    {
        view.setSize (1000, 600);
        view.setDocumentImage (picture.get());
    }

    SxRef<SxImageRgbaBytes> picture;
    GenericAppDocument view { false };
};

MouseEvent eventAt (Component& component, Point<float> position)
{
    const auto now = Time::getCurrentTime();
    return { Desktop::getInstance().getMainMouseSource(),
             position,
             {},
             0,
             0,
             0,
             0,
             0,
             &component,
             &component,
             now,
             position,
             now,
             1,
             false };
}
}

TEST (DocumentView, zoomsInSteps)
{
    View v;
    const auto after = [&] (float zoom, auto step)
    {
        v.view.zoom = zoom;
        (v.view.*step)();
        return v.view.zoom;
    };

    const std::pair<float, float> in[] = { { 0.1f, 0.125f }, { 0.125f, 0.25f }, { 0.6f, 0.75f }, { 1, 2 },
                                           { 4, 8 },         { 8, 8 },          { 12, 12 } };
    const std::pair<float, float> out[] = { { 32, 16 },   { 16, 8 },         { 9, 8 },
                                            { 1, 0.75f }, { 0.25f, 0.125f }, { 0.125f, 0.125f } };

    for (auto [from, to] : in)
        EXPECT_EQ (after (from, &GenericAppDocument::zoomIn), to) << from;

    for (auto [from, to] : out)
        EXPECT_EQ (after (from, &GenericAppDocument::zoomOut), to) << from;

    v.view.setZoom (1.0f, false);
    EXPECT_EQ (v.view.zoom, 2.0f);
    v.view.setZoom (0.6f, false);
    EXPECT_EQ (v.view.zoom, 0.75f);
}

TEST (DocumentView, keepsItsCentreAndTheEdgeOfThePicture)
{
    View v;
    v.view.zoomToFit (false);
    EXPECT_FLOAT_EQ (v.view.zoom, 1000 * 0.95f / 400);

    const auto centre = v.view.viewToImage ({ 500, 300 });
    v.view.zoomIn();
    EXPECT_NEAR (v.view.viewToImage ({ 500, 300 }).x, centre.x, 0.01);
    EXPECT_NEAR (v.view.viewToImage ({ 500, 300 }).y, centre.y, 0.01);

    v.view.panBy ({ 9999, -9999 });
    EXPECT_EQ (v.view.offsetX, 1000 - 45);
    EXPECT_EQ (v.view.offsetY, 45 - 200 * v.view.zoom);

    // Another view's size has nothing to do with it.
    View other;
    other.view.setSize (10, 10);
    v.view.setSize (1100, 600);
    EXPECT_EQ (v.view.offsetX, 1000 - 45 + 50);
}

TEST (DocumentView, placesItemsAsTheyLie)
{
    View v;
    v.view.zoom = 2;
    v.view.offsetX = 30;
    v.view.offsetY = 7;

    SxTransform item ({ 100, 50 }, 0.7, { 40, 20 });
    item.updateCorners();
    const auto transform = v.view.placementToViewTransform (item, { 80, 10 });

    // Top left and bottom right of an 80 x 10 picture.
    for (auto [x, y, corner] : { std::tuple (0.0f, 0.0f, 0), std::tuple (80.0f, 10.0f, 3) })
    {
        const auto expected = v.view.imageToView (item.corners[corner]);
        transform.transformPoint (x, y);
        EXPECT_NEAR (x, expected.x, 0.01);
        EXPECT_NEAR (y, expected.y, 0.01);
    }
}

TEST (DocumentView, givesMouseEventsToOneReceiver)
{
    struct Tool : SxTool
    {
        Tool()
            : SxTool ("tool", {}, {}, {})
        {
        }
        void canvasMouseDown (const MouseEvent&) override { ++presses; }
        int presses = 0;
    };

    struct Intercept : GenericAppDocumentMouseInterceptCallback
    {
        void documentMouseDown (const MouseEvent&) override { ++presses; }
        int presses = 0;
    };

    View v;
    Tool tool;
    Intercept intercept;
    tool.active = true;
    v.view.activeTool = &tool;
    const auto press = eventAt (v.view, { 5, 5 });

    v.view.mouseDown (press);
    EXPECT_EQ (tool.presses, 1);
    EXPECT_EQ (v.view.getActiveMouseEvents().size(), 1u);
    v.view.mouseUp (press);
    EXPECT_TRUE (v.view.getActiveMouseEvents().empty());

    v.view.setMouseIntercept (&intercept);
    v.view.mouseDown (press);
    EXPECT_EQ (tool.presses, 1);
    EXPECT_EQ (intercept.presses, 1);

    v.view.setMouseIntercept (nullptr);
    v.view.setDocumentImage (nullptr);
    v.view.mouseDown (press);
    EXPECT_EQ (tool.presses, 1);
}

TEST (DocumentView, showsAChangedAreaLikeTheWhole)
{
    View v;
    v.view.zoomToFit (false);
    v.picture->fill ({ 255, 10, 20, 30 });
    v.view.setDocumentImage (v.picture.get());
    v.picture->fillRect ({ 50, 60, 99, 80 }, { 255, 200, 100, 0 });
    v.view.refreshArea ({ 50, 60, 99, 80 });
    const auto byArea = v.view.createComponentSnapshot (v.view.getLocalBounds());
    v.view.setDocumentImage (v.picture.get());
    const auto whole = v.view.createComponentSnapshot (v.view.getLocalBounds());

    const SxImageRgbaBytes a (byArea), b (whole);
    EXPECT_TRUE (a.equals (b));
    const auto inside = v.view.imageToView ({ 70, 70 });
    EXPECT_NEAR (a.getPixel ((int) inside.x, (int) inside.y).red, 200, 1);
    EXPECT_EQ (v.view.pickColourAt (inside), (SxRgbaPixel { 255, 200, 100, 0 }));
}

TEST (DocumentView, glidesToWhereItIsSent)
{
    View v;
    const auto arrivesAt = [&] (float zoom, Point<float> offset)
    { return v.view.zoom != zoom && waitUntil ([&] { return v.view.zoom == zoom && v.view.getOffset() == offset; }); };

    v.view.zoomActualSize();
    EXPECT_EQ (v.view.getOffset(), Point<float> (300, 200));

    // Around the centre the offsets would be -300 and -100; the point moves them by twice its distance from there.
    v.view.zoomTo (4, { 450, 320 }, true);
    EXPECT_TRUE (arrivesAt (4, { -200, -140 }));

    v.view.setZoom (1, true);
    EXPECT_TRUE (arrivesAt (2, { 100, 100 }));
    EXPECT_EQ (v.view.viewRectToImage ({ 100, 120, 300, 200 }), SxRect (0, 10, 100, 50));

    v.view.zoomToFit (true);
    EXPECT_TRUE (arrivesAt (2.375f, { 25, 62 }));
}

TEST (DocumentView, showsPicturesAndAMaskOverTheDocument)
{
    View v;
    const auto shownAt = [&] (int x)
    { return v.view.createComponentSnapshot (v.view.getLocalBounds()).getPixelAt (x, 50); };
    const auto picture = [] (SxRgbaPixel colour)
    {
        auto made = makeRef<SxImageRgbaBytes> (400, 200);
        made->fill (colour);
        return made;
    };

    v.picture->fill ({ 255, 0, 0, 0 });
    v.view.setDocumentImage (v.picture.get());
    v.view.setDisplayImage (picture ({ 255, 0, 100, 0 }).get());
    EXPECT_EQ (shownAt (50), Colour (0, 100, 0));
    v.view.setDisplayImage (nullptr);

    // The same picture or mask again is taken over in the given area only.
    const SxRect left (0, 0, 99, 199);
    const auto overlay = picture ({});
    v.view.setOverlayImage (overlay.get());
    overlay->fill ({ 255, 0, 0, 100 });
    v.view.setOverlayImage (overlay.get(), &left);
    EXPECT_EQ (std::pair (shownAt (50), shownAt (150)), std::pair (Colour (0, 0, 100), Colours::black));
    v.view.setOverlayImage (nullptr);

    const auto mask = makeRef<SxImageAlphaByte> (400, 200);
    v.view.setMaskImage (mask.get());
    mask->invert();
    v.view.setMaskImage (mask.get(), &left);
    EXPECT_NEAR (shownAt (50).getRed(), 0x59, 1);
    EXPECT_EQ (shownAt (150), Colours::black);
    v.view.setMaskImage (nullptr);
    EXPECT_EQ (shownAt (50), Colours::black);
}
