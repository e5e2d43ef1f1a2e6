#pragma once
#include "Document.h"
#include "ORX/Files.h"

// Only who holds this may save the project. The lock is on a file beside it, for a save replaces the file of the
// project itself. It ends with this object, or with the program, also after a crash.
class ProjectLock {
public:
    explicit ProjectLock(const kelcore::UTF16String& inProjectPath);
    static kelcore::UTF16String GetPath(const kelcore::UTF16String& inProjectPath) { return inProjectPath + u".lock"; }
    bool IsOurs() const { return mLock.IsOpen(); }

private:
    ORX::File mLock;
};

// Several people on one storage, such as a news desk: one of them cuts a recording that still runs, and another goes
// on.
void Teams(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
