#include "Sequence/Action/ClipItemActions.h"

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Sequence/TrackMessages.h"
#include "Clip/Clip.h"
#include "Content/Nesting.h"
#include "Sequence/Action/TrackItemActions.h"

namespace BE {

using kelmediatypes::TickTime;

void SeedSpeedCurve(ITransaction& transaction, ClipTrackItem& inItem)
{
    const ClipRef clip(inItem.GetClip());
    const ITimeRemappingRef remapping = clip->GetTimeRemapping();
    if (!remapping || !remapping->GetSpeedParam()->HasNoKeyframes()) return;

    clip->BoundSpeedCurve();
    const IComponentParamEditorRef curve(remapping->GetSpeedParam());
    for (const TickTime time : {kelmediatypes::kTime_Zero, clip->GetContent()->GetDuration()}) {
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(time);
        keyframe.SetValue(time.ToSeconds());
        keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Time);
        transaction.AddAction(curve->CreateAddKeyframeAction(keyframe));
    }
}

TrackItemTrimStartAction::TrackItemTrimStartAction(const ClipTrackItemRef& inTrackItem, const TickTime& inStart)
    : mTrackItem(inTrackItem), mStart(inStart)
{
    KEL_REQUIRE(inTrackItem != NULL);
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
}

void TrackItemTrimStartAction::Commit(ITransaction& transaction) const
{
    const TickTime delta = mStart - mTrackItem->GetStart();
    transaction.AddAction(TrackItemSetStartAction{mTrackItem, mStart});
    transaction.AddAction(ClipRef(mTrackItem->GetClip())->CreateMoveInPointAction(delta));
    transaction.AddAction(TrackItemKeepRangeAction{mTrackItem});
}

TrackItemTrimEndAction::TrackItemTrimEndAction(const ClipTrackItemRef& inTrackItem, const TickTime& inEnd)
    : mTrackItem(inTrackItem), mEnd(inEnd)
{
    KEL_REQUIRE(inTrackItem != NULL);
    KEL_REQUIRE(inEnd > kelmediatypes::kTime_Zero);
}

void TrackItemTrimEndAction::Commit(ITransaction& transaction) const
{
    const TickTime delta = mEnd - mTrackItem->GetEnd();
    transaction.AddAction(TrackItemSetEndAction{mTrackItem, mEnd});
    const IClipRef clip = mTrackItem->GetClip();
    transaction.AddAction(clip->CreateSetOutPointAction(clip->GetOutPoint() + delta));
    transaction.AddAction(TrackItemKeepRangeAction{mTrackItem});
}

void TrackItemKeepRangeAction::Commit(ITransaction& transaction) const
{
    const IClipRef clip = mTrackItem->GetClip();
    if (clip->GetNativeOutPoint() > clip->GetNativeInPoint()) return;
    // A sliver of a slow clip may play less than a tick of its source.
    const TickTime least = TickTime::TicksToTime(2) / std::min(clip->GetPlaybackSpeed(), 1.0);
    const TickTime length = std::max(mTrackItem->GetDuration(), least);
    transaction.AddAction(clip->CreateSetOutPointAction(clip->GetInPoint() + length));
}

TrackItemSetChildClipAction::TrackItemSetChildClipAction(const ClipTrackItemRef& inClipTrackItem,
                                                         const IChildClipRef& inChildClip)
    : mClipTrackItem(inClipTrackItem), mChildClip(inChildClip)
{
    KEL_REQUIRE(inClipTrackItem != NULL);
    const IMarkersRef markers = IMarkerOwnerRef(mClipTrackItem->GetClip())->GetMarkers()->Clone();
    IClipPrivateRef(mChildClip->GetClip())->SetMarkers(markers);
}

void TrackItemSetChildClipAction::Commit(ITransaction& transaction) const
{
    RequireNoRing(mChildClip->GetClip()->GetContent(), *mClipTrackItem);
    const IClipRef oldClip = mClipTrackItem->GetClip();
    const bool isInUse = oldClip->IsInUse();
    transaction.AddAction(oldClip->CreateSetInUseAction(false));
    transaction.AddAction(mChildClip->GetClip()->CreateSetInUseAction(isInUse));
    using SetChildClip = SetAction<&ClipTrackItem::GetChildClip, &ClipTrackItem::SetChildClip>;
    transaction.AddAction(SetChildClip{mClipTrackItem, mChildClip});
    SeedSpeedCurve(transaction, *mClipTrackItem);
}

TrackItemSetPlaybackSpeedAction::TrackItemSetPlaybackSpeedAction(const ClipTrackItemRef& inClipTrackItem,
                                                                 double inSpeed)
    : mClipTrackItem(inClipTrackItem), mSpeed(inSpeed)
{
    KEL_REQUIRE(inClipTrackItem != NULL);
}

void TrackItemSetPlaybackSpeedAction::Commit(ITransaction& transaction) const
{
    const IClipRef clip = mClipTrackItem->GetClip();
    const double oldSpeed = clip->GetPlaybackSpeed();
    const double mediaLeft = (clip->GetSourceDuration() - clip->GetInPoint()) / mClipTrackItem->GetDuration();
    const double speed = std::min(mSpeed, oldSpeed * std::max(1.0, mediaLeft)); // no faster than the media lasts
    if (speed == oldSpeed) return;
    transaction.AddAction(clip->CreateSetPlaybackSpeedAction(speed));
    // The in point is in clip time, so it has just changed.
    transaction.AddAction(clip->CreateSetOutPointAction(clip->GetInPoint() + mClipTrackItem->GetDuration()));
}

void SetTrackItemMuted(ClipTrackItem& ioItem, bool inIsMuted)
{
    ioItem.SetMuted(inIsMuted);
    ioItem.SendMessage(TrackItemMuteChangedMessage(&ioItem));
}

} // namespace BE
