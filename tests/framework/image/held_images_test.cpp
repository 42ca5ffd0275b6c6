#include "framework/core/SxImageCaches.h"
#include "framework/core/SxPropertySet.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "support/EventLoop.h"

#include <gtest/gtest.h>

namespace
{
SxRef<SxImageRgbaBytes> picture (uint32 colour)
{
    auto image = SxRef<SxImageRgbaBytes>::adopt (new SxImageRgbaBytes (2, 1));
    image->fill (SxRgbaPixel (colour));
    return image;
}
}

TEST (SxPropertySet, sharesThePicturesItHolds)
{
    const auto first = picture (0x112233FF), second = picture (0x445566FF);

    {
        SxPropertySet set, other;
        set.addImage (first.get(), "a");
        set.addImage (second.get(), "a"); // held already
        EXPECT_EQ (first->getReferenceCount(), 2);
        EXPECT_EQ (second->getReferenceCount(), 1);

        const auto copy = set;
        other.addImage (second.get(), "b");
        other = set;
        EXPECT_EQ (first->getReferenceCount(), 4);
        EXPECT_EQ (second->getReferenceCount(), 1);
        EXPECT_EQ (other.getImage ("a"), first.get());
        EXPECT_EQ (other.getImage ("b"), nullptr);

        other.removeImage (first.get());
        other.removeImage (first.get());
        EXPECT_EQ (first->getReferenceCount(), 3);
    }

    EXPECT_EQ (first->getReferenceCount(), 1);
}

TEST (SxPropertySet, carriesPicturesInItsXmlForm)
{
    const auto colour = picture (0x112233FF);
    const auto mask = SxRef<SxImageAlphaByte>::adopt (new SxImageAlphaByte (3, 2));
    mask->pixels[5] = 77;

    SxPropertySet set;
    set.setStringValue ("name", "x");
    set.addImage (colour.get(), "one");
    set.addImage (colour.get(), "two");
    set.addAlphaImage (mask.get(), "mask");

    const auto xml = parseXML (set.createPlist()->toString());
    EXPECT_EQ (set.getAllProperties().size(), 1);

    SxPropertySet loaded;

    for (int i = 0; i < 2; ++i)
    {
        loaded.restoreFromPlist (*xml);
        EXPECT_EQ (loaded.getAllProperties().getDescription(),
                   "name = x, propertyImageCount = 2, propertyAlphaImageCount = 1, ");
        ASSERT_NE (loaded.getImage ("two"), nullptr);
        EXPECT_TRUE (loaded.getImage ("two")->equals (*colour));
        ASSERT_NE (loaded.getAlphaImage ("mask"), nullptr);
        EXPECT_EQ (loaded.getAlphaImage ("mask")->pixels[5], 77);
        EXPECT_EQ (loaded.getAlphaImage ("mask")->getReferenceCount(), 1);
    }

    // What was removed does not come back with the next file.
    loaded.removeImage (loaded.getImage ("two"));
    loaded.removeImage (loaded.getImage ("one"));
    SxPropertySet again;
    again.restoreFromPlist (*loaded.createPlist());
    EXPECT_EQ (again.getImage ("one"), nullptr);
    EXPECT_EQ (again.getImage (""), nullptr);
}

TEST (SxColorImageCache, keepsPicturesByName)
{
    const auto image = picture (1);
    SxColorImageCache cache;
    EXPECT_EQ (cache.find ("a"), nullptr);
    image->retain();
    cache.add ("a", image.get());
    EXPECT_EQ (cache.find ("a"), image.get());
    EXPECT_EQ (cache.find ("A"), nullptr);
    cache.clear();
    EXPECT_EQ (cache.find ("a"), nullptr);
    EXPECT_EQ (image->getReferenceCount(), 1);
}

TEST (SxColorImageCache, emptiesItselfOnlyWhenToldTo)
{
    const auto kept = picture (1), dropped = picture (2);
    SxColorImageCache lasting, timed;
    lasting.timeoutMs = 1;
    timed.timeoutMs = 20;
    timed.timerEnabled = true;
    lasting.findOrLoad ("a", [&] { return SxRef (kept); });
    timed.findOrLoad ("a", [&] { return SxRef (dropped); });
    EXPECT_EQ (dropped->getReferenceCount(), 2);

    EXPECT_TRUE (waitUntil ([&] { return dropped->getReferenceCount() == 1; }));
    EXPECT_EQ (timed.find ("a"), nullptr);
    EXPECT_EQ (lasting.find ("a"), kept.get());
}
