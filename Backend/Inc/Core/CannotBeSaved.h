#pragma once
#include "kelcore/Contract.h"

namespace BE {

// Why a project cannot be saved, in words for its user. Whoever knows the place better adds it on the way up.
struct exCannotBeSaved : kelcore::config::Error {
    using Error::Error;

    template <class Step, class DescribePlace> static void AddPlace(Step inStep, DescribePlace inDescribe)
    {
        try {
            inStep();
        } catch (const exCannotBeSaved& reason) {
            throw exCannotBeSaved(reason.what() + inDescribe());
        }
    }
};

} // namespace BE
