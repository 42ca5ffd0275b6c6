#include "support/Ratios.h"

#include "engine/design/SceneSimplifier.h"
#include "engine/design/SvgArtwork.h"
#include "engine/sheetbuild/SheetGenerator.h"

#include <thread>

namespace
{
constexpr int strongSupports = 21;

/** Five sheets of 153 loose pieces, each a little beside the one behind it. */
const std::vector<SceneSheetSnapshot>& getStack()
{
    static const auto stack = []
    {
        std::vector<SceneSheetSnapshot> sheets (5);

        for (int i = 0; i < (int) sheets.size(); ++i)
        {
            auto& sheet = sheets[(size_t) i];
            auto& design = sheet.design;
            const auto artwork = generateLoosePieces (i, { 0.7f * (float) i, 0.5f * (float) i });
            design.widthMM = artwork.widthMM;
            design.heightMM = artwork.heightMM;
            design.textSheet.supportPattern = strongSupports;

            for (auto& shape : artwork.shapes)
                design.items.emplace_back (makeDerivedItem (shape.outline, {}, design)).subtract = shape.subtract;

            const Point<float> size ((float) design.widthMM, (float) design.heightMM);

            for (auto& bridge : design.buildSheet().solvedBridges)
                sheet.pageBridges.push_back (
                    { Point<float> (bridge.x1, bridge.y1) * size, Point<float> (bridge.x2, bridge.y2) * size });
        }

        return sheets;
    }();

    return stack;
}

void buildFiveSheets (benchmark::State& state)
{
    const auto& stack = getStack();

    for (auto _ : state)
        for (auto& sheet : stack)
            benchmark::DoNotOptimize (sheet.design.buildSheet().pieces);
}

/** With the builds of the sheets that it has changed. */
void removeHiddenMaterial (benchmark::State& state)
{
    const auto& original = getStack();

    for (auto _ : state)
    {
        auto stack = original;
        state.counters["changed"] = simplifySheetStack (stack, SceneOperation::removeHiddenMaterial);

        for (auto& sheet : stack)
            if (sheet.changed)
                benchmark::DoNotOptimize (sheet.design.buildSheet().pieces);
    }
}

/** Reports the longest time for which a job did not ask whether to stop. It is told to after two seconds. */
void measureDeafness (benchmark::State& state, const std::function<void (const CancelCallback&)>& job)
{
    for (auto _ : state)
    {
        const auto start = Time::getMillisecondCounterHiRes();
        auto last = start, longest = 0.0;

        const CancelCallback cancelled = [&]
        {
            const auto now = Time::getMillisecondCounterHiRes();
            longest = jmax (longest, now - std::exchange (last, now));
            return now - start > 2000;
        };

        try
        {
            job (cancelled);
        }
        catch (const std::runtime_error&)
        {
        }

        cancelled();
        state.SetIterationTime (longest / 1000);
    }
}

void deafnessOfSupports (benchmark::State& state)
{
    auto sheet = generateLoosePieces (3);

    measureDeafness (state,
                     [&] (const CancelCallback& cancelled)
                     {
                         for (const double width : { 1.5, 50.0 })
                         {
                             sheet.settings.bridgeMM = width;
                             sheet.build ((int) state.range(), true, cancelled);
                         }
                     });
}

void deafnessOfCrossingLines (benchmark::State& state)
{
    Random random (1);
    String drawing ("<svg width='1000' height='1000'><path fill='none' stroke='black' stroke-width='20' d='M0 0");

    for (int i = 0; i < 20000; ++i)
        drawing << " " << random.nextInt (1000) << " " << random.nextInt (1000);

    measureDeafness (state,
                     [&] (const CancelCallback& cancelled)
                     {
                         Path outline;
                         String error;
                         loadSvgOutlineOnly (drawing + "'/></svg>", outline, error, cancelled);
                     });
}

void aFifthOfASecond (benchmark::State& state)
{
    for (auto _ : state)
        std::this_thread::sleep_for (std::chrono::milliseconds (200));
}

BENCHMARK (buildFiveSheets)->Unit (benchmark::kMillisecond)->UseRealTime()->Repetitions (3);
BENCHMARK (removeHiddenMaterial)->Unit (benchmark::kMillisecond)->UseRealTime()->Repetitions (3);
BENCHMARK (deafnessOfSupports)->Unit (benchmark::kMillisecond)->UseManualTime()->Iterations (1)->Repetitions (2)->Arg (0)->Arg (2)->Arg (11)->Arg (20)->Arg (22);
BENCHMARK (deafnessOfCrossingLines)->Unit (benchmark::kMillisecond)->UseManualTime()->Iterations (1)->Repetitions (2);
BENCHMARK (aFifthOfASecond)->Unit (benchmark::kMillisecond)->UseRealTime()->Iterations (1);
} // namespace

int main (int argc, char** argv)
{
    const ScopedJuceInitialiser_GUI toolkit;
    return runWithRatios (argc, argv,
                          { { "removeHiddenMaterial", "buildFiveSheets", 2 },
                            { "deafnessOfSupports", "aFifthOfASecond", 1 },
                            { "deafnessOfCrossingLines", "aFifthOfASecond", 1 } });
}
