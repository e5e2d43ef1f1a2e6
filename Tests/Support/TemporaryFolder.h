/*
 * Gives a test a folder of its own on disk for as long as an object lives, and reads and writes
 * whole files byte for byte.
 */
#pragma once
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "ORX/Files.h"
#include "kelcore/Text.h"

// A new empty folder that goes away with everything in it.
class TemporaryFolder {
public:
    TemporaryFolder() { ORX::Directory::CreateOnDisk(mPath, true); }
    ~TemporaryFolder()
    {
        // With an error code, remove_all reports failure without throwing, which a destructor must
        // not do.
        std::error_code ignored;
        std::filesystem::remove_all(ORX::NativePath(mPath), ignored);
    }
    // A copy would delete the folder while the other object still used it.
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const kelcore::UTF16String& GetPath() const { return mPath; } // ends with a separator
    kelcore::UTF16String operator/(const kelcore::UTF16String& inName) const { return mPath + inName; }

private:
    kelcore::UTF16String mPath = ORX::PathUtils::AddTrailingSlash(ORX::File::MakeUniqueTempPath(u"VelmoraTest"));
};

inline std::string ReadWholeFile(const kelcore::UTF16String& inPath)
{
    // Binary mode keeps line ends as they are; a file that cannot be opened reads as empty.
    std::ifstream file(ORX::NativePath(inPath), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline void WriteWholeFile(const kelcore::UTF16String& inPath, const std::string& inText)
{
    std::ofstream(ORX::NativePath(inPath), std::ios::binary) << inText;
}
