/*
 * Turns the type and the current values of a panner into a list of routes, each a gain from one
 * input channel to one output channel, and mixes buffers by that list. For each block
 * PanRenderer::Run gives its ParamReader two callbacks: one makes routes from parameter values,
 * the other mixes a ramp between two such lists. The lists are paired by index, so the order and
 * number of routes must not depend on the values. mLastRoutes carries the gains from block to
 * block until Reset drops them. One factory function takes the types with a channel map, the other
 * the types before them.
 */
#include <array>
#include <cmath>
#include <numbers>

#include "AR/AudioChannelMix.h"
#include "ParamReader.h"
#include "Processor.h"
#include "RenderContext.h"

namespace AR {

namespace {

constexpr UInt32 kMaxChannels = ChannelCountOf(MF::kAudioChannelType_16);
// kMono and kLeft are both 0, so code that reads kLeft also finds the only channel of a mono
// source.
enum Channel : UInt32 { kMono = 0, kLeft = 0, kRight, kCenter, kLFE, kLeftRear, kRightRear };

// The entries of a matrix of gains that may be other than zero. They are the same ones for all values of a panner.
class Routes {
public:
    struct Route {
        UInt32 from, to;
        float gain;
    };

    // at() throws once the array is full, so the length has to be limited beforehand, as GetRoutes
    // does for Unchanged and the factory does for a channel map.
    void Add(UInt32 inFrom, UInt32 inTo, double inGain) { mRoutes.at(mCount++) = {inFrom, inTo, float(inGain)}; }
    std::size_t GetCount() const { return mCount; }
    const Route& operator[](std::size_t inIndex) const { return mRoutes[inIndex]; }

private:
    // Stereo to 5.1 needs 8 routes: four for the sides, then centre and LFE for two sources. The
    // array starts zeroed, so an index past mCount reads a gain of 0, and a route that the earlier
    // list lacks fades in from there.
    std::array<Route, kMaxChannels> mRoutes{};
    std::size_t mCount = 0;
};

// The gains of two sides at a position from 0 to 1.
struct Sides {
    double first, second;
};

// The cosine is written as a sine so that it ends at exactly zero.
Sides Pan(double x) { return {std::sin((1 - x) * std::numbers::pi / 2), std::sin(x * std::numbers::pi / 2)}; }
Sides Balance(double x) { return {std::min(1.0, 2 * (1 - x)), std::min(1.0, 2 * x)}; }

Routes ToStereo(UInt32 inRightSource, const Sides& inGains)
{
    Routes routes;
    routes.Add(kLeft, kLeft, inGains.first);
    routes.Add(inRightSource, kRight, inGains.second);
    return routes;
}

Routes ToSurround(bool inIsStereo, double inLeftRight, double inFrontRear, double inCenter, double inLFE)
{
    const auto [left, right] = inIsStereo ? Balance(inLeftRight) : Pan(inLeftRight);
    const auto [front, rear] = Pan(inFrontRear);
    // The centre gets its full part only midway between left and right: with inCenter 1, a
    // position of 0.5 gives 1, 0.75 gives 0.5 and either end gives 0.
    const double center = inCenter * (1 - std::abs(2 * inLeftRight - 1));
    // The sides give up the power that the centre takes, so for a mono source the squares of the
    // three front gains still add up to front squared. A centre of 0.6 leaves the sides 0.8 of
    // front.
    const double frontSides = front * std::sqrt(1 - center * center);
    const UInt32 rightSource = inIsStereo ? kRight : kMono;

    Routes routes;
    routes.Add(kLeft, kLeft, frontSides * left);
    routes.Add(rightSource, kRight, frontSides * right);
    routes.Add(kLeft, kLeftRear, rear * left);
    routes.Add(rightSource, kRightRear, rear * right);
    const double share = inIsStereo ? kHalfPower : 1.0;
    // Runs once for mono and twice for stereo, as rightSource is 0 or 1. Routes with a gain of
    // zero are added too, since the list must keep its length when a value leaves zero.
    for (UInt32 source = 0; source <= rightSource; ++source) {
        routes.Add(source, kCenter, share * front * center);
        routes.Add(source, kLFE, share * inLFE);
    }
    return routes;
}

Routes FromSurround(bool inToStereo, UInt32 inMixdown)
{
    // In mono both passes of the loop lead to the same output, so each brings half. The centre
    // arrives twice at half of kHalfPower and ends at the level that it has in each stereo
    // channel.
    const double share = inToStereo ? 1.0 : 0.5;
    Routes routes;
    for (const auto& [front, rear] : {std::pair(kLeft, kLeftRear), std::pair(kRight, kRightRear)}) {
        const UInt32 to = inToStereo ? front : kMono;
        routes.Add(front, to, share);
        routes.Add(kCenter, to, share * kHalfPower);
        // The mixdown types are compared by their order, so a later one includes what an earlier
        // one lets in. What is left out keeps a route with gain 0, because the preference may
        // change between two calls and the routes must still pair up.
        routes.Add(rear, to, inMixdown >= k51Mixdown_Surrounds ? share * kHalfPower : 0);
        routes.Add(kLFE, to, inMixdown >= k51Mixdown_All ? share * 0.5 : 0);
    }
    return routes;
}

Routes StereoToMono()
{
    Routes routes;
    routes.Add(kLeft, kMono, 0.5);
    routes.Add(kRight, kMono, 0.5);
    return routes;
}

// Entry n names the output for input n. Inputs with the same output add up there, and Mix passes
// over an output that the buffer does not have.
Routes ByMap(const std::vector<UInt32>& inChannelMap)
{
    Routes routes;
    for (UInt32 from = 0; from < inChannelMap.size(); ++from) routes.Add(from, inChannelMap[from], 1);
    return routes;
}

Routes Unchanged(UInt32 inChannels)
{
    Routes routes;
    for (UInt32 channel = 0; channel < inChannels; ++channel) routes.Add(channel, channel, 1);
    return routes;
}

struct PannerSetup {
    PanProcessorType type;
    std::vector<UInt32> channelMap = {};
    std::optional<UInt32> mixdown = {}; // none: it follows the preference
};

Routes GetRoutes(const PannerSetup& inSetup, ParamReader::Values inValues, UInt32 inChannels)
{
    // The limits keep the root in ToSurround real and the gains of Pan and Balance from turning
    // negative.
    const auto value = [&](std::size_t inIndex) { return std::clamp(double(inValues[inIndex]), 0.0, 1.0); };
    switch (inSetup.type) {
    case kPan_StereoToStereo: return ToStereo(kRight, Balance(value(0)));
    case kPan_MonoToStereo: return ToStereo(kMono, Pan(value(0)));
    case kPan_StereoToMono: return StereoToMono();
    case kPan_MonoTo51:
    case kPan_StereoTo51: return ToSurround(inSetup.type == kPan_StereoTo51, value(0), value(1), value(2), value(3));
    case kPan_51ToMono:
    case kPan_51ToStereo:
        return FromSurround(inSetup.type == kPan_51ToStereo,
                            inSetup.mixdown.value_or(AudioChannelMix::Get51MixdownType()));
    case kPan_MonoTo16:
    case kPan_StereoTo16:
    case kPan_51To16: return ByMap(inSetup.channelMap);
    default: return Unchanged(std::min(inChannels, kMaxChannels));
    }
}

// The number of entries also decides how many parameters the reader keeps, so a type for which
// GetRoutes reads a further value needs a further entry here.
std::vector<float> GetNeutralValues(PanProcessorType inType)
{
    if (inType == kPan_StereoToStereo || inType == kPan_MonoToStereo) return {0.5f};
    if (inType == kPan_MonoTo51 || inType == kPan_StereoTo51) return {0.5f, 0.5f, 0.0f, 0.0f};
    return {};
}

// A file can give a panner any layouts, so it goes by the channels that the buffers have.
void Mix(const Ramp& inRamp, const Routes& inFrom, const Routes& inTo, const AudioBuffer& inBuffer,
         AudioBuffer& outBuffer)
{
    std::array<bool, kMaxChannels> isWritten{};
    const UInt32 outputs = std::min(outBuffer.GetChannelCount(), kMaxChannels);
    for (std::size_t index = 0; index < inTo.GetCount(); ++index) {
        const auto& [from, to, gain] = inTo[index];
        const float gainBefore = inFrom[index].gain;
        // A route that is zero at only one end still has a fade to play. One whose channel is
        // missing is skipped: with a mono buffer, a stereo balance writes no right output, and the
        // last loop silences it.
        if (from >= inBuffer.GetChannelCount() || to >= outputs || (gain == 0 && gainBefore == 0)) continue;

        const float* const input = inBuffer.GetChannel(from);
        float* const output = outBuffer.GetChannel(to);
        // The first route to an output replaces what the buffer held, and later ones add to it.
        // The output is marked even if nothing needs copying, when a channel stays in place at a
        // steady gain of 1; else the last loop would wipe it.
        if (std::exchange(isWritten[to], true))
            inRamp.ForEachGain(gainBefore, gain, [=](std::size_t i, float inGain) { output[i] += input[i] * inGain; });
        else if (input != output || gain != 1 || gainBefore != 1)
            inRamp.ForEachGain(gainBefore, gain, [=](std::size_t i, float inGain) { output[i] = input[i] * inGain; });
    }
    for (UInt32 to = 0; to < outBuffer.GetChannelCount(); ++to)
        if (to >= outputs || !isWritten[to]) std::fill_n(outBuffer.GetChannel(to) + inRamp.first, inRamp.count, 0.0f);
}

class PanRenderer final : public Panner {
    ORX_OBJECT(PanRenderer, Panner)
public:
    PanRenderer(const IAudioRenderContextRef& inContext, const FrameRate& inRate, PannerSetup inSetup,
                const RenderableParams& inParams)
        : Panner(inRate), mSetup(std::move(inSetup)),
          mParams(inContext, inRate, inParams, GetNeutralValues(mSetup.type))
    {}
    // The copied reader takes its own copies of the parameters, and the clone begins without last
    // routes, as after a Reset.
    explicit PanRenderer(const PanRenderer* inOriginal)
        : Panner(inOriginal->mRate), mSetup(inOriginal->mSetup), mParams(inOriginal->mParams)
    {}

    void Prepare() override { mParams.Prepare(); }
    void Finish() override { mParams.Finish(); }
    void Reset() override
    {
        mParams.Reset();
        mLastRoutes.reset();
    }
    bool CanClone() const override { return !mParams.IsLive(); }
    PannerRef Clone() const override { return ORX::NewInstance<PanRenderer>(this); }

    UInt32 GetOutputChannels() const override
    {
        // Indexed by the number of the type, so the entries must keep the order of
        // PanProcessorType.
        constexpr UInt32 kOutputsByType[] = {0, 0, 0, 0, 2, 2, 1, 6, 6, 1, 2, 16, 16, 16};
        return kOutputsByType[mSetup.type];
    }

    bool KeepsChannelsApart() const override { return mSetup.type <= kPan_StereoToStereo; }

    void Run(const Clock& inClock, const AudioBuffer& inBuffer, AudioBuffer& outBuffer) override
    {
        const auto toRoutes = [&](ParamReader::Values inValues) {
            return GetRoutes(mSetup, inValues, inBuffer.GetChannelCount());
        };
        const auto mix = [&](const Ramp& inRamp, const Routes& inFrom, const Routes& inTo) {
            if (!inBuffer.IsSilent()) Mix(inRamp, inFrom, inTo, inBuffer, outBuffer);
        };
        // Silent input needs no mixing, but the ramps are still gone through below with a callback
        // that does nothing.
        if (inBuffer.IsSilent()) Silence(outBuffer);
        const UInt32 frames = std::min(inBuffer.GetFrameCount(), outBuffer.GetFrameCount());
        mParams.ForEachRamp(inClock, frames, mLastRoutes, toRoutes, mix);
    }

private:
    // Has to be declared before mParams, whose initializer reads the type from it.
    const PannerSetup mSetup;
    ParamReader mParams;
    std::optional<Routes> mLastRoutes;
};

} // namespace

ORX::Result AudioRendererFactory::CreateAudioPanProcessorRenderer(Context inContext, Rate inRate,
                                                                  PanProcessorType inType,
                                                                  const RenderableParams& inParams,
                                                                  IAudioPanProcessorRef& outPanner)
{
    // The later types need a channel map; without one ByMap would make no routes and the output
    // would be silent.
    if (inType > kPan_51ToStereo) return ORX::kResult_Failure;
    PannerSetup setup{inType};
    // An isolated context keeps the preference as it is now. Otherwise GetRoutes asks for it each
    // time.
    if (inContext->IsIsolated()) setup.mixdown = AudioChannelMix::Get51MixdownType();
    return Make<PanRenderer>(outPanner, inContext, inRate, std::move(setup), inParams);
}

ORX::Result AudioRendererFactory::CreateDirectAudioPanProcessorRenderer(Context inContext, Rate inRate,
                                                                        PanProcessorType inType,
                                                                        const std::vector<UInt32>& inChannelMap,
                                                                        IAudioPanProcessorRef& outPanner)
{
    if (inType < kPan_MonoTo16 || inType > kPan_51To16 || inChannelMap.size() > kMaxChannels)
        return ORX::kResult_Failure;
    return Make<PanRenderer>(outPanner, inContext, inRate, PannerSetup{inType, inChannelMap}, RenderableParams());
}

} // namespace AR
