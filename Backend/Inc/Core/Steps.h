#pragma once
#include <iterator>

#include "BE/Core/Action.h"

namespace BE {

// For what must go on though a call in it throws: a destructor that takes leave of the host, or steps that are put back
// while an exception is on its way.
template <class Operation>
void TryStep(Operation inOperation) noexcept
{
    try {
        inOperation();
    } catch (...) {}
}

template <class Iterator>
void RollBackSteps(Iterator inFirst, Iterator inLast) noexcept
{
    while (inLast != inFirst) TryStep([&] { (*--inLast)->Undo(); });
}

// Both do a whole range of steps or nothing of it: when a step throws, the others are put back as they were.
template <class Steps>
void DoSteps(Steps&& inSteps)
{
    auto step = std::begin(inSteps);
    try {
        for (; step != std::end(inSteps); ++step) (*step)->Do();
    } catch (...) {
        RollBackSteps(std::begin(inSteps), step);
        throw;
    }
}

template <class Steps>
void UndoSteps(Steps&& inSteps)
{
    auto step = std::end(inSteps);
    try {
        while (step != std::begin(inSteps)) {
            auto previous = step;
            (*--previous)->Undo();
            step = previous;
        }
    } catch (...) {
        for (; step != std::end(inSteps); ++step) TryStep([&] { (*step)->Do(); });
        throw;
    }
}

} // namespace BE
