#include "ExportScene.h"

#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/files/ExportLayers.h"
#include "engine/export/parts/Leftovers.h"
#include "engine/export/pictures/AssemblyScenes.h"
#include "engine/export/pictures/KelvaneBoxPictureOptions.h"
#include "engine/render/KelvaneAssemblyRender.h"
#include "engine/sheetbuild/geometry/SheetPaths.h"

class Pictured : public ExportScene
{
public:
    Pictured()
    {
        for (int i = 0; i < 3; ++i)
            addFrame ("Sheet");
    }

    /** "0-3 3-6", by height; walls left out. */
    static String listHeights (std::vector<KelvaneAssemblyPiece> pieces)
    {
        std::stable_sort (pieces.begin(), pieces.end(),
                          [] (const auto& a, const auto& b) { return a.zBottom < b.zBottom; });
        StringArray heights;

        for (const auto& piece : pieces)
            if (piece.kind == flatPiece)
                heights.add (String (roundToInt (piece.zBottom)) + "-" + String (roundToInt (piece.zTop)));

        return heights.joinIntoString (" ");
    }
};

TEST_F (Pictured, piecesLieOnOneAnother)
{
    KelvaneSvgExportOptions options;
    options.spacers = squareSpacers;
    EXPECT_EQ (listHeights (buildAssembledStack (project, options, planFor (options))), "0-3 3-6 6-9 9-12 12-15");

    // Back, 20 mm for the lights, backdrop, and so on up to the front; the walls reach from the back to the front.
    options.box = options.backdrop = true;
    const auto box = buildAssembledStack (project, options, planFor (options));
    EXPECT_EQ (listHeights (box), "0-3 23-26 26-29 29-32 32-35 35-38 38-41 41-44");
    EXPECT_EQ (box.back().kind, boxWall);
    EXPECT_EQ (box.back().zTop, 41);

    // The lowest sheet closes the box
    options.backdrop = false;
    options.bottomAsBack = true;
    options.spacers = noSpacers;
    EXPECT_EQ (listHeights (buildAssembledStack (project, options, planFor (options))), "0-3 3-6 6-9");
}

TEST_F (Pictured, aLitBoxHasItsLightsBehindTheSheets)
{
    KelvaneBoxPictureOptions picture;
    picture.spacerMM = 2;
    picture.lightEachLayer = true;
    picture.lightFrom = lightsBelow;
    picture.shadowStrength = 5;
    KelvaneBoxScene scene;
    const auto pieces = buildDigitalBoxScene (project, {}, picture, scene);

    // The backdrop, the light space, then a spacer under every sheet
    EXPECT_EQ (listHeights (pieces), "0-3 23-25 25-28 28-30 30-33 33-35 35-38");
    ASSERT_EQ (scene.litLayers.size(), 3u);
    EXPECT_EQ (scene.litLayers[0].zTop, 23);
    EXPECT_EQ (scene.litLayers[1].zBottom, 28);
    EXPECT_EQ (scene.litLayers[2].zTop, 35);
    EXPECT_EQ (scene.shadowStrength, 2);
}

TEST_F (Pictured, aLitBoxShowsOnlyTheSlotThatItWillHaveInItsVisibleBack)
{
    for (int mix = 0; mix < 16; ++mix)
    {
        KelvaneSvgExportOptions options;
        options.box = (mix & 1) != 0;
        options.backdrop = (mix & 2) != 0;
        options.lightHole = (mix & 4) != 0;
        options.bottomAsBack = (mix & 8) != 0;
        KelvaneBoxScene scene;
        const auto back = buildDigitalBoxScene (project, options, {}, scene).front();
        EXPECT_EQ (sheetPathsArea (back.outline) < 206 * 156 - 1, mix == 15) << mix;
    }
}

TEST_F (Pictured, aPapercutHasItsLightsInTheFoamGaps)
{
    addBoard();
    auto picture = KelvaneBoxPictureOptions::papercutDefaults();
    picture.backdrop = workbenchBackdrop;
    picture.seenShadowDistance = 1.6;
    picture.lightEachLayer = true;
    KelvaneBoxScene scene;

    for (const auto& [lights, from, lit] :
         { std::tuple (true, lightsBelow, 3u), { true, lightsAbove, 1u }, { false, lightsBelow, 0u } })
    {
        picture.lights = lights;
        picture.lightFrom = from;
        EXPECT_FALSE (buildPapercutFrameScene (project, picture, scene).empty());
        EXPECT_EQ (scene.litLayers.size(), lit) << "nothing is left of the scene before";
        EXPECT_EQ (scene.spacerLayers.size(), lights ? 3u : 0u);
        EXPECT_EQ (scene.studio, lights ? darkStudio : brightStudio);
    }

    EXPECT_EQ (scene.inFrontScene, studioBackdrop);
    EXPECT_EQ (scene.seenShadowDistance, 1.6);
    EXPECT_TRUE (scene.tableTexture.isValid());

    for (const auto& [wood, colour] : { std::pair ("White", 0xffefede8), { "white", 0xff1c1b1a } })
    {
        picture.frameWood = wood;
        EXPECT_EQ (buildPapercutFrameScene (project, picture, scene).back().fill.colour, Colour (colour));
    }
}

TEST_F (Pictured, everyOptionShowsInThePicture)
{
    using Options = KelvaneBoxPictureOptions;
    addBoard();

    const auto takePicture = [this] (const Options& options, bool papercut)
    {
        KelvaneBoxScene scene;
        const auto pieces = papercut ? buildPapercutFrameScene (project, options, scene)
                                     : buildDigitalBoxScene (project, {}, options, scene);
        const auto picture = render (KelvaneAssemblyRender::prepareLitBox (pieces, scene, 64, 1, true));
        const Image::BitmapData pixels (picture, Image::BitmapData::readOnly);
        return MemoryBlock (pixels.data, (size_t) (pixels.lineStride * pixels.height));
    };

    std::vector<std::function<void (Options&)>> changes { [] (auto& o) { o.lightStyle = puckLights; },
                                                          [] (auto& o) { o.lightFrom = lightsBelow; },
                                                          [] (auto& o) { o.lightEachLayer = true; } };

    changes.push_back ([] (auto& o) { o.frameWood = "golden_teak_t"; });

    for (const auto slider : { &Options::layerLightStrength, &Options::lightSpread, &Options::lightBrightness,
                               &Options::innerShadowSoftness, &Options::shadowStrength, &Options::seenShadowDistance,
                               &Options::tableGlow, &Options::tableShadowStrength, &Options::frontShadowSoftness,
                               &Options::tableReflection, &Options::spacerMM })
        changes.push_back ([slider] (auto& o) { o.*slider = 0.85; });

    changes.insert (changes.end(),
                    { [] (auto& o) { o.studio = brightStudio; }, [] (auto& o) { o.view = frontView; },
                      [] (auto& o) { o.backdrop = leftoversBackdrop; }, [] (auto& o) { o.lights = false; } });

    for (const bool papercut : { false, true })
    {
        Options options;
        auto before = takePicture (options, papercut);

        for (size_t i = 0; i < changes.size(); ++i)
        {
            changes[i](options);
            const auto after = takePicture (options, papercut);
            EXPECT_FALSE (after == before) << "change " << i << (papercut ? ", papercut" : "");
            before = after;
        }
    }
}

TEST_F (Pictured, groupsLieOnATable)
{
    KelvaneSvgExportOptions options;
    options.box = options.backdrop = true;
    options.spacers = topBottomSpacers;
    StringArray groups;

    for (const auto& group : collectPiecesPictureGroups (project, options, planFor (options)))
        groups.add (group.label + " " + String (group.scene.pieces.size()));

    EXPECT_EQ (groups.joinIntoString (", "), "Layers 3, Box 5, Backdrop and Spacers 7");
}

TEST_F (Pictured, leftoversAreWhatTheSheetsLeaveOver)
{
    const auto first = collectLeftoverPieces (project, 3, 1), again = collectLeftoverPieces (project, 3, 1);
    ASSERT_FALSE (first.empty());
    ASSERT_EQ (first.size(), again.size());
    EXPECT_LE (first.size(), 26u);
    const auto sheet = project.sheets[0].outline;

    for (size_t i = 0; i < first.size(); ++i)
    {
        EXPECT_EQ (first[i].outline, again[i].outline);
        EXPECT_LT (sheetPathsArea (intersectPaths (first[i].outline, sheet)), 0.5);
    }

    const auto other = collectLeftoverPieces (project, 3, 2);
    EXPECT_TRUE (other.empty() || other[0].outline != first[0].outline);
}

TEST (Leftovers, theFourLargestSmallOpeningsFallOutWhole)
{
    const auto listWidths = [] (std::initializer_list<float> sides)
    {
        KelvaneExportLayer layer;
        layer.outline.setUsingNonZeroWinding (false);
        layer.outline.addRectangle (0, 0, 200, 150);
        float x = 5;

        for (const auto side : sides)
            layer.outline.addRectangle (std::exchange (x, x + 30), 5, side, side);

        std::multiset<int> widths;

        for (const auto& piece : collectLeftoverPaper ({ layer }, { 200, 150 }, 1))
            widths.insert (roundToInt (piece.outline.getBounds().getWidth()));

        return widths;
    };

    EXPECT_EQ (listWidths ({ 12, 20, 10, 25, 15 }), (std::multiset { 12, 15, 20, 25 }));
    EXPECT_EQ (listWidths ({ 3, 20, 4 }), (std::multiset { 4, 20 })) << "none under 15 square millimetres";
}
