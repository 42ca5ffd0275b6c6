#include "../../studio/app/Product.h"
#include "TestFrame.h"

#include "dormant/extras/selftest/AutoTestLog.h"
#include "dormant/extras/selftest/TestAutomatedAddon.h"
#include "dormant/extras/tools/SxBrushTool.h"
#include "framework/appframe/document/GenericAppDocument.h"
#include "framework/image/BinaryPack.h"
#include "framework/layers/LayerController.h"
#include "framework/layers/LayerManager.h"
#include "framework/presets/PresetManager.h"
#include "framework/tools/CropController.h"
#include "framework/widgets/fields/SxSlider.h"
#include "framework/widgets/fields/SxSliderBase.h"
#include "framework/widgets/tabs/SxMainTabComponent.h"

namespace
{
/** Keeps the names of what it has run. */
struct Recorder : TestAutomatedAddon
{
    void runAction (int kind) override
    {
        names.add (actionName (kind));
        tick(); // as from a modal loop
        performAction (kind);
    }

    StringArray names;
};

/** Takes every kind of action, and plans none: the product has no brushes to wait for. */
struct RestlessUser : Recorder
{
    RestlessUser()
    {
        queueMode = true;
        statusLabel = &status;

        // Another seed is another run, for hunting faults by hand. The shared generator ignores setSeed.
        Random::getSystemRandom() = Random (SystemStats::getEnvironmentVariable ("KELVANE_SEED", "1").getIntValue());
    }

    ~RestlessUser() override { Random::getSystemRandom() = Random(); }

    void planQueue() override {}

    std::vector<Weight> actionWeights() override
    {
        auto weights = Recorder::actionWeights();
        weights.insert (weights.end(), { { addLayer, 8 }, { removeLayer, 8 }, { slider, 6 }, { save, 1 }, { 20, -5 } });
        return weights;
    }

    /** The next action often comes before the last one's timers and previews are through. */
    void run (int numActions)
    {
        for (Random pauses (1); actionCount < numActions; runFor (pauses.nextInt (20) == 0 ? 200 : 0))
        {
            tick();
            statuses.addIfNotAlreadyThere (status.getText());
        }
    }

    bool hasShown (const String& pattern) const
    {
        return std::any_of (statuses.begin(), statuses.end(),
                            [&] (auto& s) { return s.matchesWildcard (pattern, false); });
    }

    Label status;
    StringArray statuses;
};

/** Has a brush, an eraser and a size slider while it is selected. */
struct PaintedLayer : ColourLayer, SxBrushToolCallback
{
    String getTypeName() override { return "Painted"; }
    std::unique_ptr<Layer> createInstance() override { return std::make_unique<PaintedLayer>(); }

    SxImageAlphaByte* getPaintMask() override { return &mask; }
    void brushStrokeEnded (SxBrushTool*) override
    {
        paintedPixels += 200 * 100 - std::count (mask.pixels, mask.pixels + 200 * 100, 0);
    }

    void buildEffectUI() override
    {
        Layer::buildEffectUI();
        tabComponents[0]->addPanel (new SxSlider ("brushSize", nullptr));
        tabComponents[0]->layoutControls();

        for (const bool erases : { false, true })
        {
            auto* tool = new SxBrushTool (erases ? "eraser" : "brush", {}, {}, {}, erases);
            tool->brushCallback = this;
            addTool (tool, false);
        }
    }

    SxImageAlphaByte mask { 200, 100 };
    static inline int64 paintedPixels = 0;
};

using SelfTest = Frame;
using SelfTestOfTheProduct = Product;
} // namespace

TEST_F (SelfTest, RunsItsScriptInALoopAndLogsIt)
{
    setenv ("TMPDIR", folder.getFullPathName().toRawUTF8(), 1);
    const auto& log = getAutoTestLogFile();
    unsetenv ("TMPDIR");
    log.replaceWithText (String::repeatedString ("old\n", 1100000));

    Label counter;
    Recorder test;
    test.counterLabel = &counter;
    test.waitTicks = 3;

    for (int i = 0; i < 11; ++i)
    {
        test.paused = i > 8;
        test.tick();
    }

    EXPECT_EQ (test.names.joinIntoString (" "),
               "RandomizeGlobal RandomizeLocal RandomizeLocal RandomizeLocal Load RandomizeGlobal");
    EXPECT_EQ (counter.getText(), "Testing Action Count : 6");
    EXPECT_EQ (test.actionName (20), "Custom20");
    EXPECT_TRUE (log.loadFileAsString().matchesWildcard (
        "\n==== AutoTest session * ====\n*:??:??  #0 run RandomizeGlobal\n*  #4 run Load\n*", false))
        << log.loadFileAsString().substring (0, 500);
}

TEST_F (SelfTest, PlansWhatIsMissingAndAppliesACropWithTheNextTick)
{
    Recorder test;
    test.queueMode = true;
    test.planQueue();
    newDocument (200, 100);
    test.planQueue();
    test.planQueue();
    EXPECT_EQ (test.planned, (std::deque<int> { Recorder::randomizeGlobal, Recorder::load }));

    test.performAction (Recorder::crop);
    runMessages();
    ASSERT_NE (app->cropPanel, nullptr);
    test.tick();
    runMessages();
    EXPECT_TRUE (app->cropPanel == nullptr && test.names.isEmpty());
}

TEST_F (SelfTest, PaintsWithTheBrushesOfALayer)
{
    auto* prototype = new PaintedLayer();
    app->addLayerPrototype (prototype);
    app->registerEffect (prototype);
    app->workingSize = SxRect { 0, 0, 200, 100 }; // the mask's
    newDocument (200, 100);

    app->layerController->addLayer (app->createLayer (prototype));
    finishWork();

    Recorder planner;
    planner.planQueue(); // a new photo
    planner.planned.clear();
    planner.planQueue();
    EXPECT_TRUE (planner.planned.empty()) << "there is a layer to paint on";

    RestlessUser user;
    const std::pair<int, const char*> cases[] = {
        { Recorder::brushOn, "* brush drags=* from *,* to *,* zoom=*.???*" },
        { Recorder::brushScribble, "* drags=*" },
        { Recorder::brushOff, "* eraser drags=*" },
        { Recorder::deselectTool, "Deselect Tool eraser" },
        { Recorder::brushSize, "Brush Slider brushSize = ?.?? on Painted" },
        { Recorder::slider, "Moved Slider : 0" },
    };

    for (auto& [kind, status] : cases)
    {
        user.performAction (kind);
        EXPECT_TRUE (user.status.getText().matchesWildcard (status, false)) << user.status.getText();
    }

    user.run (200);
    EXPECT_GT (PaintedLayer::paintedPixels, 0);
    EXPECT_TRUE (app->documentView->getActiveMouseEvents().empty());
}

TEST_F (SelfTestOfTheProduct, SurvivesFiveHundredActions)
{
    const auto pack = File (KELVANE_PROGRAM).getSiblingFile ("Kelvane.bin");
    setBinaryPackSource ([pack] { return pack.createInputStream(); });
    dialogs->file = folder.getChildFile ("picture.png");

    RestlessUser user;
    user.run (30); // without a document
    newProject (60, 40);
    addDesignSheet (Colours::red);
    user.run (500);

    // The presets come last: every undo builds their many sheets anew.
    app->rebuildEffectPresets();
    app->presetManager->selectCategory (0);
    user.performAction (Recorder::preset);
    user.statuses.add (user.status.getText());
    user.run (530);

    for (auto* status : { "Add Layer * (rows before: *)", "Remove Layer * (rows before: *)", "Clicking Preset : ?*",
                          "Moved Slider : *", "Select Layer * of *: *", "Randomized Local: *", "Undo" })
        EXPECT_TRUE (user.hasShown (status)) << status;

    EXPECT_TRUE (waitUntil ([this] { return ! app->isBusy() && app->areMainControlsEnabled(); }, 120000));
    EXPECT_TRUE (dialogs->takeShown().joinIntoString ("\n").retainCharacters (":").isEmpty()) << "no message box";
}
