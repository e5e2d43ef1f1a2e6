#include "Replace.h"

#include <algorithm>
#include <tuple>

#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IComponentChain.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Marker/IMarkers.h"
#include "Expect.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// Which sound of the new master clip plays in place of which old one. Without this list the first one would play in
// place of all, such as the camera in place of the recorder.
ContentIndexMap PairSounds(const IChildClipRef& inSound, const IMasterClipRef& inNew)
{
    const IMasterClipRef old = inSound->GetMasterClip();
    ClipChannelGroups oldGroups, newGroups;
    old->GetAudioClipChannelGroups(oldGroups);
    inNew->GetAudioClipChannelGroups(newGroups);
    Expect(oldGroups == newGroups, "footage with the same channels");

    ContentIndexMap sounds;
    for (ORX::UInt32 i = 0; i < old->GetClipCount(kMediaType_Audio); ++i)
        sounds.emplace(old->GetClip(kMediaType_Audio, i)->GetContent(), i);
    sounds.emplace(inSound->GetClip()->GetContent(), 0); // that of a nested scene is not in the list yet
    return sounds;
}

// For so long its end, or the beginning of a backwards clip, would stand still and be silent. The points of that count
// from the end that a nested scene had at first.
TickTime GetMissingFootage(const IClipRef& inClip)
{
    TickTime start = inClip->GetInPoint(), end = inClip->GetOutPoint();
    if (inClip->GetPlayBackwards())
        std::tie(start, end) = std::pair(inClip->GetSourceDuration() - end, inClip->GetSourceDuration() - start);
    return std::max(0_s, -start) + std::max(0_s, end - inClip->GetCurrentSourceDuration());
}

void PlayLater(const IClipRef& inClip, const TickTime& inOffset)
{
    Expect(inClip->GetTimeRemapping()->IsIdentity(), "a shot without a speed curve");
    const double perSecond = (inClip->GetPlayBackwards() ? -1 : 1) / inClip->GetPlaybackSpeed(); // counted from its end
    const TickTime in = inClip->GetInPoint() + inOffset * perSecond, out = inClip->GetOutPoint() + inOffset * perSecond;
    Expect(in >= 0_s, "footage that is long enough");
    ExecuteActionWithoutUndoOrNotification(inClip->CreateSetInPointAction(in));
    ExecuteActionWithoutUndoOrNotification(inClip->CreateSetOutPointAction(out));
}

} // namespace

void Replace::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemGroup::Items shot = ItemsOf(editor->CopyEditableSelection(SelectShot(mSequence, mClip)));
    Expect(!shot.empty(), "a shot that is not locked");
    const IMasterClipRef old = IClipTrackItemRef(mClip)->GetChildClip()->GetMasterClip();
    for (const ITrackItemRef& item : shot) {
        Expect(IClipTrackItemRef(item)->GetChildClip()->GetMasterClip() == old, "no linked clip of other footage");
        const IChildClipRef clip = IClipTrackItemRef(item)->GetChildClip()->Clone();
        const bool isSound = item->GetMediaType() == kMediaType_Audio;
        const ContentIndexMap sounds = isSound ? PairSounds(clip, mMasterClip) : ContentIndexMap();
        ExpectSuccess(clip->Retarget(mMasterClip, sounds), "footage with pictures and sound");
        if (mOffset != 0_s) PlayLater(clip->GetClip(), mOffset);
        Expect(GetMissingFootage(clip->GetClip()) <= GetMissingFootage(ClipOf(item)), "footage that is long enough");

        const IActionRef play = IClipTrackItemRef(item)->CreateSetChildClipAction(clip); // it has the old notes now
        ExecuteActionWithoutUndoOrNotification(
            IMarkerOwnerRef(clip->GetClip())->GetMarkers()->CreateOffsetMarkersWithNativeTimeAction(mOffset));
        transaction.AddAction(play);
        transaction.AddAction(IComponentOwnerRef(item)->GetComponentChain()->CreateOffsetKeyframesAction(mOffset));
    }
}
