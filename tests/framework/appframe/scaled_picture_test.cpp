#include "framework/appframe/document/ScaledPicture.h"

#include <gtest/gtest.h>

TEST (ScaledPicture, scalesAgainWhatHasChangedAndNothingElse)
{
    for (const float pixelScale : { 1.0f, 2.0f })
    {
        Image picture (Image::ARGB, 20, 20, false, SoftwareImageType());
        ScaledPicture scaled;
        Rectangle<int> place (10, 10, 60, 60);

        const auto shownAt = [&] (int x, int y)
        {
            Image screen (Image::ARGB, 200, 200, true, SoftwareImageType());
            Graphics g (screen);
            g.addTransform (AffineTransform::scale (pixelScale));
            scaled.paint (g, picture, place, { 100, 100 });
            return screen.getPixelAt (x * (int) pixelScale, y * (int) pixelScale);
        };

        picture.clear (picture.getBounds(), Colours::red);
        EXPECT_EQ (shownAt (65, 65), Colours::red);
        EXPECT_TRUE (shownAt (75, 65).isTransparent());

        picture.clear (picture.getBounds(), Colours::transparentBlack);
        scaled.invalidate ({ 10, 10, 20, 20 });
        EXPECT_TRUE (shownAt (20, 20).isTransparent());
        EXPECT_EQ (shownAt (40, 20), Colours::red);

        picture.clear (picture.getBounds(), Colours::blue);
        place.translate (10, 0);
        EXPECT_EQ (shownAt (40, 20), Colours::blue);
    }
}
