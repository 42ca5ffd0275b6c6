#include "support/Ratios.h"

#include "engine/design/SceneSimplifier.h"
#include "engine/design/SvgArtwork.h"
#include "engine/sheetbuild/SheetGenerator.h"

#include <ctime>
#include <thread>

namespace
{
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
            design.textSheet.supportPattern = SupportPattern::strong;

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

double getProcessorMs() { return 1000.0 * (double) std::clock() / CLOCKS_PER_SEC; }

/** The most processor time for which a job did not ask whether to stop. It is told to after three seconds. */
double measureDeafnessMs (const std::function<void (const CancelCallback&)>& job)
{
    const auto start = getProcessorMs();
    auto last = start, longest = 0.0;

    const CancelCallback cancelled = [&]
    {
        const auto now = getProcessorMs();
        longest = jmax (longest, now - std::exchange (last, now));
        return now - start > 3000;
    };

    try
    {
        job (cancelled);
    }
    catch (const std::runtime_error&)
    {
    }

    cancelled();
    return longest;
}

void deafnessOfSupports (benchmark::State& state)
{
    using namespace SupportPattern;
    auto sheet = generateLoosePieces (3);
    double longest = 0;

    // Inside a parallel body all of a build runs in one thread, so that no other one adds to the time.
    const auto buildAll = [&] (int body)
    {
        for (const double width : { 1.5, 50.0 })
            for (const int pattern : { shortest, twoHorizontal, eachTwoHorizontal, stronger, smart })
                if (body == 0)
                {
                    sheet.settings.bridgeMM = width;
                    longest = jmax (
                        longest, measureDeafnessMs ([&] (auto& cancelled) { sheet.build (pattern, true, cancelled); }));
                }
    };

    for (auto _ : state)
    {
        parallelFor (2, buildAll);
        state.SetIterationTime (longest / 1000);
    }
}

void deafnessOfCrossingLines (benchmark::State& state)
{
    Random random (1);
    MemoryOutputStream drawing;
    drawing << "<svg width='1000' height='1000'><path fill='none' stroke='black' stroke-width='20' d='M0 0";

    for (int i = 0; i < 20000; ++i)
        drawing << " " << random.nextInt (1000) << " " << random.nextInt (1000);

    const auto load = [&] (const CancelCallback& cancelled)
    {
        Path outline;
        String error;
        loadSvgOutlineOnly (drawing.toString() + "'/></svg>", outline, error, cancelled);
    };

    for (auto _ : state)
        state.SetIterationTime (measureDeafnessMs (load) / 1000);
}

void aFifthOfASecond (benchmark::State& state)
{
    for (auto _ : state)
        std::this_thread::sleep_for (std::chrono::milliseconds (200));
}

BENCHMARK (buildFiveSheets)->Unit (benchmark::kMillisecond)->UseRealTime()->Repetitions (3);
BENCHMARK (removeHiddenMaterial)->Unit (benchmark::kMillisecond)->UseRealTime()->Repetitions (3);
BENCHMARK (deafnessOfSupports)->Unit (benchmark::kMillisecond)->UseManualTime()->Iterations (1);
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
