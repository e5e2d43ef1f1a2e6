#include "SpeedCurve.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"
#include "SourceTimes.h"
#include "Voices.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

constexpr TickTime kTrace(0.0001); // so much later in the source lies what a speed curve shows

double GetMeanSpeed(const std::vector<Stretch>& inStretches, std::size_t inIndex)
{
    if (inStretches[inIndex].speed) return *inStretches[inIndex].speed;
    Expect(inIndex > 0 && inIndex + 1 < inStretches.size(), "a speed before each ramp, and one after it");
    const auto &before = inStretches[inIndex - 1].speed, &after = inStretches[inIndex + 1].speed;
    Expect(before && after, "a speed between two ramps");
    Expect(*before * *after >= 0, "a freeze between forwards and backwards"); // the picture would jump
    return (*before + *after) / 2;
}

// Beside its picture a shot goes on as fast as the nearest stretch that moves, for trims, slips and sound.
std::pair<double, double> GetSpeedsBeside(const std::vector<Stretch>& inStretches)
{
    auto moving = inStretches | std::views::filter([](const auto& each) { return each.speed.value_or(0) != 0; });
    return moving.empty() ? std::pair(0.0, 0.0) : std::pair(*moving.front().speed, *moving.back().speed);
}

// Leads from the native time of a clip to the time of its source.
struct Curve {
    double perSecond; // of the film
    TickTime source, sourceEnd;
    TickTime position = {};
    std::vector<MF::Keyframe<double>> keyframes = {};
    double lastSpeed = NAN; // a keyframe stands where this changes

    void Play(const TickTime& inLength, double inSpeed, ORX::UInt32 inMode = MF::kInterpolation_Time)
    {
        if (inSpeed != lastSpeed) {
            MF::Keyframe<double>& keyframe = keyframes.emplace_back();
            keyframe.SetPosition(position);
            keyframe.SetValue(source.ToSeconds());
            keyframe.SetTemporalInterpolationMode(inMode);
        }
        lastSpeed = inMode == MF::kInterpolation_Time ? inSpeed : NAN;
        position += inLength * perSecond;
        source += inLength * inSpeed;
    }

    void PlayStretches(const std::vector<Stretch>& inStretches, const TickTime& inFrame)
    {
        for (std::size_t i = 0; i < inStretches.size(); ++i) {
            const auto& [length, speed] = inStretches[i];
            Expect(length > kTime_Zero, "stretches that last"); // behind a freeze nothing may be left
            Play(length, GetMeanSpeed(inStretches, i), speed ? MF::kInterpolation_Time : MF::kInterpolation_SpeedRamp);
            Expect(source > -inFrame && source < sourceEnd + inFrame, "enough footage");
            source = std::clamp(source, kTime_Zero, sourceEnd);
        }
    }

    TickTime GetRest(double inSpeed) const // until the source ends, or begins if it plays backwards
    {
        constexpr double kSlowest = 0.01; // or a freeze would go on for ever
        const TickTime rest = inSpeed == 0 ? sourceEnd : inSpeed < 0 ? source : sourceEnd - source;
        return std::max(kTime_Zero, rest) / std::max(std::abs(inSpeed), kSlowest);
    }
};

// Answers where the picture begins in it, in time of the film. A sound can be heard earlier.
TickTime PlayAll(Curve& ioCurve, const std::vector<Stretch>& inStretches, const TickTime& inEarly,
                 const FrameRate& inRate)
{
    const TickTime frame(1, inRate);
    Expect(ioCurve.source > -frame, "footage from the first picture on"); // a recording can have been started later
    const auto [first, last] = GetSpeedsBeside(inStretches);
    const TickTime before = std::max(ioCurve.GetRest(-first).AlignToFrame(inRate), inEarly); // a move would align it
    ioCurve.source -= before * first;
    ioCurve.Play(before, first);
    ioCurve.PlayStretches(inStretches, frame);
    ioCurve.Play(ioCurve.GetRest(last), last);
    ioCurve.lastSpeed = NAN;
    ioCurve.Play(kTime_Zero, 1); // the last keyframe tells where the footage ends
    return before;
}

void SetCurve(ITransaction& transaction, const ITrackItemRef& inItem, const ITrackItemRef& inPicture,
              const std::vector<Stretch>& inStretches, const FrameRate& inRate)
{
    const IClipRef clip = ClipOf(inItem);
    Expect(!clip->GetPlayBackwards(), "a shot that plays forwards");
    const TickTime early = inPicture->GetStart() - inItem->GetStart();
    const TickTime trace = clip->GetTimeRemapping()->IsIdentity() ? kTime_Zero : kTrace;
    Curve curve{clip->GetPlaybackSpeed(), clip->GetTimeTransform()->MapTime(early, false) - trace,
                clip->GetContent()->GetDuration()};
    const TickTime in = PlayAll(curve, inStretches, early, inRate) - early;

    // The in point comes first, so that an undo sets it last. With it the clip notices that the old curve is back.
    transaction.AddAction(IMarkerOwnerRef(clip)->GetMarkers()->CreateOffsetMarkersWithNativeTimeAction(
        (in - clip->GetInPoint()) * curve.perSecond));
    transaction.AddAction(clip->CreateSetInPointAction(in));
    const IComponentParamEditorRef editor(clip->GetTimeRemapping()->GetSpeedParam());
    transaction.AddAction(editor->CreateRemoveKeyframeRangeAction(kTime_Zero, kTime_Max));
    for (const MF::Keyframe<double>& keyframe : curve.keyframes)
        transaction.AddAction(editor->CreateAddKeyframeAction(keyframe));
    transaction.AddAction(clip->CreateSetOutPointAction(in + inItem->GetDuration()));
}

// Words that are heard under other pictures keep their speed. So they become clips of their own.
//     V | |  A  | |          V | |  A  | |
//     A |    A    |    ->    A |A|  A  |A|
void PartWords(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
               const std::vector<Stretch>& inStretches)
{
    const TickTime start = inPicture->GetStart(), end = inPicture->GetEnd();
    const auto [first, last] = GetSpeedsBeside(inStretches);
    const auto [oldFirst, oldLast] = GetSpeedsBeside(GetSpeeds(inPicture, kTime_Zero, end - start));
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemGroup::Items items = ItemsOf(SelectShot(inSequence, inPicture));
    const auto cut = [&](const TickTime& time) {
        for (const ITrackItemRef& item : items)
            if (item->GetStart() < time && item->GetEnd() > time)
                CutTracks(transaction, inSequence, {TrackOf(inSequence, item)}, time);
    };
    if (std::abs(last - oldLast) > 0.001) cut(end);
    if (std::abs(first - oldFirst) < 0.001 || items.size() == 1) return;
    cut(start);

    // The link has stayed with the early words.
    const ITrackItemSelectionRef shot = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& item : items)
        shot->AddItem(IClipTrackRef(TrackOf(inSequence, item))
                          ->GetItemAt(kTrackItemType_Clip, std::max(item->GetStart(), start)));
    const ITrackItemSelectionRef all = SelectGroup(inSequence, inPicture);
    const ITrackItemGroupRef group = inSequence->GetGroup(inPicture);
    if (group) transaction.AddAction(editor->CreateUngroupAction(group));
    transaction.AddAction(editor->CreateUnlinkAction(inSequence->GetLink(inPicture, /*search groups*/ true)));
    transaction.AddAction(editor->CreateLinkAction(shot));
    if (group) transaction.AddAction(editor->CreateGroupAction(all));
}

// The user can have clicked the sound or the recording of a shot.
ITrackItemRef PictureOf(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemGroup::Items shots = ShotsOf(SelectShot(inSequence, inClip));
    return shots.empty() ? inClip : shots.front();
}

// Where the pictures of a shot are seen now, and from where on it plays as before. Its last one has moved by the shift,
// and can lie between two of the film.
Change FollowPictures(const ITrackItemRef& inPicture, const MF::ITimeTransformRef& inOld, const TickTime& inNewEnd,
                      const TickTime& inShift, const TickTime& inFrame)
{
    const TickTime start = inPicture->GetStart(), end = inPicture->GetEnd(), growth = inNewEnd - end;
    const TickTime rounding = inFrame * 0.45; // a new speed can show what lies between two pictures
    const MF::ITimeTransformRef times = CopyTimes(inPicture);
    const auto isSeen = [=](const TickTime& time, const TickTime& now) {
        const TickTime way = times->MapTime(now - start, false) - inOld->MapTime(time - start, false);
        return std::max(way, -way) < rounding;
    };
    TickTime first = start, rest = end; // where it begins to play otherwise, and where it goes on as before
    while (first + inFrame < std::min(end, inNewEnd) && isSeen(first + inFrame, first + inFrame)) first += inFrame;
    const auto beginsFreeze = [&](const TickTime& time) { // what points at its first picture stays there
        return isSeen(time, time) && !isSeen(time - inFrame, time);
    };
    while (rest > first && isSeen(rest - inFrame, rest - inFrame + inShift) && !beginsFreeze(rest - inFrame))
        rest -= inFrame;
    const auto find = [=](const TickTime& time) -> std::optional<TickTime> {
        const TickTime picture = inOld->MapTime(time - start, false) - rounding;
        TickTime now = start, old = time;
        while (now < inNewEnd && times->MapTime(now - start, false) <= picture) now += inFrame;
        for (; old > start && isSeen(old - inFrame, now) && isSeen(time, now + inFrame); old -= inFrame)
            now += inFrame; // it stands still, as long as before
        return now < inNewEnd ? std::optional(now) : std::nullopt;
    };
    return {first, rest, growth, find};
}

} // namespace

void SetSpeeds::Commit(ITransaction& transaction) const
{
    const ITrackItemRef picture = PictureOf(mSequence, mPicture);
    const FrameRate rate = mSequence->GetVideoFrameRate();
    const TickTime frame(1, rate), start = picture->GetStart(), end = picture->GetEnd();
    Expect(mPicture->GetStart() == start && mPicture->GetEnd() == end, "the picture of " + NameOf(picture));
    TickTime last = start;
    for (const Stretch& stretch : mStretches) last += stretch.length;
    const TickTime newEnd = TickTime(last + frame / 2).AlignToFrame(rate), growth = newEnd - end; // the nearest picture

    const MF::ITimeTransformRef old = CopyTimes(picture);
    ExpectUnlocked(mSequence, ItemsOf(SelectShot(mSequence, picture)));
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, picture)))
        Expect(item->GetStart() < end && item->GetEnd() > start, "sound that meets its picture");
    PartWords(transaction, mSequence, picture, mStretches);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, picture);
    for (const ITrackItemRef& item : ItemsOf(shot)) // a close-up can have been linked
        Expect(FootageOf(item) == FootageOf(picture) ||
                   (item->GetStart() < start + frame && item->GetEnd() + frame > end),
               "a cut in " + NameOf(picture) + " where " + NameOf(item) + " begins or ends");
    const Voices voices = FindVoices(mSequence, start, end); // who was silent may come to talk into one
    for (const ITrackItemRef& item : ItemsOf(shot)) SetCurve(transaction, item, picture, mStretches, rate);
    const bool isMusic = picture->GetMediaType() == kMediaType_Audio && !ShotsOf(mSequence).empty();
    if (picture->GetTrackIndex() > 0 || isMusic) { // it gets longer or shorter alone, and covers no other title
        for (const ITrackItemRef& item : ItemsOf(shot))
            Expect(TrimOne(transaction, mSequence, item, kSequenceTrimType_Tail, growth) == growth,
                   "room for " + NameOf(item));
        return;
    }

    const ITrackItemGroup::Items under = ClipsOf(mSequence, start, end); // he pauses there if his own sound is muted
    const bool isPause = IClipTrackItemRef(picture)->IsLinked() &&
                         std::ranges::none_of(under, [&](const auto& clip) { return IsHeard(mSequence, clip); });
    Expect(growth <= kTime_Zero || isPause || !IsSilent(mSequence, picture) || !SpeaksOn(mSequence, end),
           "no longer picture, since somebody speaks on across it");
    Words others; // speak on under a silent picture, at their own speed
    if (growth < kTime_Zero && IsSilent(mSequence, picture)) TakeWordsBack(transaction, mSequence, end, &others);
    const Change change = FollowPictures(picture, old, newEnd, last - end, frame);
    for (const ITrackItemRef& item : ItemsOf(shot)) { // it can begin or end under the picture, beside other words
        const TickTime first = item->GetStart(), behind = item->GetEnd();
        if (IClipTrackItemRef(item)->IsMuted()) continue;
        Expect(behind + growth > first && change(first).value_or(first) > first - frame &&
                   change(behind).value_or(behind) < behind + growth + frame,
               "the sound of " + NameOf(picture) + " cut with it, or words would be lost");
    }
    const IActionRef trim =
        ISequenceEditorRef(mSequence)->CreateTrimAction(shot, kSequenceTrimType_Tail, growth, {.ripple = true});
    transaction.AddAction(RippleWithAll{mSequence, trim, change.end, /*black is wanted*/ false, change});
    RunOn(transaction, mSequence, others);
    KeepVoicesAlone(transaction, mSequence, voices);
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
    const TickTime start = picture->GetStart(), end = picture->GetEnd(), frame(1, mSequence->GetVideoFrameRate());
    const TickTime time = TickTime(mTime).AlignToFrame(mSequence->GetVideoFrameRate());
    Expect(time >= start && time < end, "a time within the shot");
    const IClipTrackItemRef clip(picture);
    auto [length, speed] = mStretch;
    Expect(speed.has_value(), "a speed");
    // What follows moves by whole pictures, or sound and faders would move a little further.
    if (const double way = std::round(length * (1 - *speed) / frame); way != 0) length = frame * way / (1 - *speed);
    if (*speed != 0) { // beyond the shot lies what the user has trimmed away
        const TickTime edge = GetSourceTime(clip, *speed > 0 ? end : start);
        length = std::min(length, (edge - GetSourceTime(clip, time)) / *speed);
    }
    const TickTime next = *speed == 0 ? time : FindTime(picture, GetSourceTime(clip, time) + length * *speed);

    for (const ITrackItemRef& angle : ItemsOf(SelectShot(mSequence, picture)))
        for (const TickTime& edge : {angle->GetStart(), angle->GetEnd()})
            if (FootageOf(angle) != FootageOf(picture) &&
                (edge <= std::min(time, next) || edge >= std::max(time, next)))
                CutTracks(transaction, mSequence, {TrackOf(mSequence, picture)}, edge);
    const ITrackItemRef piece = IClipTrackRef(TrackOf(mSequence, picture))->GetItemAt(kTrackItemType_Clip, time);
    const TickTime first = piece->GetStart(), last = piece->GetEnd();
    std::vector<Stretch> speeds;
    if (time > first) speeds = GetSpeeds(piece, kTime_Zero, time - first);
    speeds.push_back({length, speed});
    if (next < last) std::ranges::copy(GetSpeeds(piece, next - first, last - first), std::back_inserter(speeds));
    transaction.AddAction(SetSpeeds{mSequence, piece, speeds});
}

} // namespace Recipes
