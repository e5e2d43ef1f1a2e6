/*
 * Gives the checks of track lists one interface over two kinds of track. The base creates a
 * sequence and picks its group for a media type; the checks then use Append, Insert and Remove to
 * change the list, and GetCount and Get to see the outcome. The derived classes route these calls
 * to the sequence's editor or to the audio group, both taken from what the base holds.
 */
#pragma once
#include "BE/Sequence/ISequence.h"
#include "TestCode/Sequence/SequenceTestUtils.h"

namespace BE::SequenceTestUtils {

// One list of tracks of a new sequence. Clip tracks and submixes come and go by the same rules, and are checked alike.
class TrackRoster {
public:
    using Tracks = std::vector<ITrackRef>;

    virtual ~TrackRoster() = default;
    virtual ORX::UInt64 GetCount() const = 0;
    virtual ITrackRef Get(ORX::UInt64 inIndex) const = 0;
    virtual ITrackRef Make() const = 0;

    const ITrackGroupRef& GetGroup() const { return mGroup; }
    Tracks AppendNew(int inCount) const;
    bool Holds(const Tracks& inTracks) const; // these and no others, each with its position as its index

    void CheckAppending() const;
    void CheckInserting() const;
    void CheckRemoving() const;

protected:
    explicit TrackRoster(const Guid& inMediaType);
    // This and the next two only create actions; the list changes when an executor runs them.
    virtual IActionRef Append(const ITrackRef& inTrack) const = 0;
    virtual IActionRef Insert(const ITrackRef& inTrack, ORX::UInt64 inIndex) const = 0;
    virtual IActionRef Remove(ORX::UInt64 inIndex) const = 0;

    // Has to stay ahead of mGroup, which is initialised from it, as members are initialised in the
    // order of declaration.
    const ISequenceRef mSequence;
    const ITrackGroupRef mGroup;
};

class ClipTrackRoster final : public TrackRoster {
public:
    explicit ClipTrackRoster(const Guid& inMediaType) : TrackRoster(inMediaType) {}
    ORX::UInt64 GetCount() const override { return mGroup->GetClipTrackCount(); }
    ITrackRef Get(ORX::UInt64 inIndex) const override { return ITrackRef(mGroup->GetClipTrack(inIndex)); }
    ITrackRef Make() const override;

private:
    IActionRef Append(const ITrackRef& inTrack) const override;
    IActionRef Insert(const ITrackRef& inTrack, ORX::UInt64 inIndex) const override;
    IActionRef Remove(ORX::UInt64 inIndex) const override;

    // The base is constructed before this member, so mSequence is already set here.
    const ISequenceEditorRef mEditor{mSequence};
};

class SubMixRoster final : public TrackRoster {
public:
    // The media type is fixed, as mAudio is made from the group and needs the audio one.
    SubMixRoster() : TrackRoster(kMediaType_Audio) {}
    ORX::UInt64 GetCount() const override { return mAudio->GetNumSubMixTracks(); }
    ITrackRef Get(ORX::UInt64 inIndex) const override { return ITrackRef(mAudio->GetSubMixTrack(inIndex)); }
    ITrackRef Make() const override;

private:
    IActionRef Append(const ITrackRef& inTrack) const override;
    IActionRef Insert(const ITrackRef& inTrack, ORX::UInt64 inIndex) const override;
    IActionRef Remove(ORX::UInt64 inIndex) const override { return mAudio->CreateRemoveSubMixTrackAction(inIndex); }

    const IAudioTrackGroupRef mAudio{mGroup};
};

} // namespace BE::SequenceTestUtils
