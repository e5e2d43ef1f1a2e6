#include "BE/Clip/IAudioClip.h"
#include "BE/Sequence/ITrackItemGroup.h"
#include "BE/Sequence/ITrackItemSelection.h"
#include "BE/Sequence/TrackFactory.h"
#include "Component/DefaultPanProcessor.h"
#include "Core/CompoundAction.h"
#include "Sequence/Audio/AudioChains.h"
#include "Sequence/AudioTrackGroup.h"

using ORX::UInt32;
using ORX::UInt64;

namespace BE {

namespace {

struct AddGeneratorAction {
    AudioMixTrackRef mTarget;
    ORX::ORXUnknownRef mGenerator;

    void Do() const { mTarget->AddSource(mGenerator); }
    void Undo() const { mTarget->RemoveSource(mGenerator); }
};

// Undo puts it back in its place: the mix adds up the sounds in this order, and rounds by it.
struct RemoveGeneratorAction {
    AudioMixTrackRef mTarget;
    ORX::ORXUnknownRef mGenerator;

    void Commit(ITransaction& transaction) const
    {
        AudioTrackInlet& inlet = mTarget->GetInlet();
        const auto place = std::ranges::find(inlet.GetSources(), mGenerator) - inlet.GetSources().begin();
        if (std::size_t(place) == inlet.GetSources().size()) return;
        transaction.AddUndoable([*this] { mTarget->RemoveSource(mGenerator); },
                                [=, *this] { mTarget->GetInlet().InsertSource(mGenerator, place); });
    }
};

using SetTrackPanner = SetAction<&AudioTrackImpl::GetPanProcessor, &AudioTrackImpl::SetPanner>;
using SetOutputAssignment = SetAction<&AudioTrackImpl::GetOutputAssignment, &AudioTrackImpl::SetOutputAssignment>;

// A track without a panner could be saved, but never be loaded again.
IAudioPanProcessorRef CreateFittingPanner(MF::AudioChannelType inFrom, MF::AudioChannelType inTo)
{
    if (inFrom == MF::kAudioChannelType_16 && inTo == inFrom) return DefaultPanProcessor::Create(inFrom);
    const IAudioPanProcessorRef panner = CreatePanProcessor(inFrom, inTo);
    if (!panner) throw eUnknownChannelType();
    return panner;
}

//  track -> old output   ->   track -> new output, through a new panner unless both have one layout
struct AudioTrackGroupAssignAudioTrackAction {
    AudioTrackGroupRef mGroup;
    AudioTrackImplRef mTrack;
    UInt32 mOutputID;

    void Commit(ITransaction& transaction) const
    {
        const AudioMixTrackRef from = mGroup->FindMixTrackByID(mTrack->GetOutputAssignment());
        const AudioMixTrackRef to = mGroup->FindMixTrackByID(mOutputID);
        IAudioPanProcessorRef panner;
        if (to && !(from && from->GetInputChannelType() == to->GetInputChannelType()))
            panner = CreateFittingPanner(mTrack->GetInputChannelType(), to->GetInputChannelType());

        if (from) {
            transaction.AddAction(RemoveGeneratorAction{from, mTrack});
            transaction.AddAction(SetOutputAssignment{mTrack, kAudioTrackID_None});
        }
        if (panner) transaction.AddAction(SetTrackPanner{mTrack, panner});
        if (to) {
            transaction.AddAction(AddGeneratorAction{to, mTrack});
            transaction.AddAction(SetOutputAssignment{mTrack, mOutputID});
        }
    }
};

// The sends of a track come and go with it: an inlet would keep them, and save them, for ever.
template <class GeneratorAction>
struct ForEachSendAction {
    AudioTrackGroupRef mGroup;
    AudioTrackImplRef mTrack;

    void Commit(ITransaction& transaction) const
    {
        for (const AudioSendRef& send : mTrack->GetSends())
            if (const AudioMixTrackRef target = mGroup->FindMixTrackByID(send->GetTargetID()))
                transaction.AddAction(GeneratorAction{target, send});
    }
};

// The position is looked up here, because it changes with every other send that goes.
struct RemoveSendAction {
    AudioTrackGroupRef mGroup;
    IComponentChainRef mChain;
    AudioSendRef mSend;

    void Commit(ITransaction& transaction) const
    {
        if (const AudioMixTrackRef target = mGroup->FindMixTrackByID(mSend->GetTargetID()))
            transaction.AddAction(RemoveGeneratorAction{target, mSend});
        transaction.AddAction(IComponentChainEditorRef(mChain)->CreateRemoveAction(mChain->GetComponentIndex(mSend)));
    }
};

struct AudioTrackGroupInsertSubMixTrackAction {
    AudioTrackGroupRef mGroup;
    IAudioTrackRef mMixTrack;
    std::optional<UInt64> mIndex; // none: behind the last

    void Commit(ITransaction& transaction) const
    {
        const UInt64 index = mIndex.value_or(mGroup->GetNumSubMixTracks());
        transaction.AddAction(TrackRef(mMixTrack)->CreateSetIDAction(mGroup->GetNextTrackID()));
        transaction.AddUndoable([=, *this] { mGroup->InsertSubMixTrack(mMixTrack, index); },
                                [=, *this] { mGroup->RemoveSubMixTrack(index); });
    }
};

struct AudioTrackGroupRemoveSubMixTrackAction {
    AudioTrackGroupRef mGroup;
    UInt64 mIndex;

    void Commit(ITransaction& transaction) const
    {
        const IAudioTrackRef track = mGroup->GetSubMixTrack(mIndex);
        transaction.AddAction(TrackRef(track)->CreateSetIDAction(kAudioTrackID_None));
        transaction.AddUndoable([*this] { mGroup->RemoveSubMixTrack(mIndex); },
                                [=, *this] { mGroup->InsertSubMixTrack(track, mIndex); });
    }
};

// Each new track has the layout of the first clip that is meant for it. An index without a clip is the end.
struct AudioTrackGroupAutoAddTracksAction {
    AudioTrackGroupRef mGroup;
    ITrackItemGroupRef mSelection;

    void Commit(ITransaction& transaction) const
    {
        const UInt64 last = mSelection->GetMaxTrackIndex(MF::kMediaType_Audio);
        for (UInt64 index = mGroup->GetClipTrackCount(); index <= last; ++index) {
            ITrackItemGroup::Items clips;
            mSelection->GetItemsOnTrack(kTrackItemType_Clip, MF::kMediaType_Audio, index, clips);
            if (clips.empty()) return;
            const IAudioClipRef clip(IClipTrackItemRef(clips.front())->GetChildClip()->GetClip());
            transaction.AddAction(mGroup->CreateAppendClipTrackAction(TrackFactory::CreateAudioClipTrack(
                clip->GetChannelType(), mGroup->GetFrameRate(), mGroup->GetSourceFactory())));
        }
    }
};

// A track that has just come into the group feeds the master track.
IActionRef AndConnect(const IActionRef& inAdd, AudioTrackGroup& ioGroup, const ORX::ORXUnknownRef& inTrack)
{
    return ComposeActions(
        {inAdd, ioGroup.CreateAssignAudioTrackAction(IAudioTrackRef(inTrack), ioGroup.GetMasterTrack()->GetID()),
         CreateAction(ForEachSendAction<AddGeneratorAction>{&ioGroup, AudioTrackImplRef(inTrack)})});
}

IActionRef AndDisconnect(const IActionRef& inRemove, AudioTrackGroup& ioGroup, const ORX::ORXUnknownRef& inTrack)
{
    return ComposeActions(
        {inRemove, ioGroup.CreateAssignAudioTrackAction(IAudioTrackRef(inTrack), kAudioTrackID_None),
         CreateAction(ForEachSendAction<RemoveGeneratorAction>{&ioGroup, AudioTrackImplRef(inTrack)})});
}

IActionRef CreateAddSubMixAction(AudioTrackGroup& ioGroup, const IAudioTrackRef& inMixTrack,
                                 std::optional<UInt64> inIndex)
{
    KEL_REQUIRE(inMixTrack != NULL);
    KEL_REQUIRE(IClipTrackRef(inMixTrack) == NULL);
    return AndConnect(CreateAction(AudioTrackGroupInsertSubMixTrackAction{&ioGroup, inMixTrack, inIndex}), ioGroup,
                      inMixTrack);
}

} // namespace

IActionRef AudioTrackGroup::CreateAppendClipTrackAction(const IClipTrackRef& inClipTrack)
{
    return AndConnect(TrackGroup::CreateAppendClipTrackAction(inClipTrack), *this, inClipTrack);
}

IActionRef AudioTrackGroup::CreateInsertClipTrackAction(const IClipTrackRef& inClipTrack, UInt64 inIndex)
{
    return AndConnect(TrackGroup::CreateInsertClipTrackAction(inClipTrack, inIndex), *this, inClipTrack);
}

IActionRef AudioTrackGroup::CreateRemoveClipTrackAction(UInt64 inIndex)
{
    const IActionRef remove = TrackGroup::CreateRemoveClipTrackAction(inIndex);
    return AndDisconnect(remove, *this, GetClipTrack(inIndex));
}

IActionRef AudioTrackGroup::CreateAutoAddTracksAction(const ITrackItemSelectionRef& inSelection)
{
    KEL_REQUIRE(inSelection != NULL);
    return CreateAction(AudioTrackGroupAutoAddTracksAction{this, ITrackItemGroupRef(inSelection)});
}

IActionRef AudioTrackGroup::CreateAppendSubMixTrackAction(const IAudioTrackRef& inMixTrack)
{
    return CreateAddSubMixAction(*this, inMixTrack, std::nullopt);
}

IActionRef AudioTrackGroup::CreateInsertSubMixTrackAction(const IAudioTrackRef& inMixTrack, UInt64 inIndex)
{
    return CreateAddSubMixAction(*this, inMixTrack, inIndex);
}

//  A -> submix -> master,  B -(send)-> submix   ->   A -> master,  B
IActionRef AudioTrackGroup::CreateRemoveSubMixTrackAction(UInt64 inIndex)
{
    const IAudioTrackRef submix = GetSubMixTrack(inIndex);
    const ICompoundActionRef removal = CreateCompoundAction();
    for (const AudioTrackImplRef& track : GetAllTracks()) {
        if (track->GetOutputAssignment() == submix->GetID())
            removal->AddAction(CreateAssignAudioTrackAction(track, track == mMasterTrack ? kAudioTrackID_None
                                                                                         : mMasterTrack->GetID()));
        for (const AudioSendRef& send : track->GetSends())
            if (send->GetTargetID() == submix->GetID())
                removal->AddAction(CreateAction(RemoveSendAction{this, track->GetComponentChain(), send}));
    }
    removal->AddAction(CreateAction(AudioTrackGroupRemoveSubMixTrackAction{this, inIndex}));
    return AndDisconnect(IActionRef(removal), *this, submix);
}

IActionRef AudioTrackGroup::CreateAssignAudioTrackAction(const IAudioTrackRef& inTrack, UInt32 inOutputID)
{
    KEL_REQUIRE(inTrack != NULL);
    KEL_REQUIRE(AudioTrackImplRef(inTrack) != NULL);
    const AudioTrackGroup* const group = AudioTrackImplRef(inTrack)->GetGroup();
    KEL_REQUIRE(!group || group == this); // the mix of another sequence could not be saved without its own
    return CreateAction(AudioTrackGroupAssignAudioTrackAction{this, AudioTrackImplRef(inTrack), inOutputID});
}

//  | old send | fader | meter |   ->   | fader | meter | new send |
IActionRef AudioTrackGroup::CreateAssignSendAction(const IAudioTrackRef& inTrack, UInt32 inSendIndex, UInt32 inTargetID,
                                                   bool inPreFader)
{
    const IComponentChainRef chain = IComponentOwnerRef(inTrack)->GetComponentChain();
    std::vector<IComponentRef> components;
    chain->GetComponents(components);
    const ChainSlot slot{ChainSlot::kSend, ORX::SInt32(inSendIndex)};
    const auto found = std::ranges::find_if(components, [&](const auto& each) { return slot.Holds(each); });
    const AudioSendRef oldSend(found == components.end() ? nullptr : *found);
    const AudioMixTrackRef target = FindMixTrackByID(inTargetID);
    if (oldSend ? oldSend->GetTargetID() == inTargetID : !target) return {};

    const ICompoundActionRef edit = CreateCompoundAction();
    if (oldSend) edit->AddAction(CreateAction(RemoveSendAction{this, chain, oldSend}));
    if (!target) return IActionRef(edit);

    const AudioSendRef send = AudioSend::Create(slot.number, inTargetID);
    send->SetFrameRate(GetFrameRate());
    send->SetChannelType(inTrack->GetChannelType());
    send->SetTargetChannelType(target->GetChannelType());
    send->SetAutomationMode(inTrack->GetAutomationMode());
    std::size_t place = slot.FindPlace(components, inPreFader);
    if (place > std::size_t(found - components.begin())) --place; // the old one has gone by then
    edit->AddAction(IComponentChainEditorRef(chain)->CreateInsertAction(send, place));
    edit->AddAction(CreateAction(AddGeneratorAction{target, send}));
    return IActionRef(edit);
}

} // namespace BE
