#pragma once
#include <map>
#include <optional>

#include "BE/Editing.h"
#include "BE/Media/Relinking.h"

namespace Recipes {

// Files take the place of footage, and every cut goes on showing what it has shown. Your media provider opens them.

// These media play the same files from another folder: the storage has a new name, or a card has been copied. Each file
// is found by its name and its version, also in the folders below, and the project names its new path from then on.
// Empty if none is found.
//
// If the user has shown the folder, make it a step of undo. If a disk is plugged in again, execute it without undo: his
// next undo would take the footage away.
BE::IActionRef Relink(const std::vector<BE::Deprecated::IMediaRef>& inMedia, const kelcore::UTF16String& inFolder);

// Make one before PostLoad, and keep it until all media have been looked for. Cameras use their names again, and
// another file can lie at an old path. So footage plays only in its saved version, and stays offline without it. A
// photo that was retouched comes by TakeNewVersion.
//
// If the project lies in another folder than at its last save, the user has moved his film, or opens it from a stick.
// So each file is looked for where it lay as seen from the project, and then at its old path. The old path of the
// project is that of the last save: write it into the project as a value of your own.
class SavedFootage {
public:
    SavedFootage(const BE::IProjectRef& inProject, const kelcore::UTF16String& inOldPath);
    ~SavedFootage() { BE::SetMediaInfoProvider(mProvider); }
    SavedFootage(const SavedFootage&) = delete;

private:
    const BE::IMediaInfoProviderRef mProvider = BE::GetMediaInfoProvider(); // of the program
};

// A new version of footage begins at another picture, or lacks a part of the old one. All cuts stay on their pictures,
// with their keyframes, markers and speeds. Call this for each master clip that plays the old file. It has no undo.
//
// The new files are listed by the paths of the old ones. Where pictures and sound come from two files, both are needed,
// and have to begin together again. A microphone of other footage, which the user has chosen for a clip, is out of step
// with it afterwards.
//
// Both files have to tell their timecodes. Where these mean nothing, as in graphics, tell where the first picture of
// the old file is in the new one. Files that share no picture are refused.
void TakeNewVersion(const BE::IProjectRef& inProject, const BE::IMasterClipRef& inFootage,
                    const std::map<kelcore::UTF16String, kelcore::UTF16String>& inNewPaths,
                    const std::optional<kelmediatypes::TickTime>& inFirstPicture = {});

BE::Deprecated::IMediaRef GetMedia(const BE::IClipRef& inClip); // of a clip that plays a file

// How many times longer the file plays than it tells, because the user has set another frame rate.
double GetStretch(const BE::Deprecated::IMediaRef& inMedia);

} // namespace Recipes
