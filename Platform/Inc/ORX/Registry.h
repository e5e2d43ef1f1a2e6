#pragma once
#include <string>

#include "ORX/Types.h"
#include "kelcore/String.h"

namespace ORX {

// Settings of the machine's user that belong to no project: named values under keys such as "Software\Vorlak\...".
// They are read from the disk once; each change is written at once.
class RegistryKey {
public:
    Result Open(const kelcore::UTF16String& inPath); // fails when the key holds nothing
    Result Create(const kelcore::UTF16String& inPath);

    // The variable stays as it was on failure.
    Result GetUInt32Value(const char* inName, UInt32& ioValue) const;
    Result GetStringValue(const char* inName, kelcore::UTF16String& ioValue) const;

    Result SetUInt32Value(const char* inName, UInt32 inValue);
    Result SetStringValue(const char* inName, const kelcore::UTF16String& inValue);

private:
    std::string mSection;
};

kelcore::UTF16String GetRegistryBaseKey();
kelcore::UTF16String GetRegistrySettingsKey();

} // namespace ORX
