#pragma once
#include "BE/Core/Keys.h"
#include "Document.h"

// Saves a copy for the day when the computer goes down. Call it when the user pauses, since nothing else can be done
// meanwhile. The project keeps its path and its unsaved edits. Delete the copy when the project has been saved, and
// also when the user closes it without: at the next start it would bring back what he has thrown away.
class Autosave {
public:
    explicit Autosave(const kelcore::UTF16String& inPath) : mPath(inPath) {}

    void SaveIfChanged(const Document& inDocument);

    // After a crash. The copy replaces the project only if the file of that is still the one from which the copy comes.
    // The user may have saved it just before the crash, or a colleague meanwhile.
    static bool MayReplace(const Document& inCopy, const kelcore::UTF16String& inProjectPath);

private:
    const kelcore::UTF16String mPath;
    std::optional<ORX::UInt32> mSavedState;
};
