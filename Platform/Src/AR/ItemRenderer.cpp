/*
 * Builds and plays the items of a clip track: a clip, read directly or through a retimer, and then
 * the effects. Both factory functions reduce their arguments to a Timing, from which
 * CreateItemRenderer derives the time transform and the in point. Generate works in frames of the
 * clip's rate and reads ahead by the delay of the effects. At a seek it first plays some frames
 * that nobody hears, so that the effects are filled when the sound begins. Play does both kinds of
 * frames, and mFirstHeard tells them apart.
 */
#include <cmath>

#include "ClipRenderer.h"
#include "Processor.h"
#include "RenderContext.h"
#include "Retimer.h"

namespace AR {

namespace {

// Plays a clip, its only input, through its time transform and its effects.
//
// It counts frames from where the whole clip would begin. A cut does not move that, so both halves play the samples
// that the whole did; and what is rendered into a file is the same wherever the item lies.
//
//     0        in point = zero of the item
//     |- - - - - - - -|------ item ------|
class ItemRenderer final : public Generator, public IAudioItemRunIn {
    ORX_OBJECT(ItemRenderer, Generator, IAudioItemRunIn)
public:
    struct Setup {
        MF::ITimeTransformRef transform;
        TickTime clipStart; // the media time at which the clip's renderer has its zero
        TickTime inPoint;
        bool keepsPitch, isRealtimeSpeed;
        TickTime runIn = {}, lead = {};
    };
    ItemRenderer(const Format& inFormat, Generators inClip, Setup inSetup, ProcessorChain inEffects)
        : Generator(inFormat, std::move(inClip), inEffects.CanClone()), mSetup(std::move(inSetup)),
          mEffects(std::move(inEffects))
    {}

    void SetRunIn(const TickTime& inDuration, bool inIsLittleWork) override
    {
        mSetup.runIn = inDuration;
        // With a lead, the track plays the item ahead of its start in small pieces. Without one, a
        // long run-in is cut to kLongestInPlayback in realtime, as it would all fall into a single
        // block.
        if (mSetup.isRealtimeSpeed && inIsLittleWork && inDuration > RunIn::kLongestInPlayback)
            mSetup.lead = inDuration;
    }
    void SetPlayedBefore(const TickTime& inDuration) override { mPlayedBefore = inDuration; }
    TickTime GetLead() const override { return mSetup.lead; }

    // As the second half of a clip, or when both have played in a transition.
    void GoOnFrom(Generator& inBefore) override
    {
        if (mSetup.runIn > kelmediatypes::kTime_Zero || mContinuity.IsUnderWay()) Generator::GoOnFrom(inBefore);
    }

private:
    TickTime GetZero() const override { return mSetup.inPoint; }

    void Generate(const TickTime& inTime, AudioBuffer& outBuffer) override
    {
        const SInt64 frame = FrameFrom(inTime + mSetup.inPoint, mFormat.rate);
        // What the effects give out is late by their delay, so they are fed that much earlier to
        // make frame come out on time.
        const SInt64 ahead = frame + mEffects.GetDelay();
        const UInt32 channels = std::min(GetChannelsFor(outBuffer), outBuffer.GetChannelCount());
        if (mContinuity.IsSeek(frame, outBuffer.GetFrameCount())) {
            mFirstHeard = frame;
            // Not possible earlier, since a format with 0 channels takes their number from the
            // buffer.
            if (!mRetimer) mRetimer = ChooseRetimer(GetChannelsFor(outBuffer));
            mEffects.Reset();
            Scratch swallowed;
            // With frame 48000, a delay of 100 and a run-in of 4800, ahead is 48100 and the 4900
            // frames from 43200 on are swallowed. The first one heard is then 48000.
            Preroll(ahead, mEffects.GetDelay() + CountRunInFrames(inTime), mFormat.blockFrames,
                    [&](SInt64 inFirst, UInt32 inCount) { Play(inFirst, swallowed.Get(channels, inCount)); });
        }
        if (channels == outBuffer.GetChannelCount()) return Play(ahead, outBuffer);

        // A mono clip in a stereo buffer is worked on in the first channel only, and the other
        // stays silent until RenderOnTrack spreads the sound.
        Silence(outBuffer);
        Window own(outBuffer, 0, outBuffer.GetFrameCount());
        own.Init(channels);
        Play(ahead, own);
    }

    // The piece before was rounded to frames of the track, and so is this one.
    SInt64 CountRunInFrames(const TickTime& inTime) const
    {
        const TickTime rounding = inTime - TickTime(FrameFrom(inTime, mFormat.rate), mFormat.rate);
        const bool isShort = mSetup.isRealtimeSpeed || RunIn::IsUnderWay();
        const TickTime runIn = isShort ? std::min(mSetup.runIn, RunIn::kLongestInPlayback) : mSetup.runIn;
        // A run-in of 4800 frames shrinks to 1440 if the track has played for only 1440 since its
        // seek, and to 0 in the first block after one. Without a run-in the rounding is less than
        // a frame and gives 0 as well.
        return FrameFrom(std::min(runIn + rounding, mPlayedBefore), mFormat.rate);
    }

    void Play(SInt64 inFrame, AudioBuffer& outBuffer)
    {
        const Clock clock{inFrame, mFormat.rate, mSetup.inPoint, mSetup.transform.Get(), mFirstHeard};
        ReadClip(clock, outBuffer);
        mEffects.Run(clock, outBuffer);
    }

    void ReadClip(const Clock& inClock, AudioBuffer& outBuffer)
    {
        // Marks the reading of frames before the first one heard as run-in, for whatever the clip
        // itself has to start up.
        const RunIn runIn(inClock.firstFrame < mFirstHeard);
        if (mRetimer)
            mRetimer->Render(inClock, outBuffer);
        else
            mInputs[0]->Render(inClock.GetTime() - mSetup.clipStart, outBuffer);
    }

    // None for a clip that plays as it is.
    std::unique_ptr<Retimer> ChooseRetimer(UInt32 inChannels)
    {
        const MF::ITimeTransformDataRef data(mSetup.transform);
        const double speed = data ? data->GetRate() : 1.0;
        const bool isNatural = MF::IsLinear(mSetup.transform) && std::abs(speed) == 1.0;
        // A linear transform at speed 1 needs no retimer, and at -1 just a reverser. Any other
        // speed, or a transform that is not linear, goes to the time stretcher or the speed
        // changer.
        if (isNatural && speed > 0) return {};

        const auto read = [this](SInt64 inFrame, AudioBuffer& out) {
            mInputs[0]->Render(TickTime(inFrame, mFormat.rate) - mSetup.clipStart, out);
        };
        const FrameSource media{read, inChannels, mFormat.blockFrames};
        if (isNatural) return CreateReverser(media);
        return mSetup.keepsPitch ? CreateTimeStretcher(media, speed < 0) : CreateSpeedChanger(media, speed < 0);
    }

    GeneratorRef CreateCopy(Generators inInputs) const override
    {
        return ORX::NewInstance<ItemRenderer>(mFormat, std::move(inInputs), mSetup, mEffects.Clone());
    }
    void OnPrepare() override { mEffects.Prepare(); }
    void OnFinish() override { mEffects.Finish(); }
    void OnRest() override
    {
        // The effects are reset only if Break returns true. The retimer goes in either case, and
        // the next seek chooses a new one.
        if (mContinuity.Break()) mEffects.Reset();
        mRetimer.reset();
    }

    Setup mSetup;
    ProcessorChain mEffects;
    Continuity mContinuity;
    SInt64 mFirstHeard = 0;
    // Outside a track nobody shortens the run-in.
    TickTime mPlayedBefore = kelmediatypes::kTime_Max; // unless a track tells
    std::unique_ptr<Retimer> mRetimer;
};

struct Timing {
    std::optional<TickTime> mediaIn; // none: where the clip's renderer has its zero
    TickTime from;                   // without a time transform: so far into the clip
    double speed;                    // and so fast
};

// An item works at the rate of its clip; placing it converts that.
ORX::Result CreateItemRenderer(const IAudioRenderContextRef& inContext, const FrameRate& inRate,
                               const FrameRate& inClipRate, const IAudioGeneratorRef& inClip,
                               const AudioProcessors& inProcessors, const MF::ITimeTransformRef& inTransform,
                               const Timing& inTiming, bool inKeepsPitch, IAudioGeneratorRef& outGenerator)
{
    const GeneratorRef clip = Generator::From(inClip);
    const Format& clipFormat = clip->GetFormat();
    // The clip's own rate goes first; the one from the arguments serves a clip that takes
    // whichever is wanted.
    const Format format{IsRate(clipFormat.rate) ? clipFormat.rate : inClipRate, clipFormat.channels,
                        inContext->GetBlockFrames()};
    if (!IsRate(inRate) || !IsRate(format.rate) || !(inTransform || std::isfinite(inTiming.speed)))
        return ORX::kResult_Failure;

    const ORX::InterfaceRef<ClipRenderer> gathered(clip);
    ItemRenderer::Setup setup{
        inTransform, gathered ? gathered->GetMediaStart() : TickTime(), {}, inKeepsPitch, inContext->IsRealtimeSpeed()};
    // The transform made here has no limits in time. It begins at the clip's zero plus from, and
    // runs at the given speed.
    if (!inTransform)
        setup.transform = MF::CreateTimeTransform(setup.clipStart + inTiming.from, inTiming.speed,
                                                  kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    const MF::ITimeTransformDataRef data(setup.transform);
    // Media time becomes time of the item: an in point at 10 seconds, played at speed 2 or -2,
    // lies 5 seconds after the beginning of the whole clip.
    setup.inPoint = inTiming.mediaIn.value_or(setup.clipStart) / (data ? std::abs(data->GetRate()) : 1.0);

    const auto item =
        ORX::NewInstance<ItemRenderer>(format, Generators{clip}, std::move(setup), ProcessorChain(inProcessors));
    // Sets only the rate, so that Render converts even before a track gives the item its real
    // place.
    item->Place({}, {}, {}, inRate);
    outGenerator = item;
    return ORX::kResult_Success;
}

} // namespace

ORX::Result AudioRendererFactory::CreateRealtimeAudioClipTrackItemRenderer(Context inContext, Rate inRate,
                                                                           const IAudioGeneratorRef& inClip,
                                                                           const AudioProcessors& inProcessors,
                                                                           double inEffectiveSpeed, Rate inClipRate,
                                                                           const MF::ITimeTransformRef& inTransform,
                                                                           Time, IAudioGeneratorRef& outGenerator)
{
    // Has no media in point, so the item starts at the clip's zero. Pitch is not kept, and the
    // speed counts only without a transform.
    return CreateItemRenderer(inContext, inRate, inClipRate, inClip, inProcessors, inTransform,
                              {{}, {}, inEffectiveSpeed}, false, outGenerator);
}

ORX::Result AudioRendererFactory::CreateTimeAlteredAudioClipTrackItemRenderer(
    Context inContext, Rate inRate, const IAudioGeneratorRef& inClip, const AudioProcessors& inProcessors,
    double inEffectiveSpeed, bool inIsReversed, bool inMaintainsPitch, const MF::ITimeTransformRef& inTransform, Time,
    Time, double, Time inMediaIn, Time inMediaOut, IAudioGeneratorRef& outGenerator)
{
    // Reversed, the clip begins at its far end: from 2 to 5 seconds at speed 1, it starts 3
    // seconds in and runs at -1.
    const Timing timing = inIsReversed ? Timing{inMediaIn, inMediaOut - inMediaIn, -inEffectiveSpeed}
                                       : Timing{inMediaIn, {}, inEffectiveSpeed};
    return CreateItemRenderer(inContext, inRate, inRate, inClip, inProcessors, inTransform, timing, inMaintainsPitch,
                              outGenerator);
}

} // namespace AR
