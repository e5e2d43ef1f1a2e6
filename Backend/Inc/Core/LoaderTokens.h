#pragma once
#include <string_view>

#include "BE/Core/Keys.h"

// Names under which the loader of recent project files notes, among the texts of the element of an object-valued
// property, what the attributes of that element say. No element of a file can have such a name.
namespace BE::LoaderToken {

inline constexpr std::string_view kPrefix = "{BEPROJECTLOADER"; // of the following
inline constexpr Key kVersion{"{BEPROJECTLOADERVERSION}"};
inline constexpr Key kIndex{"{BEPROJECTLOADERINDEX}"};
inline constexpr Key kObjectID{"{BEPROJECTLOADERID}"};
inline constexpr Key kClassID{"{BEPROJECTLOADERCLASSID}"};

inline constexpr std::string_view kBinaryPrefix = "{BEPROJLOADERBINARY}-"; // and the key of a binary value

} // namespace BE::LoaderToken
