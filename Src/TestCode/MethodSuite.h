#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

template <class Fixture, class... Context>
struct MethodCase {
    const char* name;
    void (Fixture::*method)(Context&...);
};

// A suite whose cases are methods of a fixture.
template <class Fixture, class... Context>
ORX::TestSuite* MakeMethodSuite(const char* inName, std::initializer_list<MethodCase<Fixture, Context...>> inCases)
{
    auto* const suite = new ORX::TestSuite(inName);
    for (const auto& [name, method] : inCases) suite->AddTest(new ORX::TestCase<Fixture>(name, method));
    return suite;
}

} // namespace BE
