/*
 * Reports a broken contract to a hook, if one is set, and then throws an Error. The hook serves
 * the whole process and runs first; it is told the condition, file and line, which the thrown text
 * does not carry.
 */
#include "kelcore/Contract.h"

#include <atomic>

namespace kelcore {

namespace {

std::atomic<utility::ContractHook> sHook{nullptr};

void CallHook(const char* inCondition, const char* inFile, int inLine)
{
    // Loaded once, so the pointer that is tested is the one called.
    if (const auto hook = sHook.load()) hook(inCondition, inFile, inLine);
}

} // namespace

void config::ThrowError(const char* inText) { throw Error(inText); }

utility::ContractHook utility::SetContractHook(ContractHook inHook) { return sHook.exchange(inHook); }

void utility::InputContractFailed(const char* inCondition, const char* inFile, int inLine)
{
    CallHook(inCondition, inFile, inLine);
    config::ThrowError(
        "$$$/kelcore/utility/Error/Contract/InputContractViolation=An input contract violation has occurred!");
}

void utility::OutputContractFailed(const char* inCondition, const char* inFile, int inLine)
{
    CallHook(inCondition, inFile, inLine);
    config::ThrowError(
        "$$$/kelcore/utility/Error/Contract/OutputContractViolation=An output contract violation has occurred!");
}

} // namespace kelcore
