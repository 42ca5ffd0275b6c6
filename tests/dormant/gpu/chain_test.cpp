#include "dormant/gpu/GlTest.h"

#include "dormant/gpu/chain/SxGpuKernelStage.h"
#include "dormant/gpu/chain/SxGpuPixelSource.h"
#include "dormant/gpu/chain/SxGpuRepeatWindowStage.h"
#include "dormant/gpu/chain/SxGpuStageGroup.h"
#include "dormant/gpu/chain/SxGpuTwinWindowStage.h"
#include "dormant/gpu/chain/SxGpuTwoSourceStage.h"
#include "dormant/gpu/tiles/SxGpuTileChain.h"

namespace
{
using Chain = GlTest;

/** A shader that writes the expression, in which c is the input's colour. */
String shaderFor (const String& expression, const String& declarations = {})
{
    return fragmentShader (sxGpuTileText + declarations
                           + "void main() { vec4 c = sourceAt (v_texCoord); gl_FragColor = swizzleOut (" + expression
                           + "); }");
}

struct Copy : SxGpuStage
{
    Copy() { initWithFragmentShader (fragmentShader (sxGpuPassThroughText)); }
};

/** Notes what it is told. */
struct Listener : SxGpuTextureSource
{
    explicit Listener (String& logToUse)
        : log (logToUse)
    {
    }
    ~Listener() override { log << "deleted "; }

    void renderFrame() override { log << "frame "; }
    void finishFrames() override { log << "finish "; }
    void releaseOutputs() override { log << "released "; }
    void setInputTexture (GLuint texture, int index) override
    {
        log << (texture != 0 ? "texture" : "none") << index << " ";
    }
    void setInputSize (const SxGpuSize& size, int index) override
    {
        log << (int) size.x << "x" << (int) size.y << "@" << index << " ";
    }

    String& log;
};
}

TEST_F (Chain, targetsAreToldOnceAndInOrder)
{
    String log;
    Copy stage;
    auto* target = new Listener (log);
    stage.addTargetAtIndex (target, 1);
    stage.addTarget (target);
    filtered (randomPicture (3, 2), stage);
    stage.finishFrames();
    EXPECT_EQ (std::exchange (log, {}), "texture1 3x2@1 frame finish ");

    target->ignoresUpdatesFlag = true;
    stage.addTarget (target);
    filtered (randomPicture (3, 2), stage);
    stage.removeTarget (target);
    EXPECT_EQ (log, "0x0@1 none1 released deleted ");
    EXPECT_EQ (stage.skippedTarget, nullptr);
}

TEST_F (Chain, aGroupForwardsToItsEntriesAndHangsTargetsOnItsExit)
{
    String log, targetLog;
    Listener target (targetLog);
    SxGpuStageGroup group;
    group.addTarget (&target);
    EXPECT_EQ (filtered (randomPicture (3, 2), group), nullptr);

    group.exitStage = &group.addFilter (std::make_unique<Copy>());
    group.skippedEntryStage = &group.addFilter (std::make_unique<Listener> (log));
    group.entryStages = { group.filterAtIndex (0), group.filterAtIndex (1) };
    group.addTarget (&target);
    EXPECT_EQ (difference (filtered (randomPicture (3, 2), group), randomPicture (3, 2)), 0);

    group.setSkippedTarget (&target);
    group.renderFrame();
    group.releaseOutputs();
    EXPECT_EQ (log, "texture0 3x2@0 released deleted ");
    EXPECT_EQ (targetLog, "texture0 3x2@0 frame ");
}

TEST_F (Chain, aGroupIsTurnedSizedFinishedAndUnlinkedLikeOneStage)
{
    SxGpuStageGroup group;
    auto &first = group.addFilter (std::make_unique<Copy>()), &last = group.addFilter (std::make_unique<Copy>());
    first.addTarget (&last);
    group.entryStages = { &first };
    group.exitStage = &last;

    const auto picture = randomPicture (3, 2);
    group.setInputRotation (flipHorizontal, 0);
    EXPECT_EQ (filtered (picture, group)->getPixel (0, 1), picture->getPixel (2, 1));

    group.setRenderSize ({ 7, 5 });
    group.setRenderSize ({});
    EXPECT_EQ (last.resultSize().x, 7);

    String log;
    Listener staying (log);
    auto* leaving = new Listener (log);
    group.addTarget (&staying);
    group.addTarget (leaving);
    group.removeTarget (leaving);
    group.finishFrames();
    group.removeAllTargets();
    group.finishFrames();
    EXPECT_EQ (log, "texture0 texture0 0x0@0 none0 released deleted finish ");
}

TEST_F (Chain, whatAProgramDiscardsShowsTheBackground)
{
    SxGpuStage stage;
    stage.initWithFragmentShader (fragmentShader ("void main() { discard; }"));
    stage.setBackgroundColor (1, 0.2f, 0.4f, 0.6f); // in the order of a picture's bytes
    EXPECT_EQ (filtered (randomPicture (2, 2), stage)->getPixel (1, 1), SxRgbaPixel (255, 51, 102, 153));
}

TEST_F (Chain, turnsShowAsTheirNames)
{
    const auto picture = randomPicture (4, 4, false);
    const Point<int> sourceOfPixel10[] = { { 1, 0 }, { 3, 1 }, { 0, 2 }, { 1, 3 }, { 2, 0 }, { 0, 1 } };

    for (int turn = noRotation; turn <= transpose; ++turn)
    {
        Copy stage;
        stage.setInputRotation (turn, 0);
        const auto source = sourceOfPixel10[turn];
        EXPECT_EQ (filtered (picture, stage)->getPixel (1, 0), picture->getPixel (source.x, source.y)) << turn;

        const auto point = stage.rotateTexturePoint ({ 1.5f / 4, 0.5f / 4 }, turn);
        EXPECT_EQ (Point<int> ((int) (point.x * 4), (int) (point.y * 4)), source) << turn;
    }
}

TEST_F (Chain, aReadBackSuspendsTheStageUntilItIsReleased)
{
    Copy stage;
    const auto first = randomPicture (3, 2, false), second = randomPicture (5, 5);
    filtered (first, stage);

    int rowBytes = 0;
    auto* bytes = stage.readBackPixels (&rowBytes);
    EXPECT_EQ (rowBytes, 12);
    EXPECT_EQ (std::memcmp (bytes, first->pixels, 24), 0);
    EXPECT_EQ (filtered (second, stage)->getPixel (0, 0), first->getPixel (0, 0));

    stage.releaseReadBackPixels();
    EXPECT_EQ (difference (filtered (second, stage), second), 0);
}

TEST_F (Chain, aStageDrawsIntoAnAdoptedTarget)
{
    const ScopedGLContext context;
    GlFramebuffer framebuffer;
    GlTexture texture;
    createClearedRenderTarget (framebuffer, texture, 3, 2);
    const auto adopted = texture.get();

    Copy stage;
    stage.setRenderTarget (std::move (framebuffer), std::move (texture), { 3.7f, 2.2f });
    EXPECT_EQ (difference (filtered (randomPicture (3, 2), stage), randomPicture (3, 2)), 0);
    EXPECT_EQ (stage.outputTexture.get(), adopted);
}

TEST_F (Chain, twoSourcesTakeTheirSlotsInTurn)
{
    SxGpuTwoSourceStage stage;
    stage.initWithFragmentShader (shaderFor ("c - 0.5 * swizzleIn (texture2D (u_source2, v_texCoord2))",
                                             "varying vec2 v_texCoord2; uniform highp sampler2D u_source2;"));
    SxRgbaPixel pixels[] = { grey (200), grey (100) };
    SxGpuPixelSource first, second;

    for (auto* input : { &first, &second })
    {
        input->uploadBytes (pixels, { 2, 1 });
        input->addTarget (&stage);
    }

    stage.setInputRotation (flipHorizontal, 1);
    first.pushFrame();
    SxImageRgbaBytes result (2, 1);
    ASSERT_TRUE (stage.readBackInto (&result));
    EXPECT_EQ (result.getPixel (0, 0).red, 150);
    EXPECT_EQ (result.getPixel (1, 0).red, 0);

    stage.setInputRotation (rotateClockwise, 1);
    EXPECT_EQ (stage.sizeForSlot ({ 2, 1 }, 0).x, 2);
    EXPECT_EQ (stage.sizeForSlot ({ 2, 1 }, 1).x, 1);
    stage.setInputSize ({}, 0);
    EXPECT_EQ (stage.freeInputSlot(), 0);
}

TEST_F (Chain, aSeparableFilterStepsDownThenAcrossHoweverItsInputIsTurned)
{
    const String steps = "uniform float u_stepX, u_stepY;";
    const auto picture = randomPicture (16, 16);

    for (int turn : { noRotation, transpose })
    {
        SxGpuTwinWindowStage stage;
        stage.initWithShaders (shaderFor ("sourceAt (v_texCoord + vec2 (u_stepX, u_stepY))", steps),
                               shaderFor ("sourceAt (v_texCoord + 2.0 * vec2 (u_stepX, u_stepY))", steps));
        stage.setInputRotation (turn, 0);
        stage.setPassCount (3);
        EXPECT_EQ (filtered (picture, stage)->getPixel (1, 1),
                   turn == noRotation ? picture->getPixel (7, 4) : picture->getPixel (4, 7));
    }
}

TEST_F (Chain, aReadBackSeesTheLastPassAndATargetTheLastEvenOne)
{
    for (auto [passes, last, seenByTarget] : { std::tuple (0, 1, 1), { 2, 3, 1 }, { 3, 6, 6 } })
    {
        SxGpuRepeatWindowStage stage;
        stage.initWithShadersAndPassCount (sxGpuDefaultVertexText,
                                           shaderFor ("c + float (filterPass + 1) / 255.0", "uniform int filterPass;"),
                                           passes);
        Copy target;
        stage.addTarget (&target);
        const auto picture = flatPicture (2, 2, grey (0));
        EXPECT_EQ (filtered (picture, stage)->getPixel (0, 0), grey (last));
        target.readBackInto (picture.get());
        EXPECT_EQ (picture->getPixel (0, 0), grey (seenByTarget));

        const auto texturesBefore = GlObjectCounts::now().textures;
        stage.releaseOutputs();
        EXPECT_EQ (GlObjectCounts::now().textures, texturesBefore - 2);
    }
}

TEST_F (Chain, aKernelIsReadRowByRow)
{
    const auto picture = randomPicture (8, 4);
    SxGpuKernelStage stage;
    stage.init();
    EXPECT_EQ (filtered (picture, stage)->getPixel (2, 2), SxRgbaPixel());

    for (int i = 0; i < 9; ++i)
    {
        std::array<float, 9> kernel {};
        kernel[(size_t) i] = 1;
        stage.setConvolutionMatrix (kernel);
        EXPECT_EQ (filtered (picture, stage)->getPixel (2, 2), picture->getPixel (1 + i % 3, 1 + i / 3)) << i;
    }

    const auto larger = randomPicture (16, 8);
    stage.setTexelWidth (3 / 16.0f);
    EXPECT_EQ (filtered (larger, stage)->getPixel (2, 2), larger->getPixel (5, 4));
    stage.setTexelHeight (3 / 8.0f);
    EXPECT_EQ (filtered (larger, stage)->getPixel (2, 2), larger->getPixel (5, 5));
}

TEST_F (Chain, aBrokenStageAnywhereLeavesThePictureAlone)
{
    SxGpuStage broken;
    broken.initWithFragmentShader ("nonsense");
    Copy last;
    broken.addTarget (&last);

    const auto picture = randomPicture (8, 8);
    EXPECT_FALSE (runGpuFilterTiled (picture.get(), &broken, &broken, 0, 4));
    EXPECT_FALSE (runGpuFilterTiled (picture.get(), &broken, &last, 0, 4));
    EXPECT_EQ (difference (picture, randomPicture (8, 8)), 0);
    takeReportedErrors();
}

TEST_F (Chain, tilesAreCutColumnByColumnWithClampedMargins)
{
    const auto tiles = tilesOf (5000, 3000, 2000, 10);
    ASSERT_EQ (tiles.size(), 6u);
    EXPECT_EQ (tiles[0].margins, SxRect (0, 0, 10, 10));
    EXPECT_EQ (tiles[2].outer, SxRect (1990, 0, 4009, 2009));
    EXPECT_EQ (tiles[2].margins, SxRect (10, 0, 10, 10));
    EXPECT_EQ (tiles[5].outer, SxRect (3990, 1990, 4999, 2999));
    EXPECT_TRUE (tilesOf (0, 7, 2000, 10).empty());

    for (auto& tile : tilesOf (3 * getMaxTextureSize(), 1, getMaxTextureSize(), 100))
        EXPECT_TRUE (maxTextureSizeAtLeast (tile.width));

    const auto pixels = randomPicture (4, 3);
    SxImageAlphaByte mask (6, 6);
    pasteTileInnerRedToMask (&mask, (const uint8*) pixels->pixels, 16, { 1, 2, 4, 4 }, { 1, 1, 1, 1 });
    EXPECT_EQ (mask.getRowPointer (3)[3], pixels->getPixel (2, 1).red);
    EXPECT_EQ (mask.getBoundsAboveThreshold (0), SxRect (2, 3, 3, 3));
    pasteRectRedToMask (&mask, (const uint8*) pixels->pixels, 16, { 1, 2, 4, 4 });
    EXPECT_EQ (mask.getRowPointer (4)[1], pixels->getPixel (0, 2).red);
}

TEST_F (Chain, theRunnerGivesEachTileUnfilteredNeighboursAndItsPlace)
{
    SxGpuStage stage;
    stage.initWithFragmentShader (
        shaderFor ("vec4 (floor (picturePixel()) / 255.0, sourceAt (tileCoord (vec2 (-3.0, -2.0))).b, 1.0)"));
    const auto source = randomPicture (50, 37), picture = copyOf (source);
    EXPECT_TRUE (runGpuFilterTiled (picture.get(), &stage, &stage, 3, 16));

    const auto expected = makePicture (
        50, 37,
        [&] (int x, int y)
        { return SxRgbaPixel (255, (uint8) x, (uint8) y, source->getPixel (jmax (x - 3, 0), jmax (y - 2, 0)).blue); });
    EXPECT_EQ (difference (picture, expected), 0);
}
