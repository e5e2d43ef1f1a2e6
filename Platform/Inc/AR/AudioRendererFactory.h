#pragma once
#include <map>
#include <vector>

#include "AR/AudioFilter.h"
#include "AR/AudioGenerator.h"
#include "AR/AudioPrefetch.h"
#include "AR/AudioProcessor.h"
#include "AR/AudioRenderContext.h"
#include "AR/AudioSource.h"
#include "AR/Types.h"
#include "MF/TimeTransform.h"
#include "ORX/Sharing.h"

namespace AR {

using AudioGenerators = std::vector<IAudioGeneratorRef>;
using AudioProcessors = std::vector<IAudioProcessorRef>;
using RenderableParams = std::vector<IRenderableAudioComponentParamRef>; // an empty or missing entry is neutral

// For each generator, the channels of a clip that it feeds: clip channel -> its own channel.
using AudioGeneratorMap = std::map<IAudioGeneratorRef, std::map<ORX::UInt64, ORX::UInt64>>;

// A number that the document changes while renderers read it. One that is made in an isolated context keeps the value
// that it finds.
using SharedValue = ORX::ObjectPtr<ORX::AtomicValue>;

inline constexpr ORX::SInt32 kAllChannels = -1;

// Makes the pieces of a render graph. A creator only stores its arguments, so building is cheap. It answers
// ORX::kResult_Failure where it cannot work with a rate or a layout, and throws for a required reference that is empty.
// Every generator also answers IAudioTrackRenderableItem. An owner only tells renderers apart.
//
//     source -> content -> clip -> item -> (transition) -> clip track -> inlet -> mix track -> track group
struct AudioRendererFactory {
    using Context = const IAudioRenderContextRef&;
    using Rate = const kelmediatypes::FrameRate&;
    using Time = const kelmediatypes::TickTime&;
    using Owner = const ORX::ORXUnknownRef&;

    // Start and end are those of a recording. Blocks ahead, the time ahead and the prefetch ranges have no effect.
    static ORX::Result CreateAudioRenderContext(ORX::UInt32 inBlockFrames, bool inIsRealtimeSpeed, bool inIsRecording,
                                                Time inStart, Time inEnd, ORX::UInt32 inBlocksAhead, Time inRenderAhead,
                                                const AudioPrefetchRanges& inPrefetchRanges,
                                                const ORX::ImmutableString& inName, bool inIsIsolated,
                                                bool inIgnoresUnfinishedConform, bool inIsCloningDisabled,
                                                bool inIsAutomationReadOnly, IAudioRenderContextRef& outContext);

    // Sources

    static ORX::Result CreateSilentRenderer(MF::AudioChannelType inChannelType, IAudioGeneratorRef& outGenerator);

    // Plays a source from its start, all channels or one as mono. Speed 2 is twice as fast. No source is silence.
    static ORX::Result CreateAudioStreamRenderer(Context inContext, Rate inRate, const IAudioSourceRef& inSource,
                                                 ORX::SInt32 inSingleChannel, double inSpeed, Owner inOwner,
                                                 IAudioGeneratorRef& outGenerator);

    // The same for a source that has the given rate and layout.
    static ORX::Result CreateAudioSourceRenderer(Context inContext, Rate inRate,
                                                 const IBufferedAudioSourceRef& inSource,
                                                 MF::AudioChannelType inChannelType, ORX::SInt32 inSingleChannel,
                                                 double inSpeed, Owner inOwner, IAudioGeneratorRef& outGenerator);

    // Converts the rate. With boundaries, time 0 is the start boundary and there is silence outside them.
    static ORX::Result CreateAudioContentRenderer(Context inContext, Rate inContentRate, Rate inTargetRate,
                                                  const IAudioGeneratorRef& inSource, bool inHasBoundaries,
                                                  Time inStart, Time inEnd, Owner inOwner,
                                                  IAudioGeneratorRef& outGenerator);

    // The same for the camera that is selected at each block. An index without a camera is silence.
    static ORX::Result CreateAudioContentMulticamRenderer(Context inContext, Rate inContentRate, Rate inTargetRate,
                                                          const AudioGenerators& inCameras,
                                                          const SharedValue& inSelectedIndex, bool inHasBoundaries,
                                                          Time inStart, Time inEnd, IAudioGeneratorRef& outGenerator);

    // Gathers the channels of a clip. Its time 0 is inStart in the time of the contents.
    static ORX::Result CreateAudioClipRenderer(Context inContext, Rate inRate, const AudioGeneratorMap& inContents,
                                               MF::AudioChannelType inChannelType, Time inStart, float inGain,
                                               IAudioGeneratorRef& outGenerator);

    // Items

    // Plays a clip through its time transform and its effects, which are asked at media time. The effective speed
    // counts only without a transform. The item runs ahead by the delay that the processors really have.
    static ORX::Result CreateRealtimeAudioClipTrackItemRenderer(Context inContext, Rate inRate,
                                                                const IAudioGeneratorRef& inClip,
                                                                const AudioProcessors& inProcessors,
                                                                double inEffectiveSpeed, Rate inClipRate,
                                                                const MF::ITimeTransformRef& inTransform, Time inDelay,
                                                                IAudioGeneratorRef& outGenerator);

    // The same, also backwards and with the pitch kept.
    static ORX::Result CreateTimeAlteredAudioClipTrackItemRenderer(
        Context inContext, Rate inRate, const IAudioGeneratorRef& inClip, const AudioProcessors& inProcessors,
        double inEffectiveSpeed, bool inIsReversed, bool inMaintainsPitch, const MF::ITimeTransformRef& inTransform,
        Time inDelay, Time inDuration, double inPlaybackSpeed, Time inMediaIn, Time inMediaOut,
        IAudioGeneratorRef& outGenerator);

    // Fades from one item to the other; linearly without a curve. All four times are the track's.
    static ORX::Result CreateAudioTransitionRenderer(Context inContext, Rate inRate, const IAudioTransitionRef& inCurve,
                                                     const IAudioGeneratorRef& inOutgoing,
                                                     const IAudioGeneratorRef& inIncoming, Time inOutgoingOrigin,
                                                     Time inIncomingOrigin, Time inStart, Time inDuration,
                                                     IAudioGeneratorRef& outGenerator);

    // Processors. They take render copies of their parameters here, where they need them: keep edits out meanwhile.

    // Parameters: volume, mute.
    static ORX::Result CreateAudioFaderRenderer(Context inContext, Rate inRate, const RenderableParams& inParams,
                                                IAudioProcessorRef& outProcessor);

    // The meter is not called in an isolated context.
    static ORX::Result CreateAudioMeterRenderer(Context inContext, Rate inRate, const IAudioMeterSetterRef& inMeter,
                                                IAudioProcessorRef& outProcessor);

    // Parameters: bypass, then those of the effect. Bypassed, the sound is as late as through the effect.
    static ORX::Result CreateAudioFilterRenderer(Context inContext, Rate inRate, const IAudioFilterRef& inFilter,
                                                 const RenderableParams& inParams, IAudioProcessorRef& outProcessor);

    // Leaves the sound as it is, and keeps a faded, panned copy for the inlet that has the send among its sources.
    // Parameters: volume, mute; further ones are the panner's, which reads them itself.
    static ORX::Result CreateAudioSendRenderer(Context inContext, Rate inRate, Owner inSend,
                                               const RenderableParams& inParams, const IAudioPanProcessorRef& inPanner,
                                               IAudioProcessorRef& outProcessor);

    static ORX::Result CreateAudioPanProcessorRenderer(Context inContext, Rate inRate, PanProcessorType inType,
                                                       const RenderableParams& inParams,
                                                       IAudioPanProcessorRef& outPanner);

    // Input i goes to output inChannelMap[i], or nowhere when there is no such output.
    static ORX::Result CreateDirectAudioPanProcessorRenderer(Context inContext, Rate inRate, PanProcessorType inType,
                                                             const std::vector<ORX::UInt32>& inChannelMap,
                                                             IAudioPanProcessorRef& outPanner);

    // Tracks. The layout is that of the processors; what comes out has the panner's.

    // The items are placed and in the order of time. Between them there is silence.
    static ORX::Result CreateAudioClipTrackRenderer(
        Context inContext, Rate inRate, const std::vector<IAudioTrackRenderableItemRef>& inItems, Owner inOwner,
        const SharedValue& inMutedBySolo, const AudioProcessors& inProcessors, const IAudioPanProcessorRef& inPanner,
        MF::AudioChannelType inChannelType, IAudioGeneratorRef& outGenerator);

    // Sums its sources. Each is a generator, or the owner of a track or send in the same track group renderer.
    static ORX::Result CreateAudioTrackInletRenderer(Context inContext, Rate inRate,
                                                     const std::vector<ORX::ORXUnknownRef>& inSources,
                                                     MF::AudioChannelType inChannelType,
                                                     IAudioGeneratorRef& outGenerator);

    static ORX::Result CreateAudioMixTrackRenderer(Context inContext, Rate inRate, const IAudioGeneratorRef& inInlet,
                                                   Owner inOwner, const SharedValue& inMutedBySolo,
                                                   const AudioProcessors& inProcessors,
                                                   const IAudioPanProcessorRef& inPanner,
                                                   MF::AudioChannelType inChannelType,
                                                   IAudioGeneratorRef& outGenerator);

    // Plays the last track and what feeds it. All paths are aligned by the delays that their processors really have:
    // the dependencies and latencies count bypassed effects too, and are not read.
    static ORX::Result CreateAudioTrackGroupRenderer(Context inContext, Rate inRate, const AudioGenerators& inTracks,
                                                     const std::vector<std::vector<DelayDependency>>& inDependencies,
                                                     const std::vector<kelmediatypes::TickTime>& inLatencies,
                                                     MF::AudioChannelType inChannelType, Owner inOwner,
                                                     IAudioGeneratorRef& outGenerator);

    // A further renderer like one that was made for this owner in this context. Fails when there is none to copy.
    static ORX::Result CreateAudioTrackGroupRendererViaCloning(Context inContext, Rate inRate, Owner inOwner,
                                                               IAudioGeneratorRef& outGenerator);
};

} // namespace AR
