/*
 * Declares a stored property map that also answers typed questions about settings, such as the
 * folders for scratch disks and the media cache, the default transitions and the audio choices.
 * The project path is not one of the properties: it is a member of its own with a lock of its own.
 * File and folder calls return an ORX::Result and give their answer through out parameters, while
 * the simpler getters return the value itself.
 */
#pragma once
#include "BE/Core/IPreferences.h"
#include "Core/ClassIDs.h"
#include "Core/PropertiesImpl.h"
#include "Core/Stored.h"

namespace BE {

inline constexpr Key kPreferencesChangedStation{"be.preferences.changed"};

// The content of the preference file, and easy access to the preferences that are in force. The two are not the same
// properties: those in force are the backend's.
class Preferences final : public Stored<Preferences>, public PropertiesImpl, public IPreferences {
    ORX_OBJECT(Preferences, StoredObject, PropertiesImpl, IPreferences, Preferences)
    ORX_INTERFACE_ID(Preferences, "28e92ad6-ea6a-484d-b842-5d1855979547")
    static constexpr StoredClass kClass{kPreferencesClassID, "Preferences", 30, 30};

    static ORX::Result LoadFromFile(const UTF16String& inFilePath, ORX::InterfaceRef<Preferences>& outPreferences);
    ORX::Result SaveToFile(const UTF16String& inFilePath);

    void SetProjectPath(const UTF16String& inFilePath) override;
    void ClearProjectPath() override;
    ORX::Result GetScratchDiskFolder(ScratchDiskFolderType inType, UTF16String& outFolder,
                                     UTF16String& outSubfolder) override;
    ORX::Result GetScratchDiskPath(ScratchDiskFolderType inType, UTF16String& outPath) override;

    ORX::Result GetMediaCacheFilesFolder(UTF16String& outFolder) override;
    ORX::Result SetMediaCacheFilesFolder(const UTF16String& inFolder) override;
    ORX::Result GetMediaCacheFilesPath(UTF16String& outPath) override;
    ORX::Result GetMediaCacheDatabaseFolder(UTF16String& outFolder) override;
    ORX::Result SetMediaCacheDatabaseFolder(const UTF16String& inFolder) override;
    // Returns the plain value, so a caller cannot tell a failed read from a stored false; only the
    // setter reports a result.
    bool GetInsertDocIDsOnImport() override;
    ORX::Result SetInsertDocIDsOnImport(bool inInsert) override;
    ORX::Result GetMediaCacheDatabasePath(UTF16String& outPath) override;

    UTF16String GetDefaultTransition(bool inVideo) override;
    void SetDefaultTransition(bool inVideo, const UTF16String& inMatchName) override;
    // Counted in frames, whereas the audio duration below is a TickTime. The two cannot be
    // compared or exchanged without a frame rate.
    ORX::UInt32 GetDefaultVideoTransitionDuration() override;
    void SetDefaultVideoTransitionDuration(ORX::UInt32 inFrames) override;
    kelmediatypes::TickTime GetDefaultAudioTransitionDuration() override;
    void SetDefaultAudioTransitionDuration(const kelmediatypes::TickTime& inTime) override;
    ORX::UInt32 GetDefaultSourceChannelMapping() override;
    void SetDefaultSourceChannelMapping(ORX::UInt32 inMapping) override;
    ORX::UInt32 GetAudioMixdownType() override;
    void SetAudioMixdownType(ORX::UInt32 inType) override;

    void PostPreferencesMessage(const ORX::Message& inMessage) override;

private:
    void Serialize(Archive& ar) override;
    // Returns a copy, so the caller can go on using the path after another thread has set or
    // cleared it.
    UTF16String GetProjectPath() const;

    // Mutable so that the const GetProjectPath can take it too.
    mutable ORX::CriticalSection mLock; // of the path, which other threads ask for
    UTF16String mProjectPath;
};
using PreferencesRef = ORX::InterfaceRef<Preferences>;

} // namespace BE
