#include "dormant/effects/records/SxBrush.h"
#include "dormant/extras/selectivemask/MaskMaking.h"
#include "dormant/extras/selectivemask/MaskMatrices.h"
#include "dormant/extras/selectivemask/SelectMaskData.h"
#include "dormant/extras/selectivemask/SelectiveMaskResources.h"
#include "dormant/extras/selectivemask/SelectiveMaskSettings.h"
#include "framework/core/OpenCv.h"
#include "framework/core/SxPropertySet.h"
#include "framework/core/SxRect.h"

#include <gtest/gtest.h>

namespace
{
using Bytes = std::vector<int>;

Bytes bytesOf (const SxImageAlphaByte& mask) { return { mask.pixels, mask.pixels + mask.getNumPixels() }; }
int at (const SxImageAlphaByte& mask, int x, int y) { return mask.getRowPointer (y)[x]; }

SelectMaskData squareSelection (float from, float to)
{
    SelectMaskData data;
    auto& curve = data.curves.emplace_back();
    curve.Closed = true;

    for (const auto& corner : { SxPoint (from, from), { to, from }, { to, to }, { from, to } })
        curve.nodes.push_back (SxBezierPoint::corner (corner));

    return data;
}
} // namespace

TEST (SelectiveMaskResources, AreFoundByExactNameAndDecodedOnce)
{
    const void* data;
    int size;
    getSelectiveMaskResource ("selectivemask_wizardpage_03", data, size);
    EXPECT_TRUE (data == nullptr && size == 0);

    getSelectiveMaskResource ("SelectiveMask_WizardPage_01", data, size);
    EXPECT_EQ (*getSelectiveMaskResourceForFileName ("SelectiveMask WizardPage 01.jpeg"), MemoryBlock (data, size));
    EXPECT_EQ (getSelectiveMaskResourceForFileName ("WizardPage 01.jpeg"), nullptr);
    EXPECT_EQ (getCachedSelectiveMaskResourceImage ("nothing"), nullptr);
    EXPECT_EQ (getCachedSelectiveMaskResourceAlphaImage ("nothing"), nullptr);

    for (auto* name : { "SelectiveMask_WizardPage_01", "SelectiveMask_WizardPage_02", "SelectiveMask_WizardPage_03" })
    {
        const auto* page = getCachedSelectiveMaskResourceImage (name);
        ASSERT_NE (page, nullptr);
        EXPECT_EQ (Point (page->width, page->height), Point (1360, 954));
        EXPECT_EQ (getCachedSelectiveMaskResourceImage (name), page);

        const auto pixel = page->getPixel (1000, 350);
        EXPECT_EQ (at (*getCachedSelectiveMaskResourceAlphaImage (name), 1000, 350),
                   (pixel.red + pixel.green + pixel.blue) / 3);
    }
}

TEST (SelectMaskData, InvertingAddsOneFrameAndFlipsEveryPixel)
{
    auto data = squareSelection (10, 30);

    for (const int inside : { 0, 255, 0 })
    {
        data.invertCurves (40, 40);
        ASSERT_EQ (data.curves.size(), 2u);

        SxImageAlphaByte mask (40, 40);
        data.fillCurves (mask);
        EXPECT_EQ (at (mask, 20, 20), inside);

        for (const auto corner : { Point (0, 0), { 39, 0 }, { 0, 39 }, { 39, 39 } })
            EXPECT_EQ (at (mask, corner.x, corner.y), 255 - inside) << corner.toString();
    }
}

TEST (SelectMaskData, ListsAreSavedLoadedRescaledAndAveraged)
{
    std::vector<SelectMaskData> list { squareSelection (2, 12), squareSelection (8, 18) }, loaded (5);
    list[1].strokes.push_back ({ { { 3, 4 } }, {}, 1 });

    SxPropertySet set;
    saveMaskList (list, set, "masks");
    EXPECT_EQ (set.getIntValue ("masksCount"), 2);
    EXPECT_EQ (set.getPropertySetValue ("masks1").getIntValue ("StrokeCount"), 1);
    EXPECT_TRUE (set.getPropertySetValue ("masks1").containsKey ("Curve0"));

    loadMaskList (loaded, set, "masks");
    rescaleMaskList (loaded, { 40, 40 }, { 20, 20 });
    ASSERT_EQ (loaded.size(), 2u);
    EXPECT_EQ (loaded[1].strokes.at (0).mLine.at (0).y, 8);

    SxImageAlphaByte mask (40, 40);
    mask.invert();
    renderMaskListAverage (loaded, mask);
    EXPECT_EQ ((Bytes { at (mask, 1, 1), at (mask, 10, 10), at (mask, 20, 20), at (mask, 30, 30) }),
               (Bytes { 0, 127, 254, 127 }));
}

TEST (SelectMaskData, AbsurdCountsCutTextsAndWildOutlinesDoNoHarm)
{
    SxPropertySet inner, set;
    SxStroke stroke;
    stroke.setDiameter (33);
    stroke.saveToPropertySet (inner, "Stroke0");
    squareSelection (-3e38f, 3e38f).curves[0].saveToPropertySet (inner, "Curve0");
    squareSelection (-1e9f, 1e9f).curves[0].saveToPropertySet (inner, "Curve1");
    inner.setIntValue ("StrokeCount", 2);
    inner.setIntValue ("CurveCount", 2000000000);
    set.setPropertySetValue ("m0", inner);
    set.setIntValue ("mCount", 2000000000);

    std::vector<SelectMaskData> list;
    loadMaskList (list, set, "m");
    ASSERT_EQ (list.size(), 2u);
    ASSERT_EQ (list[0].strokes.size(), 2u);
    EXPECT_EQ (list[0].strokes[0].mDiameter, 33);
    EXPECT_EQ (list[0].strokes[1].mDiameter, 10);
    EXPECT_EQ (list[0].curves.size(), 5u);

    SxImageAlphaByte mask (8, 8);
    renderMaskListAverage (list, mask);

    for (auto text = set.getValue ("m0"); text.isNotEmpty(); text = text.dropLastCharacters (23))
    {
        set.setStringValue ("m0", text);
        list[0].loadFromPropertySet (set, "m0");
    }

    EXPECT_TRUE (list[0].strokes.empty() && list[0].curves.empty());
}

TEST (SelectiveMaskSettings, NeedAModeAndKeepTheirRanges)
{
    SxPropertySet set;
    set.setIntValue ("sRegionalRole", 12);
    set.setFloatValue ("sRegionalBudget", -0.5f);
    set.setIntValue ("sInvert", 256);

    SelectiveMaskSettings settings;
    settings.BandCount = 9;
    settings.loadFromPropertySet (set, "s");
    EXPECT_TRUE (settings.BandCount == 3 && settings.RegionalRole == 0 && ! settings.Invert);

    set.setIntValue ("sMode", 2);
    settings.loadFromPropertySet (set, "s");
    settings.saveToPropertySet (set, "t");

    const std::map<String, String> expected { { "Mode", "2" },         { "UseCanny", "1" },
                                              { "Invert", "1" },       { "BaseThreshold", "130" },
                                              { "BandCount", "3" },    { "BandSpread", "25" },
                                              { "Intersect", "0" },    { "SourceStamp", "0" },
                                              { "RegionalRole", "7" }, { "RegionalBudget", "0" } };

    for (auto& [key, value] : expected)
        EXPECT_EQ (set.getValue ("t" + key), value) << key;
}

TEST (MaskMatrices, HintsLabelsAndColoursGoBothWays)
{
    SxImageAlphaByte hints (4, 1), curves (4, 1), back (4, 1);
    hints.setRow (std::array<uint8, 4> { 255, 128, 200, 0 }.data(), 0);
    curves.setRow (std::array<uint8, 4> { 0, 255, 128, 127 }.data(), 0);

    cv::Mat labels;
    hintsToGrabCutLabels (hints, labels);
    EXPECT_EQ ((Bytes) labels, (Bytes { 1, 0, 2, 2 }));
    hintsAndCurvesToGrabCutLabels (hints, &curves, labels);
    EXPECT_EQ ((Bytes) labels, (Bytes { 1, 0, 3, 2 }));
    grabCutLabelsToMask (labels, back);
    EXPECT_EQ (bytesOf (back), (Bytes { 255, 0, 255, 0 }));
    grabCutLabelsToHints (labels, back);
    EXPECT_EQ (bytesOf (back), (Bytes { 255, 128, 0, 0 }));
    maskToMat (hints, labels);
    EXPECT_EQ ((Bytes) labels, bytesOf (hints));

    SxImageRgbaBytes picture (2, 2);
    picture.fill ({ 9, 1, 2, 3 });
    cv::Mat colours;
    rgbaToBgrMat (picture, colours);
    EXPECT_EQ (colours.at<cv::Vec3b> (1, 1), cv::Vec3b (3, 2, 1));
    bgrMatToRgba (colours, picture);
    EXPECT_EQ (picture.getPixel (1, 1), SxRgbaPixel (255, 1, 2, 3));
}

TEST (MaskMaking, TheStampIsThatOfSizeAndColours)
{
    SxImageRgbaBytes picture (100, 70), empty;

    for (int y = 0; y < 70; ++y)
        for (int x = 0; x < 100; ++x)
            picture.setPixel ({ (uint8) (x * y), (uint8) x, (uint8) y, 7 }, x, y);

    EXPECT_EQ (computeSourceStamp (&picture), 1221266719);
    EXPECT_EQ (computeSourceStamp (&empty), 0);
    EXPECT_EQ (computeSourceStamp (nullptr), 0);
}

TEST (MaskMaking, EdgesAndDetailAreFoundWhereTheyAre)
{
    SxImageRgbaBytes picture (200, 60);
    picture.fill ({ 255, 0, 0, 0 });
    picture.fillRect ({ 100, 0, 199, 59 }, { 255, 255, 255, 255 });

    SxImageAlphaByte mask (200, 60), other (10, 10);
    const auto countInRow = [&] { return std::count (mask.getRowPointer (30), mask.getRowPointer (31), 255); };

    makeEdgeMask (&picture, &mask);
    EXPECT_EQ (countInRow(), 5); // one column, grown by two on each side
    EXPECT_EQ (at (mask, 100, 30), 255);

    makeDetailMask (&picture, &mask);
    EXPECT_EQ (countInRow(), 32); // two columns under a window of 31

    makeEdgeMask (&picture, &other);
    makeDetailMask (nullptr, &other);
    EXPECT_EQ (bytesOf (other), Bytes (100, 0));
}

TEST (MaskMaking, ADabStampsAllButItsFaintRim)
{
    SxBrush brush;
    brush.dab = makeRef<SxImageAlphaByte> (3, 1);
    brush.dab->setRow (std::array<uint8, 3> { 24, 25, 255 }.data(), 0);

    SxImageAlphaByte mask (5, 1);
    stampDabValue (mask, { 50, 0 }, 255, brush);
    stampDabValue (mask, { 2.5f, 0.5f }, 128, brush);
    EXPECT_EQ (bytesOf (mask), (Bytes { 0, 0, 128, 128, 0 }));
}
