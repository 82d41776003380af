#pragma once

#include <benchmark/benchmark.h>

#include <cmath>
#include <cstdio>
#include <map>
#include <optional>
#include <string>

/// One line of a program's summary: what was measured, beside the value that it should stay below.
inline void printFigure(const std::string& what, double value, const char* unit, std::optional<double> aim,
                        const char* remark = "")
{
    std::printf("%-52s %8.2f %-5s  ", what.c_str(), value, unit);
    if (aim)
        std::printf("aim %6g  %-6s", *aim, value <= *aim ? "met" : "MISSED");
    else
        std::printf("%-18s", "no aim");
    std::printf("  %s\n", remark);
    std::fflush(stdout);
}

/// Runs a program's benchmarks and prints the figures that are made of them. Other programs only ever make a
/// run longer, so of several (--benchmark_repetitions) the shortest counts. A figure whose benchmark has
/// failed or was filtered out is left out.
class Figures : private benchmark::ConsoleReporter
{
public:
    Figures(int argc, char** argv) : ConsoleReporter(OO_None)
    {
        benchmark::Initialize(&argc, argv);
        benchmark::RunSpecifiedBenchmarks(this);
        std::printf("\n");
    }

    void ratio(const char* what, const std::string& name, const std::string& bare,
               std::optional<double> aim = {}) const
    {
        print(what, least(name) / least(bare), "times", aim);
    }
    void time(const char* what, const std::string& name, std::optional<double> aim = {}) const
    {
        print(what, least(name) * 1000, "ms", aim);
    }
    /// The name is that of the benchmark and its counter: "download:grownMB".
    void counter(const char* what, const std::string& name, const char* unit,
                 std::optional<double> aim = {}) const
    {
        print(what, least(name), unit, aim);
    }

private:
    void ReportRuns(const std::vector<Run>& runs) override
    {
        ConsoleReporter::ReportRuns(runs);
        for (const Run& run : runs) {
            if (run.error_occurred || run.run_type != Run::RT_Iteration)
                continue;
            const benchmark::BenchmarkName& parts = run.run_name;
            const std::string name = parts.function_name + (parts.args.empty() ? "" : '/' + parts.args);
            // The thread's processor time, unless the benchmark has asked for a clock.
            const double seconds =
                parts.time_type.empty() ? run.cpu_accumulated_time : run.real_accumulated_time;
            keep(name, seconds / double(run.iterations));
            for (const auto& [counter, value] : run.counters)
                keep(name + ':' + counter, value);
        }
    }
    void keep(const std::string& name, double value) { m_least[name] = std::fmin(least(name), value); }
    double least(const std::string& name) const { return m_least.count(name) ? m_least.at(name) : NAN; }
    static void print(const char* what, double value, const char* unit, std::optional<double> aim)
    {
        if (!std::isnan(value))
            printFigure(what, value, unit, aim);
    }

    std::map<std::string, double> m_least;
};
