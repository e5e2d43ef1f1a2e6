#pragma once
#include <stdexcept>

namespace kelcore::config {

// A broken contract, or another error that no caller is expected to handle.
class Error : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

[[noreturn]] void ThrowError(const char* inText);

} // namespace kelcore::config

namespace kelcore::utility {

// Called with every failed check before the error is thrown. Returns the hook that was installed before.
using ContractHook = void (*)(const char* inCondition, const char* inFile, int inLine);
ContractHook SetContractHook(ContractHook inHook);

[[noreturn, gnu::cold]] void InputContractFailed(const char* inCondition, const char* inFile, int inLine);
[[noreturn, gnu::cold]] void OutputContractFailed(const char* inCondition, const char* inFile, int inLine);

} // namespace kelcore::utility

// Checks stay on in every build: callers rely on the throw. The _AS forms give the condition another text.
#define KEL_REQUIRE(cond) ((cond) ? (void)0 : ::kelcore::utility::InputContractFailed(#cond, __FILE__, __LINE__))
#define KEL_ENSURE(cond) ((cond) ? (void)0 : ::kelcore::utility::OutputContractFailed(#cond, __FILE__, __LINE__))
#define KEL_REQUIRE_AS(cond, text) \
    ((cond) ? (void)0 : ::kelcore::utility::InputContractFailed(text, __FILE__, __LINE__))
#define KEL_ENSURE_AS(cond, text) \
    ((cond) ? (void)0 : ::kelcore::utility::OutputContractFailed(text, __FILE__, __LINE__))
