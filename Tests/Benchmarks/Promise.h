#pragma once
#include <limits>

#include <benchmark/benchmark.h>

// The cost of something of ours as a multiple of a plain yardstick's, and the limit that we promise to keep.
// Define one beside its two benchmarks; it is measured and printed without being listed anywhere:
//     const Promise sAddition{"add a time / an int64_t", AddTimes, AddIntegers, 2.0};
// Both must do the same number of things in each iteration.
struct Promise {
    using Benchmark = void (*)(benchmark::State&);
    static constexpr double kNone = std::numeric_limits<double>::infinity(); // measured for information

    Promise(const char* inWhat, Benchmark inOurs, Benchmark inYardstick, double inLimit = kNone);
    Promise(const char* inWhat, double (*inRatio)(), double inLimit = kNone); // of something else than time

    // A promise that looks broken is measured again: whatever keeps its costs has to take them anew.
    inline static bool isMeasuredAgain = false;

    const char* what;
    double limit;
    double (*ratio)() = nullptr;
};
