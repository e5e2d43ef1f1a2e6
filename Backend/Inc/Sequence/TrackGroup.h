#pragma once
#include "BE/Host/AudioPreview.h"
#include "BE/Sequence/ITrackGroup.h"
#include "Core/Node.h"
#include "ORX/Values.h"
#include "Sequence/ITrackGroupPrivate.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

struct ISequence;
struct ITrackItemGroup;

// The base of the video and the audio tracks of a sequence. The clip tracks are child nodes, and the index of each is
// its position.
class TrackGroup : public ITrackGroup, public ITrackGroupPrivate, public Node {
    ORX_PART(TrackGroup, ITrackGroup, TrackGroup, ITrackGroupPrivate, Node)
    ORX_INTERFACE_ID(TrackGroup, "0afefb53-1503-45b0-8603-9a71bd1173ae")
    using Guid = kelcore::utility::Guid;
    using SourceFactoryRef = ORX::InterfaceRef<Deprecated::ISourceFactory>;

    TrackGroup();
    ~TrackGroup() override;

    kelmediatypes::FrameRate GetFrameRate() const override { return mFrameRate; }
    Time GetEnd() const override;
    std::size_t GetClipTrackCount() const final { return mClipTracks.size(); }
    const ClipTrackList& GetClipTracks() const final { return mClipTracks; }
    ClipTrackList& GetClipTracks() final { return mClipTracks; }
    ClipTrackList CopyClipTracks() const final { return mClipTracks; }
    IClipTrackRef GetClipTrack(ORX::UInt64 inIndex) const final;
    const SourceFactoryRef& GetSourceFactory() const { return mSourceFactory; }

    ORX::UInt32 GetNextTrackID() { return mNextTrackID++; } // undo does not take it back

    IActionRef CreateAppendClipTrackAction(const IClipTrackRef& inClipTrack) override;
    IActionRef CreateInsertClipTrackAction(const IClipTrackRef& inClipTrack, ORX::UInt64 inIndex) override;
    IActionRef CreateRemoveClipTrackAction(ORX::UInt64 inIndex) override;
    IActionRef CreateRippleAction(const RippleStarts& inStarts, const Time& inPosition, const Time& inOffset) override;
    IActionRef CreateLiftAction(const Time& inStart, const Time& inEnd, const std::vector<bool>& inTracks) override;

    // The halves of undo steps. Appending is inserting at the count, so a derived class overrides two of the four.
    void AppendClipTrack(const IClipTrackRef& inTrack) override { InsertClipTrack(inTrack, mClipTracks.size()); }
    void InsertClipTrack(const IClipTrackRef& inTrack, ORX::UInt64 inIndex) override;
    void RemoveLastClipTrack() override;
    void RemoveClipTrack(ORX::UInt64 inIndex) override;

    IActionRef CreateSetInUseAction(bool inIsInUse) override;
    void SetInUse(bool inIsInUse) override { mIsInUse = inIsInUse; }
    bool IsInUse() const override { return mIsInUse; }

    Guid GetSequenceID() const { return mSequenceID; }
    void SetSequenceID(const Guid& inID) override { mSequenceID = inID; }
    Guid GetPreviewFormatIdentifier() const { return mPreviewFormatIdentifier; }
    void SetPreviewFormatIdentifier(const Guid& inIdentifier) override { mPreviewFormatIdentifier = inIdentifier; }

    // For the copy of a sequence, which gathers the items of all its groups, and then lets each group finish.
    void CollectItems(std::vector<ITrackItemRef>& ioItems) const; // appends, track by track
    void FinishCopy(const ORX::InterfaceRef<ISequence>& inSequence,
                    const ORX::InterfaceRef<ITrackItemGroup>& inCopiedItems);

    void NotifyChanged(const ITrackRef& inTrack, const Time& inStart, const Time& inEnd) override;
    void NotifyInfoChanged(const ITrackRef& inTrack, const Time& inStart, const Time& inEnd) override;

    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void SerializePart(Archive& outer) override;

protected:
    // A track has one place. In a second one it would be saved twice, and moved twice by each ripple.
    static bool IsInGroup(const Node& inTrack);
    void Initialize(const kelmediatypes::FrameRate& inFrameRate, const SourceFactoryRef& inSourceFactory);
    void CopyFrom(const TrackGroup& inSource); // appends a clone of each track through AppendClipTrack

private:
    void RenumberFrom(std::size_t inIndex);
    void AdoptReadTracks();

    kelmediatypes::FrameRate mFrameRate;
    ClipTrackList mClipTracks;
    ORX::UInt32 mNextTrackID = 1;
    bool mIsInUse = false;
    Guid mSequenceID, mPreviewFormatIdentifier;
    SourceFactoryRef mSourceFactory;
};
using TrackGroupRef = ORX::InterfaceRef<TrackGroup>;

// Each stands with the class that it makes.
ITrackGroupRef CreateVideoTrackGroup(const kelmediatypes::FrameRate& inFrameRate, const ORX::ParamRect& inFrameRect,
                                     const kelmediatypes::PixelAspectRatio& inPixelAspectRatio,
                                     kelmediatypes::FieldType inFieldType);
ITrackGroupRef CreateAudioTrackGroup(const kelmediatypes::FrameRate& inFrameRate, MF::AudioChannelType inChannelType,
                                     const TrackGroup::SourceFactoryRef& inSourceFactory);

} // namespace BE
