#pragma once
#include <string_view>
#include <utility>
#include <vector>

#include "ORX/Types.h"
#include "kelcore/String.h"

// Paths are UTF-16 texts. Projects made on other systems hold "\" between folders: it counts as a separator too.
namespace ORX {

// The path as the file system takes it.
std::string NativePath(const kelcore::UTF16String& inPath);

namespace PathUtils {

using kelcore::UTF16String;

inline constexpr char16_t kPathSeparator = u'/';

UTF16String AddTrailingSlash(UTF16String inPath); // an empty path stays empty

// C:\Films\Film.ktproj =             "C:"      "\Films\"      "Film.ktproj"
UTF16String GetDrivePart(const UTF16String& inPath);
UTF16String GetDirectoryPart(const UTF16String& inPath);
UTF16String GetFilePart(const UTF16String& inPath);

UTF16String GetFullDirectoryPart(const UTF16String& inPath); // drive and directory
UTF16String GetFullFilePart(const UTF16String& inPath);      // the same as GetFilePart
UTF16String GetExtensionPart(const UTF16String& inPath);     // with its point, or empty

UTF16String ToNormalizedPath(UTF16String inPath); // with "/" only; the length stays the same
bool IsNormalizedPath(const UTF16String& inPath); // asks for a long form that this system has not
bool IsValidPath(const UTF16String& inPath);
UTF16String ToAbsolutePath(const UTF16String& inPath); // names the same file when the current folder has changed

bool ExistsOnDisk(const UTF16String& inPath); // a file or a folder
bool IsDirectory(const UTF16String& inPath);

// The path itself when nothing is there, else the first free one of "name_1.ext", "name_2.ext" and so on.
UTF16String MakeUniqueFilename(const UTF16String& inPath);

// The folder of inTo as seen from the folder of inFrom, such as "../Media"; empty when it is the same. False when a
// path is not absolute or lies on another drive.
bool ArePathsRelative(const UTF16String& inFrom, const UTF16String& inTo, UTF16String& outFolder);

} // namespace PathUtils

enum FileMode {
    kFileMode_Read, // a file that exists
    kFileMode_Write // a new file, or an old one that is emptied
};

// An open file. All operations answer kResult_Success or what went wrong.
class File {
public:
    File() = default;
    File(File&& inOther) noexcept : mDescriptor(std::exchange(inOther.mDescriptor, -1)) {}
    File& operator=(File&& inOther) noexcept;
    ~File() { Close(); }

    Result Create(const kelcore::UTF16String& inPath, FileMode inMode);
    bool IsOpen() const { return mDescriptor >= 0; }

    // The system may keep what was written and fail later: only a successful Flush says that it is on the disk.
    Result Flush();
    Result Close();

    // Locks the file until the answer is closed or the process ends, whatever becomes of this one. The answer is not
    // open while somebody else has the lock.
    File TryLock();

    Result Read(void* outData, UInt32 inSize, UInt32& outRead); // reads less only at the end of the file
    Result Write(const void* inData, std::size_t inSize);       // writes everything or fails
    Result Overwrite(SInt64 inPosition, const void* inData, std::size_t inSize); // the next Write goes on where it was

    SInt64 GetPosition() const;    // negative on failure
    Result SetSize(UInt64 inSize); // cuts the file off there, or fills it up with zeros

    static Result Delete(const kelcore::UTF16String& inPath);
    static Result SizeOnDisk(const kelcore::UTF16String& inPath, UInt64& outSize);

    // 0 for a missing file. Another machine may have set it by its own clock.
    static UInt64 GetLastModificationTime(const kelcore::UTF16String& inPath);
    static UInt64 GetCurrentTime(); // that of a file that is written now

    // A full path, or the name of an existing file, gives a neighbour of that file; a bare prefix gives a file in the
    // system's temporary folder.
    static kelcore::UTF16String MakeUniqueTempPath(const kelcore::UTF16String& inPrefix);

    // Puts a finished file in the place of an old one, with the old one's permissions. The content is on the disk
    // before the old file goes, so at every moment one complete file exists. On failure the old file is untouched. For
    // a symbolic link, both operations mean the file that it leads to.
    static Result SwapTempFile(const kelcore::UTF16String& inTempPath, const kelcore::UTF16String& inPath);

private:
    int mDescriptor = -1;
};

class Directory {
public:
    explicit Directory(const kelcore::UTF16String& inPath); // throws eNotADirectoryPath

    bool IsDirectoryWriteable() const;

    // The full paths of the files directly inside whose names end so, in either case, sorted by name.
    std::vector<kelcore::UTF16String> GetContainedFilePaths(std::u16string_view inEnding = {}) const;

    static bool IsDirectory(const kelcore::UTF16String& inPath) { return PathUtils::IsDirectory(inPath); }

    // kResult_AlreadyExists when the folder is there.
    static Result CreateOnDisk(const kelcore::UTF16String& inPath, bool inWithParents);

private:
    kelcore::UTF16String mPath;
};

// Folders by name. Each ends with a separator; an unknown name gives an empty path. Asking creates nothing.
namespace DirectoryRegistry {
kelcore::UTF16String FindDirectory(const char* inName);
void RegisterDirectory(const char* inName, const kelcore::UTF16String& inPath);
} // namespace DirectoryRegistry

// The running program.
class Application {
public:
    static Application* Instance();
    kelcore::UTF16String GetApplicationFilePath() const;
    kelcore::UTF16String GetApplicationDirectory() const;
};

} // namespace ORX
