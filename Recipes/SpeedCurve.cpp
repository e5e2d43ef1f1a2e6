#include "SpeedCurve.h"

#include <algorithm>
#include <cmath>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

const TickTime kRounding(0.0005); // of the times in a speed curve

double GetMeanSpeed(const std::vector<Stretch>& inStretches, std::size_t inIndex)
{
    if (inStretches[inIndex].speed) return *inStretches[inIndex].speed;
    Expect(inIndex > 0 && inIndex + 1 < inStretches.size(), "a speed before each ramp, and one after it");
    const auto &before = inStretches[inIndex - 1].speed, &after = inStretches[inIndex + 1].speed;
    Expect(before && after, "a speed between two ramps");
    Expect(*before * *after >= 0, "a freeze between forwards and backwards"); // the picture would jump
    return (*before + *after) / 2;
}

// The speed curve leads from the native time of a clip to the time of its source. This sets it from one time of the
// clip on, which can lie before it. The source plays on behind the stretches, so the clip can still be made longer.
IActionRef SetCurve(const IClipRef& inClip, const TickTime& inStart, const std::vector<Stretch>& inStretches,
                    const TickTime& inFrame)
{
    const MF::ITimeTransformRef map = inClip->GetTimeTransform();
    TickTime position = map->MapTime(inStart, /*native*/ true), source = map->MapTime(inStart, false);
    Expect(source > -inFrame, "footage from the first picture on"); // a recording can have been started later
    const IComponentParamEditorRef curve(inClip->GetTimeRemapping()->GetSpeedParam());
    const ICompoundActionRef edit = CreateCompoundAction();
    edit->AddAction(curve->CreateRemoveKeyframeRangeAction(position, kTime_Max));
    const auto add = [&](ORX::UInt32 mode) {
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(position);
        keyframe.SetValue(source.ToSeconds());
        keyframe.SetTemporalInterpolationMode(mode);
        edit->AddAction(curve->CreateAddKeyframeAction(keyframe));
    };
    const TickTime sourceEnd = inClip->GetContent()->GetDuration();
    for (std::size_t i = 0; i < inStretches.size(); ++i) {
        const auto& [length, speed] = inStretches[i];
        Expect(length > kTime_Zero, "stretches that last"); // behind a freeze nothing may be left
        add(speed ? MF::kInterpolation_Time : MF::kInterpolation_SpeedRamp);
        position += length * inClip->GetPlaybackSpeed();
        source += length * GetMeanSpeed(inStretches, i);
        Expect(source > -inFrame && source < sourceEnd + inFrame, "enough footage");
        source = std::clamp(source, kTime_Zero, sourceEnd);
    }
    add(MF::kInterpolation_Time);
    position += sourceEnd - source;
    source = sourceEnd;
    add(MF::kInterpolation_Time);
    return IActionRef(edit);
}

} // namespace

void SetSpeeds::Commit(ITransaction& transaction) const
{
    const FrameRate rate = mSequence->GetVideoFrameRate();
    const TickTime frame(1, rate), start = mPicture->GetStart(), end = mPicture->GetEnd();
    TickTime shift = start - end; // of the last picture
    for (const Stretch& stretch : mStretches) shift += stretch.length;
    TickTime newEnd = end + shift + frame / 2; // to the nearest picture
    newEnd.AlignToFrame(rate);
    const TickTime growth = newEnd - end;

    const MF::ITimeTransformRef before = CopyTimes(mPicture);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, mPicture);
    ExpectUnlocked(mSequence, ItemsOf(shot));
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect(!ClipOf(item)->GetPlayBackwards(), "a shot that plays forwards");
        // The next one may begin early, and then little is left of this.
        Expect(item->GetDuration() + growth > kTime_Zero, "sound that lasts as long as its picture");
        transaction.AddAction(SetCurve(ClipOf(item), start - item->GetStart(), mStretches, frame));
    }
    const ISequenceEditorRef editor(mSequence);
    const bool isLayer = mPicture->GetTrackIndex() > 0;
    const IActionRef trim = editor->CreateTrimAction(shot, kSequenceTrimType_Tail, growth, {.ripple = !isLayer});
    if (isLayer) {
        const TickTime room = editor->QueryTrim(shot, kSequenceTrimType_Tail, growth, {.ignoreMedia = true},
                                                kMediaType_Video, /*feedback*/ nullptr);
        Expect(room == growth, "room for " + NameOf(mPicture)); // or it would cover the next title
        return transaction.AddAction(trim);
    }

    const MF::ITimeTransformRef after = CopyTimes(mPicture);
    const auto isSeen = [&](const TickTime& time, const TickTime& now) {
        const TickTime difference = after->MapTime(now - start, false) - before->MapTime(time - start, false);
        return std::abs(difference.ToSeconds()) < kRounding.ToSeconds();
    };
    TickTime rest = end; // of the shot, where it goes on as before
    for (TickTime time = end - frame; time >= start && isSeen(time, time + shift) && !isSeen(time, time); time -= frame)
        rest = time;
    const FindPicture find = [&](const TickTime& time) -> std::optional<TickTime> {
        if (time < start) return time;
        if (time >= rest) return time + growth;
        if (time < newEnd && isSeen(time, time)) return time; // as in a freeze
        const TickTime picture = before->MapTime(time - start, false);
        for (TickTime now = start; now < newEnd; now += frame)
            if (after->MapTime(now - start, false) > picture - kRounding) return now;
        return {};
    };

    // The trim moves what begins behind the shot. So music and titles over its rest lie there for the moment.
    constexpr TickTime kAway(3'003'000.0); // in nobody's way, and whole pictures at each frame rate
    const ITrackItemSelectionRef music = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : MusicOf(mSequence))
        if (rest < end && ITrackItemGroupRef(SelectGroup(mSequence, clip))->GetStart() > rest - frame / 2)
            music->AddItem(clip);
    const RippleWithAll ripple{mSequence, trim, rest, /*black is wanted*/ false, growth, find};
    if (ItemsOf(music).empty()) return transaction.AddAction(ripple);
    MoveInTime(transaction, mSequence, music, kAway);
    transaction.AddAction(ripple);
    const Lengths lengths = GetLengths(mSequence);
    MoveInTime(transaction, mSequence, music, -kAway);
    ExpectWholeClips(mSequence, lengths);
}

std::vector<Stretch> GetSpeeds(const ITrackItemRef& inPicture, const TickTime& inStart, const TickTime& inEnd)
{
    constexpr TickTime kMoment(0.001);
    const IClipRef clip = ClipOf(inPicture);
    const IComponentParamRef curve = clip->GetTimeRemapping()->GetSpeedParam();
    const double perSecond = clip->GetPlaybackSpeed(); // of the film
    const TickTime start = clip->GetTimeTransform()->MapTime(inStart, /*native*/ true);
    const TickTime end = start + (inEnd - inStart) * perSecond;
    std::vector<TickTime> times;
    curve->GetKeyframeTimes(start + kMoment, end - kMoment, times);
    times.insert(times.begin(), start);
    times.push_back(end);

    std::vector<Stretch> speeds;
    for (std::size_t i = 1; i < times.size(); ++i) {
        const TickTime from = times[i - 1], to = times[i];
        const auto getSpeed = [&](const TickTime& time) { return curve->GetSpeedAtTime(time) * perSecond; };
        MF::Keyframe<double> middle;
        curve->GetValueAtTime(from + (to - from) / 2.0, nullptr, &middle);
        Stretch stretch{(to - from) / perSecond, getSpeed(middle.GetPosition())};
        if (middle.GetTemporalInterpolationMode() != MF::kInterpolation_SpeedRamp) {
            speeds.push_back(stretch);
            continue;
        }
        const bool isFirst = speeds.empty() || !speeds.back().speed, isLast = to == end;
        if (isFirst) speeds.push_back({kMoment, getSpeed(from)});
        speeds.push_back({stretch.length - kMoment * (int(isFirst) + int(isLast)), {}});
        if (isLast) speeds.push_back({kMoment, getSpeed(to - TickTime::TicksToTime(1))});
    }
    return speeds;
}

void SetSpeedFrom::Commit(ITransaction& transaction) const
{
    const TickTime start = mPicture->GetStart(), end = mPicture->GetEnd();
    TickTime time = mTime;
    time.AlignToFrame(mSequence->GetVideoFrameRate());
    Expect(time >= start && time < end, "a time within the shot");
    const IClipTrackItemRef clip(mPicture);
    const TickTime rest = GetSourceTime(clip, end) - GetSourceTime(clip, time);
    Stretch stretch = mStretch; // beyond the rest lies what the user has trimmed away
    if (stretch.speed.value() > 0) stretch.length = std::min(stretch.length, rest / *stretch.speed);
    const TickTime shown = stretch.length * *stretch.speed;
    const TickTime next = std::max(time, FindTime(mPicture, GetSourceTime(clip, time) + shown));

    std::vector<Stretch> speeds;
    if (time > start) speeds = GetSpeeds(mPicture, kTime_Zero, time - start);
    speeds.push_back(stretch);
    if (next < end) std::ranges::copy(GetSpeeds(mPicture, next - start, end - start), std::back_inserter(speeds));
    transaction.AddAction(SetSpeeds{mSequence, mPicture, speeds});
}

} // namespace Recipes
