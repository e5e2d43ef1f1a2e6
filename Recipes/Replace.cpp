#include "Replace.h"

#include <algorithm>

#include "BE/Component/IComponentOwner.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// Which sound of the new master clip plays in place of which old one. Without this list the first one would play in
// place of all, such as the camera in place of the recorder.
ContentIndexMap PairSounds(const IChildClipRef& inSound, const IMasterClipRef& inNew)
{
    const IMasterClipRef old = inSound->GetMasterClip();
    ClipChannelGroups oldGroups, newGroups;
    old->GetAudioClipChannelGroups(oldGroups);
    inNew->GetAudioClipChannelGroups(newGroups);
    Expect(oldGroups == newGroups, "footage with the same channels, or an overwrite");

    ContentIndexMap sounds;
    for (ORX::UInt32 i = 0; i < old->GetClipCount(kMediaType_Audio); ++i)
        sounds.emplace(old->GetClip(kMediaType_Audio, i)->GetContent(), i);
    sounds.emplace(inSound->GetClip()->GetContent(), 0); // that of a nested scene is not in the list yet
    return sounds;
}

// Whether it shows the same time of its source, or so much later. Where the footage is too short, it stands still.
bool PlaysLater(const IClipRef& inNew, const IClipRef& inOld, const TickTime& inLength, const TickTime& inOffset,
                const TickTime& inFrame)
{
    const auto getPicture = [](const IClipRef& clip, const TickTime& time) {
        return std::clamp(clip->GetTimeTransform()->MapTime(time, false), kTime_Zero,
                          clip->GetContent()->GetCurrentDuration());
    };
    for (TickTime time; time <= inLength; time += inFrame) {
        const TickTime change = getPicture(inNew, time) - getPicture(inOld, time) - inOffset;
        if (std::max(change, -change) > inFrame / 2) return false;
    }
    return true;
}

} // namespace

void Replace::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const IMasterClipRef old = FootageOf(mClip);
    const ITrackItemSelectionRef clips = SelectShot(mSequence, mClip);
    ITrackItemGroup::Items shot = ItemsOf(editor->CopyEditableSelection(clips));
    const ITrackItemGroup::Items pictures = ShotsOf(clips);
    if (!pictures.empty() && FootageOf(pictures.front()) != old) // a recorder is replaced alone
        std::erase_if(shot, [&](const ITrackItemRef& item) { return FootageOf(item) != old; });
    Expect(!shot.empty(), "a shot that is not locked");
    Expect(IsStill(old) || old->ContainsMedia(kMediaType_Audio) || !mMasterClip->ContainsMedia(kMediaType_Audio),
           "footage without sound, or an overwrite with its picture alone"); // nobody would hear its words
    // A still mostly begins an hour into its source, where a take has no pictures.
    const TickTime start = ClipOf(mClip)->GetTimeTransform()->MapTime(kTime_Zero, false);
    const TickTime offset = IsStill(old) && !IsStill(mMasterClip) ? mOffset - start : mOffset;
    for (const ITrackItemRef& item : shot) {
        Expect(FootageOf(item) == old, item->GetMediaType() == kMediaType_Video
                                           ? NameOf(item) + " deleted first, which shows the old take"
                                           : "a locked track for " + NameOf(item) + ", which is linked");
        const bool isSound = item->GetMediaType() == kMediaType_Audio;
        Expect(isSound || mMasterClip->ContainsMedia(kMediaType_Video), "footage with pictures");

        // ReplaceMasterClip has no undo. So a copy takes the new footage, and the shot takes the clip of the copy.
        const IClipTrackItemRef copy(item->Clone());
        ContentIndexMap sounds = isSound ? PairSounds(copy->GetChildClip(), mMasterClip) : ContentIndexMap();
        ExpectSuccess(copy->ReplaceMasterClip(mMasterClip, offset, {}, /*apply duration*/ false, sounds),
                      "footage with pictures and sound");
        const IChildClipRef child = copy->GetChildClip()->Clone();
        const IClipRef clip = child->GetClip(), oldClip = ClipOf(item);
        Expect(PlaysLater(clip, oldClip, item->GetDuration(), offset, TickTime(1, mSequence->GetVideoFrameRate())),
               "footage that is long enough");

        const auto getStart = [](const IClipRef& each) { return each->GetTimeTransform()->MapTime(kTime_Zero, true); };
        const TickTime notesOffset = getStart(clip) - getStart(oldClip);                  // they lie before the curve
        const IActionRef play = IClipTrackItemRef(item)->CreateSetChildClipAction(child); // it has the old notes now
        ExecuteActionWithoutUndoOrNotification(
            IMarkerOwnerRef(clip)->GetMarkers()->CreateOffsetMarkersWithNativeTimeAction(notesOffset));
        transaction.AddAction(play);
        transaction.AddAction(IComponentOwnerRef(item)->GetComponentChain()->CreateOffsetKeyframesAction(offset));
    }
    const bool isShot = !ShotsOf(SelectShot(mSequence, mClip)).empty();
    if (isShot && ShotsOf(mSequence->GetGroup(mClip)).size() > 1) // it was a piece
        LeaveGroup(transaction, mSequence, mClip);
}

} // namespace Recipes
