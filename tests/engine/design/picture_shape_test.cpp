#include "engine/design/GreyPicture.h"
#include "engine/design/KelvaneDesignItem.h"
#include "engine/design/PictureTracer.h"

#include <gtest/gtest.h>

namespace
{
/** Takes the place of the vectoriser: outlines the pixels it is asked for as boxes, one for each row. */
TracedPicture traceRows (const Image& picture, bool invert, const CancelCallback& cancelled)
{
    TracedPicture traced;
    traced.aborted = cancelled != nullptr && cancelled();
    Path outline;

    for (int y = 0; y < picture.getHeight(); ++y)
        for (int x = 0; x < picture.getWidth(); ++x)
        {
            const auto colour = picture.getPixelAt (x, y);

            if (colour.getAlpha() >= 128 && (colour.getBrightness() < 0.5f) != invert)
                outline.addRectangle (x, y, 1, 1);
        }

    if (! outline.isEmpty())
        traced.outlines.push_back (outline);

    return traced;
}

struct PictureShape : testing::Test
{
    PictureShape() { setPictureTracer (traceRows); }
    ~PictureShape() override { setPictureTracer ({}); }

    bool load (Colour ground, Colour left, Colour right, const CancelCallback& cancelled = {})
    {
        Image picture (Image::ARGB, 60, 40, true);
        picture.clear (picture.getBounds(), ground);
        picture.clear ({ 10, 10, 20, 20 }, left);
        picture.clear ({ 30, 10, 20, 20 }, right);
        item = makeDesignItem (KelvaneDesignItem::clipArt, 200, 100);
        return item.loadPictureShape (picture, "logo", 200, 100, error, cancelled);
    }

    KelvaneDesignItem item;
    String error;
};
} // namespace

TEST_F (PictureShape, EngravesFlatGreyAreas)
{
    ASSERT_TRUE (load (Colours::white, Colours::black, Colour (0xff808080))) << error;
    EXPECT_EQ (item.shape, KelvaneDesignItem::importedShape);
    EXPECT_EQ (item.shapeAsset, "logo");
    EXPECT_NEAR (item.getOutlineOnSheet (200, 100).getBounds().getWidth(), 30, 0.01);
    EXPECT_NEAR (item.getOutlineOnSheet (200, 100).getBounds().getHeight(), 15, 0.01);
    EXPECT_TRUE (item.engrave.contains (0.75f, 0.5f));
    EXPECT_FALSE (item.engrave.contains (0.25f, 0.5f));
}

TEST_F (PictureShape, FollowsTheArtworkOnAnyGround)
{
    ASSERT_TRUE (load (Colours::black, Colours::white, Colours::yellow)) << error;
    EXPECT_NEAR (item.getOutlineOnSheet (200, 100).getBounds().getHeight(), 15, 0.01);
    EXPECT_TRUE (item.engrave.isEmpty());

    ASSERT_TRUE (load (Colours::transparentBlack, Colours::white, Colours::grey)) << error; // the opaque part
    EXPECT_NEAR (item.getOutlineOnSheet (200, 100).getBounds().getHeight(), 15, 0.01);

    EXPECT_FALSE (load (Colours::white, Colours::white, Colours::white));
    EXPECT_EQ (error, "This shape has no visible outline.");
    EXPECT_FALSE (load (Colours::white, Colours::black, Colours::black, [] { return true; }));
    EXPECT_EQ (error, "Cancelled");
    EXPECT_NE (item.shapeAsset, "logo");
}

TEST (GreyPicture, NeedsEnoughFlatGrey)
{
    const auto split = [] (int size, int greySide, Image& engrave)
    {
        Image picture (Image::ARGB, size, size, true), cut;
        picture.clear (picture.getBounds(), Colours::white);
        picture.clear ({ 10, 10, greySide, greySide }, Colour (0xff808080));
        return pictureToGrayImages (picture, cut, engrave, 104, 152);
    };

    // The outermost pixels of an area are not flat.
    Image engrave;
    EXPECT_FALSE (split (100, 9, engrave));
    EXPECT_FALSE (engrave.isValid());
    EXPECT_TRUE (split (100, 10, engrave));
    EXPECT_EQ (engrave.getPixelAt (15, 15), Colours::black);
    EXPECT_EQ (engrave.getPixelAt (5, 5), Colours::white);
    EXPECT_FALSE (split (1000, 20, engrave)); // 500 are needed here
}
