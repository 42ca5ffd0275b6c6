#include "dormant/effects/catalogue/FilterCatalogue.h"

#include "dormant/effects/support/PixelLoops.h"
#include "dormant/effects/textures/GreyTextures.h"
#include "dormant/shading/colours/LevelPosteriser.h"
#include "dormant/shading/colours/PaletteExtraction.h"
#include "dormant/shading/paper/BevelBorder.h"
#include "dormant/shading/paper/PaintLooks.h"
#include "dormant/shading/paper/PaperCreases.h"
#include "dormant/shading/relief/PerspectiveWarp.h"
#include "dormant/shading/strokes/HatchStrokes.h"
#include "dormant/shading/strokes/PencilDrawing.h"
#include "dormant/shading/strokes/SxPencilBrush.h"
#include "dormant/shading/strokes/TracedStrokes.h"
#include "dormant/shading/superpixels/SeedsMeanSegmenter.h"
#include "dormant/shading/superpixels/SlicSegmenter.h"
#include "framework/image/Compositing.h"

namespace
{
constexpr SxRgbaPixel white (255, 255, 255, 255), black (255, 0, 0, 0), sky (255, 150, 180, 210);

/** A picture, its copy to work on, and what several entries need beside them. */
struct Job
{
    SxPoint at (float across, float down) const { return { across * (float) in.width, down * (float) in.height }; }

    /** 1 in the middle, 0 on an ellipse at 0.7 of the size, and less outside. */
    float domeAt (int x, int y) const
    {
        return 1
               - (squared ((float) x / (float) in.width - 0.5f) + squared ((float) y / (float) in.height - 0.5f))
                     / squared (0.35f);
    }

    SxRef<SxImageAlphaByte> disc() const
    {
        auto mask = makeRef<SxImageAlphaByte> (in.width, in.height);
        forEachPositionInOrder (areaOf (nullptr, in),
                                [&] (int x, int y) { pixelAt (*mask, x, y) = domeAt (x, y) > 0 ? 255 : 0; });
        return mask;
    }

    SxFloatPlane dome (float top) const
    {
        SxFloatPlane heights (in.width, in.height);
        forEachPositionInOrder (areaOf (nullptr, in),
                                [&] (int x, int y) { pixelAt (heights, x, y) = toUnit (domeAt (x, y)) * top; });
        return heights;
    }

    SxImageRgbaBytes& blank (SxRgbaPixel colour = white)
    {
        out.fill (colour);
        return out;
    }

    SxImageRgbaBytes& cutOut()
    {
        out.multiplyAlphaByMask (*disc());
        return out;
    }

    void hatch (int pattern, int count, float length, SxBrush& brush)
    {
        in.generateHatchStrokes (nullptr, pattern, count, 1, length, 0.5f, brush.diameter, 90, brush, strokes, 180,
                                 false, true, {});
    }

    void paintHatching (int pattern)
    {
        SxBrush brush (3);
        hatch (pattern, 1400, 22, brush);
        blank().paintBrushStrokes (strokes, brush, true);
    }

    void paintStrokes()
    {
        SxBrush brush (2.5f);
        blank().paintBrushStrokes (strokes, brush, true);
    }

    void bevel (int style, float azimuth = 0.5f)
    {
        SxShading shading;
        shading.lights[0]->lightDirection.azimuth = azimuth;
        renderBevelBorder (blank (sky), in, *disc(), nullptr, nullptr, 0.5f, 0.5f, greyPixel (255, 200), 3, style, 2, 1,
                           true, &shading, 0.3f);
    }

    void light (const SxFloatPlane& heights)
    {
        SxShading shading;
        SxMaterial material;
        material.prepare (&heights, true);
        shading.prepare (out, material, true);
        shading.render (nullptr, out, nullptr, heights, material, 1);
    }

    void crease (int type, float width)
    {
        std::vector<SxCreaseData> creases (2);
        creases[0].mCreaseType = creases[1].mCreaseType = type;
        creases[0].mWidth = creases[1].mWidth = width;
        creases[1].mWayup = 1;

        SxFloatPlane heights (in.width, in.height);
        renderPaperCreases (heights, nullptr, { { at (0.45f, 0), at (0.55f, 1) }, { at (0, 0.55f), at (1, 0.5f) } },
                            creases, paper.get());
        light (heights);
    }

    void foldCorner()
    {
        SxCreaseData flap;
        flap.mCreaseType = SxCreaseData::flap;
        SxFloatPlane heights (in.width, in.height);
        SxImageRgbaBytes back (in.width, in.height);
        renderFolds (out, back, heights, { { at (0.1f, 0.4f), at (0.4f, 0.1f) } }, { flap }, paper.get(), 1);
        compositeOver (out, back);
        light (heights);
    }

    SeedsPicture lab() const
    {
        auto converted = SxImageRgbaBytes::createCopy (&in);
        in.toLabBytesInto (*converted);
        return SeedsPicture (converted);
    }

    void paintMeans (SeedsSegmenter&& segmenter)
    {
        segmenter.initialize();
        segmenter.iterate (2);
        paintLabelMeans (segmenter.getLabels(), out);
    }

    const SxImageRgbaBytes& in;
    SxImageRgbaBytes& out;
    const SxRect* rect;
    SxRef<SxImageAlphaByte> paper = loadGreyTexture ({}, "GrainF_t");
    SxImageAlphaByte grey { in };
    std::vector<SxStroke> strokes;
};

struct Effect
{
    const char* name;
    void (*apply) (Job&);
    CatalogueEntry::Kind kind = CatalogueEntry::plain;
};

constexpr auto limited = CatalogueEntry::limited, varies = CatalogueEntry::varies, slow = CatalogueEntry::slow;

// clang-format off
const Effect effects[] = {
    { "pencil sketch", [] (Job& j) { drawPencilSketch (j.in, j.blank(), 4000, 1, 18, 0.5f, 4, 40, 1, j.paper.get(), 1); }, varies },
    { "pencil contours", [] (Job& j) { drawPencilContours (j.in, j.blank(), 600, 1, 4, 1, j.paper.get(), 1); }, varies },
    { "pencil outlines", [] (Job& j) { drawPencilOutlines (j.in, j.blank(), 100, 1, 4, 1, j.paper.get(), 1, black, 0.5f); }, slow },
    { "wet paint", [] (Job& j) { SxBrush brush (9, 0.5f); j.hatch (HatchPattern::byBrightness, 1500, 20, brush);
                                 j.blank().paintWetStrokes (j.strokes, brush, 1, 1, true, 0.1f); } },
    { "scattered hatching", [] (Job& j) { j.paintHatching (HatchPattern::scattered); }, varies },
    { "loops", [] (Job& j) { j.paintHatching (HatchPattern::loops); }, varies },
    { "waves", [] (Job& j) { j.paintHatching (HatchPattern::waves); }, varies },
    { "jittered edges", [] (Job& j) { traceJitteredEdgeStrokes (j.in, j.strokes, 4, 0.5f, 10); j.paintStrokes(); }, varies },
    { "sketch strokes", [] (Job& j) { traceSketchStrokes (j.in, j.strokes, 6, 3, 0.5f, 10); j.paintStrokes(); }, varies },
    { "band strokes", [] (Job& j) { traceMaskBandStrokes (j.in, j.grey, 0, 110, j.strokes); j.paintStrokes(); }, varies },
    { "contrast lines", [] (Job& j) { j.in.drawContrastLines (j.out, nullptr, 5, 0, 0, 0.5f, 0.5f); } },
    { "relief textures", [] (Job& j) { applyReliefTextures (j.out, 1, 0.5f, {}, "Gouche", 0.5f); } },
    { "gouache", [] (Job& j) { applyGouacheLook (j.out, 2, 0.5f, 1, {}, false, 1); } },
    { "realism", [] (Job& j) { applyRealismLook (j.out, 3, 0.5f, 1, {}); } },
    { "watercolour wash", [] (Job& j) { applyWatercolorWash (j.out, *SxBrush (15).getScaledDab (1), 0.5f, 0.5f, 0.9f, 2, false); } },
    { "paper grain", [] (Job& j) { makePaperGrain (j.grey, 1, 1); j.out.copyFromAlpha (j.grey); } },
    { "grain texture", [] (Job& j) { applyGrainTexture (j.grey, 2, 1); j.out.copyFromAlpha (j.grey); } },
    { "fibres", [] (Job& j) { j.blank().scatterFibres (&j.in, *j.disc(), 2, 20, true, {}, 1, 1); } },
    { "torn layers, lit from the left", [] (Job& j) { j.bevel (SxBevelStyle::tornLayers); } },
    { "torn layers, lit from below", [] (Job& j) { j.bevel (SxBevelStyle::tornLayers, 0.25f); } },
    { "straight border", [] (Job& j) { j.bevel (SxBevelStyle::straight); } },
    { "torn edges", [] (Job& j) { j.bevel (SxBevelStyle::tornEdges); } },
    { "creases", [] (Job& j) { j.crease (SxCreaseData::crease, 0.25f); } },
    { "folds", [] (Job& j) { j.crease (SxCreaseData::fold, 0.25f); } },
    { "grooves", [] (Job& j) { j.crease (SxCreaseData::groove, 5); } },
    { "folded corner", [] (Job& j) { j.foldCorner(); } },
    { "perspective", [] (Job& j) { SxMaterial m; m.bulge = 1; warpImageAround (j.out, j.dome (80), m, j.at (0.5f, 0.5f)); } },
    { "cast shadow", [] (Job& j) { SxShading().renderCastShadowsFromAlpha (j.cutOut(), j.dome (20), nullptr, 1, 1);
                                   j.out.flattenOntoColour (sky); } },
    { "shadow behind", [] (Job& j) { j.cutOut().drawShadowBehind ({ 200, 0, 0, 0 }, 8, 10, 12); j.out.flattenOntoColour (sky); } },
    { "drop shadow", [] (Job& j) { j.out.drawMaskShadow (*j.disc(), { 160, 0, 0, 60 }, 6, 9, 2, j.rect); }, limited },
    { "6 colours", [] (Job& j) { extractPalette (j.out, 6, false, nullptr); } },
    { "6 colours, dithered", [] (Job& j) { extractPalette (j.out, 6, true, nullptr); } },
    { "4 levels, dithered", [] (Job& j) { posteriseLevels (j.out, 4, true); } },
    { "SEEDS", [] (Job& j) { j.paintMeans (SeedsSegmenter (j.lab(), 250, 5, 1, 0.1f)); } },
    { "SEEDS by means", [] (Job& j) { j.paintMeans (SeedsMeanSegmenter (j.lab(), 250, 5, 1, 0.1f, 0.25f)); } },
    { "SLIC", [] (Job& j) { LabelPlane labels; int count; SlicSegmenter().segmentWithStep (j.in, labels, count, 16);
                            paintLabelMeans (labels, j.out); } },
    { "SLIC by count", [] (Job& j) { SlicSegmenter().fillWithRandomColours (j.out, 60); }, varies },
};
// clang-format on
}

const std::vector<CatalogueEntry>& getFilterCatalogue()
{
    static const auto catalogue = []
    {
        std::vector<CatalogueEntry> entries;

        for (auto& effect : effects)
        {
            const auto run = [&effect] (const SxImageRgbaBytes& picture, bool, const SxRect* rect)
            {
                auto result = SxImageRgbaBytes::createCopy (&picture);
                Job job { picture, *result, rect };
                effect.apply (job);
                return result;
            };

            entries.push_back ({ run, effect.name, effect.kind });
        }

        return entries;
    }();

    return catalogue;
}
