#include "engine/design/KelvaneDesign.h"
#include "support/StoredFields.h"
#include "support/TestWoods.h"

#include <gtest/gtest.h>

namespace
{
KelvaneDesign makeDesign()
{
    KelvaneDesign design;
    design.widthMM = 200;
    design.heightMM = 100;
    design.textSheet.borderLeftMM = 2;
    design.textSheet.openings = { { false, 0.125f, 0.25f, 0.25f, 0.5f } };
    design.textSheet.bridges = { { 0.125f, 0.25f, 0.375f, 0.5f, false, 1 } };
    design.sheetOutline.addRectangle (0, 0, 150, 100);

    auto item = makeDesignItem (KelvaneDesignItem::shapeItem, 200, 100);
    item.placement = { { 0.25f, 0.5f }, { 0.2f, 0.4f }, 0.3 };
    design.items.push_back (item);
    return design;
}

KelvaneSheetResult makeResult()
{
    KelvaneSheetResult result;
    result.outline.addRectangle (10, 20, 40, 50);
    result.solvedBridges = { { 0.25f, 0, 0.25f, 1, true, 1 } };
    return result;
}
} // namespace

TEST (Design, SurvivesSavingByteForByte)
{
    const TestWoods woods;
    const KelvaneDesign defaults;
    auto design = makeDesign();
    design.sheetOutline.clear();
    design.items.clear();
    design.widthMM = 33.3333333333333; // 15 digits are kept
    design.fullSheet = false;
    design.paperFlipX = design.paperFlipY = true;
    design.colour = Colour (0x00123456);
    EXPECT_TRUE (design.setWood ("white_oak_t.png"));
    design.grainHorizontal = true;
    design.surfaceStrength = 0.35f;
    design.surfaceSeed = -7;
    design.tintStrength = 0.5f;

    PropertySet first, second;
    design.saveToPropertySet (first);
    KelvaneDesign copy = makeDesign();
    copy.loadFromPropertySet (first);
    copy.saveToPropertySet (second);

    const auto fieldsOf = [] (const KelvaneDesign& d)
    {
        return std::tie (d.widthMM, d.heightMM, d.fullSheet, d.paperFlipX, d.paperFlipY, d.wood, d.useWood,
                         d.grainHorizontal, d.surfaceSeed, d.surfaceStrength, d.tintStrength, d.colour);
    };

    expectStored (fieldsOf (design), fieldsOf (copy), fieldsOf (defaults));
    EXPECT_TRUE (copy.equals (design));
    EXPECT_EQ (first.getAllProperties(), second.getAllProperties());
    EXPECT_EQ (first.getValue ("DesignWidthMM"), "33.3333333333333");
    EXPECT_EQ (first.getValue ("DesignColor"), "123456");
    EXPECT_EQ (first.getValue ("DesignSurfaceStrength"), "0.35");
}

TEST (Design, ReadsOlderFiles)
{
    PropertySet set;
    set.setValue ("TextBorderMM", "150");
    set.setValue ("TextSupportPattern", "6");
    set.setValue ("DesignWidthMM", "0.5");
    set.setValue ("DesignHeightMM", "inf");
    set.setValue ("DesignColor", "ff102030");
    set.setValue ("DesignWood", "no such wood");
    set.setValue ("DesignUseWood", "1");
    set.setValue ("DesignPaperTintStrength", "0.4");
    set.setValue ("DesignPaperTintColor", "80ff0000");

    KelvaneDesign design;
    design.loadFromPropertySet (set);
    EXPECT_TRUE (design.textSheet.isSheet);
    EXPECT_EQ (design.textSheet.borderTopMM, 100);
    EXPECT_EQ (design.textSheet.supportPattern, 3);
    EXPECT_EQ (design.widthMM, 1);
    EXPECT_EQ (design.heightMM, 210);
    EXPECT_EQ (design.tintStrength, 0.4f);
    EXPECT_EQ (design.colour, Colour (0xff102030)); // the tint belongs to the wood
    EXPECT_FALSE (design.useWood);

    // A wood that is missing today stays chosen until the user chooses another.
    PropertySet saved;
    design.saveToPropertySet (saved);
    EXPECT_EQ (saved.getValue ("DesignWood"), "no such wood");
    EXPECT_TRUE (saved.getBoolValue ("DesignUseWood"));
    design.setWood ({});
    design.saveToPropertySet (saved);
    EXPECT_EQ (saved.getValue ("DesignWood"), "");
    EXPECT_FALSE (saved.getBoolValue ("DesignUseWood"));
}

TEST (Design, ScalesTheSheet)
{
    auto design = makeDesign();
    auto result = makeResult();
    const auto original = design;

    design.scaleTo (200, 100, &result);
    design.scaleTo (0.5, 100, &result);
    design.scaleTo (std::numeric_limits<double>::quiet_NaN(), 100, &result);
    EXPECT_TRUE (design.equals (original));

    design.scaleTo (400, 100, &result); // only wider: what has a width in mm stays
    EXPECT_EQ (design.textSheet.bridgeMM, 1.5);
    EXPECT_EQ (design.sheetOutline.getBounds(), Rectangle<float> (0, 0, 300, 100));
    EXPECT_EQ (result.outline.getBounds(), Rectangle<float> (20, 20, 80, 50));

    design.scaleTo (200, 50, &result);
    EXPECT_EQ (design.textSheet.bridgeMM, 0.75);
    EXPECT_EQ (design.textSheet.borderLeftMM, 1);
    EXPECT_EQ (design.textSheet.scale, 2);
}

TEST (Design, MirrorsTheSheetAndItsResult)
{
    auto design = makeDesign();
    auto result = makeResult();
    const auto original = design;
    const auto before = design.items[0].getOutlineOnSheet (200, 100);

    design.flip (true, &result);
    EXPECT_EQ (design.textSheet.borderRightMM, 2);
    EXPECT_NEAR (design.textSheet.openings[0].x, 0.625, 1e-6);
    EXPECT_EQ (result.outline.getBounds(), Rectangle<float> (150, 20, 40, 50));
    EXPECT_EQ (result.solvedBridges[0].x1, 0.75f);

    auto mirrored = before;
    mirrored.applyTransform (AffineTransform::scale (-1, 1).translated (200, 0));
    const auto after = design.items[0].getOutlineOnSheet (200, 100);

    for (const auto point :
         { Point<float> (150, 50), Point<float> (168, 50), Point<float> (172, 30), Point<float> (130, 40) })
        EXPECT_EQ (after.contains (point), mirrored.contains (point));

    design.flip (true, &result);
    design.flip (false, &result);
    design.flip (false, &result);
    EXPECT_TRUE (design.equals (original));
}

TEST (Design, TransformsTheLayoutAboutAPivot)
{
    auto design = makeDesign();
    design.transformLayout ({ -1, 0.5f }, { 0.5f, 0 }, { 0, 0.25f });
    EXPECT_NEAR (design.items[0].placement.center.x, 0.75, 1e-6);
    EXPECT_NEAR (design.items[0].placement.center.y, 0.5, 1e-6);
    EXPECT_NEAR (design.textSheet.openings[0].x, 0.625, 1e-6);
    EXPECT_NEAR (design.textSheet.openings[0].w, 0.25, 1e-6);
    EXPECT_NEAR (design.textSheet.openings[0].h, 0.25, 1e-6);
    EXPECT_NEAR (design.textSheet.bridges[0].y2, 0.5, 1e-6);
}

TEST (Design, TakesOverTextArtwork)
{
    KelvaneTextDesign text;
    text.fontName = "DejaVu Sans";
    text.text = "KELVANE";
    text.placement = { { 0.5f, 0.5f }, { 0.8f, 0.6f }, 0.2 };
    text.textSheet.cutout = true;
    text.textSheet.openings = { { true, 0.1f, 0.2f, 0.2f, 0.4f } };
    text.buildTextPath();

    auto design = KelvaneDesign::fromTextDesign (text, 200, 100, Colours::red);
    ASSERT_EQ (design.items.size(), 2u);
    EXPECT_TRUE (design.fullSheet);
    EXPECT_TRUE (design.items[0].subtract);

    const auto expected = text.getPlacedTextPath (200, 100).getBounds();
    const auto outline = design.items[0].getOutlineOnSheet (200, 100).getBounds();
    EXPECT_NEAR (outline.getX(), expected.getX(), 0.01);
    EXPECT_NEAR (outline.getBottom(), expected.getBottom(), 0.01);

    const auto opening = design.items[1].getOutlineOnSheet (200, 100);
    EXPECT_TRUE (opening.contains (40, 40));
    EXPECT_FALSE (opening.contains (21, 21));

    design.items[0].modifyTextDesign ([] (KelvaneTextDesign&) {});
    const auto changed = design.items[0].getOutlineOnSheet (200, 100).getBounds();
    EXPECT_NEAR (changed.getWidth(), outline.getWidth(), 0.01);
    EXPECT_NEAR (changed.getHeight(), outline.getHeight(), 0.01);
}
