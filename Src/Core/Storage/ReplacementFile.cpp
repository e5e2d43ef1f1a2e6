#include "Core/ReplacementFile.h"

namespace BE {

ReplacementFile::~ReplacementFile()
{
    if (!mPath.empty()) ORX::File::Delete(mPath);
}

ORX::Result ReplacementFile::Create(const kelcore::UTF16String& inTargetPath)
{
    // The neighbour of a bare name would lie in the system's temporary folder, perhaps on another disk.
    const bool isBare = ORX::PathUtils::GetFullDirectoryPart(inTargetPath).empty();
    mTargetPath = isBare ? u"./" + inTargetPath : inTargetPath;
    mPath = ORX::File::MakeUniqueTempPath(mTargetPath);
    return mFile.Create(mPath, ORX::kFileMode_Write);
}

ORX::Result ReplacementFile::Commit()
{
    ORX::Result result = mFile.Close();
    if (ORX::ResultSucceeded(result)) result = ORX::File::SwapTempFile(mPath, mTargetPath);
    if (ORX::ResultSucceeded(result)) mPath.clear();
    return result;
}

} // namespace BE
