#pragma once
#include "ORX/Messaging.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

enum ScratchDiskFolderType : ORX::UInt32 {
    kScratchDiskFolder_CaptureVideo = 1,
    kScratchDiskFolder_CaptureAudio = 2,
    kScratchDiskFolder_PreviewVideo = 3,
    kScratchDiskFolder_PreviewAudio = 4,
    kScratchDiskFolder_Proxy = 5,
    kScratchDiskFolder_DVDEncoding = 7,
    kScratchDiskFolder_TransferMedia = 8,
};

inline constexpr ORX::Result kResult_FolderNotWritable = ORX::Result(0xA00C01C2);
inline constexpr ORX::Result kResult_FolderNotCreated = ORX::Result(0xA00C01C3);
inline constexpr ORX::Result kResult_NotAFolder = ORX::Result(0xA00C01C4);

// The preferences that the engine itself needs. All others are properties of the backend (BE/Core/PreferenceKeys.h),
// and so are these, except where something else is said. A setter changes the value at once but not the file.
struct IPreferences : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPreferences, "e59f39a9-9b58-4a80-8114-30ed2e7134fc")
    using UTF16String = kelcore::UTF16String;

    // The file of the current project, which scratch folders follow. Its folder has to exist.
    virtual void SetProjectPath(const UTF16String& inFilePath) = 0;
    virtual void ClearProjectPath() = 0;

    // Where files of a kind go: a folder that can be written, or a failure, which leaves the output as it was. Missing
    // folders are made, even if their disk is not mounted, so check that first. The subfolder is the part that belongs
    // to the project; the path is both joined.
    virtual ORX::Result GetScratchDiskFolder(ScratchDiskFolderType inType, UTF16String& outFolder,
                                             UTF16String& outSubfolder) = 0;
    virtual ORX::Result GetScratchDiskPath(ScratchDiskFolderType inType, UTF16String& outPath) = 0;

    // The cache of conformed media and its database, which all projects of the machine's user share. These settings are
    // in the registry. The path is that of the cache's own folder inside the one that was set.
    virtual ORX::Result GetMediaCacheFilesFolder(UTF16String& outFolder) = 0;
    virtual ORX::Result SetMediaCacheFilesFolder(const UTF16String& inFolder) = 0;
    virtual ORX::Result GetMediaCacheFilesPath(UTF16String& outPath) = 0;
    virtual ORX::Result GetMediaCacheDatabaseFolder(UTF16String& outFolder) = 0;
    virtual ORX::Result SetMediaCacheDatabaseFolder(const UTF16String& inFolder) = 0;
    virtual bool GetInsertDocIDsOnImport() = 0; // true unless it was switched off
    virtual ORX::Result SetInsertDocIDsOnImport(bool inInsert) = 0;
    virtual ORX::Result GetMediaCacheDatabasePath(UTF16String& outPath) = 0;

    // The match name of the default video or audio transition. It has to be set before it is asked for.
    virtual UTF16String GetDefaultTransition(bool inVideo) = 0;
    virtual void SetDefaultTransition(bool inVideo, const UTF16String& inMatchName) = 0;
    virtual ORX::UInt32 GetDefaultVideoTransitionDuration() = 0; // in frames, at least 2
    virtual void SetDefaultVideoTransitionDuration(ORX::UInt32 inFrames) = 0;
    virtual kelmediatypes::TickTime GetDefaultAudioTransitionDuration() = 0;
    virtual void SetDefaultAudioTransitionDuration(const kelmediatypes::TickTime& inTime) = 0;

    virtual ORX::UInt32 GetDefaultSourceChannelMapping() = 0;
    virtual void SetDefaultSourceChannelMapping(ORX::UInt32 inMapping) = 0;
    virtual ORX::UInt32 GetAudioMixdownType() = 0;
    // Also changes how 5.1 sound is heard. All previews of sound are pending then. A project does not save it: set it
    // on each machine.
    virtual void SetAudioMixdownType(ORX::UInt32 inType) = 0;

    // Tells the listeners of the station "be.preferences.changed", on the user-interface thread.
    virtual void PostPreferencesMessage(const ORX::Message& inMessage) = 0;
};
using IPreferencesRef = ORX::InterfaceRef<IPreferences>;

// The scratch disk folders are others now.
struct PreferencesScratchDisksChangedMessage : ORX::MessageImpl<PreferencesScratchDisksChangedMessage> {};

// For the host to post; disc menus are then drawn anew.
struct PreferencesDefaultVideoTransitionChangedMessage
    : ORX::MessageImpl<PreferencesDefaultVideoTransitionChangedMessage> {};

} // namespace BE
