/*
 * Stores clips and brings them back into a usable state, including those written by older
 * versions. SerializePart moves the fields, FinishReading repairs what depends on the content, and
 * PostLoad finishes a project load once the contents have loaded. The time transform is not stored
 * but rebuilt from the points, speed and content. Reading also takes the clip out of the registry
 * and enters it again under the ID it has read.
 */
#include <cmath>

#include "BE/Component/ITimeComponentParam.h"
#include "Clip/Clip.h"
#include "Clip/TimeRemapping.h"
#include "Content/IContentPrivate.h"
#include "Core/PostProcessContext.h"

namespace BE {

using kelmediatypes::kTime_Invalid;

void Clip::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("Clip", 14, 2);
    if (ar.IsReading()) {
        // Both steps need the old state: the registry entry is found by the old mClipID, which is
        // overwritten below.
        DetachChildren();
        LeaveRegistry();
    }
    Node::SerializePart(ar);
    MarkerOwner::SerializePart(ar);
    ar.Value("ClipID", mClipID);
    ar.Value("FrameRate", mFrameRate);
    SerializeSpeed(ar);
    ar.ValueOr("InPoint", mInPoint, kTime_Invalid);
    ar.ValueOr("OutPoint", mOutPoint, kTime_Invalid);
    ar.Ref("Source", mContent);
    ar.ValueOr("InUse", mIsInUse, true);
    if (ar.IsWriting()) return;

    EnterRegistry();
    if (bool isReplacement = false; ar.Version() == 6 && ar.Value("Replacement", isReplacement) && isReplacement)
        throw exIncomingObjectVersionTooOld("Clip", ar.Version());
    ar.AfterRead([this] { FinishReading(); });

    // From a stream the content is still to come, and PostLoad builds the transform.
    if (!ar.Reader()) return;
    // The points are converted before the transform is built from them.
    if (ar.Version() < 8 && mPlayBackwards) MirrorPoints(mContent->GetDuration());
    RebuildTimeTransform();
}

void Clip::SerializeSpeed(Archive& ar)
{
    ar.ValueOr("PlaybackSpeed", mSpeed, 1.0);
    if (ar.Version() >= 4) {
        ar.ValueOr("PlayBackwards", mPlayBackwards, false);
    } else if (mSpeed < 0.0) {
        // Before version 4 the sign gave the direction: a stored -2.0 becomes speed 2.0 played
        // backwards.
        mPlayBackwards = true;
        mSpeed = -mSpeed;
    }
    // Comes after the sign is handled, so -0.5 from version 3 becomes 0.5 backwards, but from
    // version 4 on it becomes 1.0. Zero, infinity and NaN also become 1.0.
    if (ar.IsReading() && !(std::isfinite(mSpeed) && mSpeed > 0.0)) mSpeed = 1.0;
    ar.ValueOr("MaintainAudioPitch", mMaintainAudioPitch, false);
    // An identity remapping is not written, so after reading there may be none, and FinishReading
    // creates one.
    if (ar.IsReading() || !mTimeRemapping->IsIdentity()) ar.Ref("TimeRemapping", mTimeRemapping);
    // A remapping from before version 14 is read but then dropped, and FinishReading replaces it
    // with a new one.
    if (ar.Version() < 14) mTimeRemapping = nullptr;
}

void Clip::FinishReading()
{
    KEL_ENSURE(mContent != NULL);
    // A reversed range is replaced by the whole content, from zero to its duration.
    if (HasReversedRange()) {
        mInPoint = kelmediatypes::kTime_Zero;
        mOutPoint = mContent->GetDuration();
    }
    if (!mTimeRemapping || !ITimeComponentParamRef(mTimeRemapping->GetSpeedParam()))
        mTimeRemapping = TimeRemapping::Create();
    AttachChildren();
}

void Clip::PreProcess(PreProcessContext& ioContext)
{
    for (const IContentRef& content : ListContents()) IContentPrivateRef(content)->PreProcess(ioContext);
}

void Clip::PostProcess(PostProcessContext& ioContext)
{
    // A clip can be reached by more than one path, and the mark keeps its contents from being
    // processed twice.
    if (ioContext.MarkVisited(GetSelfReference())) return;
    for (const IContentRef& content : ListContents()) IContentPrivateRef(content)->PostProcess(ioContext);
}

void Clip::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    for (const IContentRef& content : ListContents()) IContentPrivateRef(content)->PostLoad(inLoadSupport, ioContext);
    RebuildTimeTransform(); // only now: the content may have found its source longer than it was stored
    if (inLoadSupport->GetLoadMode() == kLoadMode_KeepIDs) return;

    // The project may be open already, and its clips keep the old IDs.
    const bool wasInUse = mIsInUse;
    // The clip is taken out of use for the call, which is meant for clips not in use, and then
    // gets its earlier state back.
    SetInUse(false);
    RegenerateClipIDIfNotInUse();
    SetInUse(wasInUse);
}

} // namespace BE
