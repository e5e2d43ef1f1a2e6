#include "Sequence/AudioTrackInlet.h"

#include "Audio/StackAudioRenderContextDescender.h"
#include "Sequence/AudioMixTrack.h"

using ORX::UInt32;

namespace BE {

void AudioTrackInlet::RemoveSource(const ORX::ORXUnknownRef& inSource)
{
    if (const auto found = std::ranges::find(mSources, inSource); found != mSources.end()) mSources.erase(found);
}

void AudioTrackInlet::SetSources(Sources inSources)
{
    std::ranges::stable_sort(inSources, {}, [&](const auto& source) { return std::ranges::find(mSources, source); });
    mSources = std::move(inSources);
}

void AudioTrackInlet::GetInletDependencies(std::vector<AR::DelayDependency>& ioTracks) const
{
    for (const ORX::ORXUnknownRef& source : mSources)
        if (const AudioTrackImplRef track{source}) ioTracks.push_back({ORX::SInt32(track->GetID()), 0, 0});
}

UInt32 AudioTrackInlet::GetDelay() const
{
    std::unordered_set<const AudioTrackInlet*> seen{this};
    return FindDelay(seen);
}

// Outputs may form a circle. It is silent where it closes, and adds no delay there.
UInt32 AudioTrackInlet::FindDelay(std::unordered_set<const AudioTrackInlet*>& ioSeen) const
{
    UInt32 longest = 0;
    for (const ORX::ORXUnknownRef& source : mSources) {
        if (const AudioMixTrackRef mix{source}) {
            if (ioSeen.insert(&mix->GetInlet()).second)
                longest = std::max(longest, mix->GetInlet().FindDelay(ioSeen) + mix->GetTotalDelay());
        } else if (const IAudioRenderableRef renderable{source}) {
            longest = std::max(longest, renderable->GetDelay());
        } else if (const AudioSendRef send{source}) {
            longest = std::max(longest, send->GetPreroll());
        }
    }
    return longest;
}

// The mix finds what plays for each source by its owner, be it the track itself or its preview.
ORX::Result AudioTrackInlet::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                            AR::IAudioGeneratorRef& outGenerator)
{
    const StackAudioRenderContextDescender descender(inContext);
    return AR::AudioRendererFactory::CreateAudioTrackInletRenderer(inContext, mFrameRate, mSources, mChannelType,
                                                                   outGenerator);
}

void AudioTrackInlet::Serialize(Archive& ar)
{
    ar.Items("Sources", "Source", mSources);
    ar.Value("ChannelType", mChannelType);
    ar.Value("FrameRate", mFrameRate);
    ar.AfterRead([this] {
        std::erase_if(mSources, [](const auto& source) { return !AudioTrackImplRef(source) && !AudioSendRef(source); });
    });
}

} // namespace BE
