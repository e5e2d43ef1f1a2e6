#include "SpeedCurve.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Expect.h"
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

// The speed curve leads from the native time of a clip to the time of its source. On both sides of the picture it goes
// on as fast as the nearest stretch that moves, for trims, slips and sound. Sound without footage there is silent.
void SetCurve(ITransaction& transaction, const ITrackItemRef& inItem, const ITrackItemRef& inPicture,
              const std::vector<Stretch>& inStretches, const FrameRate& inRate)
{
    const IClipRef clip = ClipOf(inItem);
    const double perSecond = clip->GetPlaybackSpeed(); // of the film
    const TickTime early = inPicture->GetStart() - inItem->GetStart(), late = inItem->GetEnd() - inPicture->GetEnd();
    const TickTime frame(1, inRate), sourceEnd = clip->GetContent()->GetDuration();
    TickTime position, source = clip->GetTimeTransform()->MapTime(early, false);
    Expect(source > -frame, "footage from the first picture on"); // a recording can have been started later
    const IComponentParamEditorRef curve(clip->GetTimeRemapping()->GetSpeedParam());
    transaction.AddAction(curve->CreateRemoveKeyframeRangeAction(kTime_Zero, kTime_Max));
    double lastSpeed = NAN; // a keyframe stands where this changes
    const auto play = [&](const TickTime& length, double speed, ORX::UInt32 mode = MF::kInterpolation_Time) {
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(position);
        keyframe.SetValue(source.ToSeconds());
        keyframe.SetTemporalInterpolationMode(mode);
        if (speed != lastSpeed) transaction.AddAction(curve->CreateAddKeyframeAction(keyframe));
        lastSpeed = mode == MF::kInterpolation_Time ? speed : NAN;
        position += length * perSecond;
        source += length * speed;
    };

    auto moving = inStretches | std::views::filter([](const auto& each) { return each.speed.value_or(0) != 0; });
    const double first = moving.empty() ? 0 : *moving.front().speed, last = moving.empty() ? 0 : *moving.back().speed;
    constexpr double kSlowest = 0.01; // or a freeze would go on for ever
    const TickTime footage = std::max(kTime_Zero, first < 0 ? sourceEnd - source : source);
    TickTime before = footage / std::max(std::abs(first), kSlowest);
    before.AlignToFrame(inRate); // or the first move would do this to the in point, and shift the pictures
    source -= before * first;
    play(std::max(kTime_Zero, early - before), 0);
    play(before, first);
    const TickTime in = position / perSecond - early;
    for (std::size_t i = 0; i < inStretches.size(); ++i) {
        const auto& [length, speed] = inStretches[i];
        Expect(length > kTime_Zero, "stretches that last"); // behind a freeze nothing may be left
        play(length, GetMeanSpeed(inStretches, i), speed ? MF::kInterpolation_Time : MF::kInterpolation_SpeedRamp);
        Expect(source > -frame && source < sourceEnd + frame, "enough footage");
        source = std::clamp(source, kTime_Zero, sourceEnd);
    }
    const TickTime after = (last < 0 ? source : sourceEnd - source) / std::max(std::abs(last), kSlowest);
    play(after, last);
    play(std::max(kTime_Zero, late - after), 0);
    play(kTime_Zero, 1); // the last keyframe

    transaction.AddAction(IMarkerOwnerRef(clip)->GetMarkers()->CreateOffsetMarkersWithNativeTimeAction(
        (in - clip->GetInPoint()) * perSecond));
    transaction.AddAction(clip->CreateSetInPointAction(in));
    transaction.AddAction(clip->CreateSetOutPointAction(in + inItem->GetDuration()));
}

// The user can have clicked the sound or the recording of a shot.
ITrackItemRef PictureOf(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemGroup::Items shots = ShotsOf(SelectShot(inSequence, inClip));
    return shots.empty() ? inClip : shots.front();
}

} // namespace

void SetSpeeds::Commit(ITransaction& transaction) const
{
    const ITrackItemRef picture = PictureOf(mSequence, mPicture);
    const FrameRate rate = mSequence->GetVideoFrameRate();
    const TickTime frame(1, rate), start = picture->GetStart(), end = picture->GetEnd();
    Expect(mPicture->GetStart() == start && mPicture->GetEnd() == end, "the picture of " + NameOf(picture));
    TickTime shift = start - end; // of the last picture
    for (const Stretch& stretch : mStretches) shift += stretch.length;
    const TickTime newEnd = (end + shift + frame / 2).AlignToFrame(rate); // the nearest picture
    const TickTime growth = newEnd - end;

    const MF::ITimeTransformRef before = CopyTimes(picture);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, picture);
    ExpectUnlocked(mSequence, ItemsOf(shot));
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect(!ClipOf(item)->GetPlayBackwards(), "a shot that plays forwards");
        // The next one may begin early, and then little is left of this.
        Expect(item->GetDuration() + growth > kTime_Zero, "sound that lasts as long as its picture");
        SetCurve(transaction, item, picture, mStretches, rate);
    }
    const ISequenceEditorRef editor(mSequence);
    const bool isMusic =
        picture->GetMediaType() == kMediaType_Audio && GetEndOf(mSequence, kMediaType_Video) > kTime_Zero;
    const bool isLayer = picture->GetTrackIndex() > 0 || isMusic;
    const IActionRef trim = editor->CreateTrimAction(shot, kSequenceTrimType_Tail, growth, {.ripple = !isLayer});
    if (isLayer) {
        const TickTime room = editor->QueryTrim(shot, kSequenceTrimType_Tail, growth, {.ignoreMedia = true},
                                                kMediaType_Video, /*feedback*/ nullptr);
        Expect(room == growth, "room for " + NameOf(picture)); // or it would cover the next title
        return transaction.AddAction(trim);
    }

    const MF::ITimeTransformRef after = CopyTimes(picture);
    const auto isSeen = [&](const TickTime& time, const TickTime& now) {
        const TickTime difference = after->MapTime(now - start, false) - before->MapTime(time - start, false);
        return std::abs(difference.ToSeconds()) < kRounding.ToSeconds();
    };
    TickTime first = start, rest = end; // where it begins to play otherwise, and where it goes on as before
    while (first < std::min(end, newEnd) && isSeen(first, first)) first += frame;
    while (rest > first && isSeen(rest - frame, rest - frame + shift)) rest -= frame;
    const FindPicture find = [&](const TickTime& time) -> std::optional<TickTime> {
        if (time >= rest) return time + growth;
        const TickTime picture = before->MapTime(time - start, false);
        for (TickTime now = start; now < newEnd; now += frame)
            if (after->MapTime(now - start, false) > picture - kRounding) return now;
        return {};
    };

    transaction.AddAction(
        RippleWithAll{mSequence, trim, rest, /*black is wanted*/ false, Change{first, end, growth, find}});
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
    const ITrackItemRef picture = PictureOf(mSequence, mPicture);
    const TickTime start = picture->GetStart(), end = picture->GetEnd();
    const TickTime time = TickTime(mTime).AlignToFrame(mSequence->GetVideoFrameRate());
    Expect(time >= start && time < end, "a time within the shot");
    const IClipTrackItemRef clip(picture);
    const TickTime rest = GetSourceTime(clip, end) - GetSourceTime(clip, time);
    Stretch stretch = mStretch; // beyond the rest lies what the user has trimmed away
    if (stretch.speed.value() > 0) stretch.length = std::min(stretch.length, rest / *stretch.speed);
    const TickTime shown = stretch.length * *stretch.speed;
    const TickTime next = std::max(time, FindTime(picture, GetSourceTime(clip, time) + shown));

    std::vector<Stretch> speeds;
    if (time > start) speeds = GetSpeeds(picture, kTime_Zero, time - start);
    speeds.push_back(stretch);
    if (next < end) std::ranges::copy(GetSpeeds(picture, next - start, end - start), std::back_inserter(speeds));
    transaction.AddAction(SetSpeeds{mSequence, picture, speeds});
}

} // namespace Recipes
