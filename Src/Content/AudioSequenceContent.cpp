/*
 * Lets a sequence be played as the audio content of a clip in another one. CreateRenderer takes
 * the rate of the master track as the target, and CreateAudioRenderer then builds either one mix
 * or a generator for each multicam camera. Both ways use a complete preview if there is one and
 * otherwise render live, one level deeper in the context. Recording is switched off in the shared
 * context while this happens. The shim belongs to the sequence, so creating, cloning, retargeting
 * and clearing each have to keep the two together.
 */
#include "Content/AudioSequenceContent.h"

#include "AR/AudioRendererFactory.h"
#include "Audio/IPreviewedMix.h"
#include "Audio/StackAudioRenderContextDescender.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Content/ContentMessages.h"
#include "BE/Core/SerializationErrors.h"
#include "BE/Media/MediaMessages.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "FileCache/PreviewCache.h"

namespace BE {

using AR::AudioRendererFactory;
using kelmediatypes::FrameRate;

namespace {

// Only the sequence that the user hears records. Those within it play, whatever is armed there: a take would have no
// place in the film.
class PlaybackAlone {
public:
    // The old state is read before it is overwritten, and the destructor restores it on every
    // return path, failures included. Scopes may nest: an inner one finds false and puts false
    // back.
    explicit PlaybackAlone(const AR::IAudioRenderContextRef& inContext)
        : mContext(inContext), mWasRecording(inContext->IsRecording())
    {
        mContext->SetRecording(false);
    }
    ~PlaybackAlone() { mContext->SetRecording(mWasRecording); }
    // A copy would restore the state a second time, perhaps too early.
    PlaybackAlone(const PlaybackAlone&) = delete;
    PlaybackAlone& operator=(const PlaybackAlone&) = delete;

private:
    const AR::IAudioRenderContextRef mContext;
    const bool mWasRecording;
};

// Plays the preview when it is complete, and else what inCreateLive makes, one level deeper.
template <class CreateLive>
ORX::Result CreatePreviewOrLiveRenderer(const AR::IAudioRenderContextRef& inContext, const FrameRate& inRate,
                                        const IAudioPreviewSourceRef& inPreview, CreateLive inCreateLive,
                                        AR::IAudioGeneratorRef& outGenerator)
{
    // A missing preview is treated like an incomplete one. The preview branch returns before the
    // descender exists, so only live rendering goes a level deeper.
    if (inPreview && inPreview->IsComplete(false))
        return AudioRendererFactory::CreateAudioStreamRenderer(inContext, inRate, AR::IAudioSourceRef(inPreview),
                                                               AR::kAllChannels, 1.0, {}, outGenerator);
    const StackAudioRenderContextDescender descender(inContext);
    // The callable is used only during this call, so callers may capture their locals by
    // reference.
    return inCreateLive(outGenerator);
}

} // namespace

AudioSequenceContent::AudioSequenceContent()
{
    ListenToProxyPool();
    ORX::StationUtils::AddListener(PreviewCache::Get()->GetStationName(), this);
}

AudioSequenceContentRef AudioSequenceContent::Create(const ISequenceRef& inSequence,
                                                     const Deprecated::ISourceFactoryRef& inSourceFactory,
                                                     const IAudioTrackGroupRef& inTrackGroup)
{
    const auto content = ORX::NewInstance<AudioSequenceContent>();
    content->InitSequence(inSequence, ITrackGroupRef(inTrackGroup));
    // The shim is looked up by sequence, while the clone below shares the one that its original
    // has.
    content->mShim = AudioSequenceShim::GetForSequence(inSequence);
    content->mSourceFactory = inSourceFactory;
    return content;
}

IContentRef AudioSequenceContent::Clone(bool inQuiet) const
{
    const auto clone = ORX::NewInstance<AudioSequenceContent>();
    clone->CopyFrom(*this, inQuiet);
    clone->mShim = mShim;
    clone->mSourceFactory = mSourceFactory;
    return clone;
}

void AudioSequenceContent::Retarget(const ORX::ORXUnknownRef& inNewTarget)
{
    // The base class has to go first, because the shim is looked up from mSequence, which must
    // already be the new sequence.
    SequenceContent::Retarget(inNewTarget);
    mShim = AudioSequenceShim::GetForSequence(mSequence);
}

void AudioSequenceContent::ClearSource()
{
    SequenceContent::ClearSource();
    // Without this the content would hold on to the shim of a sequence that it no longer has.
    mShim = nullptr;
}

void AudioSequenceContent::Serialize(Archive& ar)
{
    if (ar.Version() < 1) throw exIncomingObjectVersionTooOld("AudioSequenceContent", ar.Version());
    SerializePart(ar);
    // An item is chosen only when writing without a preview. When reading, current stays null, so
    // the archive gets the member itself to fill.
    AudioSourceItemRef current = ar.IsWriting() && !mAudioPreview ? ChooseItemToSave() : nullptr;
    ar.Ref("AudioPreview", current ? current : mAudioPreview);
    ar.Value("OriginalDuration", mOriginalDuration);
    // In version 2 a zero duration is replaced by the invalid time. In other versions a zero stays
    // as it is.
    if (ar.Version() == 2 && mOriginalDuration == kelmediatypes::kTime_Zero)
        mOriginalDuration = kelmediatypes::kTime_Invalid;
    // The track group comes from the sequence, so it is taken only after reading.
    ar.AfterRead([this] { TakeTrackGroupOfReadSequence(); });
}

void AudioSequenceContent::OnMessage(const ORX::Message& inMessage)
{
    // The deletion of all preview files is announced as a change of this content and is not passed
    // to the base class. Other messages are.
    if (ORX::MessageAs<AllPreviewFilesDeletedMessage>(inMessage))
        ExecuteWithMessagePool(ContentInfoChangedMessage(this));
    else
        SequenceContent::OnMessage(inMessage);
}

IAudioTrackGroupRef AudioSequenceContent::GetAudioTracks() const { return IAudioTrackGroupRef(mTrackGroup); }

kelcore::UTF16String AudioSequenceContent::GetMixName() const
{
    kelcore::UTF16String name;
    GetMix()->GetName(name);
    return name;
}

FrameRate AudioSequenceContent::GetMixRate() const
{
    FrameRate rate;
    GetFrameRate(rate);
    return rate;
}

double AudioSequenceContent::GetSpeedRatio(const FrameRate& inTargetRate) const
{
    const FrameRate rate = GetMixRate();
    // Unlike media content, a sequence has no stream speed to multiply by, so the rates alone
    // decide: a mix rate value of 48000 against a target of 96000 gives 0.5.
    return rate == inTargetRate ? 1.0 : rate.GetValue() / inTargetRate.GetValue();
}

ORX::Result AudioSequenceContent::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                                 AR::IAudioGeneratorRef& outGenerator)
{
    return CreateAudioRenderer(inContext, GetAudioTracks()->GetMasterTrack()->GetFrameRate(), outGenerator);
}

ORX::Result AudioSequenceContent::CreateAudioRenderer(const AR::IAudioRenderContextRef& inContext,
                                                      const FrameRate& inTargetRate,
                                                      AR::IAudioGeneratorRef& outGenerator)
{
    const StackAudioRenderContextDescender descender(inContext);
    // Both locals last until the chosen renderer has been made, so the level and the recording
    // state hold for everything created below and are then undone.
    const PlaybackAlone playback(inContext);
    return IsMulticam() ? CreateMulticamRenderer(inContext, inTargetRate, outGenerator)
                        : CreateMixRenderer(inContext, inTargetRate, outGenerator);
}

ORX::Result AudioSequenceContent::CreateMixRenderer(const AR::IAudioRenderContextRef& inContext,
                                                    const FrameRate& inTargetRate, AR::IAudioGeneratorRef& outGenerator)
{
    AR::IAudioGeneratorRef mix;
    const auto createLive = [&](AR::IAudioGeneratorRef& out) { return GetMix()->CreateRenderer(inContext, out); };
    // The preview or live mix is made at the mix rate. The conversion to the target rate and the
    // boundaries come in the content renderer that wraps it.
    const ORX::Result result = CreatePreviewOrLiveRenderer(inContext, GetMixRate(), FindMixPreview(), createLive, mix);
    if (!ORX::ResultSucceeded(result)) return result;
    return AudioRendererFactory::CreateAudioContentRenderer(inContext, GetMixRate(), inTargetRate, mix, HasBoundaries(),
                                                            mStartBoundary, mEndBoundary, {}, outGenerator);
}

// Has all cameras ready, so that the user can switch while it plays.
ORX::Result AudioSequenceContent::CreateMulticamRenderer(const AR::IAudioRenderContextRef& inContext,
                                                         const FrameRate& inTargetRate,
                                                         AR::IAudioGeneratorRef& outGenerator)
{
    // The slots exist from the start, so each camera fills its own by index. One camera that fails
    // ends the whole attempt with its result.
    AR::AudioGenerators cameras(kMulticamCameraCount);
    for (std::size_t camera = 0; camera < cameras.size(); ++camera) {
        const auto createLive = [&](AR::IAudioGeneratorRef& out) {
            return GetAudioTracks()->CreateMulticamRenderer(inContext, camera, out);
        };
        const ORX::Result result = CreatePreviewOrLiveRenderer(inContext, GetMixRate(), FindCameraPreview(camera),
                                                               createLive, cameras[camera]);
        if (!ORX::ResultSucceeded(result)) return result;
    }
    // The selection is passed as a handle and not as a number, so that it can change after the
    // renderer has been made.
    return AudioRendererFactory::CreateAudioContentMulticamRenderer(inContext, GetMixRate(), inTargetRate, cameras,
                                                                    GetSelectedTrackIndexHandle(), HasBoundaries(),
                                                                    mStartBoundary, mEndBoundary, outGenerator);
}

// Beyond the cameras that play there is silence, whatever the track.
ORX::SInt32 AudioSequenceContent::GetSelectedCameraNumber() const
{
    const ORX::SInt32 selected = GetSelectedTrackIndex();
    // The cast also catches negative values: -1 becomes 4294967295, which is beyond the cameras,
    // and is returned unchanged without asking the mix.
    if (ORX::UInt32(selected) >= kMulticamCameraCount) return selected;
    return ORX::SInt32(IPreviewedMixRef(mTrackGroup)->GetCameraNumber(ORX::UInt64(selected)));
}

void AudioSequenceContent::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    AudioHashAccumulator own;
    GetMix()->AppendToRenderHash(own, inForce);
    AppendSpanTo(own);
    // The camera number goes in for multicam only, so that switching to another camera changes the
    // hash although mix and span stay the same.
    if (IsMulticam()) own.AddValue(GetSelectedCameraNumber());
    ioHash.AddDigestOf(own);
}

} // namespace BE
