#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <string>
#include <vector>

/// Runs a program's benchmarks in turns and keeps the best time of each, so that a busy moment of the machine meets all
/// alike. What is measured stands beside its floor, and the ratio of the two is what counts.
class Best : public benchmark::ConsoleReporter {
public:
    Best(int argc, char** argv) {
        std::string repeat = "--benchmark_repetitions=15", time = "--benchmark_min_time=0.02";
        std::string turns = "--benchmark_enable_random_interleaving=true";
        std::vector<char*> arguments(argv, argv + argc);
        arguments.insert(arguments.begin() + 1, {repeat.data(), time.data(), turns.data()});
        argc = static_cast<int>(arguments.size());
        benchmark::Initialize(&argc, arguments.data());
        benchmark::RunSpecifiedBenchmarks(this);
    }

    void ReportRuns(const std::vector<Run>& runs) override {
        ConsoleReporter::ReportRuns(runs);
        for (const Run& run : runs) {
            if (run.run_type == Run::RT_Iteration) {
                double& time = times_[run.run_name.function_name];
                const double now = run.GetAdjustedCPUTime();
                time = time == 0 ? now : std::min(time, now);
            }
        }
    }

    /// Prints and returns how many times longer than `floor` the benchmark `name` takes.
    double Ratio(const char* what, const char* name, const char* floor) {
        const double ratio = times_[name] / times_[floor];
        std::printf("%s: %.2f times\n", what, ratio);
        return ratio;
    }

private:
    std::map<std::string, double> times_;
};
