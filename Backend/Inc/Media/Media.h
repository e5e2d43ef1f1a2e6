#pragma once
#include <functional>
#include <memory>
#include <mutex>

#include "BE/FileCache/IFileOwner.h"
#include "BE/Media/MediaFactory.h"
#include "BE/Utils/PluginDependencyRegistry.h"
#include "Component/ComponentOwner.h"
#include "Core/UniqueSerializeableMixin.h"
#include "Media/AudioStream.h"
#include "Media/IMediaPrivate.h"
#include "Media/VideoStream.h"

namespace BE {

class Media;
using MediaRef = ORX::InterfaceRef<Media>;

// A media changes on the thread that loads it, and afterwards under the backend lock. Relink threads only ask the
// provider. The media's own lock is the innermost one: it guards the few fields that render threads and the file cache
// read, and nothing is called while it is held.
class Media final : public Deprecated::IMedia,
                    public IMediaPrivate,
                    public IFileOwner,
                    public Node,
                    public ORX::Listener,
                    public UniqueSerializeableMixin,
                    public ComponentOwner,
                    public Utils::PluginDependencyRegistry,
                    public Stored<Media> {
    ORX_BROKERED_OBJECT(Media, Deprecated::IMedia, Media, IMediaPrivate, IFileOwner, Node, UniqueSerializeableMixin,
                        ComponentOwner, Utils::PluginDependencyRegistry, StoredObject)
    ORX_INTERFACE_ID(Media, "a12525d0-b045-45a3-bb06-942855c423d4")
    static constexpr StoredClass kClass{kMediaClassID, "Media", 19, 2};

    using FrameRate = kelmediatypes::FrameRate;
    using Guid = kelcore::utility::Guid;
    using IMediaInfoRef = Deprecated::IMediaInfoRef;
    using TickTime = kelmediatypes::TickTime;

    Media();
    ~Media() override;

    // Making media: MediaFactory.cpp
    static MediaRef CreateInstance();
    static void CreateCopy(const Media& inSource, Deprecated::IMediaRef& outMedia, ORX::UInt64 inStreamNumber);
    Deprecated::IMediaRef Clone() const override;
    void CopyLogFrom(const Media& inSource); // the tape names and the comment, which a copy does not get
    void StoreFilePath(const UTF16String& inPath) { Exchange(mFile.path, inPath); } // of one that has no information
    void StoreTitle(const UTF16String& inTitle) { mFile.title = inTitle; }

    // What it is: Media.cpp
    UTF16String GetFilePath() const override { return Locked(mFile.path); }
    UTF16String GetTitle() const override { return mFile.title; }
    UTF16String GetFileKey() const override { return Locked(mFile.key); }
    Guid GetImplementationID() const override { return mFile.implementationID; }
    void GetModificationState(MF::BinaryData& outState) override;

    TickTime GetDuration() const override;
    TickTime GetVideoSourceDuration(const FrameRate& inRate) const override;
    TickTime GetStart() const override;
    TickTime GetAlternateStart() const override { return mFile.alternateStart; }
    bool IsInfinite() const override { return mFile.isInfinite; }

    UTF16String GetLogComment() const override { return mFile.logComment; }
    UTF16String GetTapeName() const override;
    UTF16String GetAlternateTapeName() const override { return mFile.alternateTapeName; }
    ORX::UInt32 GetCaptureStatus() const override { return mCaptureStatus; }
    void SetCaptureStatus(ORX::UInt32 inStatus) override;

    bool HasStreams(const Guid& inType) const override { return GetStreamCount(inType) != 0; }
    ORX::UInt32 GetStreamCount(const Guid& inType) const override;
    Deprecated::IMediaStreamRef GetStream(const Guid& inType) const override;
    void RemoveStreams(bool inKeepVideo, bool inKeepAudio) override;
    void SetAudioStream(const Deprecated::IMediaStreamRef& inAudioStream);
    void SetVideoStream(const Deprecated::IMediaStreamRef& inVideoStream);
    ORX::UInt64 GetStreamNumber() const override { return mStreamNumber; }
    ORX::SInt32 GetSingleAudioChannel() const override { return mSingleAudioChannel; }
    void SendStreamSettings(ORX::UInt64 inValue) override;
    // Whether the other's stream of that type can stand in for this one's.
    bool IsCompatibleStream(const Deprecated::IMediaRef& inOther, const Guid& inType) const;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;

    bool IsOffline() const override;
    ORX::UInt32 GetOfflineReason() const override { return mFile.offlineReason; }
    IMediaInfoRef GetMediaInfo() const override { return Locked(mInfo); }
    MF::BinaryData GetImporterPrefs() const override { return Locked(mImporterPrefs); }
    bool HasBeenReplaced() const override;
    Deprecated::MediaReplacement GetReplacement() const override;

    bool IsLoadedAsPreview() const override { return mIsLoadedAsPreview; }
    void SetLoadedAsPreview(bool inIsPreview) override { mIsLoadedAsPreview = inIsPreview; }
    bool IsProxy() const override { return mIsProxy; }
    void SetIsProxy(bool inIsProxy) override { mIsProxy = inIsProxy; }
    bool IsFileMedia() const override;
    bool IsOfflineOrFile() const override { return IsOffline() || GetInfoFile(); }
    bool HasVideoFile() const override;
    bool IsStandardRateVideoFile() const override;
    bool IsFileOnDisk() const override;
    bool IsFilePathOnDisk() const override;
    bool GetLoggingFlag() const override;
    bool GetInfoFlag15() const override;
    bool GetInfoFlag16() const override;
    bool GetInfoFlag17() const override;

    void StartAudioConform() override;
    void RestartAudioConform() override;
    void CompleteAudioConform() override;

    void RegisterWithFileCache(const UTF16String& inPath) override;
    void ReleaseFile(const UTF16String& inPath) override;
    ORX::Result RefreshFromFile(const UTF16String& inPath) override;
    ORX::Result DeleteFile(const UTF16String& inPath) override;

    // Edits: MediaActions.cpp
    IActionRef CreateSetDurationAction(const TickTime& inDuration) override;
    IActionRef CreateSetStartAction(const TickTime& inStart) override;
    IActionRef CreateSetOfflineAction(ORX::UInt32 inReason) override;
    IActionRef CreateSetMediaInfoAction(const IMediaInfoRef& inMediaInfo, const FrameRate& inRate) override;
    IActionRef CreateSetImporterPrefsAction(const MF::BinaryData& inPrefs) override;
    TickTime GetStartOfUser() const { return mFile.startOfUser; }
    void SetStart(const TickTime& inStart);
    void ChangeImporterPrefs(const MF::BinaryData& inPrefs);

    // Following the host's information: MediaInformation.cpp
    void SetMediaInfo(const IMediaInfoRef& inMediaInfo);
    void SetOffline(ORX::UInt32 inReason);
    void SetImporterPrefs(const MF::BinaryData& inPrefs);
    ORX::Result ChangeImporterSettings(const IMediaInfoProviderRef& inProvider,
                                       const ORX::ORXUnknownRef& inHostArgument,
                                       MF::BinaryData& ioImporterPrefs) override;
    void Replace(const UTF16String& inNewPath, const UTF16String& inNewTitle, const MF::BinaryData& inImporterPrefs,
                 bool inKeepVideo, bool inKeepAudio, bool inReattachAudio,
                 const MF::BinaryData& inModificationState) override;
    void NotifyOnline() override;
    void OnMessage(const ORX::Message& inMessage) override;
    void OnChildMessage(const ORX::Message& inMessage) override;

    // Finding the file again: MediaRelinking.cpp
    MediaState GetMediaState(bool inRequest) override;
    void RequestRelink(bool inIsUrgent) override;
    bool RelinkNow(bool inNotify) override;
    void ReportRelinkStatus() override;
    static void RelinkOnWorker(MediaRef inMedia);

    // In files: MediaStorage.cpp
    void Serialize(Archive& ar) override;
    void PreSave(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext,
                  bool inLoadedAsPreview) override;

private:
    friend class Deprecated::MediaFactory;

    // All that the information about a file decides.
    struct FileFields {
        UTF16String path, key;            // under the lock
        MF::BinaryData modificationState; // under the lock
        MF::BinaryData conformedState;    // of the version whose conformed sound is kept
        UTF16String actualPath, title, tapeName, alternateTapeName, logComment;
        Guid implementationID;
        TickTime start, alternateStart;
        TickTime startOfUser = kelmediatypes::kTime_Invalid; // goes before the start
        FrameRate conformedAudioRate;
        ORX::UInt32 offlineReason = kMediaOffline_None;
        bool usesAlternateStart = false, isInfinite = false;

        void TakeLoggingInfo(Deprecated::IMediaLoggingInfo& inLogging);
    };
    // The places in the file of the two streams with the media's number.
    struct StreamIndices {
        static constexpr ORX::SInt32 kNone = -1;
        ORX::SInt32 audio = kNone, video = kNone;
        bool HasAudio() const { return audio != kNone; }
        bool HasVideo() const { return video != kNone; }
    };
    struct Sources {
        Deprecated::IVideoSourceRef video;
        AR::IAudioSourceRef audio;
    };
    struct Link;
    struct ChangeLinkAction;
    struct Question;
    struct Answer;
    struct StoredForm;

    template <class T> T Locked(const T& inField) const
    {
        const std::lock_guard lock(mLock);
        return inField;
    }
    template <class T> T Exchange(T& ioField, std::type_identity_t<T> inValue)
    {
        const std::lock_guard lock(mLock);
        return std::exchange(ioField, std::move(inValue));
    }

    void CopyFrom(const Media& inSource, ORX::UInt64 inStreamNumber);
    void FollowCopyOfInfo(const Media& inSource);
    void PlayAsCopy(const IMediaInfoRef& inInfo);

    template <class Stream> void Attach(ORX::InterfaceRef<Stream>& ioPlace, const ORX::InterfaceRef<Stream>& inStream);
    Deprecated::IMediaFileRef GetInfoFile() const { return Deprecated::IMediaFileRef(GetMediaInfo()); }
    PluginDependencyMap CopyDependencies() const;
    bool PlaysAudio() const { return mAudioStream && !mIgnoreAudio; }
    void SetStreams(const VideoStreamRef& inVideo, const AudioStreamRef& inAudio);

    Link GetLink() const;
    void SetLink(const Link& inLink);
    void ResumeSound(const AudioStream::State& inState) const;

    StreamIndices GetStreamIndices(const IMediaInfoRef& inInfo) const;
    StreamIndices GetOfferedStreams(const IMediaInfoRef& inInfo) const;
    bool CanPlayWith(bool inHasVideo, bool inHasAudio) const;
    ORX::UInt32 LookForStreams(const IMediaInfoRef& inInfo) const; // answers why the media is offline without them
    void AddStreams(bool inWithVideo, bool inWithAudio);
    StreamIndices ChooseStreams(const IMediaInfoRef& inInfo, bool inIsOther);
    ORX::UInt32 OpenFile(const IMediaInfoRef& inInfo, bool inIsOther, Sources& outSources);
    void Follow(const IMediaInfoRef& inInfo);
    bool TakeInfo(const IMediaInfoRef& inInfo);
    void ChangeOrGoOffline(const std::function<void()>& inChange);
    Sources OpenSources(const IMediaInfoRef& inInfo, const StreamIndices& inWanted);
    MF::ISourceRef OpenSource(const IMediaInfoRef& inInfo, const Guid& inType, ORX::SInt32 inIndex,
                              const UTF16String& inConformedPath) const;
    AR::IAudioSourceRef OpenSound(const IMediaInfoRef& inInfo, const UTF16String& inConformedPath) const;
    bool IsSameFile(const IMediaInfoRef& inInfo) const { return IsSameFile(inInfo, mFile.modificationState); }
    bool IsSameFile(const IMediaInfoRef& inInfo, const MF::BinaryData& inKnownState) const;
    UTF16String GetConformedPathFor(const IMediaInfoRef& inInfo) const;
    bool TakePath(const UTF16String& inPath);
    void Play(const IMediaInfoRef& inInfo, const Sources& inSources);
    void SetSound(const AR::IAudioSourceRef& inSound) const;
    FileFields ReadFields(const IMediaInfoRef& inInfo) const;
    void RefreshFromMediaInfo();
    void RefreshAndBroadcast();
    void TakeNotice(const ORX::Message& inMessage);
    void PassOnImporterSettings();
    void NotifyDependenciesChanged() override;

    Question MakeQuestion() const;
    static Answer Ask(const IMediaInfoProviderRef& inProvider, const Question& inQuestion);
    IMediaInfoRef OpenOtherFile(const IMediaInfoProviderRef& inProvider, const UTF16String& inPath,
                                const MF::BinaryData& inImporterPrefs) const;
    void BeginRelink();
    void EndRelink();
    void TakeAnswer(const Answer& inAnswer);
    void KeepKeyWhileAway() const;
    void FinishRelink(const Question* inQuestion, const Answer* inAnswer);

    void SerializeStreams(Archive& ar);
    void SerializeImporter(Archive& ar);
    void TakeStoredForm();
    void RelinkAfterLoad(const IProjectLoadSupportRef& inLoadSupport);

    mutable std::mutex mLock;
    IMediaInfoRef mInfo;           // under the lock; empty while offline
    IMediaInfoRef mFollowedInfo;   // under the lock; also while the file cannot be played
    MF::BinaryData mImporterPrefs; // under the lock
    VideoStreamRef mVideoStream;   // under the lock
    AudioStreamRef mAudioStream;   // under the lock
    std::shared_ptr<const Deprecated::MediaReplacement> mReplacement; // under the lock
    std::shared_ptr<const Question> mQuestion; // under the lock; waits for a relink thread to take it
    FileFields mFile;
    ORX::ImmutableString mInfoStation;               // under the lock
    std::atomic<ORX::UInt32> mNoticesOnTheirWay = 0; // from other threads
    UTF16String mRelativePath;               // from PreSave until it is written, and from reading until PostLoad
    std::shared_ptr<StoredForm> mStoredForm; // while it is read
    ORX::UInt64 mStreamNumber = 0;
    ORX::UInt32 mCaptureStatus = 0;
    ORX::SInt32 mSingleAudioChannel = Deprecated::kAllAudioChannels;
    bool mIgnoreVideo = false, mIgnoreAudio = false;
    bool mIsProxy = false, mIsLoadedAsPreview = false;
    bool mConformsAfterRelink = false; // its project was opened, not imported
    std::atomic<bool> mIsRelinkPending{false};
    std::atomic<ORX::UInt32> mOwedStatus{0}; // the round in which its relink was counted, until it is told
};

} // namespace BE
