#pragma once
#include "BE/Core/MediaTypes.h"
#include "BE/Host/MediaInfo.h"
#include "BE/Media/IMediaStream.h"

namespace BE {

// Why a media is offline. The codes are stored in files, and a host may give others.
inline constexpr ORX::UInt32 kMediaOffline_None = 0;
inline constexpr ORX::UInt32 kMediaOffline_FileNotFound = 1;
inline constexpr ORX::UInt32 kMediaOffline_NoImporter = 2;
inline constexpr ORX::UInt32 kMediaOffline_Unreadable = 3;
inline constexpr ORX::UInt32 kMediaOffline_UserRequest = 5; // not looked for when the project is opened
inline constexpr ORX::UInt32 kMediaOffline_StreamMissing = 6;
inline constexpr ORX::UInt32 kMediaOffline_HostRequest = 8; // not looked for either
inline constexpr ORX::UInt32 kMediaOffline_Refused = 9;

enum MediaState : ORX::UInt32 {
    kMediaState_Pending = 1, // the project was opened, and the file has not been looked at yet
    kMediaState_Online = 2,
    kMediaState_Offline = 3
};

namespace Deprecated {

// What a media keeps of the file that it stood for before it was replaced.
struct MediaReplacement {
    IMediaInfoRef info;
    bool isCacheable = false, flag20 = false;
    MF::BinaryData modificationState;
};

// A media file with its streams, at most one of each kind; a placeholder for one; or generated video. It opens no file
// itself: it is online while it holds the host's information about one.
//
// It also answers IFileOwner and IPluginDependencyRegistry.
struct IMedia : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMedia, "95a86aec-2884-4dda-8b60-777c1551cecb")

    virtual kelcore::UTF16String GetFilePath() const = 0;
    virtual kelcore::UTF16String GetTitle() const = 0;
    virtual kelcore::UTF16String GetFileKey() const = 0;            // given by the file cache
    virtual kelcore::utility::Guid GetImplementationID() const = 0; // of the importer
    // What its information answers; while there is none, what was saved. If a relink is pending, this hurries it.
    virtual void GetModificationState(MF::BinaryData& outState) = 0;

    // Time
    virtual kelmediatypes::TickTime GetDuration() const = 0; // of the longer stream
    virtual kelmediatypes::TickTime GetVideoSourceDuration(const kelmediatypes::FrameRate& inRate) const = 0;
    virtual IActionRef CreateSetDurationAction(const kelmediatypes::TickTime& inDuration) = 0; // while it is offline
    virtual kelmediatypes::TickTime GetStart() const = 0; // the alternate one if IMediaLoggingInfo asks for that
    virtual kelmediatypes::TickTime GetAlternateStart() const = 0;
    // Counts in place of the start that the file tells, until the media is linked to a file of another name. With
    // kTime_Invalid that of the file counts again.
    virtual IActionRef CreateSetStartAction(const kelmediatypes::TickTime& inStart) = 0;
    virtual bool IsInfinite() const = 0;

    // Logging
    virtual kelcore::UTF16String GetLogComment() const = 0;
    virtual kelcore::UTF16String GetTapeName() const = 0; // the alternate one when there is one
    virtual kelcore::UTF16String GetAlternateTapeName() const = 0;
    virtual ORX::UInt32 GetCaptureStatus() const = 0;
    virtual void SetCaptureStatus(ORX::UInt32 inStatus) = 0;

    // Streams
    virtual bool HasStreams(const kelcore::utility::Guid& inType) const = 0;
    virtual ORX::UInt32 GetStreamCount(const kelcore::utility::Guid& inType) const = 0;
    virtual IMediaStreamRef GetStream(const kelcore::utility::Guid& inType) const = 0; // not for kMediaType_Any
    virtual void RemoveStreams(bool inKeepVideo, bool inKeepAudio) = 0;
    virtual ORX::UInt64 GetStreamNumber() const = 0; // which pair of streams of the file it stands for
    virtual ORX::SInt32 GetSingleAudioChannel() const = 0;
    virtual void SendStreamSettings(ORX::UInt64 inValue) = 0; // to IMediaStreamSettingsSink
    virtual void CompleteAudioConform() = 0;

    // Online and offline. With inRequest a pending relink goes before those that nobody waits for, and with inIsUrgent
    // before all others.
    virtual bool IsOffline() const = 0; // also while it is pending
    virtual MediaState GetMediaState(bool inRequest) = 0;
    virtual void RequestRelink(bool inIsUrgent) = 0; // nothing for a media that is not pending
    virtual ORX::UInt32 GetOfflineReason() const = 0;
    virtual IActionRef CreateSetOfflineAction(ORX::UInt32 inReason) = 0;
    virtual IMediaInfoRef GetMediaInfo() const = 0;
    // Links the media to a file, also if it is online: open the file as for an import, and give its information. The
    // rate has no effect. Clips keep their times in the file. So this is for the same file, found again or copied. For
    // another version, which can begin at another picture, see Hosting/Footage.md.
    virtual IActionRef CreateSetMediaInfoAction(const IMediaInfoRef& inMediaInfo,
                                                const kelmediatypes::FrameRate& inRate) = 0;
    virtual void RegisterWithFileCache(const kelcore::UTF16String& inPath) = 0;
    virtual void NotifyOnline() = 0;

    // What kind of media it is
    virtual bool IsLoadedAsPreview() const = 0;
    virtual bool IsProxy() const = 0;
    virtual void SetIsProxy(bool inIsProxy) = 0;
    virtual bool IsFileMedia() const = 0; // true without information
    virtual bool IsOfflineOrFile() const = 0;
    virtual bool HasVideoFile() const = 0;
    virtual bool IsStandardRateVideoFile() const = 0;
    virtual bool IsFileOnDisk() const = 0;     // the file of the information
    virtual bool IsFilePathOnDisk() const = 0; // the stored path, unless the media is known to be offline

    // What the information answers; false without one, and the first two for a preview.
    virtual bool GetLoggingFlag() const = 0;
    virtual bool GetInfoFlag16() const = 0;
    virtual bool GetInfoFlag15() const = 0;
    virtual bool GetInfoFlag17() const = 0;

    // The importer's own settings for the file, such as the text of a title. Draw by these: the information may hold
    // others. The action also keeps what ChangeImporterSettings gives back.
    virtual MF::BinaryData GetImporterPrefs() const = 0;
    virtual IActionRef CreateSetImporterPrefsAction(const MF::BinaryData& inPrefs) = 0;
    // Lets the user change them, without undo. The provider opens the new file if that leads to one. -1 when offline.
    virtual ORX::Result ChangeImporterSettings(const IMediaInfoProviderRef& inProvider,
                                               const ORX::ORXUnknownRef& inHostArgument,
                                               MF::BinaryData& ioImporterPrefs) = 0;

    virtual ORX::InterfaceRef<IMedia> Clone() const = 0;

    // Makes the media name another file, once and without undo. It then holds no information and still counts as
    // online.
    virtual void Replace(const kelcore::UTF16String& inNewPath, const kelcore::UTF16String& inNewTitle,
                         const MF::BinaryData& inImporterPrefs, bool inKeepVideo, bool inKeepAudio,
                         bool inReattachAudio, const MF::BinaryData& inModificationState) = 0;
    virtual bool HasBeenReplaced() const = 0;
    virtual MediaReplacement GetReplacement() const = 0;
};
using IMediaRef = ORX::InterfaceRef<IMedia>;

} // namespace Deprecated

} // namespace BE
