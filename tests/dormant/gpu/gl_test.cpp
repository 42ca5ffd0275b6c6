#include "dormant/gpu/GlTest.h"

#include "dormant/gpu/chain/SxGpuStage.h"
#include "dormant/gpu/gl/ProgramCache.h"

using Programs = GlTest;

TEST (ShaderStore, decodesUpToTheFirstForeignCharacter)
{
    const std::pair<std::string, std::string> cases[] = { { "TWFu", "Man" },    { "TWFuTWE=", "ManMa" },
                                                          { "TWFuTQ", "ManM" }, { "TWFu TWFu", "Man" },
                                                          { "T", "" },          { "+/+/", "\xfb\xff\xbf" } };

    for (auto& [text, bytes] : cases)
        EXPECT_EQ (decodeShaderBase64 (text), bytes) << text;

    EXPECT_EQ (descrambleShaderText ("0123456789", "AAAAAAAAAAAAAAAA"), "012345678901");
    EXPECT_EQ (descrambleShaderText ("Ma", "TWFu"), "#"); // two zero bytes, then 'n' ^ 'M'
}

TEST (ShaderStore, writesNumbersAsShadersReadThem)
{
    EXPECT_EQ (withDocScale ("DOC_SCALE DOC_SCALE", 0.125f), "0.13 0.13");
    EXPECT_EQ (twoDecimals (-0.5f), "-0.50");
    EXPECT_EQ (twoDecimals (12.345f), "12.35");
    EXPECT_EQ (floatLiteral (4), "4.0");
    EXPECT_EQ (floatLiteral (5.656854f), "5.65685");

    for (auto [length, steps] : { std::pair (7.9f, 7), { 0.4f, 1 }, { -3.0f, 1 }, { NAN, 1 }, { 1e30f, 32767 } })
        EXPECT_EQ (loopSteps (length), steps);

    EXPECT_EQ (withoutPrecisionQualifiers ("precision highp float;\nuniform highp vec2 a; lowp vec4 b; mediump int c;"),
               "\nuniform vec2 a; vec4 b; int c;");
}

TEST_F (Programs, everyShaderCompilesAndLinks)
{
    const ScopedGLContext context;
    std::map<String, String> vertexShaders, fragmentShaders;

    for (auto* file = sxGpuShaderFiles; file->name != nullptr; ++file)
    {
        const String name (file->name);
        auto text = withLoopLength (
            file->isScrambled ? descrambleShaderText (sxGpuShaderKey, file->text) : String (file->text), "3");

        if (! text.contains ("uniform float DOC_SCALE"))
            text = withDocScale (text, 1);

        if (name.endsWith (".vert"))
            vertexShaders[name] = text;
        else if (name.endsWith (".frag"))
            fragmentShaders[name] = fragmentShader (text, ColorFunctions::with);
    }

    const auto links = [] (const String& vertex, const String& fragment)
    { return SxShaderProgram (vertex, fragment).link(); };

    for (auto& [name, text] : vertexShaders)
        EXPECT_TRUE (links (text, "void main() { gl_FragColor = vec4 (1.0); }")) << name;

    for (auto& fragment : fragmentShaders)
        EXPECT_TRUE (links (sxGpuDefaultVertexText, fragment.second)
                     || std::any_of (vertexShaders.begin(), vertexShaders.end(),
                                     [&] (auto& vertex) { return links (vertex.second, fragment.second); }))
            << fragment.first;
}

TEST_F (Programs, aBrokenShaderShowsInTheLinkAndTheLog)
{
    const ScopedGLContext context;
    SxShaderProgram program (sxGpuDefaultVertexText, "nonsense");

    for (auto* name : { "position", "position", "a_texCoord" })
        program.addAttribute (name);

    EXPECT_EQ (program.attributeIndex ("a_texCoord"), 1);
    EXPECT_EQ (program.attributeIndex ("other"), -1);
    EXPECT_FALSE (program.link());
    EXPECT_TRUE (program.vertexShaderLog().isEmpty());
    EXPECT_TRUE (program.fragmentShaderLog().contains ("error"));
    EXPECT_TRUE (program.programLog().isNotEmpty());
    EXPECT_FALSE (takeReportedErrors().isEmpty());
}

TEST_F (Programs, aReplacedProgramServesThoseWhoHoldIt)
{
    SxGpuStage first, unchecked, checked;

    for (auto* stage : { &first, &unchecked, &checked })
    {
        stage->useProgramCache = true;
        stage->programKey = "replaced";
        stage->checkCachedProgramSource = stage == &checked;
        stage->initWithFragmentShader (stage == &first ? fragmentShader (sxGpuPassThroughText)
                                                       : "void main() { gl_FragColor = vec4 (1.0); }");
    }

    EXPECT_EQ (first.getProgram(), unchecked.getProgram());
    EXPECT_EQ (ProgramCache::getInstance().lookup ("replaced").get(), checked.getProgram());
    ProgramCache::getInstance().remove ("replaced");
    EXPECT_EQ (ProgramCache::getInstance().lookup ("replaced"), nullptr);
    first.releaseOutputs();

    const auto picture = randomPicture (5, 4);
    EXPECT_EQ (difference (filtered (picture, unchecked), picture), 0);
    EXPECT_EQ (filtered (picture, checked)->getPixel (0, 0), grey (255));
}

TEST_F (Programs, colourFunctionsGiveKnownColoursAndInvertEachOther)
{
    const auto through = [] (const String& expression, const Picture& picture)
    {
        SxGpuStage stage;
        stage.initWithFragmentShader (
            fragmentShader (String (sxGpuSourceText)
                                + "void main() { vec3 c = sourceAt (v_texCoord).rgb; gl_FragColor = swizzleOut (vec4 ("
                                + expression + ", 1.0)); }",
                            ColorFunctions::with));
        return filtered (picture, stage);
    };

    const auto green = flatPicture (1, 1, { 255, 51, 153, 51 }), picture = randomPicture (32, 32);
    EXPECT_EQ (through ("rgb2hsv (c)", green)->getPixel (0, 0), SxRgbaPixel (255, 85, 170, 153));
    EXPECT_LE (difference (through ("rgb2hsl (c)", green)->getPixel (0, 0), { 255, 85, 128, 102 }), 1);
    EXPECT_EQ (difference (through ("hsv2rgb (rgb2hsv (c))", picture), picture), 0);
    EXPECT_EQ (difference (through ("hsl2rgb (rgb2hsl (c))", picture), picture), 0);
    EXPECT_EQ (through ("(vec4 (c, 1.0) * rgbToYuv).rgb + 0.4", flatPicture (1, 1, grey (200)))->getPixel (0, 0),
               grey (102));
}

TEST_F (Programs, theLargestTextureIsAskedForAgainWhereGlCouldNotAnswer)
{
    // In a process of its own, where nobody has asked before.
    GTEST_FLAG_SET (death_test_style, "threadsafe");
    EXPECT_EXIT (
        {
            runWithoutGl ([] { getMaxTextureSize(); });
            const ScopedGLContext context;
            GLint longest = 0;
            glGetIntegerv (GL_MAX_TEXTURE_SIZE, &longest);
            std::_Exit (getMaxTextureSize() == longest ? 0 : 1);
        },
        testing::ExitedWithCode (0), "");
}

TEST_F (Programs, handlesDeleteWhatTheyOwnAndAScopeEndsOpenBrackets)
{
    const auto before = GlObjectCounts::now();
    GlFramebuffer framebuffer;
    GlTexture texture;
    SxRgbaPixel pixel = grey (9);

    {
        const ScopedGLContext context;
        SxGpuOpenGLESContext::getInstance().useContext();
        createClearedRenderTarget (framebuffer, texture, 4, 4);
        drawInto (framebuffer.get(), 4, 4);
        EXPECT_TRUE (readFramebuffer (1, 1, &pixel));
    }

    EXPECT_EQ (pixel, SxRgbaPixel());
    EXPECT_EQ (GlObjectCounts::now().textures, before.textures + 1);
    EXPECT_EQ (GlObjectCounts::now().framebuffers, before.framebuffers + 1);
    framebuffer = {};
    texture.reset();
    EXPECT_EQ (GlObjectCounts::now().asArray(), before.asArray());
}
