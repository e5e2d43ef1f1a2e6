#include <algorithm>

#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "Clip/Clip.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Core/CompoundAction.h"
#include "kelcore/Contract.h"

namespace BE {

namespace {

using SetPlaybackSpeedAction = SetAction<&Clip::GetPlaybackSpeed, &Clip::SetPlaybackSpeed>;
using SetMaintainPitchAction = SetAction<&Clip::GetMaintainAudioPitch, &Clip::SetMaintainAudioPitch>;

// Whether a clip that is in use plays the scene, or an item of the project stands for it.
bool IsNeeded(const ISequenceRef& inScene)
{
    const auto isItem = [](const Node& owner) { return dynamic_cast<const MasterClip*>(&owner) && owner.GetRoot(); };
    const auto needsScene = [&](const Node& player) {
        const auto* const clip = dynamic_cast<const Clip*>(&player);
        return clip && (clip->IsInUse() || clip->HasParent(isItem));
    };
    return dynamic_cast<const Node&>(*inScene).HasParent(
        [&](const Node& content) { return content.HasParent(needsScene); });
}

// A scene whose item was deleted comes into use with the first clip that plays it, and leaves with the last one.
struct SetClipInUseAction : SetAction<&Clip::IsInUse, &Clip::SetInUse> {
    void Commit(ITransaction& transaction) const
    {
        SetAction::Commit(transaction);
        const ISequenceRef scene = GetSequenceOf(mObject->GetContent());
        const ISequencePrivateRef state(scene);
        if (state && state->IsInUse() != mNewValue && (mNewValue || !IsNeeded(scene)))
            transaction.AddAction(state->CreateSetInUseAction(mNewValue));
    }
};

bool IsFootage(const Clip& inClip)
{
    return inClip.HasParent([](const Node& parent) { return dynamic_cast<const MasterClip*>(&parent); });
}

} // namespace

// Undo keeps native times: at most speeds some of them have no clip time that leads back to them.
//
// A mark of footage takes the other one away when it passes that: a file could not hold them. The points of a cut may
// pass each other on the way of an edit, and its item has the last word.
struct Clip::SetPointAction {
    ClipRef mClip;
    void (Clip::*mSet)(const Time&);
    Time Clip::* mPoint;
    Time mTime;
    Time mSourceEnd; // of before the edit: when it is undone, the speed curve may still be the new one

    void Commit(ITransaction& transaction) const
    {
        const auto undo = RestoreAsItIs(mSourceEnd);
        ((*mClip).*mSet)(mTime);
        transaction.AddUndoable(RestoreAsItIs(mClip->GetNativeSourceEnd()), undo);
        if (!mClip->HasReversedRange() || !IsFootage(*mClip)) return;
        transaction.AddAction(mPoint == &Clip::mInPoint ? mClip->CreateClearOutPointAction()
                                                        : mClip->CreateClearInPointAction());
    }

    std::function<void()> RestoreAsItIs(const Time& inSourceEnd) const
    {
        return [clip = mClip, point = mPoint, time = (*mClip).*mPoint, inSourceEnd, source = mClip->GetSourceEnd()] {
            (*clip).*point = clip->FollowEnd(time, source);
            clip->RebuildTimeTransform(clip->FollowEnd(inSourceEnd, source));
            clip->NotifyClipChanged();
        };
    }
};

// Undo and redo do not mirror the points anew: that would lose an out point that lies behind the end of the source, and
// that end may have moved since, for a nested sequence keeps the greatest length that it ever had.
struct Clip::SetPlayBackwardsAction {
    ClipRef mClip;
    bool mPlayBackwards;

    void Commit(ITransaction& transaction) const
    {
        if (mClip->mPlayBackwards == mPlayBackwards) return;
        const auto undo = RestoreAsItIs();
        mClip->SetPlayBackwards(mPlayBackwards);
        transaction.AddUndoable(RestoreAsItIs(), undo);
    }

    std::function<void()> RestoreAsItIs() const
    {
        return [clip = mClip, isBackwards = mClip->mPlayBackwards, inPoint = mClip->mInPoint,
                outPoint = mClip->mOutPoint, source = mClip->GetSourceEnd()] {
            clip->mPlayBackwards = isBackwards;
            clip->mInPoint = clip->FollowEnd(inPoint, source);
            clip->SetNativeOutPoint(clip->FollowEnd(outPoint, source));
        };
    }
};

// A redo finds the very content again, which is a copy where it is that of a sequence.
struct Clip::ReplaceContentAction {
    ClipRef mClip;
    IContentRef mContent;

    void Commit(ITransaction& transaction) const
    {
        const auto play = [clip = mClip](const IContentRef& inContent) {
            return [=] {
                clip->PlayContent(inContent);
                clip->RebuildTimeTransform();
            };
        };
        const auto undo = play(mClip->mContent);
        mClip->ReplaceContent(mContent);
        transaction.AddUndoable(play(mClip->mContent), undo);
    }
};

IActionRef Clip::CreateSetPlaybackSpeedAction(double inSpeed)
{
    KEL_REQUIRE(inSpeed > 0);
    // Slower, and the clip would last longer than times reach: its out point would lie before its in point.
    const double slowest = std::min(1.0, 2 * (GetNativeSourceEnd() / kelmediatypes::kTime_Max));
    return CreateAction(SetPlaybackSpeedAction{this, std::max(inSpeed, slowest)});
}

IActionRef Clip::CreateSetPlayBackwardsAction(bool inPlayBackwards)
{
    return ComposeActions({CreateAction(SetPlayBackwardsAction{this, inPlayBackwards})});
}

IActionRef Clip::CreateSetMaintainAudioPitchAction(bool inMaintainPitch)
{
    return CreateAction(SetMaintainPitchAction{this, inMaintainPitch});
}

IActionRef Clip::CreateSetInPointAction(const Time& inTime)
{
    return CreateAction(SetPointAction{this, &Clip::SetInPoint, &Clip::mInPoint, inTime, GetNativeSourceEnd()},
                        kKeepDataLock);
}

// On the way through clip time the in point could come out a tick before the frame.
IActionRef Clip::CreateMoveInPointAction(const Time& inOffset)
{
    const Time inPoint = GetNativeInPoint() + ClipToNativeTime(inOffset);
    return CreateAction(
        SetPointAction{this, &Clip::SetNativeInPointWithinSource, &Clip::mInPoint, inPoint, GetNativeSourceEnd()},
        kKeepDataLock);
}

IActionRef Clip::CreateSetOutPointAction(const Time& inTime)
{
    return CreateAction(SetPointAction{this, &Clip::SetOutPoint, &Clip::mOutPoint, inTime, GetNativeSourceEnd()},
                        kKeepDataLock);
}

IActionRef Clip::CreateReplaceContentAction(const IContentRef& inContent)
{
    return CreateAction(ReplaceContentAction{this, inContent});
}

IActionRef Clip::CreateSetInUseAction(bool inIsInUse) { return CreateAction(SetClipInUseAction{{this, inIsInUse}}); }

} // namespace BE
