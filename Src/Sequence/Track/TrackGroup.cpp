#include "Sequence/TrackGroup.h"

#include "BE/Sequence/TrackMessages.h"
#include "Sequence/Action/TrackGroupActions.h"
#include "Sequence/Action/TrackRangeActions.h"

namespace BE {

namespace {

struct SetTrackGroupInUseAction : SetAction<&TrackGroup::IsInUse, &TrackGroup::SetInUse> {
    void Commit(ITransaction& transaction) const
    {
        SetAction::Commit(transaction);
        for (const IClipTrackRef& track : mObject->GetClipTracks())
            transaction.AddAction(ClipTrackRef(track)->CreateSetInUseAction(mNewValue));
    }
};

} // namespace

TrackGroup::TrackGroup() : Node("TrackGroup") {}
TrackGroup::~TrackGroup() { RemoveChildNodes(*this, mClipTracks.begin(), mClipTracks.end()); }

void TrackGroup::Initialize(const kelmediatypes::FrameRate& inFrameRate, const SourceFactoryRef& inSourceFactory)
{
    mFrameRate = inFrameRate;
    mSourceFactory = inSourceFactory;
}

void TrackGroup::CopyFrom(const TrackGroup& inSource)
{
    CopyPersistentProperties(inSource);
    Initialize(inSource.mFrameRate, inSource.mSourceFactory);
    mNextTrackID = inSource.mNextTrackID; // the copies keep their IDs
    for (const IClipTrackRef& track : inSource.mClipTracks) AppendClipTrack(IClipTrackRef(TrackRef(track)->Clone()));
}

void TrackGroup::CollectItems(std::vector<ITrackItemRef>& ioItems) const
{
    for (const IClipTrackRef& track : mClipTracks) ClipTrackRef(track)->CollectItems(ioItems);
}

void TrackGroup::FinishCopy(const ISequenceRef& inSequence, const ORX::InterfaceRef<ITrackItemGroup>& inCopiedItems)
{
    for (const IClipTrackRef& track : mClipTracks) TrackRef(track)->RemapCopiedItems(inCopiedItems, inSequence);
}

TrackGroup::Time TrackGroup::GetEnd() const
{
    Time end;
    for (const IClipTrackRef& track : mClipTracks) end = std::max(end, ITrackRef(track)->GetEnd());
    return end;
}

IClipTrackRef TrackGroup::GetClipTrack(ORX::UInt64 inIndex) const
{
    if (inIndex >= mClipTracks.size()) throw exInvalidTrackIndex();
    return mClipTracks[inIndex];
}

IActionRef TrackGroup::CreateAppendClipTrackAction(const IClipTrackRef& inClipTrack)
{
    return CreateAction(TrackGroupAppendClipTrackAction{this, ClipTrackRef(inClipTrack)});
}

IActionRef TrackGroup::CreateInsertClipTrackAction(const IClipTrackRef& inClipTrack, ORX::UInt64 inIndex)
{
    return CreateAction(TrackGroupInsertClipTrackAction{this, ClipTrackRef(inClipTrack), inIndex});
}

IActionRef TrackGroup::CreateRemoveClipTrackAction(ORX::UInt64 inIndex)
{
    return CreateAction(TrackGroupRemoveClipTrackAction{this, inIndex});
}

IActionRef TrackGroup::CreateRippleAction(const RippleStarts& inStarts, const Time& inPosition, const Time& inOffset)
{
    return CreateAction(TrackGroupRippleAction{this, inStarts, inPosition, inOffset});
}

IActionRef TrackGroup::CreateLiftAction(const Time& inStart, const Time& inEnd, const std::vector<bool>& inTracks)
{
    return CreateAction(TrackGroupLiftAction{this, inStart, inEnd, inTracks});
}

IActionRef TrackGroup::CreateSetInUseAction(bool inIsInUse)
{
    return CreateAction(SetTrackGroupInUseAction{{this, inIsInUse}});
}

bool TrackGroup::IsInGroup(const Node& inTrack)
{
    return std::ranges::any_of(inTrack.GetParents(),
                               [](const Node* parent) { return dynamic_cast<const TrackGroup*>(parent); });
}

void TrackGroup::InsertClipTrack(const IClipTrackRef& inTrack, ORX::UInt64 inIndex)
{
    KEL_REQUIRE(inTrack != NULL);
    const ClipTrackRef trackImpl(inTrack);
    KEL_REQUIRE(trackImpl != NULL);
    KEL_REQUIRE(!IsInGroup(*trackImpl));
    if (inIndex > mClipTracks.size()) throw exInvalidTrackIndex();
    mClipTracks.insert(mClipTracks.begin() + std::ptrdiff_t(inIndex), inTrack);
    AddChild(trackImpl, false);
    RenumberFrom(inIndex);
    SendMessage(TrackGroupStructureChangedMessage(this));
}

void TrackGroup::RemoveLastClipTrack()
{
    KEL_REQUIRE(mClipTracks.size() > 0);
    RemoveClipTrack(mClipTracks.size() - 1);
}

void TrackGroup::RemoveClipTrack(ORX::UInt64 inIndex)
{
    RemoveChild(INodePrivateRef(GetClipTrack(inIndex)));
    mClipTracks.erase(mClipTracks.begin() + std::ptrdiff_t(inIndex));
    RenumberFrom(inIndex);
    SendMessage(TrackGroupStructureChangedMessage(this));
}

void TrackGroup::RenumberFrom(std::size_t inIndex)
{
    for (std::size_t i = inIndex; i < mClipTracks.size(); ++i) TrackRef(mClipTracks[i])->SetIndex(i);
}

void TrackGroup::NotifyChanged(const ITrackRef&, const Time& inStart, const Time& inEnd)
{
    SendMessage(TrackGroupChangedMessage(this, inStart, inEnd));
}

void TrackGroup::NotifyInfoChanged(const ITrackRef&, const Time& inStart, const Time& inEnd)
{
    SendMessage(TrackGroupInfoChangedMessage(this, inStart, inEnd));
}

void TrackGroup::OnChildMessage(const ORX::Message& inMessage)
{
    if (const auto* changed = ORX::MessageAs<TrackChangedMessage>(inMessage))
        NotifyChanged(changed->subject, changed->start, changed->end);
    else if (const auto* info = ORX::MessageAs<TrackInfoChangedMessage>(inMessage))
        NotifyInfoChanged(info->subject, info->start, info->end);
}

void TrackGroup::GetChildren(bool, NodeList& ioChildren) const
{
    for (const IClipTrackRef& track : mClipTracks) ioChildren.emplace_back(track);
}

void TrackGroup::PreProcess(PreProcessContext& ioContext)
{
    for (const IClipTrackRef& track : mClipTracks) ITrackPrivateRef(track)->PreProcess(ioContext);
}

void TrackGroup::PostProcess(PostProcessContext& ioContext)
{
    for (const IClipTrackRef& track : mClipTracks) ITrackPrivateRef(track)->PostProcess(ioContext);
}

void TrackGroup::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    mIsInUse = true;
    for (const IClipTrackRef& track : mClipTracks) ITrackPrivateRef(track)->PostLoad(inLoadSupport, ioContext);
    mSourceFactory = inLoadSupport->GetSourceFactory();
}

void TrackGroup::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("TrackGroup", 1);
    Node::SerializePart(ar);
    ar.Value("FrameRate", mFrameRate);
    ar.Items("Tracks", "Track", mClipTracks);
    ar.Value("NextTrackID", mNextTrackID);
    ar.AfterRead([this] { AdoptReadTracks(); });
}

// One track that a damaged file has lost must not take the others with it. Edits find the track of an item by its
// index, so that is the position whatever the file says.
void TrackGroup::AdoptReadTracks()
{
    std::erase(mClipTracks, nullptr);
    RenumberFrom(0);
    AddChildNodes(*this, mClipTracks.begin(), mClipTracks.end());
}

} // namespace BE
