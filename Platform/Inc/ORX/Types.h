/*
 * Gives the layer fixed-width integers and two ways to report failure: signed result codes, judged
 * by their sign, and exceptions with one common base that differ in type and fixed text.
 */
#pragma once
#include <cstdint>
#include <exception>

#include "kelcore/Guid.h"

namespace ORX {

using SInt8 = std::int8_t;
using SInt16 = std::int16_t;
using SInt32 = std::int32_t;
using SInt64 = std::int64_t;
using UInt8 = std::uint8_t;
using UInt16 = std::uint16_t;
using UInt32 = std::uint32_t;
using UInt64 = std::uint64_t;

// Negative means failure.
using Result = SInt32;
// Passes 0 as well as kResult_Success, since a QueryInterface hit answers plain 0; a comparison
// with kResult_Success would take that hit for a failure.
constexpr bool ResultSucceeded(Result inResult) { return inResult >= 0; }

inline constexpr Result kResult_Success = 0x200C0000;
// The literal has its top bit set and exceeds the SInt32 range; the cast turns it negative, so
// ResultSucceeded answers false.
inline constexpr Result kResult_NoInterface = Result(0xA00A0001);
inline constexpr Result kResult_Failure = Result(0xA00F0001);
inline constexpr Result kResult_FileNotFound = Result(0xA00F0003);
inline constexpr Result kResult_PathNotFound = Result(0xA00F0004);
inline constexpr Result kResult_OutOfMemory = Result(0xA00F0006);
inline constexpr Result kResult_AlreadyExists = Result(0xA00F000A);

// Keeps a pointer to a fixed text; a class that builds its text overrides what().
class Exception : public std::exception {
public:
    // Copies no characters, so the text must outlive the exception and its copies, as a string
    // literal does.
    explicit Exception(const char* inText) noexcept : mText(inText) {}
    const char* what() const noexcept override { return mText; }

private:
    const char* mText;
};

struct NullInterfaceException : Exception {
    NullInterfaceException() noexcept : Exception("A NULL interface pointer has been dereferenced.") {}
};
struct InterfaceNotFoundException : Exception {
    InterfaceNotFoundException() noexcept : Exception("The requested interface has not been registered.") {}
};
struct eNotADirectoryPath : Exception {
    eNotADirectoryPath() noexcept : Exception("The path does not name a directory.") {}
};
struct exClassNotFound : Exception {
    exClassNotFound() noexcept : Exception("exClassNotFound") {}
};
struct KELException : Exception {
    KELException() noexcept : Exception("KELException") {}
};

} // namespace ORX
