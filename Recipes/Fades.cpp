#include "Fades.h"

#include <algorithm>
#include <tuple>

#include "Automation.h"
#include "BE/Component/IComponentParamEditor.h"
#include "Belonging.h"
#include "Clips.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

constexpr TickTime kFade(1.9), kTick = TickTime::TicksToTime(1); // a longer one belongs to the pictures

using Keyframe = ORX::ObjectPtr<MF::KeyframeBase>;

Keyframe GetLevel(const IComponentParamRef& inControl, const TickTime& inTime)
{
    const Keyframe level = inControl->GetStartKeyframe(); // it has the type of the control
    inControl->GetValueAtTime(inTime, nullptr, level.get());
    return level;
}

bool AreAlike(const IComponentParamRef& inControl, const TickTime& inTime, const TickTime& inOther)
{
    const Keyframe level = GetLevel(inControl, inTime), other = GetLevel(inControl, inOther);
    for (const Keyframe& each : {level, other}) {
        each->SetPosition(kTime_Zero);
        each->SetTemporalInterpolationMode(MF::kInterpolation_Linear);
    }
    return *level == *other;
}

// Two times that meet after an edit, and where they lie then. New pictures can lie between them. A fade before or
// behind the old cut leads to these, or on from them.
struct Joint {
    TickTime before, behind, end, start;
    bool leadsIn = true, leadsInFromBehind = true;
};

std::vector<Joint> FindJoints(const ISequenceRef& inFilm, const Change& inChange, NewPictures inNew)
{
    const TickTime start = inChange.start, end = inChange.end, shift = inChange.shift;
    if (inChange.IsMove()) {
        const TickTime cut = inChange.GetCut(), place = start + end - cut;
        return {{start, cut, start, start}, {end, start, place, place}, {cut, end, end, end}};
    }
    if (shift == kTime_Zero) return {};
    const ITrackItemRef next = PictureAt(inFilm, start);
    const bool isHead = next && next->GetStart() == start; // of the shot behind the cut
    const bool isShot = inNew == NewPictures::kOfShot, speaks = inNew == NewPictures::kSpeak;
    return {{start, end, start, end + shift, isShot ? isHead : speaks, isShot ? isHead : !speaks}};
}

// The edges of words before the edit, and now.
using Edges = std::vector<std::pair<TickTime, TickTime>>;

// The levels of a control in the order of the new film: where each lies now, and where it did.
class Curve {
public:
    Curve(const IComponentParamRef& inControl, const Edges& inEdges, const TickTime& inStart)
        : mControl(inControl), mEdges(inEdges), mDone(inStart)
    {}

    void AddUntil(const TickTime& inEnd)
    {
        std::vector<TickTime> times;
        if (mDone < inEnd) mControl->GetKeyframeTimes(mDone, inEnd - kTick, times);
        for (std::size_t i = 0; i < times.size(); ++i) { // both ends of a fade go alike
            const bool isFade =
                i + 1 < times.size() && times[i + 1] - times[i] <= kFade && !AreAlike(mControl, times[i], times[i + 1]);
            const TickTime time = times[i], last = isFade ? times[++i] : time, way = GetWay(time, last, mWay);
            Add(time + way, time);
            if (isFade) Add(last + way, last);
        }
    }

    void Join(const Joint& inJoint, const TickTime& inFrame)
    {
        const auto& [before, behind, newEnd, newStart, leadsIn, leadsInFromBehind] = inJoint;
        const TickTime level = std::min(FindFade(before, inFrame).first, before - inFrame),
                       nextLevel = std::max(FindFade(behind, inFrame).second, behind);
        const auto [fade, cut] = FindFadeAcross(before, behind, inFrame);
        const auto& [start, end] = fade;
        const TickTime place = (end <= cut + inFrame ? leadsIn : leadsInFromBehind) ? newEnd : newStart;
        const bool comesIn = leadsIn != leadsInFromBehind; // between words and their fade
        const TickTime way = comesIn ? place - cut : GetWay(start, end, place - cut);
        AddUntil(level);
        Add(std::min(start + way, level + mWay), level);
        Add(start + way, level);
        Add(end + way, nextLevel);
        mWay = newStart - behind;
        Add(std::max(end + way, nextLevel + mWay), nextLevel);
        mDone = nextLevel + kTick;
    }

    std::vector<Keyframe> CopyKeyframes() const
    {
        std::vector<Keyframe> keyframes;
        for (const auto& [now, old] : mLevels) {
            if (now < kTime_Zero) continue;
            const bool isKeyframe = mControl->HasKeyframeAt(old); // which can be curved
            keyframes.push_back(isKeyframe ? mControl->GetKeyframeRefAtTime(old)->Clone()
                                           : GetLevel(mControl, std::max(old, kTime_Zero)));
            keyframes.back()->SetPosition(now);
        }
        return keyframes;
    }

private:
    IComponentParamRef mControl;
    const Edges& mEdges;
    std::vector<std::pair<TickTime, TickTime>> mLevels;
    TickTime mDone, mWay; // how far what follows has moved

    // The one that begins or ends at a cut, or runs across it. Without any, the level jumps there.
    std::pair<TickTime, TickTime> FindFade(const TickTime& inCut, const TickTime& inFrame) const
    {
        std::vector<TickTime> times;
        mControl->GetKeyframeTimes(inCut - kFade, inCut + kFade, times);
        for (std::size_t i = 1; i < times.size(); ++i)
            if (times[i - 1] <= inCut + inFrame && times[i] + inFrame >= inCut &&
                !AreAlike(mControl, times[i - 1], times[i]))
                return {times[i - 1], times[i]};
        return {inCut - inFrame, inCut};
    }

    // With its cut: that of the next shot, or one that has just ended there, or that of the last shot.
    std::pair<std::pair<TickTime, TickTime>, TickTime>
    FindFadeAcross(const TickTime& inBefore, const TickTime& inBehind, const TickTime& inFrame) const
    {
        const auto lasts = [&](const auto& fade) { return fade.second - fade.first > inFrame; };
        if (const auto next = FindFade(inBehind, inFrame); lasts(next)) return {next, inBehind};
        std::vector<TickTime> gone;
        mControl->GetKeyframeTimes(std::max(inBefore, inBehind - kFade), inBehind, gone);
        if (!gone.empty())
            if (const auto last = FindFade(gone.back(), inFrame); lasts(last)) return {last, last.second};
        return {FindFade(inBefore, inFrame), inBefore};
    }

    TickTime GetWay(const TickTime& inStart, const TickTime& inEnd, const TickTime& inWay) const
    {
        TickTime nearest = kFade + kTick, way = inWay;
        for (const auto& [old, now] : mEdges)
            for (const TickTime& apart : {inStart - old, old - inStart, inEnd - old, old - inEnd})
                if (apart >= kTime_Zero && apart < nearest) std::tie(nearest, way) = std::pair(apart, now - old);
        return way;
    }

    void Add(const TickTime& inNow, const TickTime& inOld) // where two fades meet, none is needed
    {
        while (!mLevels.empty() && mLevels.back().first >= inNow) {
            if (!AreAlike(mControl, mLevels.back().second, inOld)) return;
            mLevels.pop_back();
        }
        mLevels.emplace_back(inNow, inOld);
    }
};

} // namespace

std::vector<HeardWords> FindWords(const ISequenceRef& inFilm, const ITrackItemGroup::Items& inClips)
{
    std::vector<HeardWords> words;
    for (const ITrackItemRef& clip : inClips)
        if (IClipTrackItemRef(clip) && IsHeard(inFilm, clip)) words.push_back({clip, clip->GetStart(), clip->GetEnd()});
    return words;
}

void MoveFades(ITransaction& transaction, const ISequenceRef& inFilm, const std::vector<HeardWords>& inWords,
               const Change& inChange, NewPictures inNew)
{
    Edges edges;
    for (const auto& [clip, start, end] : inWords)
        if (IsThere(inFilm, clip)) edges.insert(edges.end(), {{start, clip->GetStart()}, {end, clip->GetEnd()}});
    const std::vector<Joint> joints = FindJoints(inFilm, inChange, inNew);
    if (joints.empty() && std::ranges::all_of(edges, [](const auto& edge) { return edge.first == edge.second; }))
        return;
    TickTime first = joints.empty() ? edges.front().first : inChange.start, last = std::max(first, inChange.end);
    for (const auto& [old, now] : edges)
        std::tie(first, last) = std::pair(std::min({first, old, now}), std::max({last, old, now}));
    first = std::max(first - kFade, kTime_Zero);
    last += kFade;
    for (const IAudioTrackRef& track : TracksOf(inFilm)) {
        if (!MovesWithFilm(ITrackRef(track))) continue;
        for (const IComponentParamRef& control : ControlsOf(track)) {
            if (!control->IsTimeVarying() || control->HasNoKeyframes()) continue;
            Curve curve(control, edges, first);
            for (const Joint& joint : joints) curve.Join(joint, TickTime(1, track->GetFrameRate()));
            curve.AddUntil(last + kTick);
            const std::vector<Keyframe> keyframes = curve.CopyKeyframes();
            const IComponentParamEditorRef editor(control);
            transaction.AddAction(editor->CreateRemoveKeyframeRangeAction(first, last + kTick));
            transaction.AddAction(editor->CreateRippleAction(last, inChange.shift));
            for (const Keyframe& keyframe : keyframes) transaction.AddAction(editor->CreateAddKeyframeAction(keyframe));
        }
    }
}

} // namespace Recipes
