/*
 * Keeps six scratch disk folders as text, and declares the table through which they are handled
 * alike. Each row of the table ties a folder's stored key and preference key to its accessors in
 * the interface. A new folder therefore needs its accessors, a member and a row.
 */
#pragma once
#include "BE/Core/PreferenceKeys.h"
#include "BE/Project/IScratchDiskSettings.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// A folder of the settings, and the preference that stands for it while the project is open.
struct ScratchDisk {
    Key storedKey;
    // The first archive version that holds this folder; Serialize skips the row for older ones.
    ORX::UInt32 sinceVersion;
    Key preferenceKey;
    std::u16string_view withoutPreference;
    // Pointers into the interface, so a row works with any implementation and the call stays
    // virtual.
    kelcore::UTF16String (IScratchDiskSettings::*get)() const;
    void (IScratchDiskSettings::*set)(const kelcore::UTF16String&);
};
// Loops call get and set of every row, so none may be left without them. The size must equal that
// of the definition.
extern const ScratchDisk kScratchDisks[6];

class ScratchDiskSettings final : public IScratchDiskSettings, public Stored<ScratchDiskSettings> {
    ORX_OBJECT(ScratchDiskSettings, IScratchDiskSettings, StoredObject)
public:
    // Equals the highest sinceVersion in the table. A row for a later folder needs a higher number
    // in both places.
    static constexpr StoredClass kClass{kScratchDiskSettingsClassID, "ScratchDiskSettings", 2};
    void Serialize(Archive& ar) override;

    kelcore::UTF16String GetCapturedVideoLocation() const override { return mCapturedVideoLocation; }
    void SetCapturedVideoLocation(const kelcore::UTF16String& inText) override { mCapturedVideoLocation = inText; }
    kelcore::UTF16String GetCapturedAudioLocation() const override { return mCapturedAudioLocation; }
    void SetCapturedAudioLocation(const kelcore::UTF16String& inText) override { mCapturedAudioLocation = inText; }
    kelcore::UTF16String GetVideoPreviewLocation() const override { return mVideoPreviewLocation; }
    void SetVideoPreviewLocation(const kelcore::UTF16String& inText) override { mVideoPreviewLocation = inText; }
    kelcore::UTF16String GetAudioPreviewLocation() const override { return mAudioPreviewLocation; }
    void SetAudioPreviewLocation(const kelcore::UTF16String& inText) override { mAudioPreviewLocation = inText; }
    kelcore::UTF16String GetDVDEncodingLocation() const override { return mDVDEncodingLocation; }
    void SetDVDEncodingLocation(const kelcore::UTF16String& inText) override { mDVDEncodingLocation = inText; }
    kelcore::UTF16String GetTransferMediaLocation() const override { return mTransferMediaLocation; }
    void SetTransferMediaLocation(const kelcore::UTF16String& inText) override { mTransferMediaLocation = inText; }

    void CopyFrom(const IScratchDiskSettingsRef& inScratchDiskSettings) override;

private:
    // The six folders start alike. Reading a version 1 archive into a new object leaves
    // mTransferMediaLocation at this value.
    kelcore::UTF16String mCapturedVideoLocation = kPrefsScratchDisksFolderSameAsProject;
    kelcore::UTF16String mCapturedAudioLocation = kPrefsScratchDisksFolderSameAsProject;
    kelcore::UTF16String mVideoPreviewLocation = kPrefsScratchDisksFolderSameAsProject;
    kelcore::UTF16String mAudioPreviewLocation = kPrefsScratchDisksFolderSameAsProject;
    kelcore::UTF16String mDVDEncodingLocation = kPrefsScratchDisksFolderSameAsProject;
    kelcore::UTF16String mTransferMediaLocation = kPrefsScratchDisksFolderSameAsProject;
};

} // namespace BE
