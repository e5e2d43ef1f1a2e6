#pragma once
#include "ORX/Files.h"

namespace BE {

// A file that grows beside its target and takes the target's name only when it is whole. Until then, and after any
// failure, the target is as it was.
class ReplacementFile {
public:
    ReplacementFile() = default;
    ~ReplacementFile(); // deletes what was not committed
    ReplacementFile(const ReplacementFile&) = delete;
    ReplacementFile& operator=(const ReplacementFile&) = delete;

    ORX::Result Create(const kelcore::UTF16String& inTargetPath);
    ORX::File& GetFile() { return mFile; }
    ORX::Result Commit();

private:
    ORX::File mFile, mLock; // whoever writes may close the file before it has its name
    kelcore::UTF16String mPath, mTargetPath;
};

} // namespace BE
