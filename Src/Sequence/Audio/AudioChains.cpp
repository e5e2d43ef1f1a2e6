/*
 * Turns the effects of a chain into renderers, hash values and names, and finds the place of a
 * numbered filter or send among the components. The functions keep no state and take the effects
 * in the order in which the chain gives them. ChainSlot compares components by kind and number,
 * and leaves the insertion to its caller.
 */
#include "Sequence/Audio/AudioChains.h"

#include "AR/AudioChannelMix.h"
#include "BE/Component/IAudioComponentConfig.h"
#include "BE/Component/IAudioFilterComponent.h"
#include "BE/Component/IAudioSendComponent.h"

namespace BE {

namespace {

std::vector<IAudioProcessorRef> GetProcessors(const IAudioComponentChain& inChain)
{
    std::vector<IAudioProcessorRef> processors;
    inChain.GetAudioProcessors(processors);
    return processors;
}

// Empty for a component of another kind. An empty optional equals no number and is less than any,
// so such a component neither matches in Holds nor passes for a later one in StandsBefore.
std::optional<ORX::SInt32> GetNumber(ChainSlot::Kind inKind, const IComponentRef& inComponent)
{
    if (const IAudioSendComponentRef send{inComponent}; send && inKind == ChainSlot::kSend) return send->GetSendIndex();
    if (const IAudioFilterComponentRef filter{inComponent}; filter && inKind == ChainSlot::kFilter)
        return filter->GetFilterIndex();
    return {};
}

bool IsFader(const IComponentRef& inComponent)
{
    // The type is a set of flags, so the bit is tested instead of the whole value.
    return IAudioComponentConfigRef(inComponent)->GetAudioComponentType() & kAudioComponentType_Fader;
}

} // namespace

ORX::Result CreateProcessorRenderers(const IAudioComponentChain& inChain, const AR::IAudioRenderContextRef& inContext,
                                     AR::AudioProcessors& ioRenderers)
{
    for (const IAudioProcessorRef& processor : GetProcessors(inChain)) {
        AR::IAudioProcessorRef renderer;
        const ORX::Result result = processor->CreateRenderer(inContext, renderer);
        // Tested ahead of the failures, as it leaves out one effect and does not end the loop.
        // After a failure, the renderers made so far stay in the list.
        if (result == AR::kResult_TakesNoPart) continue;
        if (!ORX::ResultSucceeded(result)) return result;
        ioRenderers.push_back(std::move(renderer));
    }
    return ORX::kResult_Success;
}

std::vector<ORX::ImmutableString> GetAddedFilters(const IComponentChain& inChain)
{
    std::vector<ORX::ImmutableString> names;
    for (std::size_t index = 0; index < inChain.GetComponentCount(); ++index) {
        const IComponentRef component = inChain.GetComponent(index);
        const IAudioFilterComponentRef filter(component);
        if (filter && !component->IsIntrinsic()) names.push_back(filter->GetMatchName());
    }
    return names;
}

void AppendProcessorsToHash(const IAudioComponentChain& inChain, AudioHashAccumulator& ioHash, bool inForce)
{
    for (const IAudioProcessorRef& processor : GetProcessors(inChain)) processor->AppendToRenderHash(ioHash, inForce);
}

bool ChainSlot::Holds(const IComponentRef& inComponent) const { return GetNumber(kind, inComponent) == number; }

// On the same side of the fader. An effect that the user added has no number, and stays where it is.
bool ChainSlot::StandsBefore(const IComponentRef& inComponent) const
{
    // A filter also goes before any send, whatever the numbers are.
    return GetNumber(kind, inComponent) >= number || (kind == kFilter && GetNumber(kSend, inComponent));
}

std::size_t ChainSlot::FindPlace(const std::vector<IComponentRef>& inComponents, bool inPreFader) const
{
    const auto begin = inComponents.begin(), end = inComponents.end();
    // With filters 1 and 3, send 0 and the fader in the list, filter 2 gets place 1, filter 4 gets
    // place 2 before the send, and send 1 gets place 3 before the fader. Without a match the place
    // is the front.
    if (inPreFader) {
        const auto place =
            std::find_if(begin, end, [&](const auto& each) { return StandsBefore(each) || IsFader(each); });
        return place == end ? 0 : std::size_t(place - begin);
    }
    // Behind the fader the search starts at the meter, so that what stands ahead of it is not
    // compared. Without a match, or without a meter, the place is the end of the list.
    const auto meter = std::find_if(begin, end, [](const auto& each) { return bool(IAudioMeterRef(each)); });
    return std::size_t(std::find_if(meter, end, [&](const auto& each) { return StandsBefore(each); }) - begin);
}

// The mix-down of surround sound is a preference. No message tells of it, so it must stay out of the cached digests.
kelcore::UTF16String MakeRenderIdentity(const kelcore::utility::Guid& inID, AudioHashAccumulator inHash)
{
    // The accumulator is a copy, so the value does not reach the one of the caller. For
    // k51Mixdown_All nothing is added.
    if (const ORX::UInt32 mixdown = AR::AudioChannelMix::Get51MixdownType(); mixdown != AR::k51Mixdown_All)
        inHash.AddValue(mixdown);
    return inID.AsString() + u'+' + MixHashValueToString(inHash.GetDigest());
}

} // namespace BE
