#include "Promise.h"

#include <cmath>
#include <condition_variable>
#include <cstdio>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace {

std::vector<const Promise*>& Promises()
{
    static std::vector<const Promise*> sPromises;
    return sPromises;
}

// Keeps the median of each benchmark's processor time, and prints nothing.
class Medians : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& inRuns) override
    {
        for (const Run& run : inRuns)
            if (run.aggregate_name == "median") mTimes[run.run_name.function_name] = run.GetAdjustedCPUTime();
    }
    double operator[](const std::string& inName) { return mTimes[inName]; }

private:
    std::map<std::string, double> mTimes;
};

double MeasureOnce(const Promise& inPromise)
{
    if (inPromise.ratio) return inPromise.ratio();
    Medians medians;
    const std::string name = inPromise.what;
    benchmark::RunSpecifiedBenchmarks(&medians, "^" + name + ": (ours|yardstick)/");
    return medians[name + ": ours"] / medians[name + ": yardstick"];
}

// Chance may make a promise look broken, but hardly three times in a row.
double Measure(const Promise& inPromise)
{
    double ratio = MeasureOnce(inPromise);
    Promise::isMeasuredAgain = true;
    for (int left = 2; left > 0 && ratio > inPromise.limit; --left) ratio = MeasureOnce(inPromise);
    Promise::isMeasuredAgain = false;
    return ratio;
}

} // namespace

Promise::Promise(const char* inWhat, Benchmark inOurs, Benchmark inYardstick, double inLimit)
    : what(inWhat), limit(inLimit)
{
    const std::string name = inWhat;
    for (auto* each : {benchmark::RegisterBenchmark((name + ": ours").c_str(), inOurs),
                       benchmark::RegisterBenchmark((name + ": yardstick").c_str(), inYardstick)})
        each->Repetitions(15)->MinTime(0.02)->ReportAggregatesOnly();
    Promises().push_back(this);
}

Promise::Promise(const char* inWhat, double (*inRatio)(), double inLimit) : what(inWhat), limit(inLimit), ratio(inRatio)
{
    Promises().push_back(this);
}

// Prints how each promise stands, and fails when one is broken. With a text, only those that have it in their name;
// with options, plain Google Benchmark.
int main(int argc, char** argv)
{
    // An engine always has threads. In a process without, the standard library counts references the cheap way.
    const std::jthread another([](std::stop_token inStop) {
        std::mutex lock;
        std::unique_lock hold(lock);
        std::condition_variable_any().wait(hold, inStop, [] { return false; });
    });

    const std::string_view wanted = argc > 1 ? argv[1] : "";
    if (wanted.starts_with('-')) {
        benchmark::Initialize(&argc, argv);
        if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 2;
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    }

    // Ours and its yardstick take turns, so that both feel whatever else the machine does.
    char interleave[] = "--benchmark_enable_random_interleaving=true";
    char* options[] = {argv[0], interleave, nullptr};
    int count = 2;
    benchmark::Initialize(&count, options);

    int found = 0, broken = 0;
    std::printf("%-60s %9s %9s\n", "cost of ours / of a plain yardstick", "measured", "promised");
    for (const Promise* promise : Promises()) {
        if (std::string_view(promise->what).find(wanted) == wanted.npos) continue;
        ++found;
        const double ratio = Measure(*promise);
        const bool kept = ratio <= promise->limit;
        std::printf("%-60s %9.2f", promise->what, ratio);
        if (std::isfinite(promise->limit)) std::printf(" %9.2f", promise->limit);
        std::printf("%s\n", kept ? "" : "  BROKEN");
        std::fflush(stdout);
        broken += !kept;
    }
    if (found == 0) std::fprintf(stderr, "No promise has \"%s\" in its name.\n", argv[1]);
    return found == 0 || broken > 0 ? 1 : 0;
}
