#include "support/Ratios.h"

#include "engine/design/StackBuild.h"
#include "engine/design/SvgArtwork.h"
#include "engine/sheetbuild/SheetGenerator.h"

#include <ctime>
#include <thread>

namespace
{
/** Five sheets of 153 loose pieces with strong supports, each a little beside the one behind it. */
struct Stack
{
    Stack()
    {
        for (size_t i = 0; i < sheets.size(); ++i)
        {
            auto& design = sheets[i].design;
            const auto artwork = generateLoosePieces ((int) i, { 0.7f * (float) i, 0.5f * (float) i });
            design.widthMM = artwork.widthMM;
            design.heightMM = artwork.heightMM;
            design.textSheet.supportPattern = SupportPattern::strong;
            sheetToPage = AffineTransform::scale ((float) design.widthMM, (float) design.heightMM);

            for (auto& shape : artwork.shapes)
                design.items.emplace_back (makeDerivedItem (shape.outline, {}, design)).subtract = shape.subtract;
        }

        const auto results = buildOneAfterTheOther();

        for (size_t i = 0; i < sheets.size(); ++i)
        {
            addBridgesOnPage (sheets[i].pageBridges, results[i].solvedBridges, sheetToPage);
            supports.push_back ({ results[i].solvedBridges, results[i].internalSupports, results[i].pieces });
        }
    }

    /** As sheets of one stack are built: each with the bridges of those in front. */
    std::vector<KelvaneSheetResult> buildOneAfterTheOther() const
    {
        std::vector<KelvaneSheetResult> results (sheets.size());
        PageBridges inFront;

        for (auto i = sheets.size(); i-- > 0;)
        {
            results[i] = sheets[i].design.buildSheet ({}, true, nullptr,
                                                      { [&] { return getBridgesOnSheet (inFront, sheetToPage); } });
            addBridgesOnPage (inFront, results[i].solvedBridges, sheetToPage);
        }

        return results;
    }

    std::vector<SceneSheetSnapshot> sheets { 5 };
    std::vector<KelvaneSheetSolution> supports;
    AffineTransform sheetToPage;
};

const Stack& getStack()
{
    static const Stack stack;
    return stack;
}

void buildFiveSheets (benchmark::State& state)
{
    const auto& stack = getStack();

    for (auto _ : state)
        benchmark::DoNotOptimize (stack.buildOneAfterTheOther().size());
}

/** All that the user waits for: the operation, the try with the supports that still stand, and the new plans. */
void removeHiddenMaterial (benchmark::State& state)
{
    const auto& stack = getStack();

    for (auto _ : state)
    {
        auto sheets = stack.sheets;
        state.counters["changed"] = simplifySheetStack (sheets, SceneOperation::removeHiddenMaterial);
        std::vector<StackedSheet> toBuild;

        for (size_t i = 0; i < sheets.size(); ++i)
            toBuild.push_back (getStackedSheet (sheets[i], stack.sheetToPage, stack.supports[i]));

        benchmark::DoNotOptimize (buildSheetStack (toBuild).size());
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
