/*
 * Makes the sequence classes known to the class factory and sets up how pending messages of the
 * same type are merged. The first function ties class IDs to functions that create an empty
 * object, which lets a class be created from its ID alone. The second gives each message type a
 * pooler, and the kind of pooler decides what survives a merge: a range that grows, a list of
 * subjects, or a simple message. The two functions don't depend on each other.
 */
#include "Sequence/SequenceRegistration.h"

#include "BE/Sequence/AudioTrackMessages.h"
#include "BE/Sequence/SequenceMessages.h"
#include "BE/Sequence/TrackMessages.h"
#include "Core/MessagePoolers.h"
#include "ORX/ClassFactory.h"
#include "Sequence/AudioTrackGroup.h"
#include "Sequence/AudioTransitionTrackItem.h"
#include "Sequence/EmptyTrackItem.h"
#include "Sequence/Sequence.h"
#include "Sequence/SequencePreset.h"
#include "Sequence/VideoClipTrack.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Sequence/VideoTrackGroup.h"
#include "Sequence/VideoTransitionTrackItem.h"

namespace BE {

namespace {

// The ranges of both media types grow.
template <class T>
class SequencePooler final : public SimpleMessagePooler<T> {
    // Changes the kept message in place and just reads the sent one. Audio extends audio and video
    // extends video, so the two ranges stay apart and a change of sound isn't reported as one of
    // the picture.
    void Merge(T& ioKept, const T& inSent) const override
    {
        ExtendRange(ioKept.audio, inSent.audio);
        ExtendRange(ioKept.video, inSent.video);
    }
};

} // namespace

// Each call passes the ID, the ID's own name as text, the class name and the creating function.
// The compiler can't check the two texts against the ID, so keep them in step when adding or
// renaming a class.
void RegisterSequenceClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kSequenceClassID, "kSequenceClassID", "Sequence", CreateObject<Sequence>);
    // The ID and the name are the same as in SequencePreset::kClass, under which presets are saved
    // and loaded; change them together.
    RegisterORXClass(kSequencePresetClassID, "kSequencePresetClassID", "SequencePreset", CreateObject<SequencePreset>);
    // Link and PersistentGroup have no header of their own among the includes; their definitions
    // come in through the others. The same goes for the audio clip, mix and inlet classes below.
    RegisterORXClass(kLinkClassID, "kLinkClassID", "Link", CreateObject<Link>);
    RegisterORXClass(kPersistentGroupClassID, "kPersistentGroupClassID", "PersistentGroup",
                     CreateObject<PersistentGroup>);
    RegisterORXClass(kEmptyTrackItemClassID, "kEmptyTrackItemClassID", "EmptyTrackItem", CreateObject<EmptyTrackItem>);
    RegisterORXClass(kVideoClipTrackItemClassID, "kVideoClipTrackItemClassID", "VideoClipTrackItem",
                     CreateObject<VideoClipTrackItem>);
    RegisterORXClass(kVideoTransitionTrackItemClassID, "kVideoTransitionTrackItemClassID", "VideoTransitionTrackItem",
                     CreateObject<VideoTransitionTrackItem>);
    RegisterORXClass(kVideoClipTrackClassID, "kVideoClipTrackClassID", "VideoClipTrack", CreateObject<VideoClipTrack>);
    RegisterORXClass(kVideoTrackGroupClassID, "kVideoTrackGroupClassID", "VideoTrackGroup",
                     CreateObject<VideoTrackGroup>);
    RegisterORXClass(kAudioClipTrackItemClassID, "kAudioClipTrackItemClassID", "AudioClipTrackItem",
                     CreateObject<AudioClipTrackItem>);
    RegisterORXClass(kAudioTransitionTrackItemClassID, "kAudioTransitionTrackItemClassID", "AudioTransitionTrackItem",
                     CreateObject<AudioTransitionTrackItem>);
    RegisterORXClass(kAudioClipTrackClassID, "kAudioClipTrackClassID", "AudioClipTrack", CreateObject<AudioClipTrack>);
    // The mix track and the inlet exist for audio alone; the other audio classes have a video
    // counterpart.
    RegisterORXClass(kAudioMixTrackClassID, "kAudioMixTrackClassID", "AudioMixTrack", CreateObject<AudioMixTrack>);
    RegisterORXClass(kAudioTrackInletClassID, "kAudioTrackInletClassID", "AudioTrackInlet",
                     CreateObject<AudioTrackInlet>);
    RegisterORXClass(kAudioTrackGroupClassID, "kAudioTrackGroupClassID", "AudioTrackGroup",
                     CreateObject<AudioTrackGroup>);
}

// A message type that carries a range needs a pooler that extends it, or a merge could lose part
// of the changed time.
void RegisterSequencePoolers()
{
    AddPooler<RangeMessagePooler<TrackItemChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackItemInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackItemLinkStatusChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackItemGroupStatusChangedMessage>>();
    // Takes messages about single items and gathers them into one about several.
    // ClipTrack::OnChildMessage looks for the plural types, so it relies on this pairing for locks
    // and mutes.
    AddPooler<VectorMessagePooler<TrackItemLockChangedMessage, TrackItemsLockChangedMessage>>();
    AddPooler<VectorMessagePooler<TrackItemMuteChangedMessage, TrackItemsMuteChangedMessage>>();

    AddPooler<RangeMessagePooler<TrackChangedMessage>>();
    AddPooler<RangeMessagePooler<TrackInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackLockChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackSyncLockChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackMuteChangedMessage>>();

    AddPooler<RangeMessagePooler<TrackGroupChangedMessage>>();
    AddPooler<RangeMessagePooler<TrackGroupInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackGroupStructureChangedMessage>>();
    AddPooler<SimpleMessagePooler<AudioTrackAssignedMessage>>();
    AddPooler<SimpleMessagePooler<AudioTrackGroupStructureChangedMessage>>();

    // These two carry an audio and a video range in one message, so they use the pooler defined
    // above in place of RangeMessagePooler.
    AddPooler<SequencePooler<SequenceChangedMessage>>();
    AddPooler<SequencePooler<SequenceInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<SequenceStructureChangedMessage>>();
    AddPooler<SimpleMessagePooler<SequenceNameChangedMessage>>();
}

} // namespace BE
