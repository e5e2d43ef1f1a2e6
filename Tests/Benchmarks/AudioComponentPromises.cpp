/*
 * Benchmarks the cost of audio automation: fading along stored keyframes, recording moves and
 * writing them out, and cloning a filter that carries keyframes. Time is counted in blocks of 512
 * samples at 48 kHz, and Block turns a block number into a position. Each Promise at the end pairs
 * a measured case with a cheaper one and a ratio, so that growth with the number of keyframes or
 * flushes shows up rather than raw speed.
 */
#include "AR/AudioRendererFactory.h"
#include "BE/Backend.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/ICompoundAction.h"
#include "Component/AudioFader.h"
#include "Core/Transaction.h"
#include "Promise.h"
#include "Support/AudioEffects.h"

namespace {

using namespace BE;
using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;

constexpr kelmediatypes::FrameRate kRate = kelmediatypes::kFrameRate_Audio48000;
constexpr ORX::UInt32 kFrames = 512;
constexpr int kManyKeyframes = 100'000;

// The first sample of a block, counted from zero: block 3 starts at sample 1536.
TickTime Block(ORX::SInt64 inNumber) { return TickTime(inNumber * kFrames, kRate); }

// One in every fourth block, about a gain of 1, so that samples which pass again and again stay in range.
void AddKeyframes(const IComponentParamRef& inParam, int inCount)
{
    const auto keyframes = std::make_shared<MF::KeyframeVector<MF::Keyframe<float>>>();
    keyframes->mKeyframes.resize(inCount);
    for (int i = 0; i < inCount; ++i) {
        keyframes->mKeyframes[i].SetPosition(Block(4 * i));
        keyframes->mKeyframes[i].SetValue(i % 2 ? 1.0001f : 0.9999f);
    }
    IComponentParamPrivateRef(inParam)->AddKeyframeVector(keyframes);
}

void FillStereo(AR::AudioBuffer& outBuffer)
{
    outBuffer.Init(2, kFrames);
    for (const ORX::UInt32 channel : {0, 1}) std::fill_n(outBuffer.GetChannel(channel), kFrames, 0.5f);
}

void FadeAlongKeyframes(benchmark::State& ioState)
{
    const auto fader = AudioFader::Create(2.0f);
    fader->SetFrameRate(kRate);
    AddKeyframes(fader->GetParam(0), kManyKeyframes);
    AR::IAudioRenderContextRef context;
    AR::AudioRendererFactory::CreateAudioRenderContext(kFrames, true, false, {}, {}, 0, {}, {}, {}, false, false, false,
                                                       false, context);
    AR::IAudioProcessorRef renderer;
    fader->CreateRenderer(context, renderer);
    renderer->Prepare();
    AR::AudioBuffer buffer;
    FillStereo(buffer);
    ORX::SInt64 block = 0;
    // The last keyframe lies at block 399,996, so the count wraps to 0 after block 399,999 and
    // playback stays along the keyframes however many iterations run. The same buffer is scaled in
    // place each time.
    for (auto _ : ioState) renderer->Process(Block(block++ % (4 * kManyKeyframes)), buffer);
    renderer->Finish();
}

void FadeInALoop(benchmark::State& ioState)
{
    AR::AudioBuffer buffer;
    FillStereo(buffer);
    float from = 0.9999f, to = 1.0001f;
    for (auto _ : ioState) {
        // Keeps the compiler from working out the ramp ahead of time from known start values.
        benchmark::DoNotOptimize(from);
        const float start = from, step = (to - from) / kFrames;
        for (const ORX::UInt32 channel : {0, 1}) {
            float* const samples = buffer.GetChannel(channel);
            // With i + 1 the last sample gets exactly 512 steps and so lands on the target gain,
            // where the next block starts after the swap.
            for (int i = 0; i < int(kFrames); ++i) samples[i] *= start + step * float(i + 1);
        }
        benchmark::ClobberMemory();
        std::swap(from, to);
    }
}

// A second of moves for each flush.
template <int kFlushes>
void RecordAndWrite(benchmark::State& ioState)
{
    const IBackendRef backend = GetBackend();
    for (auto _ : ioState) {
        const auto fader = AudioFader::Create(2.0f);
        fader->SetAutomationMode(kAutomationMode_Write);
        const MF::IControlRef control(fader->GetParam(0));
        const IComponentParamEditorRef editor(control);
        const AR::IRenderableAudioComponentParamRef param(control);
        param->PrepareRender(kFrames, kRate, false);
        MF::Keyframe<float> played;
        // 94 blocks are 48,128 samples, just over a second. Counting from 1 makes the last block a
        // multiple of 94, so the loop ends on a flush and no moves are left over before the write.
        for (int block = 1; block <= kFlushes * 94; ++block) {
            control->SetControlValue(MF::ParamValue<float>(float(block % 7) / 4));
            param->GetRenderKeyframe(Block(block), nullptr, &played);
            if (block % 94 == 0) editor->FlushAutomation(kTime_Min, kTime_Max);
        }
        const ICompoundActionRef action = CreateCompoundAction();
        editor->WriteAutomation(action, kTime_Min, kTime_Max);
        ORX::NewInstance<Transaction>()->AddAction(IActionRef(action));
        param->EndRender();
    }
}

template <int kKeyframes>
void CloneFilter(benchmark::State& ioState)
{
    const IComponentRef effect = ComponentFactory::CreateAudioFilterComponent(ORX::NewInstance<Test::VolumeFilter>(),
                                                                              MF::kAudioChannelType_Stereo, kRate);
    AddKeyframes(effect->GetParam(1), kKeyframes);
    for (auto _ : ioState) benchmark::DoNotOptimize(effect->Clone());
}

const Promise sFade{"a fader's block among 100,000 keyframes / a plain ramp", FadeAlongKeyframes, FadeInALoop, 2.5};
// Ten times the flushes should cost about ten times as much. Work that grew with the square would
// come near 100, far above 15.
const Promise sRecord{"record and write 600 flushes / 60", RecordAndWrite<600>, RecordAndWrite<60>, 15.0};
// The keyframe counts differ by a factor of 10,000, so a clone that copied every keyframe would be
// expected to go far beyond 2.
const Promise sClone{"clone an audio filter with 100,000 keyframes / with 10", CloneFilter<kManyKeyframes>,
                     CloneFilter<10>, 2.0};

} // namespace
