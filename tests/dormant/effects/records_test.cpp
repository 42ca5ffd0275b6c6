#include "Rasters.h"

#include "dormant/effects/noise/JitteredGrid.h"
#include "dormant/effects/noise/NoiseGenerator.h"
#include "dormant/effects/records/StoredRecords.h"
#include "dormant/effects/records/SxBezierCurve.h"
#include "dormant/effects/records/SxBrush.h"
#include "dormant/effects/records/SxCreaseData.h"
#include "dormant/effects/records/SxLight.h"
#include "dormant/effects/records/SxStroke.h"
#include "dormant/effects/support/SxFloatPlane.h"

namespace
{
using Numbers = std::vector<float>;

/** The text of a block of 32-bit words, written without the toolkit: size, a dot, six bits at a time from the low end.
 */
String blockText (const std::vector<int>& header, const Numbers& floats)
{
    std::vector<uint32> words (header.begin(), header.end());
    words.insert (words.end(), (const uint32*) floats.data(), (const uint32*) floats.data() + floats.size());
    auto text = String (words.size() * 4) + ".";

    for (size_t bit = 0; bit < words.size() * 32; bit += 6)
    {
        const uint64 both = words[bit / 32] | (bit / 32 + 1 < words.size() ? (uint64) words[bit / 32 + 1] << 32 : 0);
        text += ".ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+"[both >> bit % 32 & 63];
    }

    return text;
}

SxPropertySet setWith (const std::map<String, String>& values)
{
    SxPropertySet set;

    for (auto& [key, value] : values)
        set.setStringValue (key, value);

    return set;
}

SxPropertySet nested (const std::map<String, String>& values)
{
    SxPropertySet parent;
    parent.setPropertySetValue ("k", setWith (values));
    return parent;
}

Numbers coordinatesOf (const std::vector<SxPoint>& points)
{
    Numbers numbers;

    for (auto& p : points)
        numbers.insert (numbers.end(), { p.x, p.y });

    return numbers;
}

Numbers loadedPoints (const SxPropertySet& set)
{
    std::vector<SxPoint> points (1);
    loadPointList (points, set, "k");
    return coordinatesOf (points);
}

SxBezierCurve curveThrough (const std::vector<SxPoint>& points)
{
    SxBezierCurve curve;
    std::transform (points.begin(), points.end(), std::back_inserter (curve.nodes), SxBezierPoint::corner);
    return curve;
}
}

TEST (StoredRecords, PointListsHaveThreeForms)
{
    SxPropertySet set;
    savePointList ({ { 1.5f, -2 } }, set, "k");
    EXPECT_EQ (set.getValue ("k"), blockText ({ 258, 1 }, { 1.5f, -2, 1, 0, 0, 0 }));
    EXPECT_EQ (loadedPoints (set), (Numbers { 1.5f, -2 }));
    EXPECT_EQ (loadedPoints (setWith ({ { "k", blockText ({ 2 }, { 1, 2, 3, 4, 0, 0 }) } })), (Numbers { 1, 2, 3, 4 }));
    EXPECT_EQ (loadedPoints (nested ({ { "Count", "2" }, { "Item=0ValueX", "7" }, { "Item=1ValueY", "8" } })),
               (Numbers { 7, 0, 0, 8 }));
    EXPECT_EQ (loadedPoints ({}), Numbers());

    // An older list whose count looks like the tag.
    for (float first : { 0.0f, 5.0f })
        EXPECT_EQ (loadedPoints (setWith ({ { "k", blockText ({ 258 }, Numbers (518, first)) } })),
                   Numbers (516, first));
}

TEST (StoredRecords, CountsAndSizesAreNotBelieved)
{
    EXPECT_EQ (loadedPoints (setWith ({ { "k", blockText ({ 2000000000 }, { NAN, 2, 3 }) } })), (Numbers { 0, 2 }));
    EXPECT_EQ (loadedPoints (setWith ({ { "k", "-5.AAAA" } })), Numbers());
    EXPECT_EQ (decodeBlock ("2000000000.AAAA").getSize(), 3u);
    EXPECT_EQ (loadedPoints (nested ({ { "Count", "2000000000" }, { "Item=0ValueX", "1e39" } })), Numbers (4));

    SxBezierCurve curve;
    curve.loadFromPropertySet (setWith ({ { "k", blockText ({ 258, 0, 0, 1 << 30 }, Numbers (8)) } }), "k");
    EXPECT_EQ (curve.nodes.size(), 1u);
}

TEST (StoredRecords, ComeBackAndSurviveBeingCutOffAnywhere)
{
    SxStroke stroke ({ { 1, 2 }, { 3, 4 }, { 5, 6 } }, { 1, 2, 3, 4 }, 1);
    stroke.setOpacity (0.5f);
    stroke.mLine[1].attr[0] = 0.25f;
    stroke.setDiameter (7);
    stroke.strokeStyle = SxStroke::eraseStyle;
    SxLight light ({ 0.25f, 0 }, { 9, 8, 7, 6 });
    light.selected = true;
    SxCreaseData crease;
    crease.mSeed = 11;

    SxPropertySet set;
    stroke.saveToPropertySet (set, "stroke");
    curveThrough ({ { 1, 2 }, { 3, 4 } }).saveToPropertySet (set, "curve");
    savePointList (stroke.mLine, set, "line");
    light.saveToPropertySet (set, "light");
    crease.save (set, "crease");
    EXPECT_EQ (set.getValue ("curve"), blockText ({ 258, 0, 1, 2 }, { 1, 2, 1, 2, 1, 2, 3, 4, 3, 4, 3, 4 }));

    for (auto* key : { "stroke", "curve", "line", "light", "crease" })
    {
        for (int length = 0; length <= set.getValue (key).length(); ++length)
        {
            const auto cut = setWith ({ { "k", set.getValue (key).substring (0, length) } });
            SxStroke loaded;
            SxBezierCurve curve;
            loaded.loadFromPropertySet (cut, "k");
            curve.loadFromPropertySet (cut, "k");
            SxLight().loadFromPropertySet (cut, "k");
            SxCreaseData().load (cut, "k");
            ASSERT_LE (loaded.mLine.size(), 3u);
            ASSERT_LE (jmax (curve.nodes.size() * 24, loadedPoints (cut).size() * 4), (size_t) length);
        }
    }

    SxStroke loaded;
    loaded.loadFromPropertySet (set, "stroke");
    loaded.loadFromPropertySet (set, "missing");
    EXPECT_EQ (loaded.rescale ({ 20, 30 }, { 10, 10 }), 14);
    EXPECT_EQ (coordinatesOf (loaded.mLine), (Numbers { 2, 6, 6, 12, 10, 18 }));
    EXPECT_EQ (std::tuple (loaded.mLine[1].attr[0], loaded.getColor(), loaded.getOpacity(), loaded.strokeStyle),
               std::tuple (0.25f, SxRgbaPixel (1, 2, 3, 4), 0.5f, 1));

    SxLight other;
    other.loadFromPropertySet (set, "light");
    EXPECT_EQ (std::tuple (other.lightColor, other.shadowHeight, other.selected, other.cachedDirection.y),
               std::tuple (SxRgbaPixel (9, 8, 7, 6), 10.0f, true, 1.0f));
    EXPECT_FALSE (SxLight (other).selected);

    crease = {};
    crease.load (set, "crease");
    EXPECT_EQ (std::pair (crease.mSeed, crease.mBumps), std::pair (11, 0.65f));
}

TEST (StoredRecords, MissingKeysHaveTheirOwnDefaults)
{
    const auto set = nested ({ { "PointCount", "1" }, { "Closed", "1" }, { "0mHandle2.y", "4" } });
    SxStroke stroke;
    SxBezierCurve curve;
    SxLight light;
    SxCreaseData crease;
    EXPECT_NEAR (light.cachedDirection.x, -0.5f, 1.0e-6f);
    stroke.loadFromPropertySet (set, "k");
    curve.loadFromPropertySet (set, "k");
    light.loadFromPropertySet (set, "k");
    crease.load (set, "k");

    EXPECT_EQ (std::pair (stroke.getDiameter(), stroke.getColor()), std::pair (50.0f, opaque (255)));
    EXPECT_EQ (std::tuple (curve.Closed, curve.PositivePath, curve.nodes.at (0).mHandle2.y),
               std::tuple (true, false, 4.0f));
    EXPECT_EQ (std::pair (light.lightStrength, light.lightElevationUpperModifier), std::pair (0.0f, 1.0f));
    EXPECT_EQ (crease.mFrequency, 0);
}

TEST (SxBezierCurve, FlattensSmoothsSplitsAndThins)
{
    auto curve = curveThrough ({ { 0, 0 }, { 8, 0 } });
    curve.nodes[0].mHandle2 = { 0, 8 };
    curve.nodes[1].mHandle1 = { 8, 8 };
    std::vector<SxPoint> points;
    curve.flatten (points, 2);
    EXPECT_EQ (coordinatesOf (points), (Numbers { 0, 0, 4, 6, 8, 0 }));
    curve.Closed = true;
    curve.flatten (points = {}, 64);
    EXPECT_EQ (points.size(), 130u);

    curve = curveThrough ({ { 0, 0 }, { 3, 4 }, { 6, 0 }, { 3, 4 } });
    curve.smoothHandles (0.5f);
    EXPECT_EQ (coordinatesOf ({ curve.nodes[1].mHandle1, curve.nodes[1].mHandle2, curve.nodes[2].mHandle1 }),
               (Numbers { 1.75f, 4, 4.25f, 4, 6, 0 }));

    const auto pieces = curve.splitByLength (7);
    ASSERT_EQ (pieces.size(), 2u);
    EXPECT_EQ (std::pair (pieces[0].nodes.size(), pieces[1].nodes.size()), std::pair (3ul, 2ul));
    curve.thinByDistance (5.5f);
    EXPECT_EQ (coordinatesOf ({ curve.nodes.at (1).mAnchor, curve.nodes.at (2).mAnchor }), (Numbers { 6, 0, 3, 4 }));
}

TEST (SxBrush, BuildsScalesAndForgetsItsDabs)
{
    for (auto [diameter, side] : { std::pair (0.5f, 1), { 9.0f, 9 }, { 9.02f, 10 }, { NAN, 1 } })
        EXPECT_EQ (SxBrush (diameter).getScaledDab (1)->width, side);

    SxBrush brush (8);
    const auto* unscaled = brush.getScaledDab (1);
    EXPECT_EQ (unscaled, brush.dab.get());
    EXPECT_EQ ((Levels { brush.getDabValue (4, 4), brush.getDabValue (2, 4), brush.getDabValue (0, 4),
                         brush.getDabValue (4, 8) }),
               (Levels { 255, 127, 0, 0 }));

    const int soft = pixelAt (*brush.getScaledDab (2), 4, 8);
    brush.softness = 0;
    brush.rebuildDab();
    EXPECT_LT (soft, 150);
    EXPECT_EQ (pixelAt (*brush.getScaledDab (2), 4, 8), 255);

    brush.texture = maskOf ({ 10, 20, 30, 40, 50, 60, 70, 80 }, 4);
    brush.rebuildDab();
    EXPECT_EQ (std::pair (brush.dab->height, (int) pixelAt (*brush.dab, 5, 3)), std::pair (4, 70));

    brush.diameter = 1.0e30f;
    brush.texture = maskOf (Levels (5000));
    brush.rebuildDab();
    EXPECT_EQ (brush.dab->width, 8192);
}

TEST (Dabs, PaintEraseAndClone)
{
    SxBrush brush (11, 0);
    SxPoint light (0, 0);
    light.attr[0] = 0.5f;
    const auto half = maskOf ({ 128, 0 });

    EXPECT_EQ (filtered ({ 0, 255, 0, 0, 0, 0, 0 }, [&] (auto& m) { m.paintDab (nullptr, light, 255, brush, 1); }),
               (Levels { 127, 255, 127, 127, 127, 127, 0 }));
    EXPECT_EQ (filtered ({ 200, 200 }, [&] (auto& m) { m.eraseDab (nullptr, {}, brush, 0.5f); }), (Levels { 72, 72 }));
    EXPECT_EQ (coloured ({ opaque (0), opaque (0) },
                         [&] (auto& p) { p.paintDab (half.get(), {}, opaque (200, 0, 101), brush, 1); }),
               (std::vector { opaque (100, 0, 50), opaque (0) }));
    EXPECT_EQ (coloured ({ opaque (9), opaque (9) }, [&] (auto& p) { p.eraseDab (half.get(), {}, brush); }),
               (std::vector { SxRgbaPixel (127, 9, 9, 9), opaque (9) }));

    const SxRect second (1, 0, 5, 5);
    EXPECT_EQ (coloured ({ {}, {} },
                         [&] (auto& p) {
                             p.cloneDab (*rowOf ({ opaque (1), opaque (2) }), nullptr, {}, brush, &second, 1);
                         }),
               (std::vector { SxRgbaPixel(), opaque (2) }));

    SxFloatPlane heights (1, 1, 0.5f);
    heights.paintDab (nullptr, {}, 0.5f, brush);
    EXPECT_EQ (heights.pixels[0], 0.75f);

    std::vector<SxStroke> strokes { { { { 0, 0 }, { 1.0e30f, 0 } }, {}, 100 }, { { { 0, 0 } }, {}, 0.25f } };
    strokes[1].strokeStyle = SxStroke::eraseStyle;
    EXPECT_EQ (filtered ({ 0 }, [&] (auto& m) { m.drawStrokes (strokes); }), Levels { 36 });

    colorStrokesFromImage (*rowOf ({ opaque (1), opaque (2) }), strokes);
    strokes.resize (9);
    EXPECT_EQ (strokes[0].getColor(), opaque (2));
    EXPECT_EQ (shuffleStrokes (strokes, 123456), 8);
    EXPECT_NE (std::pair (strokes[0].mLine.size(), strokes[1].mLine.size()), std::pair (2ul, 1ul));
}

TEST (Noise, HasItsTablesAndIsRepeatable)
{
    for (auto& table : { noisePermutation0, noisePermutation1, noisePermutation2, noisePermutation3 })
        EXPECT_EQ (std::set (table.begin(), table.end()).size(), 256u);

    EXPECT_EQ (hashLatticePair (65536, 0), 202 * 256 + noisePermutation1[211]);
    EXPECT_FLOAT_EQ (hashedRandomFloat (0, 0), 0.65707666f);
    EXPECT_FLOAT_EQ (hashedRandomFloat (1, 0), 0.87044871f);

    SxFractalNoise noise (3);
    EXPECT_EQ (noise.octaveFrequencies, (std::array { 10, 19, 37, 72, 0, 0, 0, 0 }));
    EXPECT_FLOAT_EQ (noise.octaveAmplitudes[1], 4.0f / 15);
    EXPECT_NEAR (noise.sample (-1.0001f, 2.5f), noise.sample (-0.9999f, 2.5f), 0.002f);
    EXPECT_NEAR (noise.sampleTiled (1.3f, 2.6f), noise.sampleTiled (1.3f, 12.6f), 1.0e-4f);
    EXPECT_EQ (noise.sampleWarped (1, 2, 2), noise.sample (1, noise.sample (1, 2) + 12));
    EXPECT_EQ (noise.sampleWarped (1, 2, 3), 0);
    EXPECT_NEAR (noise.sample1D (4.5f) * 65535, (float) (hashLatticePair (3, 4) + hashLatticePair (3, 5)) / 2, 0.1f);

    noise.setOctaveCount (1);
    const float corner = (float) hashLatticePair (2, hashLatticePair (3, 5) + 3) / 65535;
    EXPECT_NEAR (noise.sample (2, 5), corner, 1.0e-6f);
    EXPECT_NEAR (noise.sampleTurbulence (2, 5), std::abs (2 * corner - 1), 1.0e-6f);

    noise.setDivisor (20);
    noise.setOctaveCount (99);
    EXPECT_EQ (noise.octaveFrequencies, (std::array { 2, 3, 5, 9, 17, 33, 65, 128 }));
    EXPECT_FLOAT_EQ (noise.octaveScales[7], 3.2f);

    const auto grid = jitteredGridPoints (100, 50, 10, 1);
    ASSERT_EQ (grid.size(), 84u);
    EXPECT_LE (jmax (std::abs (grid[15].x - 30), std::abs (grid[15].y - 10)), 5);
}
