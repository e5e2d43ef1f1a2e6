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
    level->SetPosition(kTime_Zero);
    return level;
}

// Two times that meet after an edit, and where they lie then. New pictures can lie between them.
struct Joint {
    TickTime before, behind, end, start;
};

std::vector<Joint> FindJoints(const Change& inChange)
{
    const auto& [start, end, shift, find, from, to] = inChange;
    if (inChange.IsMove()) {
        const TickTime cut = from == start ? to : from, place = start + end - cut;
        return {{start, cut, start, start}, {end, start, place, place}, {cut, end, end, end}};
    }
    if (shift == kTime_Zero) return {};
    const TickTime cut = std::min(end, end + shift); // pictures that play at another speed keep their levels
    return {{cut, end, cut, end + shift}};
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
        for (const TickTime& time : times) Add(time + GetWay(time, mWay), time);
    }

    void Join(const Joint& inJoint, const TickTime& inFrame)
    {
        const auto& [before, behind, newEnd, newStart] = inJoint;
        const auto old = FindFade(before, inFrame), next = FindFade(behind, inFrame);
        const TickTime level = std::min(old.first, before - inFrame);
        const bool isNext = next.second - next.first > inFrame;
        const auto& [start, end] = isNext ? next : old;
        const TickTime way = GetWay(start, isNext ? newStart - behind : newEnd - before);
        AddUntil(level);
        mWay = newStart - behind;
        mDone = std::max(next.second, behind);
        Add(start + way, level);
        Add(end + way, mDone);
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
                *GetLevel(mControl, times[i - 1]) != *GetLevel(mControl, times[i]))
                return {times[i - 1], times[i]};
        return {inCut - inFrame, inCut};
    }

    TickTime GetWay(const TickTime& inTime, const TickTime& inWay) const
    {
        TickTime nearest = kFade + kTick, way = inWay;
        for (const auto& [old, now] : mEdges)
            if (const TickTime apart = std::max(inTime - old, old - inTime); apart < nearest)
                std::tie(nearest, way) = std::pair(apart, now - old);
        return way;
    }

    void Add(const TickTime& inNow, const TickTime& inOld) // where two fades meet, none is needed
    {
        while (!mLevels.empty() && mLevels.back().first >= inNow) mLevels.pop_back();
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
               const Change& inChange)
{
    Edges edges;
    for (const auto& [clip, start, end] : inWords)
        if (IsThere(inFilm, clip)) edges.insert(edges.end(), {{start, clip->GetStart()}, {end, clip->GetEnd()}});
    const std::vector<Joint> joints = FindJoints(inChange);
    if (joints.empty() && std::ranges::all_of(edges, [](const auto& edge) { return edge.first == edge.second; }))
        return;
    TickTime first = joints.empty() ? edges.front().first : inChange.start, last = std::max(first, inChange.end);
    for (const auto& [old, now] : edges)
        std::tie(first, last) = std::pair(std::min({first, old, now}), std::max({last, old, now}));
    first = std::max(first - kFade, kTime_Zero);
    last += kFade;
    for (const IAudioTrackRef& track : TracksOf(inFilm))
        for (const IComponentParamRef& control : ControlsOf(track)) {
            if (!MovesWithFilm(ITrackRef(track)) || !control->IsTimeVarying() || control->HasNoKeyframes()) continue;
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

} // namespace Recipes
