#pragma once
#include <cstdlib>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "ORX/Types.h"
#include "kelcore/Contract.h"

// What tests that draw their steps by chance have in common.
namespace BE::Test {

// The same throws with every compiler, as long as no two are arguments of one call.
class Dice {
public:
    explicit Dice(ORX::UInt32 inSeed) : mEngine(inSeed) {}

    ORX::UInt32 Seed() { return ORX::UInt32(mEngine()); }
    int From(int inLowest, int inHighest) { return inLowest + int(Seed() % ORX::UInt32(inHighest - inLowest + 1)); }
    bool OneIn(int inCount) { return From(1, inCount) == 1; }
    template <class List> auto Of(const List& inList) { return std::data(inList)[Seed() % std::size(inList)]; }
    template <class T> T Of(std::initializer_list<T> inList) { return Of<decltype(inList)>(inList); }

private:
    std::mt19937 mEngine;
};

// No std::exception, so that nothing takes it for a refusal of the engine.
struct BrokenRule {
    std::string rule, detail;
};

inline void Demand(bool inHolds, const char* inRule, const std::string& inDetail = {})
{
    if (!inHolds) throw BrokenRule{inRule, inDetail};
}

// The exception of a contract does not tell which one it was.
struct ContractWatch {
    ContractWatch() = default;
    ContractWatch(const ContractWatch&) = delete;
    ~ContractWatch() { kelcore::utility::SetContractHook(earlier); }

    static void Note(const char* inCondition, const char* inFile, int)
    {
        sLast = std::string(inFile) + ": " + inCondition;
    }
    static std::string Explain(const std::exception& inError)
    {
        return dynamic_cast<const kelcore::config::Error*>(&inError) ? sLast : inError.what();
    }

    static inline std::string sLast;
    const kelcore::utility::ContractHook earlier = kelcore::utility::SetContractHook(Note);
};

// Leaves out ever smaller runs of steps, as long as the rest still breaks the rule.
template <class Step>
std::vector<Step> Shorten(std::vector<Step> inSteps, const std::function<bool(const std::vector<Step>&)>& inIsBroken)
{
    for (std::size_t count = inSteps.size() / 2; count > 0;) {
        const std::size_t sizeBefore = inSteps.size();
        for (std::size_t end = inSteps.size(); end >= count; end -= count) {
            std::vector<Step> fewer = inSteps;
            fewer.erase(fewer.begin() + std::ptrdiff_t(end - count), fewer.begin() + std::ptrdiff_t(end));
            if (inIsBroken(fewer)) inSteps = std::move(fewer);
        }
        if (count > 1 || inSteps.size() == sizeBefore) count /= 2;
    }
    return inSteps;
}

inline ORX::UInt32 GetSetting(const char* inName, ORX::UInt32 inDefault)
{
    const char* const text = std::getenv(inName);
    return text ? ORX::UInt32(std::stoul(text)) : inDefault;
}

} // namespace BE::Test
