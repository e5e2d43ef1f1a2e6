#include "SpeedCurve.h"

#include <algorithm>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "Markers.h"
#include "MoveInTime.h"
#include "RippleWithAll.h"
#include "SourceTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr TickTime kTick = TickTime::TicksToTime(1);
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
// clip on. The source plays on behind the stretches, so the clip can still be made longer. If the time lies before the
// clip, it names how much of the source would be played until the clip begins.
IActionRef SetCurve(const IClipRef& inClip, const TickTime& inStart, const std::vector<Stretch>& inStretches,
                    const TickTime& inFrame, const TickTime& inLead = {})
{
    const MF::ITimeTransformRef map = inClip->GetTimeTransform();
    TickTime position = map->MapTime(inStart, /*native*/ true);
    TickTime source = map->MapTime(std::max(inStart, kTime_Zero), false) - inLead;
    const IComponentParamRef old = inClip->GetTimeRemapping()->GetSpeedParam();
    if (old->HasKeyframeAt(position)) { // the exact time, or many edits would add up to a picture
        MF::Keyframe<double> keyframe;
        old->GetKeyframeAtTime(position, keyframe);
        source = TickTime(keyframe.GetValue());
    }
    const IComponentParamEditorRef curve(old);
    const ICompoundActionRef edit = CreateCompoundAction();
    edit->AddAction(curve->CreateRemoveKeyframeRangeAction(position, kTime_Max));
    const auto add = [&](ORX::UInt32 mode) {
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(position);
        keyframe.SetValue(source.ToSeconds());
        keyframe.SetTemporalInterpolationMode(mode);
        edit->AddAction(curve->CreateAddKeyframeAction(keyframe));
    };
    const TickTime sourceEnd = inClip->GetContent()->GetDuration(), nearly = sourceEnd + inFrame;
    const TickTime start = map->MapTime(kTime_Zero, /*native*/ true);
    for (std::size_t i = 0; i < inStretches.size(); ++i) {
        const auto& [length, speed] = inStretches[i];
        Expect(length > kTime_Zero, "stretches that last"); // behind a freeze nothing may be left

        TickTime wait; // for a recording that was started later than that of the picture
        if (source < kTime_Zero && speed > 0) wait = std::min(length, -source / *speed);
        position += wait * inClip->GetPlaybackSpeed();
        source += wait * speed.value_or(0);
        Expect(wait == kTime_Zero || position <= start + kTick, "enough footage");
        if (wait == length) continue;
        Expect(source >= -kTick, "enough footage");
        source = std::max(source, kTime_Zero);
        add(speed ? MF::kInterpolation_Time : MF::kInterpolation_SpeedRamp);
        position += (length - wait) * inClip->GetPlaybackSpeed();
        source += (length - wait) * GetMeanSpeed(inStretches, i);
        Expect(source >= kTime_Zero && source <= nearly, "enough footage");
        source = std::min(source, sourceEnd);
    }
    add(MF::kInterpolation_Time);
    position += sourceEnd - source;
    source = sourceEnd;
    add(MF::kInterpolation_Time);
    return IActionRef(edit);
}

// The end of a shot moves, and with it all that begins from a time of the shot on, such as narration in no group.
struct MoveRest {
    ISequenceRef mSequence;
    IActionRef mTrim;
    TickTime mFrom, mEnd, mShift;

    void Commit(ITransaction& transaction) const
    {
        const ITrackItemSelectionRef rest = TrackItemSelectionFactory::CreateSelection();
        for (const ITrackItemRef& clip : ClipsOf(mSequence))
            if (const ITrackRef track = TrackOf(mSequence, clip);
                clip->GetStart() >= mFrom && clip->GetStart() < mEnd && !BelongsToShot(mSequence, clip) &&
                !track->IsLocked() && track->IsSyncLocked())
                rest->AddItem(clip);
        EditWithout(transaction, mSequence, rest, mTrim, mShift); // or the trim would move only some of them
    }
};

bool IsSame(const TickTime& inPicture, const TickTime& inOther)
{
    return inPicture - inOther <= kRounding && inOther - inPicture <= kRounding;
}

// From which time on a shot plays as before, only earlier or later. If a pause in it has got longer or shorter, this is
// the end of the pause.
TickTime FindRest(const MF::ITimeTransformRef& inBefore, const MF::ITimeTransformRef& inAfter, const TickTime& inEnd,
                  const TickTime& inGrowth, const TickTime& inFrame)
{
    const auto getLag = [&](const TickTime& time) {
        return inAfter->MapTime(time + inGrowth, false) - inBefore->MapTime(time, false);
    };
    const auto isFrozen = [&](const MF::ITimeTransformRef& map, const TickTime& time) {
        return IsSame(map->MapTime(time, false), map->MapTime(time - inFrame, false));
    };
    const TickTime lag = getLag(inEnd); // less than a picture, if a stretch has no whole pictures
    if (std::abs(lag.ToSeconds()) > inFrame.ToSeconds() / 2) return inEnd;
    TickTime rest = inEnd;
    while (rest - inFrame >= std::max(kTime_Zero, -inGrowth) && IsSame(getLag(rest - inFrame), lag)) rest -= inFrame;
    if (isFrozen(inBefore, rest) || isFrozen(inAfter, rest + inGrowth))
        while (rest < inEnd && isFrozen(inBefore, rest + inFrame)) rest += inFrame;
    return rest;
}

// An edit changes the speed of a shot, and its notes stay on their pictures, like the sounds and titles of its group. A
// note whose picture is no longer seen goes.
struct KeepNotes {
    ISequenceRef mSequence;
    ITrackItemRef mPicture;
    IActionRef mSpeeds, mTrim;
    TickTime mGrowth;

    void Commit(ITransaction& transaction) const
    {
        constexpr TickTime kFarAway(1'000'000.0); // there no ripple deletes them
        const TickTime start = mPicture->GetStart(), end = mPicture->GetEnd();
        const IMarkersRef notes = IMarkerOwnerRef(mSequence)->GetMarkers();
        const MF::ITimeTransformRef before = CopyTimes(mPicture);
        const std::vector<Companion> companions = LiftCompanions(transaction, mSequence);
        std::vector<IMarkerRef> all;
        notes->GetMarkers(all);
        std::vector<std::pair<IMarkerRef, TickTime>> moved;
        for (const IMarkerRef& note : all) {
            if (note->GetTime() < start || note->GetTime() >= end) continue;
            moved.emplace_back(note, note->GetTime());
            transaction.AddAction(notes->CreateMoveMarkerAction(note, note->GetTime() + kFarAway));
        }
        transaction.AddAction(mSpeeds);

        const MF::ITimeTransformRef after = CopyTimes(mPicture);
        const TickTime frame(1, mSequence->GetVideoFrameRate()), length = mPicture->GetDuration() + mGrowth;
        if (mGrowth != kTime_Zero) {
            const TickTime from = start + FindRest(before, after, end - start, mGrowth, frame);
            const IActionRef move = CreateAction(MoveRest{mSequence, mTrim, from, end, mGrowth});
            transaction.AddAction(
                CreateAction(RippleWithAll{mSequence, move, from, /*mIsBlackWanted*/ false, mGrowth}));
        }
        const auto find = [&](const TickTime& old) -> std::optional<TickTime> {
            if (old < start) return old;
            if (old >= end) return old + mPicture->GetEnd() - end;
            const TickTime picture = before->MapTime(old - start, false);
            TickTime time;
            while (time < length && after->MapTime(time, false) < picture - kRounding) time += frame;
            if (time >= length) return {};
            // A freeze is one picture. There it stays as long after the start of the freeze as it was. But what begins
            // where the shot goes on stays there.
            const auto isSeen = [&](const MF::ITimeTransformRef& map, const TickTime& at) {
                return IsSame(map->MapTime(at, false), picture);
            };
            const TickTime step = isSeen(before, old - start + frame) ? frame : kTime_Zero;
            for (TickTime past = old - start - frame;
                 past >= kTime_Zero && time + frame < length && isSeen(before, past) && isSeen(after, time + frame);
                 past -= step)
                time += frame;
            return start + time;
        };
        for (const auto& [note, old] : moved) {
            const auto time = find(old);
            transaction.AddAction(
                time ? notes->CreateMoveMarkerAction(note, FindFreeTime(notes, *time, mSequence->GetVideoFrameRate()))
                     : notes->CreateRemoveMarkerAction(note));
        }
        LandCompanions(transaction, mSequence, companions, find);
    }
};

// Speech that runs across the end of a shot moves along only behind the sound of that shot. Below a silent picture it
// would stay, and the pictures that follow would be out of step. A cutaway with its sound stays whole.
void ExpectMovingSpeech(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    const ITrackItemGroup::Items own = ItemsOf(SelectShot(inSequence, inPicture));
    const auto isOfCutaway = [&](const ITrackItemRef& clip) {
        const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true);
        ITrackItemGroup::Items shots;
        if (link) link->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 0, shots);
        return link && link->ContainsMediaType(kMediaType_Video) && shots.empty();
    };
    for (const ITrackItemRef& clip : ClipsOf(inSequence))
        if (clip->GetMediaType() == kMediaType_Audio && IClipTrackItemRef(clip)->IsLinked() && !isOfCutaway(clip) &&
            clip->GetStart() < inPicture->GetEnd() && clip->GetEnd() > inPicture->GetEnd())
            Expect(std::ranges::any_of(own,
                                       [&](const ITrackItemRef& item) {
                                           return item->GetMediaType() == kMediaType_Audio &&
                                                  item->GetTrackIndex() == clip->GetTrackIndex();
                                       }),
                   "speech that is cut at the end of a silent picture");
}

// Under a frozen picture its sound can go on, and would get the old speeds of the picture.
void ExpectSameSpeed(const ITrackItemRef& inPicture, const ITrackItemRef& inSound, const TickTime& inFrame)
{
    const TickTime start = std::max(inPicture->GetStart(), inSound->GetStart());
    const TickTime end = std::min(inPicture->GetEnd(), inSound->GetEnd());
    const auto getPlayed = [&](const ITrackItemRef& item) {
        const MF::ITimeTransformRef map = ClipOf(item)->GetTimeTransform();
        return map->MapTime(end - item->GetStart(), false) - map->MapTime(start - item->GetStart(), false);
    };
    const TickTime difference = start < end ? getPlayed(inPicture) - getPlayed(inSound) : kTime_Zero;
    Expect(std::abs(difference.ToSeconds()) < inFrame.ToSeconds(), "sound at the speed of its picture");
}

TickTime ToWholePictures(TickTime inTime, const FrameRate& inRate)
{
    inTime += TickTime(1, inRate) / (inTime < kTime_Zero ? -2 : 2);
    return inTime.AlignToFrame(inRate);
}

} // namespace

void SetSpeeds::Commit(ITransaction& transaction) const
{
    const FrameRate rate = mSequence->GetVideoFrameRate();
    const TickTime frame(1, rate);
    std::vector<Stretch> stretches = mStretches;
    for (Stretch& stretch : stretches) // what begins where the shot goes on has to begin with a picture
        if (stretch.speed == 0 && stretch.length > frame) stretch.length = ToWholePictures(stretch.length, rate);
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, mPicture);
    TickTime growth = -mPicture->GetDuration();
    for (const Stretch& stretch : stretches) growth += stretch.length;
    growth = ToWholePictures(growth, rate);
    const bool isLayer = mPicture->GetTrackIndex() > 0;

    const ICompoundActionRef change = CreateCompoundAction();
    const MF::ITimeTransformRef map = ClipOf(mPicture)->GetTimeTransform();
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect(!TrackOf(mSequence, item)->IsLocked(), "shots that are not locked");
        Expect(!ClipOf(item)->GetPlayBackwards(), "a shot that plays forwards");
        Expect(item->GetDuration() + growth > kTime_Zero,
               "sound up to the end"); // that of the next shot may begin early
        const TickTime delay = item->GetStart() - mPicture->GetStart();
        const TickTime lead =
            delay > kTime_Zero ? map->MapTime(delay, false) - map->MapTime(kTime_Zero, false) : kTime_Zero;
        change->AddAction(SetCurve(ClipOf(item), -delay, stretches, frame, lead));
    }
    const IActionRef trim =
        editor->CreateTrimAction(shot, kSequenceTrimType_Tail, growth, TrimOptions{.ripple = !isLayer});
    if (isLayer) {
        change->AddAction(trim);
        const TickTime room = editor->QueryTrim(shot, kSequenceTrimType_Tail, growth, {.ignoreMedia = true},
                                                kMediaType_Video, /*feedback*/ nullptr);
        Expect(room == growth, "room on all tracks"); // the next title would be covered
        return transaction.AddAction(IActionRef(change));
    }
    if (growth != kTime_Zero) ExpectMovingSpeech(mSequence, mPicture);
    transaction.AddAction(KeepNotes{mSequence, mPicture, IActionRef(change), trim, growth});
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
    const FrameRate rate = mSequence->GetVideoFrameRate();
    const TickTime frame(1, rate);
    Stretch stretch = mStretch;
    Expect(stretch.speed && *stretch.speed >= 0, "a speed forwards, or a freeze");
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, mPicture)))
        if (item->GetMediaType() == kMediaType_Audio) ExpectSameSpeed(mPicture, item, frame);
    const MF::ITimeTransformRef map = ClipOf(mPicture)->GetTimeTransform();
    const TickTime end = mPicture->GetDuration();
    TickTime start = mTime - mPicture->GetStart();
    start.AlignToFrame(rate);
    Expect(start >= kTime_Zero && start < end, "a time within the shot");
    const TickTime picture = map->MapTime(start, false);
    stretch.length = ToWholePictures(stretch.length, rate);
    const TickTime rest = map->MapTime(end, false) - picture;
    if (*stretch.speed > 0) stretch.length = std::min(stretch.length, rest / *stretch.speed);

    TickTime next = start; // where the old speeds go on
    const TickTime reached = picture + stretch.length * *stretch.speed - kRounding;
    while (next < end && map->MapTime(next + frame / 2.0, false) < reached) next += frame;
    std::vector<Stretch> speeds;
    if (start > kTime_Zero) speeds = GetSpeeds(mPicture, kTime_Zero, start);
    speeds.push_back(stretch);
    if (next < end) std::ranges::copy(GetSpeeds(mPicture, next, end), std::back_inserter(speeds));
    transaction.AddAction(SetSpeeds{mSequence, mPicture, speeds});
}

void FreezePicture::Commit(ITransaction& transaction) const
{
    const FrameRate rate = mSequence->GetVideoFrameRate();
    TickTime start = mStart, end = mEnd; // a playhead that follows the sound lies between two pictures
    for (TickTime* time : {&start, &end}) time->AlignToFrame(rate);
    Expect(start >= mPicture->GetStart() && start < end && end <= mPicture->GetEnd(), "times within the shot");
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, mPicture)))
        Expect(!TrackOf(mSequence, item)->IsLocked(), "shots that are not locked");
    const ORX::UInt32 track = mPicture->GetTrackIndex();
    for (const TickTime& time : {start, end})
        transaction.AddAction(ISequenceEditorRef(mSequence)->CreateRazorTrackAction(
            kMediaType_Video, track, time, /*its sound, too*/ true, kMediaType_Video));
    const ITrackItemRef piece =
        mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(track)->GetItemAt(kTrackItemType_Clip, start);
    transaction.AddAction(SetCurve(ClipOf(piece), kTime_Zero, {{piece->GetDuration(), 0}}, TickTime(1, rate)));
}
