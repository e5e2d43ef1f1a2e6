#include "Core/ReplacementFile.h"

namespace BE {

using kelcore::UTF16String;

namespace {

// Of a process that was killed while it saved. One that still writes has the lock, or takes it before the first byte.
void DeleteAbandoned(const UTF16String& inNewPath)
{
    constexpr std::u16string_view kEnding = u".tmp";
    constexpr std::size_t kGuidLength = 36;
    const std::size_t start = inNewPath.size() - kGuidLength - kEnding.size();
    const auto isOfSameTarget = [&](const UTF16String& path) {
        return path.size() == inNewPath.size() && path.starts_with(inNewPath.substr(0, start)) &&
               kelcore::utility::Guid(path.substr(start, kGuidLength)) != kelcore::utility::Guid();
    };
    const UTF16String folder = ORX::PathUtils::GetFullDirectoryPart(inNewPath);
    if (!ORX::PathUtils::IsDirectory(folder)) return;
    for (const UTF16String& path : ORX::Directory(folder).GetContainedFilePaths(kEnding)) {
        ORX::UInt64 size = 0;
        if (!isOfSameTarget(path) || !ORX::ResultSucceeded(ORX::File::SizeOnDisk(path, size)) || size == 0) continue;
        ORX::File file;
        if (!ORX::ResultSucceeded(file.Create(path, ORX::kFileMode_Read))) continue;
        if (const ORX::File lock = file.TryLock(); lock.IsOpen()) ORX::File::Delete(path);
    }
}

} // namespace

ReplacementFile::~ReplacementFile()
{
    if (!mPath.empty()) ORX::File::Delete(mPath);
}

ORX::Result ReplacementFile::Create(const UTF16String& inTargetPath)
{
    // The neighbour of a bare name would lie in the system's temporary folder, perhaps on another disk.
    const bool isBare = ORX::PathUtils::GetFullDirectoryPart(inTargetPath).empty();
    mTargetPath = isBare ? u"./" + inTargetPath : inTargetPath;
    mPath = ORX::File::MakeUniqueTempPath(mTargetPath);
    DeleteAbandoned(mPath);
    const ORX::Result result = mFile.Create(mPath, ORX::kFileMode_Write);
    if (ORX::ResultSucceeded(result)) mLock = mFile.TryLock();
    return result;
}

ORX::Result ReplacementFile::Commit()
{
    ORX::Result result = mFile.Close();
    if (ORX::ResultSucceeded(result)) result = ORX::File::SwapTempFile(mPath, mTargetPath);
    if (ORX::ResultSucceeded(result)) mPath.clear();
    return result;
}

} // namespace BE
