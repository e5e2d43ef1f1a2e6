#include "Component/Audio/AutomationWriter.h"

#include <algorithm>
#include <iterator>

#include "Component/KeyframeEase.h"

namespace BE {

namespace {

using Time = kelmediatypes::TickTime;
using FloatKeyframes = std::vector<MF::Keyframe<float>>;

constexpr Time kOneTick = Time::TicksToTime(1);
constexpr Time kShortestHold{0.03};
constexpr float kLineTolerance = 0.01f;

template <class T>
MF::Keyframe<T> MakeKeyframe(const Time& inTime, T inValue)
{
    MF::Keyframe<T> keyframe;
    keyframe.SetPosition(inTime);
    keyframe.SetValue(inValue);
    return keyframe;
}

// Whether b lies off the line from a to c, or is the corner of a level stretch.
bool IsNeeded(const MF::Keyframe<float>& a, const MF::Keyframe<float>& b, const MF::Keyframe<float>& c)
{
    const double start = a.GetPosition().ToSeconds();
    const double slope = double(c.GetValue() - a.GetValue()) / (c.GetPosition().ToSeconds() - start);
    const float line = float(slope * (b.GetPosition().ToSeconds() - start) + a.GetValue()), value = b.GetValue();
    if (line > value + kLineTolerance || line < value - kLineTolerance) return true;
    return (value == a.GetValue()) != (value == c.GetValue());
}

// Both ends stay. The others are asked about with the last one that stayed and the one that follows.
template <class Keeps>
void Thin(FloatKeyframes& ioKeyframes, const Keeps& inKeeps)
{
    if (ioKeyframes.size() <= 2) return;
    std::size_t kept = 0;
    for (std::size_t i = 1; i + 1 < ioKeyframes.size(); ++i)
        if (inKeeps(ioKeyframes[kept], ioKeyframes[i], ioKeyframes[i + 1])) ioKeyframes[++kept] = ioKeyframes[i];
    ioKeyframes.erase(ioKeyframes.begin() + kept + 1, ioKeyframes.end() - 1);
}

// Cuts whole blocks off both ends. Answers whether anything is left; then the pass has an end.
template <class T>
bool Clip(AutomationPass<T>& ioPass, const AutomationSettings& inSettings)
{
    const Time block = inSettings.block;
    Time start = ioPass.start, end = ioPass.end.value_or(start + block * ioPass.values.size());
    if (start > inSettings.end || end < inSettings.start) return false;

    const auto blocksBetween = [&](const Time& inFrom, const Time& inTo) {
        return inFrom < inTo ? (inTo - inFrom + block - kOneTick).GetTicks() / block.GetTicks() : 0;
    };
    const ORX::SInt64 early = blocksBetween(start, inSettings.start), late = blocksBetween(inSettings.end, end);
    start += block * early;
    end -= block * late;
    if (start >= end) return false;

    ioPass.values.erase(ioPass.values.begin(), ioPass.values.begin() + early);
    if (late > 0) ioPass.values.resize(blocksBetween(start, end));
    ioPass.start = start;
    ioPass.end = end;
    return true;
}

// A keyframe for each change. Where a fader rested, another one keeps it from creeping toward the next value.
template <class T>
std::vector<MF::Keyframe<T>> Trace(const AutomationPass<T>& inPass, const Time& inBlock, MF::Keyframe<T>& ioLastChange)
{
    std::vector<MF::Keyframe<T>> keyframes;
    Time time = inPass.start;
    const auto endHold = [&] {
        if (std::is_same_v<T, float> && time > ioLastChange.GetPosition() + std::max(kShortestHold, inBlock))
            keyframes.push_back(MakeKeyframe(time - inBlock, ioLastChange.GetValue()));
    };
    for (const T value : inPass.values) {
        if (value != ioLastChange.GetValue()) {
            endHold();
            keyframes.push_back(ioLastChange = MakeKeyframe(time, value));
        }
        time += inBlock;
    }
    endHold();
    return keyframes;
}

// Where a segment begins, and the keyframe from which its pass goes on.
template <class T>
struct Beginning {
    Time from;
    MF::Keyframe<T> before;
    bool isLeadIn; // whether that one is still to be written
};

template <class T, class Writer = AutomationWriter<T>>
Beginning<T> Begin(const AutomationPass<T>& inPass, const typename Writer::Curve& inCurve,
                   const std::optional<typename Writer::Tail>& inTail, const AutomationSettings& inSettings)
{
    const Time blockBefore = inPass.start - inSettings.block;
    const bool continues = inTail && inTail->nextBlock == inPass.start;
    if (continues && !inSettings.extendsToStart) {
        const MF::Keyframe<T>& last = inTail->lastChange;
        const auto stored = inCurve.keyframes.find(last); // it may have been thinned out, or undone
        if (stored != inCurve.keyframes.end() && stored->GetValue() == last.GetValue())
            return {std::max(blockBefore, last.GetPosition() + kOneTick), last, false};
    }

    const bool isCutAtZero = blockBefore >= inCurve.start && blockBefore < kelmediatypes::kTime_Zero;
    const Time leadIn = std::min(std::max({blockBefore, inCurve.start, kelmediatypes::kTime_Zero}), inPass.start);
    const T value = continues ? inTail->lastChange.GetValue() : inCurve.valueAt(leadIn);
    const Time from = inSettings.extendsToStart ? std::max(inSettings.start, kelmediatypes::kTime_Min) : leadIn;

    bool isLeadIn = continues || (inSettings.hasLeadIn && (!isCutAtZero || value == inPass.values.front()));
    if constexpr (std::is_same_v<T, bool>) {
        // A switch keeps its value by itself, unless the keyframe that gave it is among those that go.
        const auto first = inCurve.keyframes.lower_bound(from);
        isLeadIn = first != inCurve.keyframes.end() && first->GetPosition() <= leadIn;
    }
    return {from, MakeKeyframe(isLeadIn ? from : leadIn, value), isLeadIn};
}

} // namespace

void AutomationThinning::Apply(FloatKeyframes& ioKeyframes) const
{
    if (isLinear) Thin(ioKeyframes, IsNeeded);
    if (!interval) return;
    Thin(ioKeyframes, [this](const auto& inKept, const auto& inKeyframe, const auto&) {
        return inKeyframe.GetPosition() - inKept.GetPosition() > *interval;
    });
}

template <class T>
auto AutomationWriter<T>::MakeSegment(AutomationPass<T> inPass, const Curve& inCurve, const std::optional<Tail>& inTail,
                                      const AutomationSettings& inSettings) -> std::optional<Segment>
{
    if (!Clip(inPass, inSettings)) return {};
    const auto [from, before, isLeadIn] = Begin(inPass, inCurve, inTail, inSettings);
    const Time to = *inPass.end + inSettings.block;
    const T after = inCurve.valueAt(to);

    Tail tail{inPass.start + inSettings.block * inPass.values.size(), before};
    std::vector<Keyframe> written = Trace(inPass, inSettings.block, tail.lastChange);
    if constexpr (std::is_same_v<T, float>) inSettings.thinning.Apply(written);
    if (isLeadIn && (written.empty() || from < written.front().GetPosition())) written.insert(written.begin(), before);
    if (inSettings.hasLeadOut && after != tail.lastChange.GetValue()) written.push_back(MakeKeyframe(to, after));

    // Else the refresh after the edit would replace every keyframe, and keep two more copies of it for undo.
    if constexpr (std::is_same_v<T, float>) InitializeLinearEase(written);
    return Segment{from, to, {}, std::move(written), tail};
}

template <class T>
void AutomationWriter<T>::PutIn(Segment& ioSegment, Set& ioKeyframes)
{
    const auto first = ioKeyframes.lower_bound(ioSegment.from), last = ioKeyframes.upper_bound(ioSegment.to);
    ioSegment.replaced.assign(first, last);
    ioKeyframes.erase(first, last);
    for (const Keyframe& keyframe : ioSegment.written) ioKeyframes.insert(last, keyframe);
}

template <class T>
void AutomationWriter<T>::TakeOut(Segment& ioSegment, Set& ioKeyframes)
{
    const auto first = ioKeyframes.lower_bound(ioSegment.from), last = ioKeyframes.upper_bound(ioSegment.to);
    std::vector<Keyframe> present(first, last);
    ioKeyframes.erase(first, last);
    std::set_difference(present.begin(), present.end(), ioSegment.written.begin(), ioSegment.written.end(),
                        std::inserter(ioKeyframes, last), MF::KeyframePositionLess());
    ioKeyframes.insert(ioSegment.replaced.begin(), ioSegment.replaced.end());
    ioSegment.written = std::move(present);
}

template struct AutomationWriter<float>;
template struct AutomationWriter<bool>;

} // namespace BE
