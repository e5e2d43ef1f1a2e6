#pragma once
#include <map>

#include "BE/Clip/IMasterClip.h"
#include "BE/Component/IComponent.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackGroup.h"
#include "FileCache/PreviewCache.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"
#include "Support/TestPreviews.h"

// Sequences of sound, built from a description. Times are frames at 48 kHz.
namespace BE::Test {

inline constexpr kelmediatypes::FrameRate kStudioRate = kelmediatypes::kFrameRate_Audio48000;
constexpr kelmediatypes::TickTime AtFrame(ORX::SInt64 inFrame) { return {inFrame, kStudioRate}; }

// A value, or linear keyframes.
struct Curve {
    Curve(float inValue) : points{{0, inValue}} {}
    Curve(std::initializer_list<std::pair<ORX::SInt64, float>> inPoints) : points(inPoints) {}
    std::vector<std::pair<ORX::SInt64, float>> points;
};

struct MixPlan;

struct ClipPlan {
    ORX::SInt64 start, end, in = 0;
    Sound sound = Ramp();
    const MixPlan* nested = nullptr; // in place of the sound
    float gain = 1;
    std::optional<Curve> volume = {}; // of a VolumeFilter, in media time
    bool isMuted = false, isBackwards = false;
};

// Its sides are the clips that end and start at its cut.
struct TransitionPlan {
    ORX::SInt64 start, cut, end;
};

inline constexpr int kToMaster = -1; // in place of the index of a submix

struct SendPlan {
    int target;
    bool isPreFader;
    float volume;
};

struct TrackPlan {
    static constexpr float kPlainPan[] = {0.5f, 0.5f, 0.25f,
                                          0.125f}; // for the controls that are not given, and for sends

    MF::AudioChannelType layout = MF::kAudioChannelType_Stereo;
    std::vector<ClipPlan> clips = {};
    std::vector<TransitionPlan> transitions = {};
    Curve volume = 1.0f;
    std::vector<Curve> pan = {};
    std::vector<SendPlan> sends = {};
    int output = kToMaster;
    bool isMuted = false, isSolo = false;
};

struct MixPlan {
    std::vector<TrackPlan> tracks = {}, submixes = {};
    TrackPlan master = {};
};

// A document with an undo history, and the host that plays its sequences.
class Studio {
public:
    static constexpr ORX::SInt64 kMediaFrames = 48000;

    Studio() = default;
    ~Studio();

    ISequenceRef Build(const MixPlan& inPlan); // a nested plan is built once
    IMasterClipRef MakeFootage(const AudioFormat& inFormat);
    ITrackItemRef AddClip(const ORX::ORXUnknownRef& inTrack, const IMasterClipRef& inFootage, const ClipPlan& inPlan);
    void AddTransition(const ORX::ORXUnknownRef& inTrack, const TransitionPlan& inPlan);
    IComponentRef AddEffect(const ORX::ORXUnknownRef& inItemOrTrack, const ORX::ORXUnknownRef& inFilter,
                            std::size_t inPlace = 0);
    void Set(const IComponentParamRef& inParam, const Curve& inCurve);
    void Do(const IActionRef& inAction) const;

    // Renders the previews that are needed first.
    Samples Hear(const ISequenceRef& inSequence, ORX::SInt64 inFirst, ORX::SInt64 inEnd,
                 const Playback& inPlayback = {});

    const MediaHost host;
    const PreviewCacheRef previews = PreviewCache::Get();
    const TestSourceFactoryRef sourceFactory = ORX::NewInstance<TestSourceFactory>();
    const TestDocumentRef document = ORX::NewInstance<TestDocument>();

private:
    void SetUp(const IAudioTrackGroupRef& inGroup, const IAudioTrackRef& inTrack, const TrackPlan& inPlan);
    IMasterClipRef GetNested(const MixPlan& inPlan);

    std::map<const MixPlan*, IMasterClipRef> mNested;
};

inline IAudioTrackGroupRef MixOf(const ISequenceRef& inSequence)
{
    return IAudioTrackGroupRef(inSequence->GetTrackGroup(MF::kMediaType_Audio));
}
inline IAudioTrackRef TrackOf(const ISequenceRef& inSequence, ORX::UInt64 inIndex)
{
    return IAudioTrackRef(inSequence->GetTrackGroup(MF::kMediaType_Audio)->GetClipTrack(inIndex));
}

} // namespace BE::Test
