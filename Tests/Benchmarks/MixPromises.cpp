/*
 * Measures the audio side: mixing, building renderers, seeking, and how evenly the work is spread
 * over the blocks. The mixing benchmark wires its renderers by hand around sources that sit in
 * memory, while the others lay out sequences in a Studio and get a renderer from MakeRenderer or
 * play the mix with Play. Where blocks are rendered directly, Prepare comes before the first and
 * Finish after the last. The promise about cuts counts processed frames instead of time, so the
 * speed of the machine does not enter its ratio.
 */
#include "AR/AudioRendererFactory.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IComponentParamEditor.h"
#include "Component/AudioFader.h"
#include "Component/AudioPanProcessor.h"
#include "Promise.h"
#include "Sequence/Track.h"
#include "Support/AudioEffects.h"
#include "Support/Studio.h"

namespace {

using namespace BE;
using namespace BE::Test;
using Factory = AR::AudioRendererFactory;
using ORX::SInt64;
using ORX::UInt32;

constexpr UInt32 kBlock = 512;
constexpr auto kStereo = MF::kAudioChannelType_Stereo;

AR::IAudioRenderContextRef MakeContext(bool inIsIsolated)
{
    AR::IAudioRenderContextRef context;
    Factory::CreateAudioRenderContext(kBlock, true, false, {}, {}, 0, {}, {}, {}, inIsIsolated, false, false, true,
                                      context);
    return context;
}

// Serves a constant signal from a ring of 16 blocks, 8,192 frames for each channel, with the
// second channel stored behind the first. Reads must start on a multiple of kBlock: frame 7,680
// takes the last block and frame 8,192 wraps to the first, but a read from 8,000 would run past
// the end of its channel. The buffer needs two channels with room for kBlock frames.
class MemorySource final : public AR::IBufferedAudioSource {
    ORX_OBJECT(MemorySource, AR::IBufferedAudioSource)
public:
    static constexpr SInt64 kFrames = 16 * kBlock;

    ORX::Result Read(SInt64 inFirst, AR::AudioBuffer& outBuffer) override
    {
        for (UInt32 channel = 0; channel < 2; ++channel)
            std::copy_n(&mSamples[std::size_t(channel * kFrames + inFirst % kFrames)], kBlock,
                        outBuffer.GetChannel(channel));
        return 0;
    }

private:
    const std::vector<float> mSamples = std::vector<float>(2 * kFrames, 0.25f);
};

// Each source owns its samples, so a hundred tracks read a hundred different pieces of memory, in
// the mixer and in the yardstick alike.
std::vector<AR::IBufferedAudioSourceRef> MakeSources()
{
    std::vector<AR::IBufferedAudioSourceRef> sources(100);
    for (auto& source : sources) source = ORX::NewInstance<MemorySource>();
    return sources;
}

// The sources of the test host work out each sample, which would hide the mixing; so this is put together by hand.
AR::IAudioGeneratorRef MakeTrack(const AR::IAudioRenderContextRef& inContext,
                                 const AR::IBufferedAudioSourceRef& inSource)
{
    // Each factory call fills its last argument, which then feeds the next call: source, content,
    // clip, item and at last the track.
    AR::IAudioGeneratorRef source, content, clip, item, track;
    Factory::CreateAudioSourceRenderer(inContext, kStudioRate, inSource, kStereo, AR::kAllChannels, 1, {}, source);
    Factory::CreateAudioContentRenderer(inContext, kStudioRate, kStudioRate, source, false, {}, {}, {}, content);
    Factory::CreateAudioClipRenderer(inContext, kStudioRate, {{content, {{0, 0}, {1, 1}}}}, kStereo, {}, 1, clip);
    Factory::CreateRealtimeAudioClipTrackItemRenderer(inContext, kStudioRate, clip, {}, 1, kStudioRate, {}, {}, item);
    const AR::IAudioTrackRenderableItemRef placed(item);
    // The item reaches to the end of time, so the benchmark cannot run past it, however many
    // rounds it takes.
    placed->Place({}, kelmediatypes::kTime_Max, {}, kStudioRate);

    const auto volume = AudioFader::Create(1);
    // The same factor as in ScaleAndAdd, so both sides do the same arithmetic on the samples.
    IComponentParamEditorRef(volume->GetParam(0))->SetCurrentValue(MF::ParamValue<float>(0.5f));
    AR::IAudioProcessorRef fader;
    AR::IAudioPanProcessorRef panner;
    volume->CreateRenderer(inContext, fader);
    CreatePanProcessor(kStereo, kStereo)->CreateRenderer(inContext, panner);
    Factory::CreateAudioClipTrackRenderer(inContext, kStudioRate, {placed}, inSource, {}, {fader}, panner, kStereo,
                                          track);
    return track;
}

void MixTracks(benchmark::State& ioState)
{
    const MediaHost host;
    const AR::IAudioRenderContextRef context = MakeContext(false);
    const auto sources = MakeSources();
    AR::AudioGenerators tracks;
    for (const auto& source : sources) tracks.push_back(MakeTrack(context, source));
    AR::IAudioGeneratorRef inlet, mix;
    AR::IAudioPanProcessorRef panner;
    Factory::CreateAudioTrackInletRenderer(context, kStudioRate, {sources.begin(), sources.end()}, kStereo, inlet);
    Factory::CreateAudioPanProcessorRenderer(context, kStudioRate, AR::kPan_Stereo, {}, panner);
    // The mix track gets its slot in the same list as the others, so the group below receives 101
    // generators. It must be in place before the group is made from the list.
    Factory::CreateAudioMixTrackRenderer(context, kStudioRate, inlet, {}, {}, {}, panner, kStereo,
                                         tracks.emplace_back());
    Factory::CreateAudioTrackGroupRenderer(context, kStudioRate, tracks, {}, {}, kStereo, {}, mix);

    AR::AudioBuffer sum;
    sum.Init(2, kBlock);
    mix->Prepare();
    SInt64 frame = 0;
    // The frame grows by one whole block each round, which is steady playback and keeps the reads
    // of MemorySource on their grid.
    for (auto _ : ioState) mix->Render(AtFrame(frame += kBlock), sum);
    mix->Finish();
}

void ScaleAndAdd(benchmark::State& ioState)
{
    const auto sources = MakeSources();
    AR::AudioBuffer block, sum;
    block.Init(2, kBlock);
    sum.Init(2, kBlock);
    SInt64 frame = 0;
    for (auto _ : ioState) {
        frame += kBlock;
        // Without this the sums would carry over from round to round.
        sum.Zero();
        for (const auto& source : sources) {
            source->Read(frame, block);
            for (UInt32 channel = 0; channel < 2; ++channel) {
                const float* const samples = block.GetChannel(channel);
                float* const total = sum.GetChannel(channel);
                for (UInt32 i = 0; i < kBlock; ++i) total[i] += samples[i] * 0.5f;
            }
        }
        // Nothing reads the sum, so this makes the compiler treat it as used and keep the loop.
        benchmark::ClobberMemory();
    }
}
// The yardstick is one small loop: where the linker happens to put it makes up to a twentieth.
const Promise sMix{"mix 100 stereo tracks / read, scale and add them", MixTracks, ScaleAndAdd, 4.5};

constexpr SInt64 kClipFrames = 12000;

// Clips one after the other, shared out among the tracks.
ISequenceRef MakeCuts(Studio& ioStudio, const IMasterClipRef& inFootage, SInt64 inClips, std::size_t inTracks,
                      bool inWithTransitions)
{
    // Clip number 5 on four tracks goes to track 1 and starts at frame 60,000. The starts run on
    // across all tracks, so clips touch on the same track only when there is just one.
    const ISequenceRef sequence = ioStudio.Build({std::vector<TrackPlan>(inTracks)});
    for (SInt64 index = 0; index < inClips; ++index) {
        const IAudioTrackRef track = TrackOf(sequence, std::size_t(index) % inTracks);
        const SInt64 start = index * kClipFrames;
        ioStudio.AddClip(track, inFootage, {start, start + kClipFrames, 1000});
        // The first clip has no cut before it. Transitions suit a single track, since with more of
        // them the clip that ends at this start lies on another track.
        if (inWithTransitions && index > 0) ioStudio.AddTransition(track, {start - 500, start, start + 500});
    }
    return sequence;
}

AR::IAudioGeneratorRef MakeRenderer(const ISequenceRef& inSequence, bool inIsIsolated)
{
    const AR::IAudioRenderContextRef context = MakeContext(inIsIsolated);
    AR::IAudioGeneratorRef generator;
    KEL_ENSURE(IAudioRenderableRef(MixOf(inSequence))->CreateRenderer(context, generator) >= 0);
    context->FinishBuild();
    return generator;
}

// Both sides build 10,000 clips in all, so a linear cost gives a ratio of 1. A quadratic one would
// give 10, as 10,000 squared is ten times ten squares of 1,000.
template <SInt64 kClips, int kSequences>
void Assemble(benchmark::State& ioState)
{
    Studio studio;
    const IMasterClipRef footage = studio.MakeFootage({});
    std::vector<ISequenceRef> sequences(kSequences);
    for (ISequenceRef& sequence : sequences) sequence = MakeCuts(studio, footage, kClips, 1, true);
    // The renderer is dropped at once, so the time includes taking it down.
    for (auto _ : ioState)
        for (const ISequenceRef& sequence : sequences) MakeRenderer(sequence, false);
}
const Promise sAssemble{"make the renderer of 10,000 clips with transitions / ten of 1,000", Assemble<10000, 1>,
                        Assemble<1000, 10>, 1.5};

template <SInt64 kClips>
void SeekAndRender(benchmark::State& ioState)
{
    Studio studio;
    const auto mix = MakeRenderer(MakeCuts(studio, studio.MakeFootage({}), kClips, 1, false), false);
    AR::AudioBuffer block;
    block.Init(2, kBlock);
    mix->Prepare();
    SInt64 clip = 0;
    for (auto _ : ioState) {
        // The stride is a prime that divides neither range, so the seeks jump about and reach each
        // start before one repeats: 7,919, then 5,842 among 10,000 clips. A second covers four
        // clips and its last block reaches into a fifth, which is why the last four are no
        // starting points.
        clip = (clip + 7919) % (kClips - 4);
        for (SInt64 frame = 0; frame < 48000; frame += kBlock) mix->Render(AtFrame(clip * kClipFrames + frame), block);
    }
    mix->Finish();
}
const Promise sSeek{"seek and render a second among 10,000 clips / among 100", SeekAndRender<10000>, SeekAndRender<100>,
                    1.3};

// The nested side cuts up a sequence that has 1,000 clips of its own on four tracks. Building that
// inner sequence anew for each cut would mean a million clips, far beyond the limit.
template <bool kIsNested>
void AssembleCuts(benchmark::State& ioState)
{
    Studio studio;
    IMasterClipRef footage = studio.MakeFootage({});
    if (kIsNested) footage = MasterClipFactory::CreateMasterClip(MakeCuts(studio, footage, 1000, 4, false), nullptr);
    const ISequenceRef sequence = MakeCuts(studio, footage, 1000, 1, false);
    for (auto _ : ioState) MakeRenderer(sequence, true);
}
const Promise sNested{"make the renderer of 1,000 cuts of a sequence of 1,000 clips / of a file", AssembleCuts<true>,
                      AssembleCuts<false>, 4};

class CountingFilter final : public AudioFilter {
public:
    CountingFilter() : AudioFilter("Count") {}

    AR::IAudioFilterRef Clone() override { return ORX::NewInstance<CountingFilter>(); }
    void Process(const kelmediatypes::TickTime&, AR::AudioBuffer& ioBuffer, const std::vector<float>&) override
    {
        sFrames += ioBuffer.GetFrameCount();
    }

    // Shared by all instances, because Clone hands out new filters whose frames must land in the
    // same count.
    inline static SInt64 sFrames = 0;
};

// Playback has each block ready before the last one has ended, so none may be much more work than the others.
double CountWorkAtCuts()
{
    constexpr SInt64 kTracks = 60, kSecond = Studio::kMediaFrames, kSeconds = 5;
    Studio studio;
    const ISequenceRef scene = studio.Build({std::vector<TrackPlan>(kTracks)});
    const IMasterClipRef footage = studio.MakeFootage({});
    for (std::size_t track = 0; track < kTracks; ++track) {
        for (SInt64 second = 0; second < kSeconds; ++second)
            studio.AddClip(TrackOf(scene, track), footage, {second * kSecond, (second + 1) * kSecond});
        studio.AddEffect(TrackOf(scene, track), ORX::NewInstance<CountingFilter>());
    }
    const ISequenceRef film = studio.Build({{{}}});
    const IAudioTrackRef track = TrackOf(film, 0);
    const IMasterClipRef nested = MasterClipFactory::CreateMasterClip(scene, studio.sourceFactory);
    studio.AddClip(track, nested, {0, 3 * kSecond});
    studio.AddClip(track, nested, {3 * kSecond, kSeconds * kSecond, 1000});
    studio.AddTransition(track, {3 * kSecond - 4000, 3 * kSecond, 3 * kSecond + 4000});
    // The nested clips already meet at second 3. With these three the film is cut at each inner
    // second, just where the clips of the scene change too.
    for (const SInt64 second : {1, 2, 4}) studio.Do(TrackRef(track)->CreateRazorAction(AtFrame(second * kSecond)));

    SInt64 most = 0;
    // The count is static and may still hold frames from an earlier measurement.
    CountingFilter::sFrames = 0;
    // After each block the callback takes the count and sets it back to zero, so the largest
    // single block remains.
    Play(MixOf(film), {}, kSeconds * kSecond, {.blockFrames = kBlock, .isIsolated = false, .isRealtimeSpeed = true},
         [&](const auto&) { most = std::max(most, std::exchange(CountingFilter::sFrames, 0)); });
    // One pass over all tracks is 60 times 512, or 30,720 frames, and counts as 1. A block in
    // which both sides of the transition run would count as 2, still within the limit.
    return double(most) / double(kTracks * kBlock);
}
const Promise sCuts{"effects of 60 nested tracks: the dearest block at a cut or transition / another", CountWorkAtCuts,
                    2.5};

} // namespace
