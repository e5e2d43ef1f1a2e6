#pragma once
#include <map>
#include <optional>

#include "BE/Editing.h"
#include "BE/Media/Relinking.h"

// Files take the place of footage, and every cut goes on showing what it has shown. Your media provider opens them.

// A disk is plugged in again, and the film has its footage back. The program does this by itself, so it is no step of
// the user: his next undo would take the footage away, and he could redo nothing any more.
void LinkAgain(const BE::IProjectRef& inProject);

// These media play the same files from another folder: the storage has a new name, or a card has been copied. Each file
// is found by its name and its version, also in the folders below, and the project names its new path from then on. A
// take in several files is linked when all of them are there. If the user has shown the folder, make it a step of undo.
BE::IActionRef CreateLinkAction(const std::vector<BE::Deprecated::IMediaRef>& inMedia,
                                const kelcore::UTF16String& inFolder);

// Call this before PostLoad, so before any file is opened. If the project lies in another folder than at its last save,
// the user has moved his film, or opens it from a stick. So each file is looked for where it lay as seen from the
// project, and then at its old path. What is at neither in its saved version stays offline, also on later days, until
// it is there again, or you link another file. But a photo that was changed is taken from the first place. The old path
// is that of the last save: write it into the project as a value of your own.
void LinkMovedFootage(const BE::IProjectRef& inProject, const kelcore::UTF16String& inOldPath);

// The media provider while an opened project waits for its footage. Cameras use their names again, and another file can
// lie at an old path. So footage plays only in its saved version. What lies there in another one stays offline, as it
// was saved, until you link the right file, or take the new version. A photo, and a file without a version, may change.
class SavedVersions final : public BE::IMediaInfoProvider {
    ORX_OBJECT(SavedVersions, BE::IMediaInfoProvider)
public:
    explicit SavedVersions(const BE::IProjectRef& inProject);

    ORX::Result GetMediaInfo(kelcore::utility::Guid&, kelcore::UTF16String& ioPath, kelcore::UTF16String&,
                             MF::BinaryData&, BE::PluginDependencyMap&, bool, const kelmediatypes::FrameRate&,
                             const kelmediatypes::PixelAspectRatio&, const ORX::ParamRect&,
                             const kelmediatypes::FrameRate&, BE::Deprecated::IMediaInfoRef& outInfo) override;

private:
    const BE::IMediaInfoProviderRef mProvider;                // of the program
    std::map<kelcore::UTF16String, MF::BinaryData> mVersions; // by the paths
};

// A new version of footage begins at another picture, or lacks a part of the old one. All cuts stay on their pictures,
// with their keyframes, markers and speeds. Call this for each master clip that plays the old file. It has no undo.
//
// The new files are listed by the paths of the old ones. Where pictures and sound come from two files, both are needed,
// and have to begin together again. A microphone of other footage, which the user has chosen for a clip, is out of step
// with it afterwards. A new file stands for a whole take, also for one in several files of one kind. If the new take
// has several, too, your media provider tells the others (`ioDependencies`). Files of other kinds, such as a table of
// colours, are kept if you want.
//
// Both files have to tell their timecodes. Where these mean nothing, as in graphics, tell where the first picture of
// the old file is in the new one. Files that share no picture are refused.
void TakeNewVersion(const BE::IProjectRef& inProject, const BE::IMasterClipRef& inFootage,
                    const std::map<kelcore::UTF16String, kelcore::UTF16String>& inNewPaths,
                    const std::optional<kelmediatypes::TickTime>& inFirstPicture = {}, bool inKeepOtherFiles = true);

BE::Deprecated::IMediaRef GetMedia(const BE::IClipRef& inClip);          // of a clip that plays a file
std::vector<BE::IClipRef> GetClips(const BE::IMasterClipRef& inFootage); // of pictures and sound

// How many times longer the file plays than it tells, because the user has set another frame rate.
double GetStretch(const BE::Deprecated::IMediaRef& inMedia);
