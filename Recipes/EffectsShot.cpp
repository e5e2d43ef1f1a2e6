#include "EffectsShot.h"

#include "BE/Component/IComponent.h"
#include "BE/Component/IComponentChain.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

void TakeEffectsShot::Commit(ITransaction& transaction) const
{
    TickTime pieceStart, pieceEnd; // of a subclip, whose times count from there
    ClipOf(ITrackItemRef(mCut))->GetContent()->GetBoundaries(pieceStart, pieceEnd);
    const TickTime offset = pieceStart - mStart;

    // ReplaceMasterClip has no undo. So a copy of the cut takes the shot, and the cut takes the clip of the copy.
    const IClipTrackItemRef copy(ITrackItemRef(mCut)->Clone());
    IClipTrackItem::StreamMap noSound;
    ExpectSuccess(copy->ReplaceMasterClip(mShot, offset, {}, /*apply duration*/ false, noSound), "a shot");
    const IChildClipRef clip = copy->GetChildClip()->Clone();
    const IActionRef play = mCut->CreateSetChildClipAction(clip); // it has the markers of the old clip now
    ExecuteActionWithoutUndoOrNotification(
        IMarkerOwnerRef(clip->GetClip())->GetMarkers()->CreateOffsetMarkersWithNativeTimeAction(offset));
    transaction.AddAction(play);

    const MF::ITimeTransformRef old = MF::CreateTimeTransform(kTime_Zero, 1, kTime_Min, kTime_Max);
    const MF::ITimeTransformRef now = MF::CreateTimeTransform(offset, 1, kTime_Min, kTime_Max);
    std::vector<IComponentRef> effects;
    IComponentOwnerRef(mCut)->GetComponentChain()->GetComponents(effects);
    for (const IComponentRef& effect : effects) transaction.AddAction(effect->TransformKeyframes(old, now));
}
