#pragma once
#include "Core/IncompleteNodes.h"
#include "Core/VisitedObjects.h"
#include "ORX/Files.h"
#include "ORX/Strings.h"

namespace BE {

// Goes from object to object before a project is saved. Each one begins with MarkVisited and returns when that is true.
class PreProcessContext : public VisitedObjects, public IncompleteNodes {
public:
    // Name and number are the file cache's context and tag; the path is that of the file to be written.
    PreProcessContext(ORX::ConstString inName, ORX::UInt32 inNumber, const kelcore::UTF16String& inPath)
        : mName(std::move(inName)), mNumber(inNumber),
          mFolder(ORX::PathUtils::GetDrivePart(inPath) + ORX::PathUtils::GetDirectoryPart(inPath))
    {}

    const ORX::ConstString& GetName() const { return mName; }
    ORX::UInt32 GetNumber() const { return mNumber; }
    std::pair<ORX::ConstString, ORX::UInt32> GetSave() const { return {mName, mNumber}; }
    const kelcore::UTF16String& GetFolder() const { return mFolder; } // with the separator at its end

private:
    ORX::ConstString mName;
    ORX::UInt32 mNumber;
    kelcore::UTF16String mFolder;
};

} // namespace BE
