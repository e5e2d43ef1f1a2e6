#include "Content/SequenceContent.h"

#include <algorithm>

#include "BE/Content/ContentMessages.h"
#include "BE/Core/SerializationErrors.h"
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "BE/Sequence/SequenceMessages.h"
#include "BE/Sequence/TrackMessages.h"
#include "Core/AnsweredEdit.h"
#include "Core/Archive.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"

namespace BE {

namespace {

using SequenceContentSetIsMulticamAction = SetAction<&SequenceContent::IsMulticam, &SequenceContent::ApplyIsMulticam>;
using SetCameraAction = SetAction<&SequenceContent::GetCamera, &SequenceContent::SetCamera>;

struct SequenceContentSelectTrackIndexAction {
    SequenceContentRef mContent;
    ORX::SInt32 mIndex;

    void Commit(ITransaction& transaction) const
    {
        transaction.AddAction(SetCameraAction{mContent, mContent->FindCamera(mIndex)});
    }
};

} // namespace

SequenceContent::~SequenceContent() { SequenceContent::ClearSource(); }

void SequenceContent::InitSequence(const ISequenceRef& inSequence, const ITrackGroupRef& inTrackGroup)
{
    mOriginalDuration = inSequence->GetEnd();
    SetChild(mSequence, inSequence);
    SetChild(mTrackGroup, inTrackGroup);
}

void SequenceContent::CopyFrom(const SequenceContent& inOther, bool inQuiet)
{
    Content::CopyFrom(inOther);
    SetChild(mSequence, inOther.mSequence, inQuiet);
    SetChild(mTrackGroup, inOther.mTrackGroup, inQuiet);
    TakeCamera(inOther);
}

void SequenceContent::TakeCamera(const SequenceContent& inOther)
{
    mIsMulticam = inOther.mIsMulticam;
    ApplySelectedTrackIndex(inOther.GetSelectedTrackIndex());
    KeepCamera();
}

SequenceContent::Camera SequenceContent::FindCamera(ORX::SInt32 inIndex) const
{
    const auto index = ORX::UInt64(inIndex); // -1 is none of them
    const bool isThere = mIsMulticam && mTrackGroup && index < mTrackGroup->GetClipTrackCount();
    return {inIndex, isThere ? mTrackGroup->GetClipTrack(index) : nullptr};
}

void SequenceContent::SetCamera(const Camera& inCamera)
{
    mCamera = inCamera.track;
    ApplySelectedTrackIndex(inCamera.index);
    SendChanged();
}

void SequenceContent::KeepCamera() { mCamera = FindCamera(GetSelectedTrackIndex()).track; }

// Selects the camera wherever its track lies now. Answers whether it is still there.
bool SequenceContent::FindMovedCamera()
{
    if (!mCamera) return false;
    const ITrackGroup::ClipTrackList& tracks = mTrackGroup->GetClipTracks();
    const auto found = std::ranges::find(tracks, mCamera);
    if (found == tracks.end()) return false;
    ApplySelectedTrackIndex(ORX::SInt32(found - tracks.begin()));
    return true;
}

// When the camera itself has left, the one that took its place goes on, until undo brings the first one back.
void SequenceContent::FollowCamera()
{
    if (FindMovedCamera()) return;
    const Camera next = FindCamera(GetSelectedTrackIndex());
    if (next.track != mCamera && !AnsweredEdit::IsReplay()) AnswerEdit(SetCameraAction{this, next});
}

void SequenceContent::ClearSource()
{
    SetChild(mSequence, {});
    SetChild(mTrackGroup, {});
    mCamera = nullptr;
}

void SequenceContent::Retarget(const ORX::ORXUnknownRef& inNewTarget)
{
    KEL_REQUIRE(inNewTarget != NULL);
    KEL_REQUIRE(ISequenceRef(inNewTarget) != NULL);
    const ISequenceRef sequence(inNewTarget);
    const ITrackGroupRef trackGroup = sequence->GetTrackGroup(GetMediaType());
    KEL_ENSURE_AS(trackGroup != NULL, "mTrackGroup != NULL");
    SetChild(mSequence, sequence);
    SetChild(mTrackGroup, trackGroup);
    KeepCamera();
}

void SequenceContent::GetChildren(bool inOwnedOnly, NodeList& ioChildren) const
{
    Content::GetChildren(inOwnedOnly, ioChildren);
    ioChildren.emplace_back(mSequence);
    ioChildren.emplace_back(mTrackGroup);
}

kelcore::UTF16String SequenceContent::GetName() const { return mSequence->GetName(); }
kelmediatypes::TickTime SequenceContent::GetSourceDuration() const { return mSequence->GetEnd(); }

IActionRef SequenceContent::CreateSetIsMulticamAction(bool inIsMulticam)
{
    return CreateAction(SequenceContentSetIsMulticamAction{this, inIsMulticam});
}

void SequenceContent::ApplyIsMulticam(bool inIsMulticam)
{
    FindMovedCamera(); // a leap through the history tells of the tracks only at its end
    mIsMulticam = inIsMulticam;
    KeepCamera();
    SendChanged();
}

IActionRef SequenceContent::CreateSelectTrackIndexAction(ORX::SInt32 inIndex)
{
    return CreateAction(SequenceContentSelectTrackIndexAction{this, inIndex});
}

void SequenceContent::OnChildMessage(const ORX::Message& inMessage)
{
    if (const auto* change = ORX::MessageAs<SequenceChangedMessage>(inMessage))
        HandleSequenceChanged(*change);
    else if (ORX::MessageAs<SequenceInfoChangedMessage>(inMessage))
        HandleSequenceInfoChanged();
    else if (ORX::MessageAs<TrackGroupStructureChangedMessage>(inMessage))
        FollowCamera(); // what the sequence tells next brings it to the screen
}

void SequenceContent::HandleSequenceChanged(const SequenceChangedMessage& inChange)
{
    const ChangedRange& range = GetMediaType() == kMediaType_Audio ? inChange.audio : inChange.video;
    if (range.end > range.start) {
        SendChanged();
        OnTracksChanged();
    }
    AnswerWithDuration(std::max(mOriginalDuration, inChange.subject->GetEnd())); // the other medium may have moved it
}

void SequenceContent::HandleSequenceInfoChanged() { SendMessage(ContentInfoChangedMessage(this)); }

void SequenceContent::PreProcess(PreProcessContext& ioContext)
{
    if (ioContext.MarkVisited(IContentRef(this))) return;
    Content::PreProcess(ioContext);
    ISequencePrivateRef(mSequence)->PreProcess(ioContext);
}

void SequenceContent::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(IContentRef(this))) return;
    Content::PostProcess(ioContext);
    ISequencePrivateRef(mSequence)->PostProcess(ioContext);
}

void SequenceContent::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(IContentRef(this))) return;
    Content::PostLoad(inLoadSupport, ioContext);
    ISequencePrivateRef(mSequence)->PostLoadWithSupport(inLoadSupport, ioContext);
    OnSequenceLoaded(inLoadSupport);
    if (mOriginalDuration == kelmediatypes::kTime_Invalid) mOriginalDuration = GetCurrentDuration();
}

void SequenceContent::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("SequenceSource", 3);
    if (ar.Version() >= 2)
        Content::SerializePart(ar);
    else
        Node::SerializePart(ar);
    ar.Ref("Sequence", mSequence);
    ar.Value("IsMulticam", mIsMulticam);

    // Stored as 64 bits without a sign, so that -1 has all of them set.
    auto index = ar.IsWriting() ? ORX::UInt64(ORX::SInt64(GetSelectedTrackIndex())) : 0;
    ar.Value("SelectedTrackIndex", index);
    if (ar.IsReading()) ApplySelectedTrackIndex(ORX::SInt32(index));
    ar.AfterRead([this] { AddChild(INodePrivateRef(mSequence), false); });
}

void SequenceContent::TakeTrackGroupOfReadSequence()
{
    const ITrackGroupRef trackGroup = mSequence->GetTrackGroup(GetMediaType());
    if (!trackGroup || trackGroup->GetMediaType() != GetMediaType())
        throw exIllegalData(u"A clip plays tracks that its sequence does not have.");
    SetChild(mTrackGroup, trackGroup);
    KeepCamera();
}

} // namespace BE
