#include "framework/core/OpenCv.h"
#include "framework/layers/LayerManager.h"
#include "framework/layers/StaticImageLayer.h"
#include "studio/sheets/KelvaneEffect.h"
#include "support/Ratios.h"

// From a slider's movement to the new picture, on a canvas with a board and twelve Design sheets.

namespace
{
constexpr int width = 2000, height = 1414;
constexpr int numSheets = 12;

/** A frame with a picture of leaves in it, a little different on each sheet. */
KelvaneSheetResult buildSheet (const KelvaneDesign& design, int number)
{
    KelvaneSheetResult result;
    result.pieces = 1;
    result.outline.setUsingNonZeroWinding (false);
    result.outline.addRectangle (0.0, 0.0, design.widthMM, design.heightMM);
    const auto side = (float) (20 + 10 * number);
    result.outline.addRoundedRectangle (side, side, (float) design.widthMM - 2 * side,
                                        (float) design.heightMM - 2 * side, 8);

    for (int i = 0; i < 60; ++i)
        result.outline.addStar ({ 10.0f + 4.6f * (float) i, 10.0f }, 30, 1, 2);

    return result;
}

struct Document
{
    Document()
        : canvas (width, height)
    {
        canvas.fill ({ 255, 200, 200, 200 });
        auto base = std::make_unique<StaticImageLayer>();
        base->image = &canvas;
        stack.insertLayer (std::move (base), 0);
        background = &add (SheetKind::background);

        for (int i = 0; i < numSheets; ++i)
        {
            KelvaneDesign design;
            design.colour = Colour::fromHSV ((float) i / numSheets, 0.5f, 0.8f, 1.0f);
            design.surfaceStrength = 0.5f;
            add (SheetKind::design).applyBuiltDesign (design, buildSheet (design, i), false);
        }

        stack.flatten();
    }

    KelvaneEffect& add (SheetKind kind)
    {
        auto newSheet = std::make_unique<KelvaneEffect> (kind);
        auto* const sheet = newSheet.get();
        sheet->layerManager = &stack;
        sheet->sourceImageChanged (&canvas);
        stack.insertLayer (std::move (newSheet), -1);
        return *sheet;
    }

    KelvaneEffect& getSheet (int index) { return dynamic_cast<KelvaneEffect&> (*stack.getLayers()[(size_t) index]); }

    SxImageRgbaBytes canvas;
    LayerManager stack;
    KelvaneEffect* background;
};

/** Moves a slider back and forth. */
void move (benchmark::State& state, const std::function<void (Document&, double position)>& slide)
{
    Document document;
    double position = 0;

    for (auto _ : state)
    {
        position = position > 0.9 ? 0.1 : position + 0.05;
        slide (document, position);
        document.stack.flatten();
    }
}

void shadowOpacity (benchmark::State& state)
{
    move (state,
          [] (Document& document, double position)
          {
              document.background->dropShadow.shadowOpacity = position;
              document.background->markChanged (false, false);
          });
}

void shadowDistance (benchmark::State& state)
{
    move (state,
          [] (Document& document, double position)
          {
              document.background->dropShadow.shadowDistanceMM = position;
              document.background->markChanged (false, false);
          });
}

void shadowSoftness (benchmark::State& state)
{
    move (state,
          [] (Document& document, double position)
          {
              document.background->dropShadow.shadowSoftnessMM = 0.5 + position;
              document.background->markChanged (false, false);
          });
}

void boardColour (benchmark::State& state)
{
    move (state,
          [] (Document& document, double position)
          {
              document.background->fillColour.red = (uint8) (position * 255);
              document.background->markChanged (false, true);
          });
}

/** What laying twelve pictures of that size over one another takes at least. */
void addWeightedTwelveTimes (benchmark::State& state)
{
    cv::Mat below (height, width, CV_8UC4, cv::Scalar::all (100)),
        above (height, width, CV_8UC4, cv::Scalar::all (200));

    for (auto _ : state)
        for (int i = 0; i < numSheets; ++i)
            cv::addWeighted (below, 0.5, above, 0.5, 0, below);
}

BENCHMARK (addWeightedTwelveTimes)
    ->Unit (benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Repetitions (3);
BENCHMARK (shadowOpacity)->Unit (benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->Repetitions (3);
BENCHMARK (shadowDistance)->Unit (benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->Repetitions (3);
BENCHMARK (shadowSoftness)->Unit (benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->Repetitions (3);
BENCHMARK (boardColour)->Unit (benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->Repetitions (3);
}

int main (int argc, char** argv)
{
    const ScopedJuceInitialiser_GUI toolkit;
    return runWithRatios (argc, argv,
                          { { "shadowOpacity", "addWeightedTwelveTimes", 2.5 },
                            { "shadowDistance", "addWeightedTwelveTimes", 2.5 },
                            { "shadowSoftness", "addWeightedTwelveTimes", 2.5 },
                            { "boardColour", "addWeightedTwelveTimes", 2.5 } });
}
