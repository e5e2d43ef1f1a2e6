#pragma once
#include <string>

#include "ORX/Unknown.h"

// Documents as texts, to play old and damaged files.
namespace BE::Test {

enum class Road { kValueTree, kStream };
inline constexpr Road kBothRoads[] = {Road::kValueTree, Road::kStream};

std::string ToXML(const ORX::ORXUnknownRef& inObject);
ORX::ORXUnknownRef FromXML(const std::string& inText, Road inRoad = Road::kValueTree); // empty when it is refused

// The text of a project file, so that LoadProject takes that road.
std::string ForRoad(std::string inText, Road inRoad);

// Replaces every match of the regular expression, and throws when there is none.
std::string Rewrite(const std::string& inText, const std::string& inPattern, const std::string& inReplacement);
std::string WithVersion(const std::string& inText, const std::string& inElement, int inVersion);
std::string WithValue(const std::string& inText, const std::string& inKey, const std::string& inValue);

} // namespace BE::Test
