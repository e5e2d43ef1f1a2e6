#include "Component/Audio/AutomationWriter.h"

#include <algorithm>
#include <limits>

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

// The more a line has replaced, the fewer slopes still pass close by all of it.
void ThinLines(FloatKeyframes& ioKeyframes)
{
    constexpr double kVertical = std::numeric_limits<double>::infinity();
    double lowest = -kVertical, highest = kVertical;
    Thin(ioKeyframes, [&](const auto& inKept, const auto& inKeyframe, const auto& inNext) {
        const auto slopeTo = [&](const MF::Keyframe<float>& inEnd, float inOffset) {
            return (double(inEnd.GetValue() + inOffset) - inKept.GetValue()) /
                   (inEnd.GetPosition() - inKept.GetPosition()).ToSeconds();
        };
        const double slope = slopeTo(inNext, 0);
        if (slope < lowest || slope > highest || IsNeeded(inKept, inKeyframe, inNext)) {
            lowest = -kVertical;
            highest = kVertical;
            return true;
        }
        lowest = std::max(lowest, slopeTo(inKeyframe, -kLineTolerance));
        highest = std::min(highest, slopeTo(inKeyframe, kLineTolerance));
        return false;
    });
}

// From the earliest time to the latest, also of a clip that played backwards.
template <class T>
void Straighten(AutomationPass<T>& ioPass)
{
    if (ioPass.stretches.front().block > kelmediatypes::kTime_Zero) return;
    std::ranges::reverse(ioPass.stretches);
    for (auto& stretch : ioPass.stretches) {
        stretch.start = stretch.GetLastBlock();
        stretch.block = -stretch.block;
    }
    ioPass.isBackOnCurve = false;
}

// Cuts whole blocks off both ends. Answers whether anything is left.
template <class T>
bool Cut(AutomationPass<T>& ioPass, const Time& inStart, const Time& inEnd)
{
    const bool isLate = ioPass.GetEnd() > inEnd;
    if (ioPass.GetStart() > inEnd || ioPass.GetEnd() < inStart) return false;
    for (auto& stretch : ioPass.stretches) {
        const ORX::SInt64 ticks = stretch.block.GetTicks();
        const ORX::SInt64 early = inStart > stretch.start ? ((inStart - stretch.start).GetTicks() - 1) / ticks + 1 : 0;
        const ORX::SInt64 kept = isLate ? (inEnd - stretch.start).GetTicks() / ticks : stretch.count;
        stretch.start += stretch.block * early;
        stretch.count = std::min(stretch.count, kept) - early;
    }
    std::erase_if(ioPass.stretches, [](const auto& stretch) { return stretch.count <= 0; });
    if (isLate) ioPass.isBackOnCurve = false;
    return !ioPass.stretches.empty() && ioPass.GetStart() < ioPass.GetEnd();
}

// A keyframe for each change. Where a fader rested, another one keeps it from creeping toward the next value.
template <class T>
std::vector<MF::Keyframe<T>> Trace(const AutomationPass<T>& inPass, MF::Keyframe<T>& ioLastChange)
{
    std::vector<MF::Keyframe<T>> keyframes;
    Time blockBefore = inPass.GetStart() - inPass.stretches.front().block;
    const auto endHold = [&](const Time& inNextBlock) {
        const Time shortest = std::max(kShortestHold, inNextBlock - blockBefore);
        if (std::is_same_v<T, float> && inNextBlock > ioLastChange.GetPosition() + shortest)
            keyframes.push_back(MakeKeyframe(blockBefore, ioLastChange.GetValue()));
    };
    for (const auto& stretch : inPass.stretches) {
        if (stretch.value != ioLastChange.GetValue()) {
            endHold(stretch.start);
            keyframes.push_back(ioLastChange = MakeKeyframe(stretch.start, stretch.value));
        }
        blockBefore = stretch.GetLastBlock();
    }
    endHold(inPass.stretches.back().GetEnd());
    return keyframes;
}

} // namespace

void AutomationThinning::Apply(FloatKeyframes& ioKeyframes) const
{
    if (isLinear) ThinLines(ioKeyframes);
    if (!interval) return;
    // The last one before a rest stays as well, or the fader would creep all through it.
    Thin(ioKeyframes, [this](const auto& inKept, const auto& inKeyframe, const auto& inNext) {
        return std::max(inKeyframe.GetPosition() - inKept.GetPosition(),
                        inNext.GetPosition() - inKeyframe.GetPosition()) > *interval;
    });
}

template <class T>
auto AutomationWriter<T>::Begin(const AutomationPass<T>& inPass, const Curve& inCurve,
                                const AutomationSettings& inSettings) const -> Beginning
{
    const Time start = inPass.GetStart(), blockBefore = start - inPass.stretches.front().block;
    const bool continues = mTail && Adjoin(mTail->end, start);
    const bool isWithin = mTail && start > mTail->lastChange.GetPosition() && start < mTail->end;
    if ((continues || isWithin) && !inSettings.extendsToStart) {
        const Keyframe& last = mTail->lastChange;
        const auto stored = inCurve.keyframes.find(last); // it may have been thinned out, or undone
        if (stored != inCurve.keyframes.end() && stored->GetValue() == last.GetValue())
            return {std::max(blockBefore, last.GetPosition() + kOneTick), last, false};
    }

    const bool isCutAtZero = blockBefore >= inCurve.start && blockBefore < kelmediatypes::kTime_Zero;
    const Time leadIn = std::min(std::max({blockBefore, inCurve.start, kelmediatypes::kTime_Zero}), start);
    const T value = continues ? mTail->lastChange.GetValue() : inCurve.valueAt(leadIn);
    const Time from = inSettings.extendsToStart ? std::max(inSettings.start, kelmediatypes::kTime_Min) : leadIn;

    const T first = inPass.stretches.front().value;
    bool isLeadIn = continues || (inSettings.hasLeadIn && (!isCutAtZero || value == first));
    if constexpr (std::is_same_v<T, bool>) {
        // A switch keeps its value by itself, unless the keyframe that gave it is among those that go.
        const auto next = inCurve.keyframes.lower_bound(from);
        isLeadIn = next != inCurve.keyframes.end() && next->GetPosition() <= leadIn;
    }
    return {from, MakeKeyframe(isLeadIn ? from : leadIn, value), isLeadIn};
}

template <class T>
bool AutomationWriter<T>::Write(AutomationPass<T> inPass, const Curve& ioCurve, const AutomationSettings& inSettings)
{
    Straighten(inPass);
    if (!Cut(inPass, inSettings.start, inSettings.end)) return false;
    const auto [from, before, isLeadIn] = Begin(inPass, ioCurve, inSettings);
    const Time to = inPass.GetEnd() + inPass.stretches.back().block;
    const T after = ioCurve.valueAt(to);

    Keyframe lastChange = before;
    std::vector<Keyframe> written = Trace(inPass, lastChange);
    if constexpr (std::is_same_v<T, float>) inSettings.thinning.Apply(written);
    if (isLeadIn && (written.empty() || from < written.front().GetPosition())) written.insert(written.begin(), before);
    if (inSettings.hasLeadOut && after != lastChange.GetValue()) written.push_back(MakeKeyframe(to, after));

    // Else the refresh after the edit would replace every keyframe, and keep two more copies of it for undo.
    if constexpr (std::is_same_v<T, float>) InitializeLinearEase(written);

    Set& keyframes = ioCurve.keyframes;
    const auto next = keyframes.erase(keyframes.lower_bound(from), keyframes.upper_bound(to));
    for (const Keyframe& keyframe : written) keyframes.insert(next, keyframe);
    mTail = {inPass.stretches.back().GetEnd(), lastChange};
    return true;
}

template class AutomationWriter<float>;
template class AutomationWriter<bool>;

} // namespace BE
