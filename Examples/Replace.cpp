#include "Replace.h"

#include <algorithm>

#include "BE/Clip/IAudioClip.h"
#include "Expect.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// The clip plays another take, and the same microphone. For a take can have the sounds of a camera and of a recorder,
// and the user can have chosen one for a clip. If the new take has other channels, the clip gets those of a new cut.
void RetargetSound(const IChildClipRef& ioSound, const IMasterClipRef& inTake)
{
    const IMasterClipRef oldTake = ioSound->GetMasterClip();
    const IAudioClipRef clip(ioSound->GetClip());
    ClipChannelGroups oldGroups, groups; // such as two mono files that are one stereo clip
    oldTake->GetAudioClipChannelGroups(oldGroups);
    inTake->GetAudioClipChannelGroups(groups);
    const ORX::UInt64 group = clip->GetSecondaryIndex();
    Expect(group < groups.size(), "a take with as many sounds");
    const std::vector<ClipChannel>& channels = groups[group].mChannels;
    const bool isAlike = groups[group] == oldGroups.at(group);

    const auto first = ORX::UInt32(channels.front().mSourceClipIndex);
    ContentIndexMap sounds{{ioSound->GetClip()->GetContent(), first}}; // each clip of a nested scene has its own
    for (ORX::UInt32 i = 0; i < oldTake->GetClipCount(kMediaType_Audio); ++i)
        if (!isAlike || i < inTake->GetClipCount(kMediaType_Audio))
            sounds.emplace(oldTake->GetClip(kMediaType_Audio, i)->GetContent(), isAlike ? i : first);
    ExpectSuccess(ioSound->Retarget(inTake, sounds), "a take with the same microphone");

    for (ORX::UInt32 i = 0; !isAlike && i < AR::ChannelCountOf(clip->GetChannelType()); ++i) {
        const auto& [source, channel] = channels[std::min<std::size_t>(i, channels.size() - 1)];
        const IContentRef sound = inTake->GetClip(kMediaType_Audio, ORX::UInt32(source))->GetContent();
        ExecuteActionWithoutUndoOrNotification(clip->CreateAssignSecondaryContentAction(sound, channel, i));
    }
}

} // namespace

void Replace::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    for (const ITrackItemRef& item : ItemsOf(editor->CopyEditableSelection(SelectShot(mSequence, mClip)))) {
        const IChildClipRef clip = IClipTrackItemRef(item)->GetChildClip()->Clone();
        if (item->GetMediaType() == kMediaType_Audio)
            RetargetSound(clip, mMasterClip);
        else
            ExpectSuccess(clip->Retarget(mMasterClip, {}), "a master clip with pictures");
        transaction.AddAction(IClipTrackItemRef(item)->CreateSetChildClipAction(clip));
    }
}
