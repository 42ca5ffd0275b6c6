#include "SheetScene.h"

#include "engine/design/KelvaneTraceResult.h"
#include "framework/core/SxPropertySet.h"
#include "support/StoredFields.h"

class StorageTest : public SheetScene
{
public:
    /** Fills in what the sheet would have after some work on it. */
    void work (KelvaneEffect& sheet)
    {
        sheet.name = "Sheet \"1\" & <2>";
        sheet.opacity = 0.625f;
        sheet.fillColour = { 255, 1, 2, 3 };
        sheet.traceSettings.colors = 7;
        sheet.traceSourceName = "photo.png";
        sheet.tracedRatio = 1.5f;
        sheet.lettering.letterSpacing = 0.123456f;
        sheet.lettering.style = Font::italic;
        sheet.lettering.alignment = 2;
        sheet.lettering.text = "Two\nlines";
        sheet.lettering.textSheet.openings = { { true, 0.1f, 0.2f, 0.3f, 0.4f } };
        sheet.dropShadow.shadowDirection = 2;
        sheet.dropShadow.shadowEnabled = false;
        sheet.dropShadow.shadowSoftnessMM = 1.0 / 3;
        sheet.dropShadow.shadowDistanceMM = 0.25;
        sheet.dropShadow.shadowOpacity = 0.123456789012345;
        sheet.design.surfaceStrength = 0.3f;
        sheet.designItem.setShape (4);
        sheet.setCutoutItems ({ sheet.designItem, sheet.designItem });
        sheet.sheetItem.center = { 123.456f, 98.765f };
        sheet.sheetItem.scale = { 321.125f, 111.1f };
        sheet.sheetItem.orientation = 0.25;
        sheet.sheetItem.updateCorners();

        if (sheet.kind == SheetKind::text)
            sheet.layoutText();
        else if (sheet.kind == SheetKind::designItem)
            sheet.layerSize = { (float) canvas->width, (float) canvas->height };
    }

    /** The keys whose texts differ or that only one of the sets has. */
    static String getDifferences (SxPropertySet a, SxPropertySet b)
    {
        StringArray keys = a.getAllProperties().getAllKeys(), different;
        keys.addArray (b.getAllProperties().getAllKeys());
        keys.removeDuplicates (false);

        for (const auto& key : keys)
            if (a.containsKey (key) != b.containsKey (key) || a.getValue (key) != b.getValue (key))
                different.add (key + ": " + a.getValue (key).substring (0, 60) + " / "
                               + b.getValue (key).substring (0, 60));

        return different.joinIntoString ("\n");
    }

    KelvaneEffect& load (const SxPropertySet& set, LayerSaveOptions options = {})
    {
        auto& sheet = add (SheetKind::vector);
        EXPECT_TRUE (loadLayer (sheet, set, options));
        return sheet;
    }

    static SxPropertySet makeSet (const std::map<String, String>& keys)
    {
        SxPropertySet set;

        for (const auto& [key, value] : keys)
            set.setValue (key, value);

        return set;
    }
};

TEST_F (StorageTest, savedLoadedAndSavedAgainEveryKindHasTheSameKeys)
{
    for (int kind = 0; kind <= (int) SheetKind::designItem; ++kind)
    {
        auto& sheet = kind == (int) SheetKind::design ? addDesign() : add ((SheetKind) kind);
        work (sheet);

        if (kind == (int) SheetKind::image)
        {
            KelvaneTraceResult trace;
            trace.width = trace.height = 100;
            trace.pieces = { { makeShapePath (5), Colours::red }, { makeShapePath (7), Colours::green } };
            sheet.applyTraceResult (trace, sheet.traceSettings, "photo");
        }
        else if (kind == (int) SheetKind::clipArt)
        {
            sheet.sourcePicture = makeRef<SxImageRgbaBytes> (5, 4);
            sheet.sourcePicture->fill ({ 200, 10, 20, 30 });
        }
        else if (kind == (int) SheetKind::vector)
        {
            sheet.svgText = "<svg viewBox='0 0 10 10'><circle cx='5' cy='5' r='4' fill='#f00'/></svg>";
        }

        for (const auto options :
             { LayerSaveOptions(), LayerSaveOptions { true }, LayerSaveOptions { false, false, false, true } })
        {
            const auto saved = saveLayer (sheet, options);
            auto& loaded = load (saved, options);
            EXPECT_EQ (getDifferences (saved, saveLayer (loaded, options)), "") << "kind " << kind;
            EXPECT_EQ (loaded.kind, sheet.kind);
            EXPECT_EQ (loaded.getItems().size(), sheet.getItems().size());
            EXPECT_EQ (loaded.svgDrawable != nullptr, kind == (int) SheetKind::vector);

            if (kind == (int) SheetKind::clipArt)
            {
                ASSERT_NE (loaded.sourcePicture, nullptr);
                EXPECT_TRUE (loaded.sourcePicture->equals (*sheet.sourcePicture));

                // The history holds the picture itself, files a copy.
                EXPECT_EQ (loaded.sourcePicture == sheet.sourcePicture, options.undoSnapshot);
            }
        }
    }
}

TEST_F (StorageTest, everySettingComesBack)
{
    KelvaneEffect initial (SheetKind::background);
    auto& board = add (SheetKind::background);
    work (board);
    board.shape = 6;
    board.lettering.fontName = "DejaVu Sans";
    board.dropShadow.shadowSoftnessMM = 0.75;

    const auto settingsOf = [] (const KelvaneEffect& s)
    {
        return std::tie (s.name, s.opacity, s.artworkId, s.shape, s.lettering.fontName, s.lettering.style,
                         s.lettering.alignment, s.lettering.letterSpacing, s.lettering.text, s.traceSourceName,
                         s.tracedRatio, s.traceSettings.colors, s.dropShadow.shadowEnabled,
                         s.dropShadow.shadowDirection, s.dropShadow.shadowSoftnessMM, s.dropShadow.shadowDistanceMM,
                         s.dropShadow.shadowOpacity);
    };

    auto& loadedBoard = load (saveLayer (board, {}));
    expectStored (settingsOf (board), settingsOf (loadedBoard), settingsOf (initial));
    ASSERT_EQ (loadedBoard.getCutoutItems().size(), 2u);
    EXPECT_TRUE (loadedBoard.getCutoutItems()[1].equals (board.getCutoutItems()[1]));

    auto& sheet = addDesign();
    sheet.design.sheetOutline.addEllipse (0, 0, 297, 210);
    sheet.buildResult.engraving.addEllipse (10, 10, 5, 5);
    sheet.buildResult.supports = 3;
    sheet.buildResult.error = "an error";
    sheet.buildResult.warning = "a warning";
    sheet.buildResult.solvedBridges = { { 0, 0, 1, 1, true, 0.5f } };

    const auto designOf = [] (const KelvaneEffect& s)
    {
        const auto& built = s.buildResult;
        return std::tie (s.design.sheetOutline, s.lastBuildValid, built.outline, built.engraving, built.pieces,
                         built.supports, built.error, built.warning, built.solvedBridges);
    };

    auto& loadedSheet = load (saveLayer (sheet, {}));
    expectStored (designOf (sheet), designOf (loadedSheet), designOf (initial));
    EXPECT_TRUE (loadedSheet.getDesign().equals (sheet.getDesign()));
}

TEST_F (StorageTest, presetsLeaveOutWhatIsBuiltOnLoading)
{
    auto& sheet = addDesign();
    const auto outline = sheet.buildResult.outline.getBounds();
    const auto preset = saveLayer (sheet, { false, false, false, true });
    EXPECT_EQ (preset.getValue ("DesignBuildOnLoad"), "1");

    for (auto* key : { "DesignMaterial", "DesignMaterialEngrave", "ArtworkPath" })
        EXPECT_EQ (preset.getValue (key, "absent"), "");

    auto& loaded = load (preset);
    EXPECT_TRUE (loaded.outline.isEmpty());
    EXPECT_TRUE (loaded.rebuildIfPending());
    EXPECT_LT (loaded.buildResult.outline.getBounds().getCentre().getDistanceFrom (outline.getCentre()), 0.01f);
    EXPECT_EQ (saveLayer (sheet, {}).getValue ("DesignBuildOnLoad"), "0");
}

TEST_F (StorageTest, aBuildThatDoesNotLieOnItsSheetIsDoneAnew)
{
    auto& sheet = addDesign();
    const auto outline = sheet.buildResult.outline;
    auto saved = saveLayer (sheet, {});
    EXPECT_FALSE (load (saved).rebuildPending);

    const auto reachingTo = [] (float x)
    {
        Path path;
        path.addTriangle (10, 10, 20, 10, x, 20);
        return pathToText (path);
    };

    for (auto* key : { "DesignMaterial", "DesignMaterialEngrave" })
        for (const auto& text : { reachingTo (310), reachingTo (-1.0e5f), reachingTo (1.0e12f), String ("no path") })
        {
            auto damaged = saved;
            damaged.setValue (key, text);
            auto& loaded = load (damaged);
            EXPECT_TRUE (loaded.outline.isEmpty());
            EXPECT_TRUE (loaded.rebuildIfPending()) << key << text;
            EXPECT_EQ (loaded.buildResult.outline, outline);
            EXPECT_TRUE (loaded.buildResult.engraving.isEmpty());
        }

    // Neither is a sheet built anew that has come out empty.
    saved.setValue ("DesignMaterial", pathToText ({}));
    EXPECT_FALSE (load (saved).rebuildPending);
}

TEST_F (StorageTest, copiesGetAnIdentityOfTheirOwn)
{
    const LayerSaveOptions copying { false, false, true };
    auto& sheet = addDesign();
    auto& copy = load (saveLayer (sheet, copying), copying);
    EXPECT_NE (copy.artworkId, sheet.artworkId);
    EXPECT_NE (copy.design.surfaceSeed, sheet.design.surfaceSeed);
    EXPECT_NE (copy.getChildSheets()[0]->designItem.id, sheet.getChildSheets()[0]->designItem.id);
}

TEST_F (StorageTest, valuesOutOfRangeAndDamagedOnes)
{
    const auto& sheet = load (makeSet ({ { "KelvaneLayerKind", "-3" },
                                         { "KelvaneShadowDirection", "3" },
                                         { "KelvaneShadowSoftnessMM", "4" },
                                         { "KelvaneShadowDistanceMM", "nan" },
                                         { "KelvaneShadowOpacity", "-1" },
                                         { "KelvaneFontStyle", "9" },
                                         { "KelvaneTextAlignment", "-1" },
                                         { "KelvaneLetterSpacing", "inf" },
                                         { "ArtworkPath", "m nan 0 l 1 1 z" },
                                         { "centerX", "inf" },
                                         { "scaleX", "nan" },
                                         { "scaleY", "1e12" },
                                         { "ReferenceWidth", "inf" },
                                         { "KelvaneCutoutItemCount", "300" },
                                         { "KelvaneCutoutItem0", "no XML" },
                                         { "KelvaneCutoutItem1", "<plist><dict/></plist>" },
                                         { "KelvaneCutoutItem299", "<plist><dict/></plist>" } }));

    EXPECT_EQ (sheet.kind, SheetKind::background);
    EXPECT_EQ (sheet.dropShadow.shadowDirection, 1);
    EXPECT_EQ (sheet.dropShadow.shadowSoftnessMM, 2.5);
    EXPECT_EQ (sheet.dropShadow.shadowDistanceMM, 1.0);
    EXPECT_EQ (sheet.dropShadow.shadowOpacity, 0);
    EXPECT_EQ (sheet.lettering.style, 3);
    EXPECT_EQ (sheet.lettering.alignment, 0);
    EXPECT_EQ (sheet.lettering.letterSpacing, 0);
    EXPECT_TRUE (sheet.outline.isEmpty());
    EXPECT_EQ (sheet.sheetItem.center.x, 0);
    EXPECT_EQ (sheet.sheetItem.scale.x, 0);
    EXPECT_EQ (sheet.sheetItem.scale.y, 1.0e6f);
    EXPECT_EQ (sheet.getCutoutItems().size(), 1u);

    EXPECT_EQ (load (makeSet ({ { "KelvaneLayerKind", "9" } })).kind, SheetKind::designItem);
    EXPECT_EQ (load (makeSet ({ { "layerName", "x" } })).kind, SheetKind::vector);
}

// What files had before the surface had settings of its own. The expected numbers were computed from the identities by
// a separate program.
TEST_F (StorageTest, sheetsOfOldProjects)
{
    const String boardId ("0123456789abcdef0123456789abcdef"), designId ("22222222222222222222222222222222");

    auto& board = load (makeSet ({ { "KelvaneLayerKind", "0" },
                                   { "KelvaneArtworkID", boardId },
                                   { "FillColor.r", "10" },
                                   { "FillColor.g", "20" },
                                   { "FillColor.b", "30" },
                                   { "FillColor.a", "255" },
                                   { "ReferenceWidth", "594" },
                                   { "ReferenceHeight", "420" } }));
    EXPECT_EQ (board.design.colour, Colour (10, 20, 30));
    EXPECT_EQ (board.design.grainHorizontal, true);
    EXPECT_FLOAT_EQ (board.design.tintStrength, 0.60f);
    EXPECT_EQ (board.design.surfaceSeed, 15924414);

    auto& design = load (makeSet ({ { "KelvaneLayerKind", "5" },
                                    { "KelvaneArtworkID", designId },
                                    { "DesignWidthMM", "200" },
                                    { "DesignHeightMM", "100" },
                                    { "centerX", "20" },
                                    { "centerY", "20" },
                                    { "scaleX", "10" },
                                    { "scaleY", "10" },
                                    { "ReferenceWidth", "400" },
                                    { "ReferenceHeight", "300" } }));
    EXPECT_EQ (design.design.grainHorizontal, false);
    EXPECT_FLOAT_EQ (design.design.tintStrength, 0.60f);
    EXPECT_EQ (design.design.surfaceSeed, 1379109175);

    // Sheets could not be moved then. The page had other proportions, too.
    EXPECT_EQ (design.sheetItem.center.x, 297);
    EXPECT_EQ (design.sheetItem.scale.y, 420);
    EXPECT_NEAR (design.pendingAspectRatio, 4.0 / 3, 1e-6);

    // With the whole project loaded, the board's surface follows from all sheets.
    board.deriveBackgroundSeed();
    EXPECT_EQ (board.design.surfaceSeed, -1986366658);
}

TEST_F (StorageTest, onlySheetsThatCoverThePageAreFittedToANewOne)
{
    auto& sheet = addDesign();
    const auto covering = saveLayer (sheet, {});
    sheet.sheetItem.center.x += 20;
    const auto moved = saveLayer (sheet, {});
    const auto undo = saveLayer (sheet, { true });

    setCanvas (420, 420);
    EXPECT_NEAR (load (covering).pendingAspectRatio, 594.0 / 420, 1e-6);
    EXPECT_EQ (load (covering).sheetItem.scale.x, 420);
    EXPECT_EQ (load (moved).pendingAspectRatio, 0);
    EXPECT_EQ (load (undo, { true }).pendingAspectRatio, 0);
}
