/*
 * Computes one output frame of a mix straight from its plan, in double precision. The call for the
 * master's frame pulls in all the rest: it sums the tracks and submixes that feed the master, each
 * faded and panned, and goes down through their items to single clips. A nested clip starts the
 * same calculation again for its own plan. Nothing is kept between calls, so frames can be asked
 * for in any order. Neither submixes nor nested plans may form a loop, or the recursion would not
 * end.
 */
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "Support/Studio.h"

// What a plan sounds like, one frame at a time: without blocks, without caches, and with nothing of the renderer.
namespace BE::Test::Plain {

using ORX::SInt64;
using Frame = std::array<double, 16>;
using enum MF::AudioChannelType;

// Declared ahead because the recursion closes here: a nested clip calls it, and it reaches clips
// itself.
Frame MixAt(const MixPlan& inMix, SInt64 n);

inline void Add(Frame& ioSum, const Frame& inFrame, double inGain = 1)
{
    for (std::size_t channel = 0; channel < ioSum.size(); ++channel) ioSum[channel] += inFrame[channel] * inGain;
}

// Points must be sorted by frame, and there must be at least one. Outside them the first or last
// value holds; between (0, 0) and (100, 1), frame 25 gives 0.25.
inline double ValueAt(const Curve& inCurve, SInt64 n)
{
    const auto& points = inCurve.points;
    const auto next = std::ranges::find_if(points, [&](const auto& point) { return point.first > n; });
    if (next == points.begin() || next == points.end()) return (next == points.end() ? points.back() : *next).second;
    return std::lerp(double(next[-1].second), double(next->second),
                     double(n - next[-1].first) / double(next->first - next[-1].first));
}

inline SInt64 GridPoint(SInt64 n) { return n & ~SInt64(31); }

// Controls are read every 32 frames, and the gains move straight from one reading to the next.
template <class AtPoint>
Frame OnGrid(SInt64 n, const AtPoint& inAtPoint)
{
    // For frame 70 the part is 6 / 32, so the reading at 64 counts 0.8125 and the one at 96 counts
    // 0.1875.
    const double part = double(n - GridPoint(n)) / 32;
    Frame frame{};
    Add(frame, inAtPoint(GridPoint(n)), 1 - part);
    Add(frame, inAtPoint(GridPoint(n) + 32), part);
    return frame;
}

// Looks only at the last clip of each track, so clips have to be in order of time.
inline SInt64 EndOf(const MixPlan& inMix)
{
    SInt64 end = 0;
    for (const TrackPlan& track : inMix.tracks)
        if (!track.clips.empty()) end = std::max(end, track.clips.back().end);
    return end;
}

inline Frame ClipAt(const ClipPlan& inClip, MF::AudioChannelType inLayout, SInt64 n)
{
    const SInt64 length = inClip.nested ? EndOf(*inClip.nested) : Studio::kMediaFrames;
    const auto mediaTime = [&](SInt64 at) {
        const SInt64 played = inClip.in + at - inClip.start;
        return inClip.isBackwards ? length - played : played;
    };
    // Backwards, the frame heard is the one before the media time: with in = 0 the first is length
    // - 1.
    const SInt64 media = mediaTime(n) - inClip.isBackwards;
    Frame sound = inClip.nested ? MixAt(*inClip.nested, media) : Frame(), frame{};
    if (!inClip.nested && media >= 0 && media < length)
        for (ORX::UInt32 channel = 0; channel < AR::ChannelCountOf(inLayout); ++channel)
            sound[channel] = inClip.sound(media, channel);
    const SInt64 zero = inClip.start - inClip.in; // that of the whole clip, which a cut does not move
    // The curve is read in media time on a grid counted from the clip's own zero, and the value
    // holds for 32 frames. With start 100 and in 300, frame 150 reads it at 320. The factor 2
    // makes 0.5 the neutral value.
    const double volume = inClip.volume ? 2 * ValueAt(*inClip.volume, mediaTime(zero + GridPoint(n - zero))) : 1;
    Add(frame, sound, inClip.isMuted ? 0 : inClip.gain * volume);
    return frame;
}

inline Frame ItemsAt(const TrackPlan& inTrack, SInt64 n)
{
    const auto fade =
        std::ranges::find_if(inTrack.transitions, [&](const auto& each) { return n >= each.start && n < each.end; });
    Frame frame{};
    for (const ClipPlan& clip : inTrack.clips) {
        double gain = n >= clip.start && n < clip.end;
        if (fade != inTrack.transitions.end()) {
            const double part = double(n - fade->start) / double(fade->end - fade->start);
            // In a transition only the clips that meet at the cut sound, even beyond their own
            // ends: one that ends there fades out, one that starts there fades in.
            gain = clip.end == fade->cut ? 1 - part : clip.start == fade->cut ? part : 0;
        }
        if (gain != 0) Add(frame, ClipAt(clip, inTrack.layout, n), gain);
    }
    return frame;
}

inline Frame Pan(const Frame& in, MF::AudioChannelType inFrom, MF::AudioChannelType inTo,
                 const std::vector<Curve>& inControls, SInt64 n)
{
    const auto control = [&](std::size_t i) {
        return i < inControls.size() ? ValueAt(inControls[i], n) : TrackPlan::kPlainPan[i];
    };
    const double x = control(0), quarter = std::numbers::pi / 2, half = std::sqrt(0.5);
    const bool isMono = inFrom == kAudioChannelType_Mono;
    // Mono is panned with constant power, so x = 0.5 gives each side about 0.707. Stereo is only
    // balanced: at 0.75 the left falls to 0.5 while the right stays at 1.
    const double left = in[0] * (isMono ? std::cos(x * quarter) : std::min(1.0, 2 - 2 * x));
    const double right = isMono ? in[0] * std::sin(x * quarter) : in[1] * std::min(1.0, 2 * x);

    if (inTo == kAudioChannelType_16 || (inFrom == inTo && inTo != kAudioChannelType_Stereo)) return in;
    if (inFrom == kAudioChannelType_51) {
        const Frame down{in[0] + half * (in[2] + in[4]) + in[3] / 2, in[1] + half * (in[2] + in[5]) + in[3] / 2};
        return inTo == kAudioChannelType_Stereo ? down : Frame{(down[0] + down[1]) / 2};
    }
    if (inTo == kAudioChannelType_Mono) return {(in[0] + in[1]) / 2};
    if (inTo == kAudioChannelType_Stereo) return {left, right};
    const double front = std::cos(control(1) * quarter), rear = std::sin(control(1) * quarter);
    // The squares of sides and front * center add up to that of front, so moving sound into the
    // center keeps the power.
    const double center = control(2) * (1 - std::abs(2 * x - 1)), sides = front * std::sqrt(1 - center * center);
    const double middle = isMono ? in[0] : half * (in[0] + in[1]);
    return {left * sides, right * sides, middle * front * center, middle * control(3), left * rear, right * rear};
}

inline Frame Fade(const Frame& inFrame, const Curve& inVolume, SInt64 n)
{
    return OnGrid(n, [&](SInt64 point) {
        Frame frame{};
        Add(frame, inFrame, ValueAt(inVolume, point));
        return frame;
    });
}

// All that reaches a submix, or the master track.
inline Frame InletAt(const MixPlan& inMix, int inTarget, SInt64 n)
{
    const MF::AudioChannelType layout =
        (inTarget == kToMaster ? inMix.master : inMix.submixes[std::size_t(inTarget)]).layout;
    Frame sum{};
    for (const auto* tracks : {&inMix.tracks, &inMix.submixes}) {
        // Solo counts within its own group: a soloed clip track silences the other clip tracks,
        // but no submix.
        const bool isSubmix = tracks == &inMix.submixes, hasSolo = std::ranges::any_of(*tracks, &TrackPlan::isSolo);
        for (const TrackPlan& track : *tracks) {
            const bool feeds = track.output == inTarget || std::ranges::count(track.sends, inTarget, &SendPlan::target);
            if (!feeds || (track.isMuted && !isSubmix) || (hasSolo && !track.isSolo)) continue;
            const Frame dry = isSubmix ? InletAt(inMix, int(&track - tracks->data()), n) : ItemsAt(track, n);
            const Frame faded = Fade(dry, track.volume, n);
            for (const SendPlan& send : track.sends)
                if (send.target == inTarget)
                    Add(sum, Pan(send.isPreFader ? dry : faded, track.layout, layout, {}, n), send.volume);
            // The sends above use the plain pan, while the output follows the track's own
            // controls.
            if (track.output == inTarget)
                Add(sum, OnGrid(n, [&](SInt64 point) { return Pan(faded, track.layout, layout, track.pan, point); }));
        }
    }
    return sum;
}

inline Frame MixAt(const MixPlan& inMix, SInt64 n)
{
    return Fade(InletAt(inMix, kToMaster, n), inMix.master.volume, n);
}

} // namespace BE::Test::Plain
