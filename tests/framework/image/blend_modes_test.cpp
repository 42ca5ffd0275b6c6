#include "framework/image/BlendModes.h"

#include "framework/core/SxRect.h"
#include "framework/image/VectorCode.h"

#include <gtest/gtest.h>

namespace
{
using Image8 = SxRef<SxImageRgbaBytes>;

int truncated (float value) { return jlimit (0, 255, (int) value); }

/** The modes step by step in single precision, each step cut to whole levels. */
int blendLevel (CompositeMode mode, int b, int s)
{
    const float base = (float) b / 255.0f, source = (float) s / 255.0f;
    const auto overlay = [] (int tested, int other) {
        return tested < 128 ? std::min (255, 2 * tested * other / 255) : 255 - 2 * (255 - tested) * (255 - other) / 255;
    };

    switch (mode)
    {
        case CompositeMode::darken: return std::min (b, s);
        case CompositeMode::multiply: return s * b / 256;
        case CompositeMode::colorBurn: return s == 0 ? 0 : truncated ((1.0f - (1.0f - base) / source) * 255.0f);
        case CompositeMode::screen: return truncated (255.0f - (float) ((255 - s) * (255 - b)) / 255.0f);
        case CompositeMode::colorDodge: return std::min (255, b * 256 / (256 - s));
        case CompositeMode::overlay: return overlay (b, s);
        case CompositeMode::hardLight: return overlay (s, b);
        case CompositeMode::softLight:
            return truncated (255.0f * ((1 - base) * base * source + base * (1 - (1 - base) * (1 - source))) + 0.5f);

        case CompositeMode::linearLight:
        {
            const int dodged = std::min (255, b * 256 / (256 - s));
            const int burnt = truncated ((float) b - (1 - base) * 255.0f * (1 - source));
            return truncated ((1 - source) * (float) burnt + (float) dodged * source);
        }

        default: return s;
    }
}

SxRgbaPixel blendPixel (CompositeMode mode, SxRgbaPixel b, SxRgbaPixel s)
{
    const float baseAlpha = (float) b.alpha / 255.0f, sourceAlpha = (float) s.alpha / 255.0f;

    if (mode == CompositeMode::lighten)
    {
        const auto lighter = [&] (int base, int source) {
            return (uint8) truncated ((float) base * (1 - sourceAlpha) + (float) std::max (base, source) * sourceAlpha);
        };

        return { b.alpha, lighter (b.red, s.red), lighter (b.green, s.green), lighter (b.blue, s.blue) };
    }

    if (s.alpha == 0)
        return b;

    const int weight = (int) std::lround ((1 - sourceAlpha) * (float) b.alpha), alpha = s.alpha + weight;

    const auto colour = [&] (int base, int source)
    {
        const int mixed =
            truncated ((float) source * (1 - baseAlpha) + (float) blendLevel (mode, base, source) * baseAlpha);
        return (uint8) ((mixed * s.alpha + base * weight) / alpha);
    };

    return { (uint8) alpha, colour (b.red, s.red), colour (b.green, s.green), colour (b.blue, s.blue) };
}

int difference (SxRgbaPixel a, SxRgbaPixel b)
{
    return std::max ({ std::abs (a.alpha - b.alpha), std::abs (a.red - b.red), std::abs (a.green - b.green),
                       std::abs (a.blue - b.blue) });
}

/** Every pair of levels: one runs along x, the other along y. */
std::pair<Image8, Image8> everyPair (uint8 baseAlpha, uint8 sourceAlpha)
{
    auto base = makeRef<SxImageRgbaBytes> (256, 256), source = makeRef<SxImageRgbaBytes> (256, 256);

    for (int y = 0; y < 256; ++y)
    {
        for (int x = 0; x < 256; ++x)
        {
            base->setPixel ({ baseAlpha, (uint8) x, (uint8) (255 - x), (uint8) (x / 2) }, x, y);
            source->setPixel ({ sourceAlpha, (uint8) y, (uint8) y, (uint8) (255 - y) }, x, y);
        }
    }

    return { base, source };
}
}

TEST (BlendModes, StayWithinOneLevelOfTheFloatingPointModel)
{
    for (const int mode : { 1, 2, 3, 4, 5, 6, 7, 8, 9, 11 })
    {
        for (const uint8 baseAlpha : { 0, 1, 90, 254, 255 })
        {
            for (const uint8 sourceAlpha : { 0, 1, 41, 128, 254, 255 })
            {
                const auto [base, source] = everyPair (baseAlpha, sourceAlpha);
                const auto blended = SxImageRgbaBytes::createCopy (base.get());
                blendWithMode ((CompositeMode) mode, *blended, *source);
                int worst = 0;

                for (int y = 0; y < 256; ++y)
                    for (int x = 0; x < 256; ++x)
                        worst = std::max (worst, difference (blended->getPixel (x, y),
                                                             blendPixel ((CompositeMode) mode, base->getPixel (x, y),
                                                                         source->getPixel (x, y))));

                EXPECT_LE (worst, 1) << "mode " << mode << ", alpha " << (int) baseAlpha << ", " << (int) sourceAlpha;
            }
        }
    }
}

TEST (BlendModes, HaveTheExactValuesOfTheirRules)
{
    const auto blendGrey = [] (CompositeMode mode, uint8 b, uint8 s, uint8 sourceAlpha = 255)
    {
        SxImageRgbaBytes base (1, 1), source (1, 1);
        base.setPixel ({ 255, b, b, b }, 0, 0);
        source.setPixel ({ sourceAlpha, s, s, s }, 0, 0);
        blendWithMode (mode, base, source);
        return (int) base.getPixel (0, 0).red;
    };

    EXPECT_EQ (blendGrey (CompositeMode::screen, 128, 128), 191);
    EXPECT_EQ (blendGrey (CompositeMode::multiply, 255, 255), 254);
    EXPECT_EQ (blendGrey (CompositeMode::colorBurn, 255, 0), 0);
    EXPECT_EQ (blendGrey (CompositeMode::colorDodge, 1, 255), 255);
    EXPECT_EQ (blendGrey (CompositeMode::vividLight, 77, 200), 77);

    // A half-transparent light lies between none and an opaque one.
    const int opaque = blendGrey (CompositeMode::linearLight, 200, 128);
    const int half = blendGrey (CompositeMode::linearLight, 200, 128, 128);
    EXPECT_GT (half, 200);
    EXPECT_LT (half, opaque);
}

TEST (BlendModes, TakePixelsOutsideTheSourceAsTransparentAndStretchOnlyOverlay)
{
    for (const int mode : { 1, 2, 3, 4, 5, 6, 8, 9, 11 })
    {
        SxImageRgbaBytes base (600, 3), source (1, 1);
        base.fill ({ 255, 10, 20, 30 });
        source.fill ({ 255, 200, 100, 50 });
        blendWithMode ((CompositeMode) mode, base, source);
        EXPECT_EQ (base.getPixel (599, 2), SxRgbaPixel (255, 10, 20, 30)) << mode;
        EXPECT_EQ (base.getPixel (0, 1), SxRgbaPixel (255, 10, 20, 30)) << mode;
    }

    SxImageRgbaBytes base (4, 4), source (2, 2);
    base.fill ({ 255, 64, 64, 64 });
    source.setPixel ({ 255, 255, 255, 255 }, 1, 1);
    blendWithMode (CompositeMode::overlay, base, source);
    EXPECT_EQ (base.getPixel (1, 3).red, 64);
    EXPECT_EQ (base.getPixel (2, 2).red, 128);
    EXPECT_EQ (base.getPixel (3, 3).red, 128);
}

TEST (BlendModes, DodgeAndBurnSinglePixelsByTheSourcesAlpha)
{
    SxRgbaPixel dodged, burnt (255, 100, 100, 100);
    computeDodgePixel (dodged, { 90, 200, 100, 0 }, { 255, 128, 128, 128 });
    computeBurnPixel (burnt, { 255, 200, 100, 0 }, { 51, 128, 128, 128 });
    EXPECT_EQ (dodged, SxRgbaPixel (90, 255, 200, 0));
    EXPECT_EQ (burnt, SxRgbaPixel (255, 114, 84, 80)); // a fifth of the way to 172, 22 and 0
}

// A processor that fuses the products with their sum would cut some of these to another level.
TEST (VectorCode, GivesTheBytesOfPlainCodeInEveryFormThatTheProcessorHas)
{
    // Left as a call, it would not become vector code in any form.
    const auto blend = [](SxRgbaPixel & d, SxRgbaPixel s, uint8 & mask) __attribute__ ((always_inline))
    {
        const auto mixed = mapColours ([] (int a, int b) { return (float) a * 0.9f + (float) b * 0.1f; }, d, s);
        d = mixByByte (laidOver (d, mixed, multiplyBytes (s.alpha, mask)), s, mask / 4);
        mask = d.green;
    };

    using Blend = std::decay_t<decltype (blend)>;
    std::map<String, void (*) (Blend, int, SxRgbaPixel*, const SxRgbaPixel*, uint8*)> forms {
        { "chosen", blendRows }, { "plain", VectorCode::plainLoop }
    };

#if JUCE_INTEL
    if (SystemStats::hasAVX2())
        forms["AVX2"] = VectorCode::avx2Loop;

    if (SystemStats::hasAVX512BW() && SystemStats::hasAVX512DQ() && SystemStats::hasAVX512VL())
        forms["AVX-512"] = VectorCode::avx512Loop;
#endif

    // The rows begin and end in the middle of a register; what lies beside them stays.
    constexpr int size = 256 * 256, first = 3, count = size - 8;
    std::vector<uint8> mask (size);
    std::generate (mask.begin(), mask.end(), [random = Random (1)]() mutable { return (uint8) random.nextInt (256); });

    for (const uint8 alpha : { 0, 130, 255 })
    {
        const auto [base, source] = everyPair (200, alpha);
        const auto expected = SxImageRgbaBytes::createCopy (base.get());
        auto expectedMask = mask;

#pragma clang loop vectorize(disable)
        for (int i = first; i < first + count; ++i)
            blend (expected->pixels[i], source->pixels[i], expectedMask[i]);

        for (auto& [name, form] : forms)
        {
            const auto blended = SxImageRgbaBytes::createCopy (base.get());
            auto blendedMask = mask;
            form (blend, count, blended->pixels + first, source->pixels + first, blendedMask.data() + first);
            EXPECT_TRUE (blended->equals (*expected) && blendedMask == expectedMask) << name << ", " << (int) alpha;
        }
    }
}

TEST (BlendModes, ChangeOnlyTheRectangle)
{
    SxImageRgbaBytes base (10, 10), source (10, 10);
    base.fill ({ 255, 200, 200, 200 });
    source.fill ({ 255, 0, 0, 0 });
    const SxRect area (2, 3, 4, 5);
    blendMultiply (base, base, source, &area);

    for (int y = 0; y < 10; ++y)
        for (int x = 0; x < 10; ++x)
            EXPECT_EQ (base.getPixel (x, y).red, area.containsInclusive ({ (float) x, (float) y }) ? 0 : 200);

    blendMultiply (base, base, source, &kUnsetRect);
    EXPECT_EQ (base.getPixel (9, 9).red, 0);
}

// An independent program's idea of the same modes, over all pairs of opaque levels.
TEST (BlendModes, AgreeWithImageMagick)
{
    const File folder = File::getSpecialLocation (File::tempDirectory).getNonexistentChildFile ("blend", {});
    ASSERT_TRUE (folder.createDirectory());
    const auto [base, source] = everyPair (255, 255);

    const auto write = [&] (const SxImageRgbaBytes& picture, const String& name)
    {
        const File file = folder.getChildFile (name);
        FileOutputStream out (file);
        out << "P6 256 256 255\n";

        for (int y = 0; y < 256; ++y)
            for (int x = 0; x < 256; ++x)
                for (const uint8 level :
                     { picture.getPixel (x, y).red, picture.getPixel (x, y).green, picture.getPixel (x, y).blue })
                    out.writeByte ((char) level);

        return file.getFullPathName();
    };

    const String baseFile = write (*base, "base.ppm"), sourceFile = write (*source, "source.ppm");

    struct Case
    {
        CompositeMode mode;
        const char* name;
        int tolerance;
    };

    for (const auto& [mode, name, tolerance] :
         { Case { CompositeMode::darken, "Darken", 1 }, Case { CompositeMode::lighten, "Lighten", 1 },
           Case { CompositeMode::multiply, "Multiply", 1 }, Case { CompositeMode::screen, "Screen", 1 },
           Case { CompositeMode::overlay, "Overlay", 1 }, Case { CompositeMode::hardLight, "HardLight", 1 },
           Case { CompositeMode::softLight, "PegtopLight", 2 } })
    {
        const File result = folder.getChildFile (name + String (".rgb"));
        ChildProcess convert;
        ASSERT_TRUE (convert.start (StringArray { "convert", baseFile, sourceFile, "-compose", name, "-composite",
                                                  "-depth", "8", "rgb:" + result.getFullPathName() }));
        convert.waitForProcessToFinish (-1);

        MemoryBlock expected;
        ASSERT_TRUE (result.loadFileAsData (expected));
        ASSERT_EQ (expected.getSize(), 256u * 256u * 3u) << name;

        const auto blended = SxImageRgbaBytes::createCopy (base.get());
        blendWithMode (mode, *blended, *source);
        int worst = 0;

        for (int i = 0; i < 256 * 256; ++i)
        {
            const auto* level = static_cast<const uint8*> (expected.getData()) + i * 3;
            worst = std::max (worst, difference (blended->pixels[i], { 255, level[0], level[1], level[2] }));
        }

        EXPECT_LE (worst, tolerance) << name;
    }

    folder.deleteRecursively();
}
