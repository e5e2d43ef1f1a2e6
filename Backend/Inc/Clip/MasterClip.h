#pragma once
#include <set>

#include "BE/Clip/IMasterClip.h"
#include "Clip/ChildClipIDList.h"
#include "Clip/IMasterClipPrivate.h"
#include "Core/ClassIDs.h"
#include "Core/Node.h"
#include "Core/Stored.h"
#include "Core/UniqueSerializeableMixin.h"
#include "Media/IRateFollower.h"

namespace BE {

class AudioClip;
struct ChannelSource;
struct SoundSource;
struct SourceChannelMapping;
using SoundSources = std::vector<SoundSource>;

// Its children are its clips and the attached nodes. Child clips hold it; it knows them by the IDs of their clips.
class MasterClip final : public IMasterClip,
                         public IMasterClipPrivate,
                         public IRateFollower,
                         public Stored<MasterClip>,
                         public UniqueSerializeableMixin,
                         public Node {
    ORX_BROKERED_OBJECT(MasterClip, IMasterClip, IMasterClipPrivate, IRateFollower, StoredObject, Node,
                        UniqueSerializeableMixin, MasterClip)
    ORX_INTERFACE_ID(MasterClip, "b6e21f58-0d94-47ca-83a1-f75c29d0e4b3")
    using Time = kelmediatypes::TickTime;
    using LoggingInfoRef = ORX::InterfaceRef<IClipLoggingInfo>;
    using CaptureSettingsRef = ORX::InterfaceRef<ICaptureSettings>;
    static constexpr StoredClass kClass{kMasterClipClassID, "MasterClip", 5, 1};

    MasterClip();
    ~MasterClip() override;

    // One of them completes a new master clip, unless it is read.
    void InitFromContents(const kelcore::UTF16String& inName, const std::vector<IContentRef>& inContents);
    void InitFromClips(const kelcore::UTF16String& inName, const std::vector<IClipRef>& inClips);

    kelcore::UTF16String GetName() const override { return mName; }
    IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) override;
    LoggingInfoRef GetLoggingInfo() const override;
    const LoggingInfoRef& GetLoggingInfoReference() const { return mLoggingInfo; }
    IActionRef CreateSetLoggingInfoAction(const LoggingInfoRef& inLoggingInfo) override;
    CaptureSettingsRef GetCaptureSettings() const override;
    IActionRef CreateSetCaptureSettingsAction(const CaptureSettingsRef& inSettings) override;
    ORX::ORXUnknownRef GetOwner() const override { return ORX::LockedWeakReference(mOwner); }
    void SetOwner(const ORX::WeakReference& inOwner) override { mOwner = inOwner; }

    bool ContainsMedia(const MediaType& inMediaType) const override;
    ORX::UInt32 GetClipCount(const MediaType& inMediaType) const override;
    IClipRef GetClip(const MediaType& inMediaType, ORX::UInt32 inIndex) const override;
    IContentRef GetContent(const MediaType& inMediaType, ORX::UInt32 inIndex) const override;

    IChildClipRef CreateAudioChildClip(ORX::UInt32 inIndex, const kelmediatypes::FrameRate& inFrameRate) override;
    IChildClipRef CreateVideoChildClip(ORX::UInt32 inIndex) override;
    // Child clips that do not know their master clip. The sound keeps its own rate.
    IChildClipRef CreateAudioChildClipWithoutMasterClip(ORX::UInt32 inIndex);
    IChildClipRef CreateVideoChildClipWithoutMasterClip(ORX::UInt32 inIndex);

    bool HasChildClipsInUse(const MediaType& inMediaType) const override;
    ORX::UInt32 CountChildClipsInUse(const MediaType& inMediaType) const override;
    bool IsChildClipInUse(const IClipRef& inClip) const override;
    void AddChildClipID(const IClipRef& inClip) override;
    void RemoveChildClipID(const IClipRef& inClip) override { mChildClipIDs.RemoveFirst(inClip->GetClipID()); }
    void ReplaceChildClipID(const kelcore::utility::Guid& inOldID, const IClipRef& inClip) override;
    void ClearChildClipIDs() override { mChildClipIDs.Clear(); }

    bool IsInPointSet(const MediaType& inMediaType) const override;
    bool IsOutPointSet(const MediaType& inMediaType) const override;
    Time GetMinInPoint(const MediaType& inMediaType) const override;
    Time GetMaxOutPoint(const MediaType& inMediaType) const override;
    Time GetDuration(const MediaType& inMediaType) const override;
    Time GetMaxSourceDuration(const MediaType& inMediaType) const override;
    Time GetMaxCurrentSourceDuration(const MediaType& inMediaType) const override;
    IActionRef CreateSetInPointAction(const MediaType& inMediaType, const Time& inTime) override;
    IActionRef CreateClearInPointAction(const MediaType& inMediaType) override;
    IActionRef CreateSetOutPointAction(const MediaType& inMediaType, const Time& inTime) override;
    IActionRef CreateClearOutPointAction(const MediaType& inMediaType) override;

    bool HasBoundaries() const override;
    bool GetBoundaries(Time& outStart, Time& outEnd) const override;
    IActionRef CreateSetBoundariesAction(const Time& inStart, const Time& inEnd) override;

    void GetAudioClipChannelGroups(ClipChannelGroups& outGroups) const override { outGroups = mChannelGroups; }
    const ClipChannelGroups& GetChannelGroups() const { return mChannelGroups; }
    IActionRef CreateSetAudioClipChannelGroupsAction(const ClipChannelGroups& inGroups) override;
    bool HasDefaultChannelMapping() const override;

    IMasterClipRef Clone() override { return CloneTakes(true, true); }
    IMasterClipRef CloneTakes(bool inTakeVideo, bool inTakeAudio) override;
    IMasterClipRef CloneTakesWithRange(const Time& inStart, const Time& inEnd, bool inTakeVideo,
                                       bool inTakeAudio) override;
    IMasterClipRef CloneTakesWithInOutRange(bool inTakeVideo, bool inTakeAudio) override;

    void RelinkClipSources(const ClipSourceMap& inSources, const Time& inMarkerOffset, const Time& inDuration,
                           bool inKeepVideo, bool inKeepAudio) override;
    void ReplaceMedia(const std::vector<ORX::InterfaceRef<Deprecated::IMedia>>& inMedia,
                      kelmediatypes::TimeDisplay inTimeDisplay, const kelmediatypes::FrameRate& inVideoFrameRate,
                      const kelmediatypes::FrameRate& inAudioFrameRate, bool inPreserveTimecode) override;

    void FollowRate(ITransaction& transaction, const Deprecated::IMediaStreamRef& inStream, double inStretch) override;

    // Direct setters that announce the change.
    void SetName(const kelcore::UTF16String& inName);
    void SetLoggingInfo(const LoggingInfoRef& inLoggingInfo);
    kelcore::UTF16String GetLoggedName() const;
    void SetLoggedName(const kelcore::UTF16String& inName); // goes with SetName, which tells
    void SetCaptureSettings(const CaptureSettingsRef& inSettings);
    void SetAudioClipChannelGroups(const ClipChannelGroups& inGroups); // and the channels of the cuts, or nothing
    void SetChannelGroups(const ClipChannelGroups& inGroups);          // alone

    void AttachNode(const ORX::ORXUnknownRef& inNode) override;
    void DetachNode(const ORX::ORXUnknownRef& inNode) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;

    void Serialize(Archive& ar) override;
    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

private:
    class MediaReplacement;
    struct StoredForm;
    struct ExchangeStreamsAction;
    struct ExchangeClipsAction;
    struct JoinClipAction { // lets one clip play the same piece as another, at its speed and with its marks
        IClipRef mNewClip, mOldClip;

        void Do() const;
        void Undo() const {}
    };
    struct SetBoundariesAction;
    struct AssignChannelGroupsAction;

    void AddClip(const IClipRef& inClip);
    void RemoveClip(const IClipRef& inClip);
    std::vector<IClipRef> GetClips(const MediaType& inMediaType) const;
    bool IsIDInUse(const kelcore::utility::Guid& inClipID, const MediaType& inMediaType) const;
    std::vector<IClipRef> FindChildClips() const; // their clips, each once, and those on a clipboard or in the history
    std::vector<IClipRef> FindChildClipsInUse() const;
    INodePrivateRef FindNodeInDocument(); // itself, or one of those in use
    IChildClipRef CreateChildClip(const IClipRef& inClip, const kelmediatypes::FrameRate& inFrameRate,
                                  const IMasterClipPrivateRef& inMasterClip) const;
    ORX::InterfaceRef<MasterClip> CreateClone(const MediaType& inMediaType, bool inDuplicateSequences) const;

    ClipChannelGroups DealOutAsPreferred(const std::vector<SourceChannelMapping>& inChannels) const;
    bool IsAsImported(const ClipChannelGroups& inGroups, const std::vector<SourceChannelMapping>& inChannels) const;
    std::vector<SourceChannelMapping> AddSoundOfCut(AudioClip& inCut);
    void SyncAudioClipsToMedia(const IClipRef& inClip); // after a change of one of its clips
    void FollowNewMedia(const SoundSources& inBefore);  // after a replacement
    void FollowSound(const SoundSources& inBefore, const ClipChannelGroups& inGroups);
    void FollowContents(const SoundSources& inBefore);          // the cuts do
    void RecallLostChannels(const ClipChannelGroups& inGroups); // as an older file has them
    ORX::UInt64 FindGroupOf(const AudioClip& inCut) const;
    bool AddMissingStreams(const IClipRef& inChanged);
    SoundSources ListSound() const;
    SoundSources ListSoundOfCuts() const;
    ChannelSource GetSource(const ClipChannel& inChannel) const; // silence for a clip that is not there
    void NotifyBorrowersOf(const IContentRef& inContent) const;

    StoredForm MakeStoredForm() const;
    void TakeStoredForm();

    kelcore::UTF16String mName;
    std::vector<IClipRef> mClips;
    ChildClipIDList mChildClipIDs;
    LoggingInfoRef mLoggingInfo; // replaced and never changed: the history holds older ones
    CaptureSettingsRef mCaptureSettings;
    ClipChannelGroups mChannelGroups;
    ORX::WeakReference mOwner;
    std::set<INodePrivateRef> mAttachedNodes;
    std::shared_ptr<StoredForm> mStored; // while it is read
    bool mIsFromOldFile = false;         // in which several master clips had one media
};
using MasterClipRef = ORX::InterfaceRef<MasterClip>;

} // namespace BE
