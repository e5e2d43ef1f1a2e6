#include "Sequence/AudioTrackGroup.h"

#include "AR/AudioWaveform.h"
#include "Audio/AudioPreview.h"
#include "BE/Core/BackendLock.h"
#include "BE/Sequence/AudioTrackMessages.h"
#include "Core/OwnNode.h"
#include "Core/PostProcessContext.h"
#include "Core/StorageResults.h"

using ORX::UInt32;
using ORX::UInt64;

namespace BE {

namespace {

// While one of them is soloed, the others are silent.
template <class Tracks>
void MuteAllButSoloed(const Tracks& inTracks)
{
    const bool hasSolo = std::ranges::any_of(inTracks, [](const auto& each) { return IAudioTrackRef(each)->IsSolo(); });
    for (const auto& each : inTracks) {
        const AudioTrackImplRef track(each);
        const bool isMuted = hasSolo && !track->IsSolo();
        if (track->IsMutedBySolo() != isMuted) track->SetMutedBySolo(isMuted, true);
    }
}

AR::IAudioWaveformGeneratorRef Lock(const ORX::WeakReference& inSource)
{
    return AR::IAudioWaveformGeneratorRef(ORX::LockedWeakReference(inSource));
}

} // namespace

ITrackGroupRef CreateAudioTrackGroup(const kelmediatypes::FrameRate& inFrameRate, MF::AudioChannelType inChannelType,
                                     const TrackGroup::SourceFactoryRef& inSourceFactory)
{
    return AudioTrackGroup::Create(inFrameRate, inChannelType, inSourceFactory);
}

AudioTrackGroupRef AudioTrackGroup::Create(const kelmediatypes::FrameRate& inFrameRate,
                                           MF::AudioChannelType inChannelType, const SourceFactoryRef& inSourceFactory)
{
    const auto group = ORX::NewInstance<AudioTrackGroup>();
    group->Initialize(inFrameRate, inSourceFactory);
    group->SetMasterTrack(AudioMixTrack::Create(kAudioTrackType_Master, inChannelType, inFrameRate));
    group->mMasterTrack->SetID(group->GetNextTrackID());
    return group;
}

// Outputs that form a circle would keep each other alive.
AudioTrackGroup::~AudioTrackGroup()
{
    for (const AudioMixTrackRef& track : GetMixTracks()) {
        if (track->HasSources()) track->GetInlet().RemoveAllSources();
        RemoveChild(INodePrivateRef(track));
    }
}

void AudioTrackGroup::SetMasterTrack(const AudioMixTrackRef& inTrack)
{
    ReplaceChildOfOwnNode(*this, mMasterTrack, inTrack);
}

ITrackGroupRef AudioTrackGroup::Clone()
{
    const auto copy = ORX::NewInstance<AudioTrackGroup>();
    copy->SetMasterTrack(AudioMixTrackRef(mMasterTrack->Clone()));
    copy->CopyFrom(*this);
    for (const IAudioTrackRef& submix : mSubMixTracks)
        copy->AppendSubMixTrack(IAudioTrackRef(TrackRef(submix)->Clone()));
    copy->CopyRouting(*this);
    copy->mAutomationSafeFlags = mAutomationSafeFlags;
    copy->mClipTrackWaveformSources = mClipTrackWaveformSources;
    return copy;
}

// The copy of a track has the ID of its original, and so do the targets of its sends.
void AudioTrackGroup::CopyRouting(const AudioTrackGroup& inSource)
{
    const AudioTracks originals = inSource.GetAllTracks(), copies = GetAllTracks();
    for (std::size_t index = 0; index < copies.size(); ++index) {
        const AudioTrackImplRef& track = copies[index];
        if (const AudioMixTrackRef output = FindMixTrackByID(originals[index]->GetOutputAssignment())) {
            track->SetOutputAssignment(output->GetID());
            output->AddSource(track);
        }
        for (const AudioSendRef& send : track->GetSends())
            if (const AudioMixTrackRef target = FindMixTrackByID(send->GetTargetID())) target->AddSource(send);
        if (track != mMasterTrack) track->SetSolo(originals[index]->IsSolo(), false);
    }
    ApplySolo();
}

IAudioTrackRef AudioTrackGroup::GetSubMixTrack(UInt64 inIndex) const
{
    if (inIndex >= mSubMixTracks.size()) throw exInvalidTrackIndex();
    return mSubMixTracks[inIndex];
}

// A group that is being read may still have others among its submixes, and no master track.
std::vector<AudioMixTrackRef> AudioTrackGroup::GetMixTracks() const
{
    std::vector<AudioMixTrackRef> tracks(mSubMixTracks.begin(), mSubMixTracks.end());
    tracks.push_back(mMasterTrack);
    std::erase(tracks, nullptr);
    return tracks;
}

AudioMixTrackRef AudioTrackGroup::FindMixTrackByID(UInt32 inID) const
{
    if (inID == kAudioTrackID_None) return {};
    if (mMasterTrack->GetID() == inID) return mMasterTrack;
    const auto found = std::ranges::find(mSubMixTracks, inID, &IAudioTrack::GetID);
    return found == mSubMixTracks.end() ? nullptr : AudioMixTrackRef(*found);
}

UInt32 AudioTrackGroup::GetDefaultOutputAssignment(const IAudioTrackRef& inTrack) const
{
    if (inTrack == mMasterTrack) return kAudioTrackID_None;
    const auto found = std::ranges::find(mSubMixTracks, inTrack);
    const auto next = found == mSubMixTracks.end() ? mSubMixTracks.begin() : found + 1;
    return next == mSubMixTracks.end() ? mMasterTrack->GetID() : (*next)->GetID();
}

AudioTracks AudioTrackGroup::GetTracksUpTo(const IAudioTrackRef& inMixTrack) const
{
    AudioTracks tracks(GetClipTracks().begin(), GetClipTracks().end());
    for (auto submix = mSubMixTracks.begin(); submix != mSubMixTracks.end() && *submix != inMixTrack; ++submix)
        tracks.emplace_back(*submix);
    tracks.emplace_back(inMixTrack);
    return tracks;
}

void AudioTrackGroup::InsertClipTrack(const IClipTrackRef& inTrack, UInt64 inIndex)
{
    if (inTrack) AudioClipTrackRef(inTrack)->InvalidateDigests(); // outside a group it heard of no change
    InvalidateDigest();
    TrackGroup::InsertClipTrack(inTrack, inIndex);
    mClipTrackWaveformSources.emplace(mClipTrackWaveformSources.begin() + std::ptrdiff_t(inIndex));
    ApplySolo();
}

void AudioTrackGroup::RemoveClipTrack(UInt64 inIndex)
{
    InvalidateDigest();
    TrackGroup::RemoveClipTrack(inIndex);
    mClipTrackWaveformSources.erase(mClipTrackWaveformSources.begin() + std::ptrdiff_t(inIndex));
    ApplySolo();
}

void AudioTrackGroup::InsertSubMixTrack(const IAudioTrackRef& inSubMixTrack, UInt64 inIndex)
{
    KEL_REQUIRE(inSubMixTrack != NULL);
    const AudioMixTrackRef trackImpl(inSubMixTrack);
    KEL_REQUIRE(trackImpl != NULL);
    KEL_REQUIRE(!IsInGroup(*trackImpl));
    if (inIndex > mSubMixTracks.size()) throw exInvalidTrackIndex();
    AddChild(INodePrivateRef(trackImpl), false);
    mSubMixTracks.insert(mSubMixTracks.begin() + std::ptrdiff_t(inIndex), inSubMixTrack);
    OnSubMixesChanged();
}

void AudioTrackGroup::RemoveLastSubMixTrack()
{
    KEL_REQUIRE(mSubMixTracks.size() > 0);
    RemoveSubMixTrack(mSubMixTracks.size() - 1);
}

void AudioTrackGroup::RemoveSubMixTrack(UInt64 inIndex)
{
    RemoveChild(INodePrivateRef(GetSubMixTrack(inIndex)));
    mSubMixTracks.erase(mSubMixTracks.begin() + std::ptrdiff_t(inIndex));
    OnSubMixesChanged();
}

void AudioTrackGroup::OnSubMixesChanged()
{
    for (std::size_t index = 0; index < mSubMixTracks.size(); ++index) TrackRef(mSubMixTracks[index])->SetIndex(index);
    InvalidateDigest();
    ApplySolo();
    SendMessage(AudioTrackGroupStructureChangedMessage(this));
}

void AudioTrackGroup::SetAutomationSafeFlags(ORX::UInt32 inFlags)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    mAutomationSafeFlags = inFlags;
}

void AudioTrackGroup::SetTrackSolo(const IAudioTrackRef& inTrack, bool inIsSolo)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    AudioTrackImplRef(inTrack)->SetSolo(inIsSolo, true);
    InvalidateDigest();
    ApplySolo();
}

void AudioTrackGroup::ApplySolo()
{
    MuteAllButSoloed(GetClipTracks());
    MuteAllButSoloed(mSubMixTracks);
}

void AudioTrackGroup::SetWaveformSource(const ORX::ORXUnknownRef& inSource, ORX::SInt64 inIndex)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    const ORX::WeakReference source = inSource ? ORX::IWeakReferenceCapableRef(inSource)->GetWeakReference() : nullptr;
    if (inIndex == kWholeMix) mMixWaveformSource = source;
    if (UInt64(inIndex) < mClipTrackWaveformSources.size()) mClipTrackWaveformSources[UInt64(inIndex)] = source;
}

AR::IAudioWaveformGeneratorRef AudioTrackGroup::GetMixWaveformSource() const { return Lock(mMixWaveformSource); }

AR::IAudioWaveformGeneratorRef AudioTrackGroup::GetClipTrackWaveformSource(UInt64 inIndex) const
{
    return inIndex < mClipTrackWaveformSources.size() ? Lock(mClipTrackWaveformSources[inIndex]) : nullptr;
}

void AudioTrackGroup::NotifyChanged(const ITrackRef& inTrack, const kelmediatypes::TickTime& inStart,
                                    const kelmediatypes::TickTime& inEnd)
{
    InvalidateDigest();
    TrackGroup::NotifyChanged(inTrack, inStart, inEnd);
}

void AudioTrackGroup::GetChildren(bool inOwnedOnly, NodeList& ioChildren) const
{
    TrackGroup::GetChildren(inOwnedOnly, ioChildren);
    for (const AudioMixTrackRef& track : GetMixTracks()) ioChildren.emplace_back(track);
}

void AudioTrackGroup::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetSelfReference())) return;
    TrackGroup::PostProcess(ioContext);
    for (const AudioMixTrackRef& track : GetMixTracks()) track->PostProcess(ioContext);
}

void AudioTrackGroup::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    if (GetFrameRate() <= kelmediatypes::kFrameRate_Zero)
        Initialize(mMasterTrack->GetFrameRate(), inLoadSupport->GetSourceFactory());
    ReplaceLostOutputs();
    TrackGroup::PostLoad(inLoadSupport, ioContext);
    for (const AudioMixTrackRef& track : GetMixTracks()) track->PostLoad(inLoadSupport, ioContext);
    FillInlets();
    if (inLoadSupport->GetLoadMode() == kLoadMode_NewAudioIDs) mID = kelcore::utility::Guid::CreateUnique();
    ApplySolo(); // a file may hold tracks that a solo silenced before its track was removed
    InvalidateDigest();
    RegisterPreviews(inLoadSupport->GetLoadMode() == kLoadMode_KeepAudioPreviews);
}

void AudioTrackGroup::Serialize(Archive& ar)
{
    SerializePart(ar);
    ar.Items("SubMixTracks", "SubMixTrack", mSubMixTracks);
    ar.Ref("MasterTrack", mMasterTrack);
    auto flags = ORX::SInt32(mAutomationSafeFlags);
    ar.Value("AutomationSafeFlags", flags);
    if (ar.IsReading()) mAutomationSafeFlags = UInt32(flags);
    ar.Value("ID", mID);
    SerializePreviewItems(ar, "TrackPreviews", "TrackPreview", mTrackPreviews,
                          [this] { return CollectTrackPreviewItems(); });
    if (ar.Version() >= 5)
        SerializePreviewItems(ar, "MulticamPreviews", "MulticamPreview", mMulticamPreviews,
                              [this] { return CollectMulticamPreviewItems(); });
    ar.AfterRead([this] { AdoptReadMixTracks(); });
}

void AudioTrackGroup::AdoptReadMixTracks()
{
    std::erase_if(mSubMixTracks, [&](const auto& track) { return !AudioMixTrackRef(track) || track == mMasterTrack; });
    std::erase(mTrackPreviews, nullptr);
    std::erase(mMulticamPreviews, nullptr);
    if (!mMasterTrack) ReplaceLostMasterTrack();
    for (const AudioMixTrackRef& track : GetMixTracks()) AddChild(INodePrivateRef(track), false);
    for (std::size_t index = 0; index < mSubMixTracks.size(); ++index) TrackRef(mSubMixTracks[index])->SetIndex(index);
    mClipTrackWaveformSources.resize(GetClipTrackCount());

    if (!std::ranges::all_of(GetClipTracks(), [](const auto& track) { return bool(AudioClipTrackRef(track)); }))
        throw exIllegalData(u"One of the audio tracks is no audio track.");
}

// What is last in the mix still pans to the layout of the lost one.
void AudioTrackGroup::ReplaceLostMasterTrack()
{
    if (GetFrameRate().GetTicksPerFrame() <= 0) throw exIllegalData(u"The audio tracks have no master track.");
    LogFault("A sequence lacks its master track, and gets a new one.");
    const auto layout = [](const auto& tracks) {
        const auto panner = tracks.empty() ? nullptr : AudioTrackImplRef(tracks.back())->GetPanProcessor();
        return panner ? panner->GetOutputChannelType() : MF::kAudioChannelType_Stereo;
    };
    mMasterTrack =
        AudioMixTrack::Create(kAudioTrackType_Master,
                              mSubMixTracks.empty() ? layout(GetClipTracks()) : layout(mSubMixTracks), GetFrameRate());
    mMasterTrack->SetID(GetNextTrackID());
}

//  track -> lost submix,  master   ->   track -> master
void AudioTrackGroup::ReplaceLostOutputs()
{
    for (const AudioTrackImplRef& track : GetAllTracks()) {
        const UInt32 output = track->GetOutputAssignment();
        if (output == kAudioTrackID_None || FindMixTrackByID(output) || track == mMasterTrack) continue;
        LogFault("The output of a track is lost, so it plays into the master track.");
        track->SetOutputAssignment(mMasterTrack->GetID());
        const IAudioPanProcessorRef panner = track->GetPanProcessor();
        if (panner && panner->GetOutputChannelType() != GetChannelType()) track->SetPanner({}); // it gets one that fits
    }
}

void AudioTrackGroup::FillInlets()
{
    std::map<UInt32, AudioTrackInlet::Sources> sources; // by the ID of what they play into
    for (const AudioTrackImplRef& track : GetAllTracks()) {
        sources[track->GetOutputAssignment()].push_back(track);
        for (const AudioSendRef& send : track->GetSends()) sources[send->GetTargetID()].push_back(send);
    }
    for (const AudioMixTrackRef& track : GetMixTracks()) track->GetInlet().SetSources(sources[track->GetID()]);
}

} // namespace BE
