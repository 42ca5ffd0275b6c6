#pragma once

#include <benchmark/benchmark.h>

#include <cstdio>
#include <map>
#include <string>
#include <vector>

/** Two benchmarks by name, and how many times as long as the second the first may take. */
struct Ratio
{
    std::string measured, yardstick;
    double limit;
};

/** Runs all benchmarks of a program, prints the ratios and returns the program's result: 1 when one is over its limit
    or was not measured. */
inline int runWithRatios (int argc, char** argv, const std::vector<Ratio>& ratios)
{
    // Keeps the fastest run of each, which other programs on the machine disturb least.
    struct Reporter : benchmark::ConsoleReporter
    {
        void ReportRuns (const std::vector<Run>& runs) override
        {
            for (auto& run : runs)
            {
                if (run.run_type != Run::RT_Iteration)
                    continue;

                const auto time = run.GetAdjustedRealTime();
                const auto [entry, added] = fastest.emplace (run.run_name.function_name, time);
                entry->second = added ? time : std::min (entry->second, time);
            }

            ConsoleReporter::ReportRuns (runs);
        }

        std::map<std::string, double> fastest;
    };

    benchmark::Initialize (&argc, argv);
    Reporter reporter;
    benchmark::RunSpecifiedBenchmarks (&reporter);
    int result = 0;

    for (auto& ratio : ratios)
    {
        const auto value = reporter.fastest[ratio.measured] / reporter.fastest[ratio.yardstick];
        const auto good = value > 0 && value <= ratio.limit; // 0 when the measured one has not run
        std::printf ("%s takes %.3g times %s (limit %g)%s\n", ratio.measured.c_str(), value, ratio.yardstick.c_str(),
                     ratio.limit, good ? "" : ": FAILED");

        if (! good)
            result = 1;
    }

    return result;
}
