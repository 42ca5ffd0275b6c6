#include "framework/presets/PresetManagerCategory.h"

#include "framework/core/ProductFolder.h"
#include "framework/image/SxImageRgbaBytes.h"
#include "framework/presets/PresetFolders.h"
#include "framework/presets/PresetGroupButton.h"
#include "framework/presets/PresetImageList.h"
#include "framework/presets/PresetImageListButton.h"
#include "framework/presets/PresetManagerCallback.h"
#include "framework/presets/PresetSegmentController.h"
#include "framework/presets/SxExpandTabButton.h"
#include "framework/widgets/Stage.h"
#include "framework/widgets/dialogs/SxCallOutBox.h"
#include "framework/widgets/fields/SxPopoverComboBox.h"
#include "support/TestPack.h"

#include <gtest/gtest.h>

namespace
{
/** A frame that notes what the bar asks of it. */
struct PresetBar : testing::Test, PresetManagerCallback
{
    struct Host : PresetHost
    {
        explicit Host (PresetBar& owner)
            : test (owner)
        {
        }

        bool isLayeredFrame() const override { return test.isLayered; }
        bool hasProjectsPresetCategory() const override { return test.hasProjects; }
        String getProjectFileExtension() const override { return "tkv"; }
        bool hasSourceImage() const override { return test.hasDocument; }
        StringArray getEffectTypeNames() const override { return { "Blur", "Glow" }; }
        StringArray getEffectDefaultNames() const override { return { "blurs", "glows" }; }
        void showSavePresetDialog() override { test.calls.add ("save preset"); }
        void offerNewDocument() override { test.calls.add ("new document"); }
        bool canRestorePreset (const File& file) const override { return ! file.getFileName().startsWith ("Own"); }
        void showActivityContainer (const String& message) override { test.overlay = message; }
        void removeActivityContainer() override { test.overlay.clear(); }
        void openProjectWithPrompt (const File& file) override { test.calls.add ("open " + file.getFileName()); }
        void saveProject (const File& file) override { file.replaceWithText ("saved"); }

        Image readThumbnail (const File&) const override
        {
            ++test.thumbnailsRead;
            return plainImage (300, 300, Colours::red);
        }

        void confirm (const String&, const String& text, std::function<void()> confirmed) const override
        {
            test.calls.add (text);
            test.pendingAnswer = confirmed;
        }

        PresetBar& test;
    };

    PresetBar()
    {
        setProductFolder (folder);
        stage.settings = std::make_unique<PropertiesFile> (folder.getChildFile ("settings"), PropertiesFile::Options());
    }

    ~PresetBar() override
    {
        delete bar;
        stage.settings = nullptr;
        folder.deleteRecursively();
    }

    static File preset (const String& path) { return getEffectPresetsFolder().getChildFile (path); }

    static void makeFiles (const StringArray& paths)
    {
        for (auto& path : paths)
        {
            preset (path).create();
            preset (path).replaceWithText ("preset");
        }
    }

    /** In the place of any bar before it, as at a new start. */
    template <class Bar = PresetManagerCategory>
    Bar& start()
    {
        delete bar;
        auto* made = stage.show (new Bar(), { 0, 545, 610, 155 });

        if constexpr (std::is_same_v<Bar, PresetManagerCategory>)
            made->setProjectsCategoryEnabled (hasProjects);

        bar = made;
        bar->callback = this;
        bar->host = std::make_unique<Host> (*this);
        bar->createDock();
        bar->buildContent();
        list = bar->presetList;
        return *made;
    }

    String shownNames() const
    {
        StringArray names;

        for (auto* button : list->presetButtons)
            names.add (button->presetFile.getFileNameWithoutExtension());

        return names.joinIntoString (",");
    }

    int countCallOuts() const
    {
        const auto& children = stage.main.getChildren();
        return (int) std::count_if (children.begin(), children.end(),
                                    [] (auto* child) { return dynamic_cast<SxCallOutBox*> (child) != nullptr; });
    }

    void clickTab (size_t index) { stage.click (*bar->categoryRow->tabs[index].button); }
    void applyPreset (const String& path) override { calls.add (File (path).getFileName()); }
    void selectCategory (int index) override { calls.add ("category " + String (index)); }
    void setSelectedCategoryIndex (int index, int, bool) override { calls.add ("application " + String (index)); }
    StringArray getCategoryNames() override { return applications; }

    const File folder = File::createTempFile ("bar");
    bool isLayered = true, hasProjects = false, hasDocument = true;
    StringArray applications, calls;
    String overlay;
    std::function<void()> pendingAnswer;
    int thumbnailsRead = 0;
    Stage stage { 610, 700 };
    PresetManager* bar = nullptr;
    PresetImageList* list = nullptr;
};
}

TEST_F (PresetBar, ShowsFavouritesFirstAndRemembersTheCategory)
{
    makeFiles ({ "Birds/Owl.pre", "Trees/Tree 2.pre", "Trees/tree 10.pre", "Trees/Tree 1.pre", "Trees/Yew.pre",
                 "Trees/Ash.pre", "Trees/Ash.pretty.jpg", "../Layer_Presets/Moon.pre", ".hidden/No.pre" });
    stage.settings->setValue ("presetFavString", " Yew;;Tree 2;Ash");
    start();
    EXPECT_EQ (shownNames(), "Moon,Owl");
    EXPECT_EQ (list->layerBadges.size(), 1u);

    clickTab (1);
    EXPECT_EQ (shownNames(), "Tree 2,Yew,Ash,Moon,Tree 1,tree 10");
    EXPECT_EQ (list->scroller->getBounds(), Rectangle<int> (59, 0, 6 * 81 + 5, 128));

    start();
    EXPECT_EQ (bar->getCategoryFolder(), preset ("Trees"));
    stage.click (*list->presetButtons[2], { 15, 15 }); // where its hidden delete button lies
    EXPECT_EQ (calls, StringArray ("Ash.pre"));
    EXPECT_TRUE (preset ("Trees/Ash.pre").exists());

    hasDocument = false;
    calls.clear();
    stage.click (*list->presetButtons[0]);
    stage.click (*bar->removeButton);
    stage.click (*bar->addButton);
    EXPECT_EQ (calls, StringArray ("new document", "new document", "new document"));

    stage.settings->setValue ("LastPresetFolder", "../Layer_Presets");
    stage.settings->setValue ("LastPresetCategory", 7);
    EXPECT_EQ (start().getCategoryFolder(), preset ("Birds"));
}

TEST_F (PresetBar, DeletesAPresetWithItsOwnPictureOnly)
{
    makeFiles ({ "All/A.pre", "All/A.jpg", "All/B.pre", "../Layer_Presets/A.jpg" });
    start();
    stage.click (*bar->removeButton);
    EXPECT_TRUE (list->isCurrentlyModal());

    stage.click (*list->deleteButtons[0]);
    ASSERT_TRUE (waitUntil ([this] { return shownNames() == "B"; }));
    EXPECT_FALSE (preset ("All/A.pre").exists() || preset ("All/A.jpg").exists());
    EXPECT_TRUE (preset ("../Layer_Presets/A.jpg").exists());
    EXPECT_TRUE (list->isEditMode());

    stage.click (*list->deleteButtons[0]);
    EXPECT_TRUE (waitUntil ([this] { return ! list->isCurrentlyModal(); }));
    EXPECT_TRUE (calls.isEmpty());
}

TEST_F (PresetBar, AsksBeforeWhatNothingBringsBackIsDeleted)
{
    makeFiles ({ "All/Own deer.pre" });
    start();
    stage.click (*bar->removeButton);
    stage.click (*list->deleteButtons[0]);
    EXPECT_TRUE (calls[0].startsWith ("\"Own deer\" is a preset of your own")) << calls[0];
    EXPECT_TRUE (preset ("All/Own deer.pre").exists());

    pendingAnswer();
    EXPECT_FALSE (preset ("All/Own deer.pre").exists());
}

TEST_F (PresetBar, ADoubleClickDeletesOnePresetAndChoosesNone)
{
    makeFiles ({ "All/A.pre", "All/B.pre", "All/C.pre", "All/D.pre" });
    start();
    stage.click (*bar->removeButton);
    const auto place = stage.main.getLocalPoint (list->deleteButtons[1], Point<int> (14, 14));
    stage.mouseTime = Time::currentTimeMillis();
    stage.click (stage.main, place);
    ASSERT_TRUE (waitUntil ([this] { return shownNames() == "A,C,D"; }));

    // Now a picture lies there, since the row is centred; then, the next mark.
    for (const int step : { 0, 40 })
    {
        list->setTopLeftPosition (list->getPosition().translated (-step, 0));
        stage.click (stage.main, place);
        runFor (50);
        EXPECT_EQ (shownNames(), "A,C,D") << step;
        EXPECT_TRUE (calls.isEmpty() && list->isEditMode()) << step;
    }
}

TEST_F (PresetBar, ALongPressLetsTheUserMarkFavourites)
{
    makeFiles ({ "All/A.pre", "All/B.pre" });
    start();
    const auto inMain = stage.main.getLocalPoint (list->presetButtons[0], Point<int> (30, 50));

    stage.pressMouse (stage.main, inMain);
    stage.dragMouse (stage.main, inMain.translated (9, 0));
    runFor (1050);
    stage.releaseMouse (inMain);
    EXPECT_FALSE (list->isEditMode());

    stage.pressMouse (stage.main, inMain);
    ASSERT_TRUE (waitUntil ([this] { return list->isEditMode(); }));
    stage.releaseMouse (inMain);
    stage.click (*list->favouriteButtons[1]);
    EXPECT_TRUE (list->isEditMode());
    EXPECT_EQ (stage.settings->getValue ("presetFavString"), "B;");

    stage.click (stage.main, { 10, 10 });
    EXPECT_TRUE (waitUntil ([this] { return shownNames() == "B,A" && ! list->isCurrentlyModal(); }));
    EXPECT_TRUE (calls.isEmpty());

    stage.click (*bar->removeButton);
    EXPECT_TRUE (list->isEditMode());
    stage.pressKey (KeyPress (KeyPress::escapeKey));
    EXPECT_FALSE (list->isEditMode());
}

TEST_F (PresetBar, AClickBesideTheThumbnailsLeavesTheKeyboardWhereItWas)
{
    makeFiles ({ "All/A.pre", "All/B.pre" });
    start();
    stage.main.grabKeyboardFocus();

    // A name, the gap between two thumbnails, and the room beside them all.
    const auto& thumbnail = *list->presetButtons[1];
    const auto place = stage.main.getLocalArea (list, list->getLocalArea (&thumbnail, thumbnail.getLocalBounds()));

    for (auto point : { place.getBottomLeft().translated (40, 15), place.getPosition().translated (-2, 20),
                        place.getTopRight().translated (100, 20) })
    {
        stage.click (stage.main, point);
        EXPECT_EQ (Component::getCurrentlyFocusedComponent(), &stage.main) << point.toString();
    }
}

TEST_F (PresetBar, ShowsOnePreviewAtATimeWithTheBestPicture)
{
    makeFiles ({ "All/A.pre", "All/B.pre" });
    const auto side = toPng (plainImage (20, 20, Colours::green));
    preset ("All/B.jpg").replaceWithData (side.getData(), side.getSize());
    start();

    // The picture beside a preset may be a large photograph, so it comes later.
    EXPECT_TRUE (waitUntil ([this] { return list->presetButtons[1]->getPicture().getWidth() == 20; }));

    for (size_t index : { 0, 1, 0 })
    {
        stage.moveMouse (*list->presetButtons[index], { 40, 40 });
        EXPECT_EQ (countCallOuts(), 1);
        EXPECT_EQ (list->presetButtons[index]->getPicture().getWidth(), index == 0 ? 300 : 20);
    }

    SxImageRgbaBytes rendering (7, 7);
    bar->setRenderedPreview (preset ("All/B.pre").getFullPathName(), &rendering);
    bar->buildContent();
    EXPECT_EQ (countCallOuts(), 0);
    EXPECT_EQ (list->presetButtons[1]->getPicture().getWidth(), 7);
}

TEST_F (PresetBar, ShowsNoPreviewAfterAClickUntilThePointerHasLeft)
{
    makeFiles ({ "All/A.pre", "All/B.pre" });
    start();
    auto& button = *list->presetButtons[0];
    stage.click (button);

    // As the spinner does.
    auto* cover = stage.show (new Component(), stage.main.getLocalBounds());
    stage.moveMouse (button, { 40, 40 });
    cover->setVisible (false);
    stage.moveMouse (button, { 41, 40 });
    EXPECT_EQ (countCallOuts(), 0);

    stage.moveMouse (*list->presetButtons[1], { 40, 40 });
    stage.moveMouse (button, { 40, 40 });
    EXPECT_EQ (countCallOuts(), 1);
}

TEST_F (PresetBar, GrowsToAGridAndAppliesAChoiceOnceItHasCollapsed)
{
    for (int i = 0; i < 500; ++i)
        makeFiles ({ "All/" + String (i) + ".pre" });

    start().createComponentSnapshot (bar->getLocalBounds());
    EXPECT_EQ (thumbnailsRead, 8); // those that are seen

    auto* above = stage.show (new Component(), { 0, 0, 10, 10 });
    const auto isRaised = [&]
    { return stage.main.getIndexOfChildComponent (bar) > stage.main.getIndexOfChildComponent (above); };

    // 28 + 4 x 115 + 9 high; 588 / 92 = 6 columns with gaps of (600 - 456) / 7 = 20
    stage.click (*bar->expandTab);
    ASSERT_TRUE (waitUntil ([this] { return bar->getBounds() == Rectangle<int> (0, 203, 610, 497); }));
    EXPECT_EQ (list->presetButtons[7]->getBounds(), Rectangle<int> (116, 120, 76, 76));
    EXPECT_TRUE (isRaised());

    stage.click (*list->presetButtons[7]);
    stage.click (*list->presetButtons[13]);
    EXPECT_TRUE (calls.isEmpty());
    ASSERT_TRUE (waitUntil ([this] { return ! calls.isEmpty(); }));
    EXPECT_EQ (calls, StringArray ("13.pre"));
    EXPECT_EQ (bar->getHeight(), 155);
    EXPECT_EQ (list->scroller->getViewPositionX(), 5 + 13 * 81 + 38 - 305);
    EXPECT_TRUE (list->hasSelection());
    EXPECT_FALSE (isRaised());

    bar->setExpanded (true, false);
    bar->collapseForComponent (list);
    EXPECT_TRUE (bar->isExpanded());
    bar->collapseForComponent (above);
    EXPECT_EQ (bar->getHeight(), 155);
    EXPECT_TRUE (waitUntil ([this] { return ! list->gridLayout; }));

    bar->slideClosed();
    EXPECT_TRUE (waitUntil ([this] { return bar->getY() == 700 && ! bar->expandTab->isVisible(); }));
}

TEST_F (PresetBar, FoldersInFoldersMakeGroups)
{
    makeFiles ({ "Plain/P.pre", "Seasons/S.pre" });
    auto& folders = start();
    EXPECT_FALSE (folders.groupButton->isVisible());

    makeFiles ({ "Seasons/Spring/Bud.pre", "Seasons/Winter/Snow.pre", "Zoo/Winter/Bear.pre" });
    folders.buildContent();
    EXPECT_TRUE (folders.groupButton->isVisible());
    EXPECT_EQ (shownNames(), "P");
    EXPECT_TRUE (folders.getCategoryNames().isEmpty());

    stage.click (*folders.groupButton);
    folders.popoverItemChosen (folders.groupChooser.get(), 2);
    EXPECT_EQ (folders.groupButton->getButtonText(), "Zoo");

    const std::pair<const char*, const char*> choices[] = { { "Winter", "Bear" },
                                                            { "Spring", "Bud" },
                                                            { "Winter", "Snow" },
                                                            { "Nowhere", "Snow" },
                                                            { "Seasons", "S" },
                                                            { "Plain", "P" },
                                                            { "EffectPresets/Zoo/Winter", "Bear" } };

    for (auto& [name, shown] : choices)
    {
        folders.selectFolderByName (name);
        EXPECT_EQ (shownNames(), shown) << name;
    }

    EXPECT_EQ (start().getCategoryFolder(), preset ("Zoo/Winter"));
}

TEST_F (PresetBar, SavesAndOpensProjectsInTheirCategory)
{
    hasProjects = true;
    makeFiles ({ "Birds/Owl.pre" });
    auto& folders = start();
    EXPECT_EQ (folders.getCategoryNames(), StringArray ("Projects", "Birds"));

    makeFiles ({ "Projects/A.pre" });
    folders.nameEntered ("Gift", nullptr);
    EXPECT_EQ (overlay, "Saving Project...");
    ASSERT_TRUE (waitUntil ([this] { return shownNames() == "Gift,A"; }));

    stage.click (*list->presetButtons[1]);
    stage.click (*list->presetButtons[0]);
    EXPECT_EQ (overlay, "Laoding Project...");
    EXPECT_TRUE (waitUntil ([this] { return overlay.isEmpty(); }));
    EXPECT_EQ (std::exchange (calls, {}), StringArray ("A.pre", "open Gift.tkv"));

    makeFiles ({ "Projects/Gift.tkv" });
    folders.nameEntered ("Gift", nullptr);
    EXPECT_EQ (calls[0], "You already have a project named \"Gift\". Would you like to replace it?");
    EXPECT_TRUE (overlay.isEmpty());
    pendingAnswer();
    EXPECT_TRUE (waitUntil ([] { return preset ("Projects/Gift.tkv").loadFileAsString() == "saved"; }));

    clickTab (1);
    stage.click (*bar->addButton);
    EXPECT_EQ (calls[1], "save preset");
}

TEST_F (PresetBar, PagesThroughManyTabsAndWrapsThemInTheGrid)
{
    for (int i = 0; i < 9; ++i)
        makeFiles ({ String (i) + "/A.pre" });

    // 610 - 60 - 133 = 417 for tabs of 107
    start();
    EXPECT_FALSE (bar->leftArrow->isVisible());
    stage.click (*bar->rightArrow);
    EXPECT_TRUE (waitUntil ([this] { return bar->tabScroller->getViewPositionX() == 333; }));
    EXPECT_TRUE (bar->leftArrow->isVisible());

    bar->setExpanded (true, false);
    EXPECT_EQ (bar->categoryRow->tabs[3].button->getBounds(), Rectangle<int> (208, 28, 209, 28));
    EXPECT_EQ (list->getY(), 5 * 28);
    EXPECT_FALSE (bar->leftArrow->isVisible() || bar->rightArrow->isVisible());
}

TEST_F (PresetBar, WithoutFoldersTheTabsAreTheFramesEffects)
{
    isLayered = false;
    applications = { "Paint", "Draw" };
    makeFiles ({ "blurs/Soft.pre", "glows/Warm.pre" });
    start<PresetManager>();
    EXPECT_EQ (shownNames(), "Soft");

    bar->selectCategoryByName ("Glow");
    EXPECT_EQ (shownNames(), "Warm");

    clickTab (0);
    stage.click (*bar->applicationRow->tabs[1].button);
    bar->setEnabled (false);
    clickTab (1);
    EXPECT_EQ (calls, StringArray ("category 0", "application 1"));
}

TEST_F (PresetBar, OffersTheApplicationsInAMenuBesideItsFolders)
{
    applications = { "Paint", "Draw" };
    makeFiles ({ "All/A.pre" });
    start();

    for (auto* child : bar->getChildren())
        if (child->getName() == "changeAppButton")
            stage.click (*child);

    ASSERT_TRUE (waitUntil ([] { return Component::getCurrentlyModalComponent() != nullptr; }));

    for (auto key : { KeyPress::upKey, KeyPress::returnKey })
        stage.pressKey (KeyPress (key));

    waitUntil ([this] { return ! calls.isEmpty(); });
    EXPECT_EQ (calls, StringArray ("application 1"));
}
