#include "SpeedCurve.h"

#include <algorithm>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "Footage.h"
#include "Keyframes.h"
#include "Markers.h"
#include "MoveInTime.h"
#include "RippleWithAll.h"
#include "SourceTime.h"
#include "Steps.h"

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
                    const TickTime& inLead = {})
{
    const MF::ITimeTransformRef map = inClip->GetTimeTransform();
    TickTime position = map->MapTime(inStart, /*native*/ true);
    TickTime source = map->MapTime(std::max(inStart, 0_s), false) - inLead;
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
    const TickTime sourceEnd = inClip->GetContent()->GetDuration(), nearly = sourceEnd + TickTime(1, kVideoRate);
    const TickTime start = map->MapTime(0_s, /*native*/ true);
    for (std::size_t i = 0; i < inStretches.size(); ++i) {
        const auto& [length, speed] = inStretches[i];
        Expect(length > 0_s, "stretches that last"); // behind a freeze nothing may be left

        TickTime wait; // for a recording that was started later than that of the picture
        if (source < 0_s && speed > 0) wait = std::min(length, -source / *speed);
        position += wait * inClip->GetPlaybackSpeed();
        source += wait * speed.value_or(0);
        Expect(wait == 0_s || position <= start + kTick, "enough footage");
        if (wait == length) continue;
        Expect(source >= -kTick, "enough footage");
        source = std::max(source, 0_s);
        add(speed ? MF::kInterpolation_Time : MF::kInterpolation_SpeedRamp);
        position += (length - wait) * inClip->GetPlaybackSpeed();
        source += (length - wait) * GetMeanSpeed(inStretches, i);
        Expect(source >= 0_s && source <= nearly, "enough footage");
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
    while (rest - inFrame >= std::max(0_s, -inGrowth) && IsSame(getLag(rest - inFrame), lag)) rest -= inFrame;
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
        constexpr TickTime kFarAway = 1'000'000_s; // there no ripple deletes them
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
        if (mGrowth != 0_s) {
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
            const TickTime step = isSeen(before, old - start + frame) ? frame : 0_s;
            for (TickTime past = old - start - frame;
                 past >= 0_s && time + frame < length && isSeen(before, past) && isSeen(after, time + frame);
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

// Looks at the shot only when it is executed, so other edits of it can come before in the same step.
template <class Make>
struct MakeEdit {
    Make mMake;

    void Commit(ITransaction& transaction) const { transaction.AddAction(mMake()); }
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

TickTime ToWholePictures(TickTime inTime, const FrameRate& inRate)
{
    inTime += TickTime(1, inRate) / (inTime < 0_s ? -2 : 2);
    return inTime.AlignToFrame(inRate);
}

IActionRef MakeSpeeds(const ISequenceRef& inSequence, const ITrackItemRef& inPicture, std::vector<Stretch> inStretches)
{
    const FrameRate rate = inSequence->GetVideoFrameRate();
    for (Stretch& stretch : inStretches) // what begins where the shot goes on has to begin with a picture
        if (stretch.speed == 0 && stretch.length > TickTime(1, rate))
            stretch.length = ToWholePictures(stretch.length, rate);
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef shot = SelectShot(inSequence, inPicture);
    TickTime growth = -inPicture->GetDuration();
    for (const Stretch& stretch : inStretches) growth += stretch.length;
    growth = ToWholePictures(growth, rate);
    const bool isLayer = inPicture->GetTrackIndex() > 0;

    const ICompoundActionRef change = CreateCompoundAction();
    const MF::ITimeTransformRef map = ClipOf(inPicture)->GetTimeTransform();
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect(!TrackOf(inSequence, item)->IsLocked(), "shots that are not locked");
        Expect(!ClipOf(item)->GetPlayBackwards(), "a shot that plays forwards");
        Expect(item->GetDuration() + growth > 0_s, "sound up to the end"); // that of the next shot may begin early
        const TickTime delay = item->GetStart() - inPicture->GetStart();
        const TickTime lead = delay > 0_s ? map->MapTime(delay, false) - map->MapTime(0_s, false) : 0_s;
        change->AddAction(SetCurve(ClipOf(item), -delay, inStretches, lead));
    }
    const IActionRef trim =
        editor->CreateTrimAction(shot, kSequenceTrimType_Tail, growth, TrimOptions{.ripple = !isLayer});
    if (isLayer) {
        change->AddAction(trim);
        const TickTime room = editor->QueryTrim(shot, kSequenceTrimType_Tail, growth, {.ignoreMedia = true},
                                                kMediaType_Video, /*feedback*/ nullptr);
        Expect(room == growth, "room on all tracks"); // the next title would be covered
        return IActionRef(change);
    }
    if (growth != 0_s) ExpectMovingSpeech(inSequence, inPicture);
    return CreateAction(KeepNotes{inSequence, inPicture, IActionRef(change), trim, growth});
}

} // namespace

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

namespace {

// Under a frozen picture its sound can go on, and would get the old speeds of the picture.
void ExpectSameSpeed(const ITrackItemRef& inPicture, const ITrackItemRef& inSound)
{
    const TickTime start = std::max(inPicture->GetStart(), inSound->GetStart());
    const TickTime end = std::min(inPicture->GetEnd(), inSound->GetEnd());
    const auto getPlayed = [&](const ITrackItemRef& item) {
        const MF::ITimeTransformRef map = ClipOf(item)->GetTimeTransform();
        return map->MapTime(end - item->GetStart(), false) - map->MapTime(start - item->GetStart(), false);
    };
    const TickTime difference = start < end ? getPlayed(inPicture) - getPlayed(inSound) : 0_s;
    Expect(std::abs(difference.ToSeconds()) < TickTime(1, kVideoRate).ToSeconds(), "sound at the speed of its picture");
}

IActionRef MakeSpeedFrom(const ISequenceRef& inSequence, const ITrackItemRef& inPicture, const TickTime& inTime,
                         Stretch inStretch)
{
    Expect(inStretch.speed && *inStretch.speed >= 0, "a speed forwards, or a freeze");
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inPicture)))
        if (item->GetMediaType() == kMediaType_Audio) ExpectSameSpeed(inPicture, item);
    const MF::ITimeTransformRef map = ClipOf(inPicture)->GetTimeTransform();
    const TickTime end = inPicture->GetDuration();
    TickTime start = inTime - inPicture->GetStart();
    start.AlignToFrame(inSequence->GetVideoFrameRate());
    Expect(start >= 0_s && start < end, "a time within the shot");
    const TickTime frame(1, inSequence->GetVideoFrameRate()), picture = map->MapTime(start, false);
    inStretch.length = ToWholePictures(inStretch.length, inSequence->GetVideoFrameRate());
    const TickTime rest = map->MapTime(end, false) - picture;
    if (*inStretch.speed > 0) inStretch.length = std::min(inStretch.length, rest / *inStretch.speed);

    TickTime next = start; // where the old speeds go on
    const TickTime reached = picture + inStretch.length * *inStretch.speed - kRounding;
    while (next < end && map->MapTime(next + frame / 2.0, false) < reached) next += frame;
    std::vector<Stretch> speeds;
    if (start > 0_s) speeds = GetSpeeds(inPicture, 0_s, start);
    speeds.push_back(inStretch);
    if (next < end) std::ranges::copy(GetSpeeds(inPicture, next, end), std::back_inserter(speeds));
    return MakeSpeeds(inSequence, inPicture, speeds);
}

} // namespace

void FreezePicture::Commit(ITransaction& transaction) const
{
    TickTime start = mStart, end = mEnd; // a playhead that follows the sound lies between two pictures
    for (TickTime* time : {&start, &end}) time->AlignToFrame(mSequence->GetVideoFrameRate());
    Expect(start >= mPicture->GetStart() && start < end && end <= mPicture->GetEnd(), "times within the shot");
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, mPicture)))
        Expect(!TrackOf(mSequence, item)->IsLocked(), "shots that are not locked");
    const ORX::UInt32 track = mPicture->GetTrackIndex();
    for (const TickTime& time : {start, end})
        transaction.AddAction(ISequenceEditorRef(mSequence)->CreateRazorTrackAction(
            kMediaType_Video, track, time, /*its sound, too*/ true, kMediaType_Video));
    const ITrackItemRef piece =
        mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(track)->GetItemAt(kTrackItemType_Clip, start);
    transaction.AddAction(SetCurve(ClipOf(piece), 0_s, {{piece->GetDuration(), 0}}));
}

namespace {

// Sound that begins before its picture, or runs on, turns another piece of the source round. So it is slipped.
IActionRef MakeTurn(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    const ISequenceEditorRef editor(inSequence);
    const ICompoundActionRef turn = CreateCompoundAction();
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inPicture))) {
        Expect(!TrackOf(inSequence, item)->IsLocked(), "shots that are not locked");
        turn->AddAction(ClipOf(item)->CreateSetPlayBackwardsAction(!ClipOf(item)->GetPlayBackwards()));
        const TickTime lead = inPicture->GetStart() - item->GetStart(), tail = item->GetEnd() - inPicture->GetEnd();
        if (lead == tail) continue;
        // Before it is turned the same source is the other way. A query answers whole pictures.
        const TickTime missing =
            tail - lead - editor->QuerySlip(SelectOne(item), tail - lead, kMediaType_Video, nullptr);
        Expect(std::abs(missing.ToSeconds()) < TickTime(1, kVideoRate).ToSeconds(), "enough footage");
        turn->AddAction(editor->CreateSlipAction(SelectOne(item), lead - tail));
    }
    return IActionRef(turn);
}

} // namespace

IActionRef SetSpeeds(const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                     const std::vector<Stretch>& inStretches)
{
    return CreateAction(MakeEdit{[=] { return MakeSpeeds(inSequence, inPicture, inStretches); }});
}

IActionRef SetSpeedFrom(const ISequenceRef& inSequence, const ITrackItemRef& inPicture, const TickTime& inTime,
                        Stretch inStretch)
{
    return CreateAction(MakeEdit{[=] { return MakeSpeedFrom(inSequence, inPicture, inTime, inStretch); }});
}

IActionRef TurnRound(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    return CreateAction(MakeEdit{[=] { return MakeTurn(inSequence, inPicture); }});
}
