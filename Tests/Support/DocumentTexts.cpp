#include "Support/DocumentTexts.h"

#include <regex>

#include "BE/Core/SerializationErrors.h"
#include "Core/Serializer.h"
#include "Support/Documents.h"

namespace BE::Test {

std::string ToXML(const ORX::ORXUnknownRef& inObject)
{
    std::string text;
    if (Serializer::SaveToString(inObject, kRootKey, {}, text) < 0) throw std::logic_error("It cannot be saved.");
    return text;
}

ORX::ORXUnknownRef FromXML(const std::string& inText, Road inRoad)
{
    if (inRoad == Road::kValueTree) {
        ORX::ORXUnknownRef object;
        return Serializer::LoadFromString(inText, kRootKey, {}, object) < 0 ? nullptr : object;
    }
    try {
        std::istringstream stream(inText);
        return ProjectLoader::ParseRoot({.stream = stream, .rootKey = kRootKey}, {});
    } catch (const exDataReaderException&) {
        return {};
    }
}

// A comment pushes the version out of the sight of whoever chooses the reader.
std::string ForRoad(std::string inText, Road inRoad)
{
    if (inRoad == Road::kValueTree) inText.insert(inText.find('\n') + 1, "<!--" + std::string(1024, ' ') + "-->");
    return inText;
}

std::string Rewrite(const std::string& inText, const std::string& inPattern, const std::string& inReplacement)
{
    const std::regex pattern(inPattern);
    if (!std::regex_search(inText, pattern)) throw std::logic_error("No " + inPattern + " in " + inText);
    return std::regex_replace(inText, pattern, inReplacement);
}

std::string WithVersion(const std::string& inText, const std::string& inElement, int inVersion)
{
    return Rewrite(inText, "(<" + inElement + " [^>]*)Version=\"\\d+\"",
                   "$1Version=\"" + std::to_string(inVersion) + '"');
}

std::string WithValue(const std::string& inText, const std::string& inKey, const std::string& inValue)
{
    return Rewrite(inText, '<' + inKey + "(/>|>[^<]*</" + inKey + ">)",
                   '<' + inKey + '>' + inValue + "</" + inKey + '>');
}

} // namespace BE::Test
