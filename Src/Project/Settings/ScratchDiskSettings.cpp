/*
 * Stores and copies the scratch disk folders by walking one table, whose rows join a stored key to
 * a getter and a setter. Serialize and CopyFrom name no folder themselves, so a new row takes
 * effect in both.
 */
#include "Project/Settings/ScratchDiskSettings.h"

namespace BE {

using Settings = IScratchDiskSettings;

// clang-format off
constinit const ScratchDisk kScratchDisks[6] = {
    {"CapturedVideoLocation", 1, kPrefsScratchDisksFirstVideoCaptureFolder, u"",
     &Settings::GetCapturedVideoLocation, &Settings::SetCapturedVideoLocation},
    {"CapturedAudioLocation", 1, kPrefsScratchDisksFirstAudioCaptureFolder, u"",
     &Settings::GetCapturedAudioLocation, &Settings::SetCapturedAudioLocation},
    {"VideoPreviewLocation", 1, kPrefsScratchDisksFirstVideoPreviewFolder, u"",
     &Settings::GetVideoPreviewLocation, &Settings::SetVideoPreviewLocation},
    {"AudioPreviewLocation", 1, kPrefsScratchDisksFirstAudioPreviewFolder, u"",
     &Settings::GetAudioPreviewLocation, &Settings::SetAudioPreviewLocation},
    {"DVDEncodingLocation", 1, kPrefsScratchDisksFirstDVDEncodingFolder, u"",
     &Settings::GetDVDEncodingLocation, &Settings::SetDVDEncodingLocation},
    {"TransferMediaLocation", 2, kPrefsScratchDisksTransferMediaFolder, u"SameAsProject",
     &Settings::GetTransferMediaLocation, &Settings::SetTransferMediaLocation},
};
// clang-format on

void ScratchDiskSettings::Serialize(Archive& ar)
{
    for (const ScratchDisk& disk : kScratchDisks) {
        // An archive of version 1 has no TransferMediaLocation, so that folder keeps the value it
        // had.
        if (ar.Version() < disk.sinceVersion) continue;
        kelcore::UTF16String location = (this->*disk.get)();
        // Writing only hands the value over. Reading calls the setter only if Value succeeds, so a
        // folder that could not be read stays unchanged.
        if (ar.Value(disk.storedKey, location) && ar.IsReading()) (this->*disk.set)(location);
    }
}

void ScratchDiskSettings::CopyFrom(const IScratchDiskSettingsRef& inScratchDiskSettings)
{
    for (const ScratchDisk& disk : kScratchDisks) (this->*disk.set)((*inScratchDiskSettings.*disk.get)());
}

} // namespace BE
