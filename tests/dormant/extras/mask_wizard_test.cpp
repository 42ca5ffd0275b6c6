#include "FrameBench.h"
#include "WindowMouse.h"

#include "dormant/controls/brushes/SxBrushSizeLabelSlider.h"
#include "dormant/extras/selectivemask/MaskMaking.h"
#include "dormant/extras/selectivemask/SelectiveMaskWizard.h"
#include "dormant/extras/selectivemask/SelectiveMaskWizardUI.h"
#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/widgets/fields/SxSliderBase.h"
#include "framework/widgets/panels/SxSlideInComponent.h"
#include "support/TestNetwork.h"

namespace
{
constexpr int width = 241, height = 181;

bool isInDisc (int x, int y) { return Point (x, y).getDistanceSquaredFrom ({ 120, 90 }) < 60 * 60; }

/** A reddish disc on a striped and speckled ground, in a view that is zoomed and moved and that a timer keeps painting.
 */
struct MaskWizard : FrameBench, SelectiveMaskWizardCallback, Timer
{
    MaskWizard()
    {
        Random random (1);
        app->originalImage = makeRef<SxImageRgbaBytes> (width, height);

        for (int y = 0; y < height; ++y)
        {
            for (int x = 0; x < width; ++x)
            {
                const auto grain = [&] (int mean) { return (uint8) (mean + random.nextInt (50)); };
                const int stripe = (x + y) / 9 % 2 * 50;
                app->originalImage->setPixel (isInDisc (x, y)
                                                  ? SxRgbaPixel (255, grain (170), grain (70), grain (50))
                                                  : SxRgbaPixel (255, grain (50), grain (90 + stripe), grain (80)),
                                              x, y);
            }
        }

        picture = SxImageRgbaBytes::createCopy (app->originalImage.get());
        app->prepareWorkingImage();
        finishWork();
        view().setZoomAndOffset (2, { 40, 30 });
        app->getUserSettings()->setValue ("SxInfoWizardControllerShouldOpen_SelectiveMaskTips", false);
        startTimer (5);
    }

    ~MaskWizard() override
    {
        wizard = nullptr;
        runMessages (10);
    }

    void timerCallback() override { view().createComponentSnapshot ({ 200, 200, 50, 50 }); }

    void applyMaskData (SelectMaskData given) override
    {
        heard.add ("data");
        data = given;
    }

    void applySettings (const SelectiveMaskSettings* given) override
    {
        heard.add ("settings");
        settings = *given;
    }

    void maskUnchanged() override { heard.add ("unchanged"); }

    GenericAppDocument& view() { return *app->documentView; }
    void begin() { wizard->begin (*app->effectControlPanel, picture.get(), data, settings); }
    void settle()
    {
        ASSERT_TRUE (waitUntil ([this] { return ! wizard->isBusy(); }, 120000));
    }
    MouseEvent mouseOn (Point<float> inPicture) { return mouseAt (inPicture * 2 + Point (40.0f, 30.0f)); }

    void paint (SxTool* tool, Point<float> from, Point<float> to)
    {
        app->setActiveTool (tool);
        view().mouseDown (mouseOn (from));
        view().mouseDrag (mouseOn ((from + to) / 2));
        view().mouseDrag (mouseOn (to));
        view().mouseUp (mouseOn (to));
    }

    void paintHints()
    {
        paint (wizard->brushOnTool, { 90, 80 }, { 150, 100 });
        paint (wizard->brushOffTool, { 20, 20 }, { 30, 160 });
    }

    void press (const String& name)
    {
        click (*find (*wizard, name));
        settle();
    }

    /** By the panel's own button. */
    String apply()
    {
        heard.clear();
        click (*find (*find<Component> (*app, "maskSlideinComponent"), "closeButton"));
        EXPECT_TRUE (waitUntil ([this] { return ! heard.isEmpty(); }, 120000));
        return heard.joinIntoString (" ");
    }

    /** Intersection over union. */
    static double overlap (const SxImageAlphaByte& mask, bool withDisc = true)
    {
        double both = 0, either = 0;

        for (int y = 0; y < height; ++y)
        {
            for (int x = 0; x < width; ++x)
            {
                const bool selected = mask.getRowPointer (y)[x] >= 128, wanted = isInDisc (x, y) == withDisc;
                both += selected && wanted;
                either += selected || wanted;
            }
        }

        return both / either;
    }

    double resultOverlap (bool withDisc = true) { return overlap (*wizard->getResultMask(), withDisc); }
    bool isAllGone() { return view().paintCallback == nullptr && app->areMainControlsEnabled(); }

    SxRef<SxImageRgbaBytes> picture;
    SelectMaskData data;
    SelectiveMaskSettings settings;
    StringArray heard;
    std::unique_ptr<SelectiveMaskWizard> wizard = std::make_unique<SelectiveMaskWizard> (this);
};
} // namespace

TEST_F (MaskWizard, TwoHintsBringBackTheDiscAlsoTheSecondTime)
{
    begin();
    paintHints();
    settle();
    EXPECT_GT (resultOverlap(), 0.95);

    const auto shown = view().createComponentSnapshot (view().getLocalBounds());
    EXPECT_GT (shown.getPixelAt (40 + 240, 30 + 260).getBlue(), 170) << "the tint lies on the disc";
    EXPECT_LT (shown.getPixelAt (40 + 440, 30 + 260).getBlue(), 140);
    runMessages (500);

    EXPECT_EQ (apply(), "data settings");
    EXPECT_TRUE (isAllGone());
    ASSERT_EQ (data.strokes.size(), 2u);
    EXPECT_EQ (data.strokes[1].strokeStyle, SxStroke::eraseStyle);
    EXPECT_EQ (data.strokes[1].mDiameter, 30);

    SxImageAlphaByte outlined (width, height);
    data.fillCurves (outlined);
    EXPECT_GT (overlap (outlined), 0.95);

    data.curves.clear();
    begin();
    EXPECT_GT (resultOverlap(), 0.95) << "from the strokes alone";
    EXPECT_EQ (wizard->wizardPanel->scrollContent->getNumChildComponents(), 10) << "one pair of tools";
    EXPECT_EQ (apply(), "unchanged");
}

TEST_F (MaskWizard, InvertsResetsAndMakesAutomaticMasks)
{
    begin();
    paintHints();
    wizard->controlChanged (find (*wizard, "invertButton")); // before the strokes were rendered
    EXPECT_GT (resultOverlap (false), 0.95);

    press ("autoSelectButton"); // without a network
    EXPECT_GT (resultOverlap (false), 0.95);
    press ("resetButton");
    EXPECT_EQ (resultOverlap(), 0);

    press ("randomizeButton");
    EXPECT_EQ (apply(), "data settings");
    EXPECT_EQ (settings.Mode, 1);
    EXPECT_EQ (settings.SourceStamp, computeSourceStamp (picture.get()));
    EXPECT_TRUE (data.strokes.empty() && ! data.curves.empty());

    const bool wasInverted = settings.Invert;
    begin();
    press ("invertButton");
    apply();
    EXPECT_TRUE (settings.Mode == 1 && settings.Invert != wasInverted);

    begin();
    wizard->controlChanged (find (*wizard, "randomizeButton"));
    wizard->wizardPanel->brushSizeSlider->slider->setValue (44, sendNotificationSync);
    EXPECT_EQ (wizard->brushOffTool->brushSize, 44);
    wizard->drawLineSegment (nullptr, { 120, 90 }, {}, nullptr, false);
    wizard->lineFinished (nullptr, { { 120, 90 } });
    apply();
    EXPECT_TRUE (settings.Mode == 0 && data.strokes.at (0).mDiameter == 44);
}

TEST_F (MaskWizard, TheNetworkFindsTheSubjectAndAStrokeMayStillTakeFromIt)
{
    const ModelFile model (makeRedDetector());
    begin();
    paint (wizard->brushOnTool, { 20, 20 }, { 30, 160 }); // goes, now that there is a subject
    press ("autoSelectButton");
    EXPECT_GT (resultOverlap(), 0.95);
    apply();
    EXPECT_TRUE (settings.Mode == 2 && settings.BandCount == 1 && data.strokes.empty());

    begin();
    wizard->controlChanged (find (*wizard, "autoSelectButton"));
    Component style ("maskStyleSegment"); // new tools
    wizard->controlChanged (&style);
    paint (wizard->brushOffTool, { 110, 40 }, { 130, 40 });
    settle();
    EXPECT_EQ (wizard->getResultMask()->getRowPointer (40)[115], 0);
    EXPECT_EQ (wizard->getResultMask()->getRowPointer (110)[120], 255);
}

TEST_F (MaskWizard, ARenderAndTheTipsWaitUntilTheMouseIsReleased)
{
    constexpr int tipsTimer = 2000;
    app->getUserSettings()->setValue ("SxInfoWizardControllerShouldOpen_SelectiveMaskTips", true);
    begin();
    paint (wizard->brushOnTool, { 90, 80 }, { 150, 100 });

    for (auto* pressed : std::initializer_list<Component*> { &view(), wizard->wizardPanel->brushSizeSlider->slider })
    {
        sendMouse (*pressed, { 20, 10 }, false);
        sendMouse (*pressed, { 20, 10 }, true);
        runMessages (300);
        wizard->timerCallback (tipsTimer);
        EXPECT_EQ (resultOverlap(), 0);
        EXPECT_EQ (find<Component> (*app, "SelectiveMaskTips"), nullptr);
    }

    sendMouse (view(), { 20, 10 }, false);
    settle();
    EXPECT_GT (resultOverlap(), 0.9);
    wizard->timerCallback (tipsTimer);
    EXPECT_NE (find<Component> (*app, "SelectiveMaskTips"), nullptr);
}

TEST_F (MaskWizard, NeedsAPictureOnlyForMasks)
{
    Component stray ("brushSizeSlider");
    wizard->controlChanged (&stray); // before there are tools
    wizard->showPanel();
    wizard->wizardPanel->brushSizeSlider->slider->setValue (44, sendNotificationSync);
    EXPECT_EQ (wizard->brushOffTool->brushSize, 44);

    for (auto* name : { "randomizeButton", "autoSelectButton", "invertButton", "resetButton", "infoButton" })
        wizard->controlChanged (find (*wizard, name));

    EXPECT_EQ (wizard->getResultMask(), nullptr);
    EXPECT_NE (find<Component> (*app, "SelectiveMaskTips"), nullptr);
}

TEST_F (MaskWizard, NoMessageComesBetweenAToolAndTheAutomaticMaskThatItsStrokeNeeds)
{
    begin();
    wizard->controlChanged (find (*wizard, "randomizeButton"));
    const auto* emptyResult = wizard->getResultMask();
    MessageManager::callAsync ([this] { wizard = nullptr; });
    paint (wizard->brushOnTool, { 90, 80 }, { 150, 100 });

    ASSERT_NE (wizard, nullptr);
    EXPECT_NE (wizard->getResultMask(), emptyResult) << "the automatic mask came first";
    runMessages (10);
    EXPECT_TRUE (wizard == nullptr && isAllGone());
}

TEST_F (MaskWizard, OpensForOtherAndOddPicturesWithWildStrokes)
{
    for (const float diameter : { -3.0f, -4.0f, -1e30f, 0.0f, 30.0f })
    {
        data.strokes.push_back ({ { { 0, 0 }, { 1e30f, -1e30f } }, {}, 1 });
        data.strokes.back().setDiameter (diameter);
    }

    for (const auto size : { Point (1, 1), { 60, 1 }, { 70, 50 } })
    {
        const auto last = std::exchange (picture, makeRef<SxImageRgbaBytes> (size.x, size.y));
        begin();
        EXPECT_EQ (Point (wizard->getResultMask()->width, wizard->getResultMask()->height), size);
    }

    data.strokes.resize (1);
    begin();
    EXPECT_EQ (wizard->getResultMask()->pixels[70 * 25 + 35], 255)
        << "everything but the edges, of which there is none";
}

TEST_F (MaskWizard, MayBeClosedAndDeletedAtAnyTime)
{
    Component invert ("invertButton");
    wizard->controlChanged (&invert);
    EXPECT_EQ (wizard->getResultMask(), nullptr);

    // Escape leaves without the selection, whatever has been clicked before.
    for (const bool inView : { false, true })
    {
        begin();
        paintHints();
        settle();
        runMessages (500);
        clickInWindow (inView ? static_cast<Component&> (view()) : *wizard->wizardPanel->brushSizeSlider->slider,
                       { 20, 10 });
        settle();
        pressEscape();
        ASSERT_TRUE (waitUntil ([this] { return ! heard.isEmpty(); }, 20000)) << inView;
        EXPECT_EQ (std::exchange (heard, {}), StringArray ("unchanged"));
    }

    begin();
    press ("infoButton");
    runMessages (600); // past the time at which they would open by themselves
    find<Component> (*app, "SelectiveMaskTips")->keyPressed (KeyPress (KeyPress::escapeKey));
    EXPECT_FALSE (wizard->keyPressed (KeyPress (KeyPress::escapeKey))) << "the panel answers it";
    wizard = nullptr;
    EXPECT_TRUE (isAllGone() && app->activeTool == nullptr);

    // From messages that come in while the first render runs
    wizard = std::make_unique<SelectiveMaskWizard> (this);
    heard.clear();
    MessageManager::callAsync (
        [this]
        {
            constexpr int slidOutTimer = 201;
            static_cast<MultiTimer*> (find<SxSlideInComponent> (*app, "maskSlideinComponent"))
                ->timerCallback (slidOutTimer);
            EXPECT_TRUE (heard.isEmpty()) << "not before the render has ended";
        });
    begin();
    EXPECT_EQ (std::exchange (heard, {}), StringArray ("unchanged"));

    MessageManager::callAsync ([this] { find<SxSlideInComponent> (*app, "maskSlideinComponent")->slideOut(); });
    MessageManager::callAsync ([this] { wizard = nullptr; });
    begin();
    runMessages (700);
    EXPECT_TRUE (isAllGone() && heard.isEmpty());
}
