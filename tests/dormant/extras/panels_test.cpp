#include "FrameBench.h"

#include "dormant/extras/panels/SxDrawCanvasDialogComponent.h"
#include "dormant/extras/panels/SxGenericSlideLayoutComponent.h"
#include "dormant/extras/share/SxShareController.h"
#include "framework/image/BinaryPackWriter.h"
#include "framework/image/SxImageAlphaByte.h"
#include "framework/services/MakerWeb.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxCheckboxImageButton.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/panels/SxInputCloseComponent.h"
#include "framework/widgets/panels/SxLayoutController.h"
#include "framework/widgets/panels/SxScroller.h"
#include "support/TestPack.h"
#include "support/WebServer.h"

namespace
{
struct SharePanel : FrameBench, SxShareControllerCallback
{
    SharePanel()
    {
        app->addAndMakeVisible (*panel);
        panel->setBounds (100, 100, 320, 420);
        app->getUserSettings()->setValue (SxShareController::addressKey, server.address + "/list");
        server.answer ("/icon", toPng (plainImage (8, 4, Colours::teal)));
    }

    void shareTargetChosen (int id) override { heard.add (id); }
    void shareDialogClosed() override { heard.add (-1); }

    String entry (const String& id, const String& icon = "/icon") const
    {
        return R"({"bundleID":")" + id + R"(","PRODUCTID":"7","IconURL":")" + server.address + icon + "\"}";
    }

    void loadInBackground()
    {
        panel->startLoadingRecommendedApps();
        ASSERT_TRUE (waitUntil ([this] { return ! panel->isLoadingRecommendedApps(); }));
    }

    WebServer server;
    Array<int> heard;
    std::unique_ptr<SxShareController> panel = std::make_unique<SxShareController> (this);
};

struct SlidePanel : FrameBench
{
    struct Panel : SxGenericSlideLayoutComponent
    {
        using SxGenericSlideLayoutComponent::SxGenericSlideLayoutComponent;
        void handleAsyncUpdate() override { ++choices; }
        int choices = 0;
    };

    SlidePanel()
    {
        app->addAndMakeVisible (*panel);
        panel->setBounds (100, 100, 140, 26);
        panel->title = "Styles";

        for (int i = 0; i < 40; ++i)
        {
            item = new SxThreeImageButton ("item", "Style " + String (i), false);
            item->setSize (100, 26);
            item->addListener (panel.get());
            panel->layoutController->addPanel (item);
        }

        panel->buildPanel();
    }

    void open()
    {
        panel->openPanel();
        runMessages (400);
    }

    std::unique_ptr<Panel> panel = std::make_unique<Panel> ("panel", "Choose a Style");
    Button* item = nullptr;
};

struct DrawingPad : FrameBench, SxDrawOnCanvasComponentCallback
{
    DrawingPad() { mask.invert(); }

    void strokesChanged (SxComponent* source, PadStrokes strokes) override { heard.push_back (strokes); }

    void draw (Component& pad, std::vector<Point<float>> way)
    {
        pad.mouseDown (mouseAt (way.front()));

        for (auto place : way)
            pad.mouseDrag (mouseAt (place));

        pad.mouseUp (mouseAt (way.back()));
    }

    bool isInk (int x, int y) const { return mask.getRowPointer (y)[x] < 100; }

    SxImageAlphaByte mask { 1000, 500 };
    std::vector<PadStrokes> heard;
};
} // namespace

TEST_F (SharePanel, ListsItsTargetsAndReportsTheChoice)
{
    for (int opening = 0; opening < 2; ++opening)
    {
        panel->openPanel();
        panel->addSectionHeader ("Save");
        panel->addShareButton ("As a picture", {}, 3);
        panel->addSectionHeader ("Send");
        panel->addShareButton ("By mail", {}, 4);

        EXPECT_EQ (find<Component> (*panel, "SxShareControllerScroller")->getY(), 0);
        EXPECT_EQ (find (*panel, "3")->getBounds(), Rectangle (20, 33, 280, 32));
        EXPECT_EQ (find (*panel, "4")->getY(), 33 + 45 + 15 + 25);
        click (*find (*panel, "4"));
        panel->closePanel();
    }

    TextButton close ("closeImage");
    panel->buttonClicked (&close);
    EXPECT_TRUE (panel->keyPressed (KeyPress (KeyPress::escapeKey)));
    EXPECT_FALSE (panel->keyPressed (KeyPress ('a')));
    EXPECT_EQ (heard, Array<int> (4, 4, -1, -1));
}

TEST_F (SharePanel, LoadsOtherProgramsAndShowsOneAsItsBanner)
{
    server.answer ("/list", "[" + entry ("COM.tamsonic.quentor") + "," + entry ("other") + "," + entry ("../../out")
                                + "," + entry ("blank", "/missing") + ",5]");
    panel->loadRecommendedApps();
    ASSERT_EQ (panel->getRecommendedApps().size(), 2u);
    EXPECT_EQ (panel->getRecommendedApps()[0].toJson()["productID"].toString(), "7");
    EXPECT_EQ (folder.findChildFiles (File::findFiles, true, "other.png;out.png;.png"),
               Array<File> (getServiceFolder ("RecommendedApps").getChildFile ("other.png")));

    server.answer ("/list", "[" + entry ("other", "/missing") + "]");
    loadInBackground();
    server.answer ("/list", String ("{}"));
    loadInBackground();
    ASSERT_EQ (panel->getRecommendedApps().size(), 1u);
    EXPECT_TRUE (panel->getRecommendedApps()[0].iconFromCache);

    panel->openPanel();
    panel->addSectionHeader ("Share");
    panel->addShareButton ("By mail", {}, 4);
    EXPECT_EQ (find<Component> (*panel, "SxShareControllerScroller")->getY(), 170);
    EXPECT_EQ (panel->getComponentAt (50, 50), find (*panel, "15050"));
    panel->closePanel();
    EXPECT_TRUE (panel->getNumChildComponents() == 0 && panel->getEntries().empty());

    server.answer ("/list", String(), WebServer::Manner::dripping);
    panel->openPanel();
    panel->startLoadingRecommendedApps();
    runMessages();
    panel = nullptr;
}

TEST_F (SlidePanel, AChoiceClosesItUnlessTheUserSaysOtherwise)
{
    panel->openPanel();
    panel->closePanel();
    EXPECT_TRUE (panel->isOpen()) << "not while it slides";
    runMessages (400);
    EXPECT_EQ (panel->container->getX(), app->getWidth() - 256);
    EXPECT_FALSE (app->areMainControlsEnabled());

    panel->buttonClicked (item);
    panel->handleUpdateNowIfNeeded();
    EXPECT_TRUE (! panel->isOpen() && panel->choices == 0);
    runMessages (450);
    EXPECT_TRUE (panel->choices == 1 && app->areMainControlsEnabled());
    EXPECT_GT (panel->container->getX(), app->getWidth());

    open();
    click (*panel->autoCloseCheckbox->boxButton);
    EXPECT_FALSE (app->getUserSettings()->getBoolValue ("shouldCloseImageList", true));
    click (*item);
    EXPECT_TRUE (panel->isOpen() && panel->choices == 2);
}

TEST_F (SlidePanel, KeepsItsScrollPositionAndMayBeDeletedWhileOpen)
{
    open();
    panel->scroller->setViewPosition (0, 300);
    panel->container->mouseUpAttemptWhenModal();
    runMessages (400);
    open();
    EXPECT_EQ (panel->scroller->getViewPositionY(), 300);
    pressEscape();
    EXPECT_FALSE (panel->isOpen());
    runMessages (400);
    open();

    panel = nullptr;
    EXPECT_TRUE (app->areMainControlsEnabled() && find<Component> (*app, "slideComponent") == nullptr);
}

TEST_F (DrawingPad, InksUnderThePointerAndAgainAtTheSamePlace)
{
    SxDrawOnCanvasComponent pad ("pad", this);
    pad.setSize (700, 250);
    draw (pad, { { 5, 5 } });
    EXPECT_TRUE (heard.empty()) << "without a mask";

    pad.setMask (&mask);
    draw (pad, { { 350, 100 }, { 352, 100 } });
    draw (pad, { { 70, 200 }, { 80, 200 } });
    ASSERT_EQ (heard.size(), 2u);
    EXPECT_EQ (heard[1][0].size(), 1u);
    EXPECT_EQ (heard[1][1].size(), 5u);

    for (int pass = 0; pass < 2; ++pass, pad.redrawStrokes())
    {
        EXPECT_TRUE (isInk (500, 200) && isInk (105, 400) && ! isInk (350, 200));

        const auto shown = pad.createComponentSnapshot (pad.getLocalBounds());
        EXPECT_LT (shown.getPixelAt (350, 100).getRed(), 128);
        EXPECT_EQ (shown.getPixelAt (300, 100), Colours::white);
    }

    pad.setBrushDiameter (0);
    draw (pad, { { 1, 1 }, { 9, 9 } });
    pad.clearDrawing();
    EXPECT_TRUE (! isInk (500, 200) && pad.getStrokes().empty());
}

TEST_F (DrawingPad, OnlyApplyTellsTheOwnerOfTheDialog)
{
    auto dialog = std::make_unique<SxDrawCanvasDialogComponent> ("dialog", this);
    const auto openAndDraw = [&]
    {
        dialog->showDialog ({ { { 1, 1 } } }, &mask, "Your Signature");
        draw (*dialog->pad, { { 350, 100 }, { 500, 150 } });
    };

    app->setSize (824, app->getHeight());
    openAndDraw();
    EXPECT_TRUE (app->getLocalBounds().contains (dialog->overlay->getBounds()));
    EXPECT_EQ (dialog->pad->getLocalBounds(), Rectangle (700, 250));
    click (*dialog->cancelButton);
    EXPECT_TRUE (dialog->overlay == nullptr && heard.empty() && isInk (500, 200));

    openAndDraw();
    pressEscape();
    EXPECT_TRUE (dialog->overlay == nullptr && heard.empty());

    openAndDraw();
    click (*dialog->applyButton);
    ASSERT_EQ (heard.size(), 1u);
    EXPECT_EQ (heard[0].size(), 2u);

    openAndDraw();
    click (*dialog->clearButton);
    EXPECT_FALSE (isInk (500, 200) || app->areMainControlsEnabled());
    dialog = nullptr;
    EXPECT_TRUE (app->areMainControlsEnabled() && heard.size() == 1);
}
