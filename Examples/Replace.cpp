#include "Replace.h"

#include "BE/Clip/IAudioClip.h"
#include "Expect.h"
#include "Steps.h"

using namespace BE;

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

// Its end, or the beginning of a backwards clip, would stand still and be silent.
bool LacksFootage(const IClipRef& inClip)
{
    return inClip->GetInPoint() < kelmediatypes::kTime_Zero ||
           inClip->GetOutPoint() > inClip->GetCurrentSourceDuration();
}

} // namespace

void Replace::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    for (const ITrackItemRef& item : ItemsOf(editor->CopyEditableSelection(SelectShot(mSequence, mClip)))) {
        const IChildClipRef clip = IClipTrackItemRef(item)->GetChildClip()->Clone();
        const bool isSound = item->GetMediaType() == kMediaType_Audio;
        const ContentIndexMap sounds = isSound ? PairSounds(clip, mMasterClip) : ContentIndexMap();
        ExpectSuccess(clip->Retarget(mMasterClip, sounds), "footage with pictures and sound");
        Expect(!LacksFootage(clip->GetClip()) || LacksFootage(ClipOf(item)), "footage that is long enough");
        transaction.AddAction(IClipTrackItemRef(item)->CreateSetChildClipAction(clip));
    }
}
