#include "Sequence/Random/RandomEdits.h"

#include "BE/Clip/IChildClip.h"
#include "BE/Core/IExecutor.h"
#include "BE/Sequence/IFeedbackTrackItem.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/Random/Judges.h"
#include "Support/TestTransition.h"
#include "TestCode/Sequence/SequenceTestUtils.h"

namespace BE::Test {

namespace {

using kelcore::utility::Guid;
using kelmediatypes::kTime_Zero;
using Items = std::vector<ITrackItemRef>;

constexpr int kBusyFrames = 60; // where most edits happen
constexpr std::initializer_list<double> kSpeeds{1, 1, 1, 1, 2, 0.37};

TrackName NameOf(const ITrack& inTrack) { return {inTrack.GetMediaType(), inTrack.GetIndex()}; }

bool IsTarget(const TrackTargets& inTargets, const TrackName& inTrack)
{
    return std::ranges::any_of(inTargets, [&](const TrackTarget& target) {
        return target.mediaType == inTrack.mediaType && target.tracks.at(inTrack.index);
    });
}

void ForEachFeedback(const ITrackItemGroupRef& inFeedback, TrackItemType inType,
                     const std::function<void(const ITrackItem& inShown, const TrackItemRef& inItem)>& inVisit)
{
    Items items;
    if (inFeedback) inFeedback->GetItems(items);
    for (const ITrackItemRef& item : items)
        if (const IFeedbackTrackItemRef shown(item); shown->GetFeedbackType() == inType)
            inVisit(*item, TrackItemRef(shown->GetSourceItem()));
}

void CheckTimes(const ITrackItemGroupRef& inFeedback, TrackItemType inType = kTrackItemType_Clip)
{
    ForEachFeedback(inFeedback, inType, [](const ITrackItem& shown, const TrackItemRef& item) {
        Demand(item->IsInTrack() && item->GetStart() == shown.GetStart() && item->GetEnd() == shown.GetEnd(),
               "the times of the feedback are the result");
    });
}

void CheckLanding(const ITrackItemGroupRef& inFeedback)
{
    ForEachFeedback(inFeedback, kTrackItemType_Clip, [](const ITrackItem& shown, const TrackItemRef& item) {
        Demand(item->IsInTrack() && item->GetStart() == shown.GetStart() &&
                   item->GetTrackIndex() == shown.GetTrackIndex(),
               "the starts and tracks of the feedback are the result");
    });
}

// The tracks that are cut make room at the start. The others that move along keep their clips whole.
void Open(FrameArrays& ioFrames, const Snapshot& inBefore, const TickTime& inStart, const TickTime& inEnd,
          const std::function<bool(const Snapshot::Track&)>& inIsCut)
{
    for (const Snapshot::Track& track : inBefore.tracks) {
        if (track.isLocked) continue;
        if (inIsCut(track))
            ioFrames.Open(track.name, inStart, inEnd);
        else if (track.isSyncLocked)
            ioFrames.IgnoreGaps(track.name);
    }
}

TickTime SumOfLengths(const Snapshot& inSnapshot)
{
    TickTime sum;
    for (const Snapshot::Track& track : inSnapshot.tracks)
        for (const Snapshot::Clip& clip : track.clips) sum += clip.end - clip.start;
    return sum;
}

// Of those on tracks.
TickTime SumOfLengths(const ITrackItemSelectionRef& inClips)
{
    TickTime sum;
    for (const ITrackItemRef& item : GetDistinctItems(TrackItemGroupRef(inClips)->GetTrackItems()))
        if (item->GetType() == kTrackItemType_Clip && !IsUnattached(item)) sum += item->GetDuration();
    return sum;
}

// Every choice that it makes goes into the text of the edit.
class Planner {
public:
    Planner(CuttingRoom& ioRoom, Dice& ioDice, const char* inName)
        : plan{inName}, mRoom(ioRoom), mDice(ioDice), mSequence(ioRoom.sequence), mEditor(mSequence),
          mRate(mSequence->GetVideoFrameRate())
    {}

    PlannedEdit plan;

    void Overwrite() { Add(false); }
    void InsertClips() { Add(true); }

    void Move()
    {
        const ITrackItemSelectionRef chosen = Select();
        const ITrackItemSelectionRef expanded = mEditor->CopyExpandedSelection(chosen);
        if (ITrackItemGroupRef(expanded)->GetItemCount() == 0) return;
        const bool isOwn = chosen == mSequence->GetTrackItemSelection() &&
                           TrackItemGroupRef(chosen)->GetTrackItems() == TrackItemGroupRef(expanded)->GetTrackItems();
        const ITrackItemSelectionRef items = isOwn ? chosen : expanded;
        const TickTime offset = Offset();
        const int video = TrackOffset("video"), audio = TrackOffset("audio");
        const bool insert = Flag("insert", 3), atFirstItem = Flag("atFirstItem", 4), ripple = Flag("ripple", 4),
                   lockOthers = Flag("lockOthers", 4);
        const Guid grid = Grid();
        ITrackItemGroupRef feedback;
        if (mEditor->QueryMoveItems(items, offset, video, audio, insert, atFirstItem, grid, true, nullptr, &feedback))
            return;
        Do(&ISequenceEditor::CreateMoveItemsAction, items, offset, video, audio, insert, atFirstItem, ripple,
           lockOthers, grid);
        const TickTime oldLength = SumOfLengths(items);
        plan.judge = [=](const Snapshot& before, const Snapshot& after) {
            if (!ripple) CheckLanding(feedback);
            Demand(!insert || SumOfLengths(after) - SumOfLengths(items) >= SumOfLengths(before) - oldLength,
                   "an insert loses nothing");
        };
    }

    // These are refused late, when tracks have been locked and room has been made.
    void AddWhatCannotLand()
    {
        const ITrackItemSelectionRef items = Flag("a lone transition", 2) ? MakeLoneTransition() : Select();
        if (ITrackItemGroupRef(items)->GetItemCount() == 0) return;
        const TickTime time = Position();
        const bool insert = Flag("insert", 2), lockOthers = Flag("lockOthers", 2);
        Do(&ISequenceEditor::CreateAddItemsActionWithoutTargets, items, time, 0, 0, insert, false, lockOthers,
           kMediaType_Video);
        plan.mayBeRefused = true;
    }

    void Razor()
    {
        const TickTime time = Position();
        const Guid grid = Grid();
        switch (mDice.From(1, 5)) {
        case 1: Do(&ISequenceEditor::CreateRazorAction, time, grid); break;
        case 2: Do(&ISequenceEditor::CreateRazorActionForTargets, time, Targets(), grid); break;
        case 3: Do(&ISequenceEditor::CreateRazorTrackGroupAction, MediaType(), time, grid); break;
        default: {
            const TrackName track = NameOf(*Track());
            Do(&ISequenceEditor::CreateRazorTrackAction, track.mediaType, track.index, time, Flag("linked", 2), grid);
        }
        }
        plan.judge = [](const Snapshot& before, const Snapshot& after) {
            CheckOrigins(before, after);
            for (const Snapshot::Track& track : before.tracks) {
                const auto [start, end] = FindChangedTimes(track, *after.FindTrack(track));
                Demand(start == end, "a razor keeps what is seen");
            }
        };
    }

    void InsertGap()
    {
        const auto [start, end] = Range();
        const Guid grid = Grid();
        const bool hasTargets = mDice.OneIn(2);
        const TrackTargets targets = hasTargets ? Targets() : AllTracks();
        if (hasTargets)
            Do(&ISequenceEditor::CreateInsertActionForTargets, start, end, targets, grid);
        else
            Do(&ISequenceEditor::CreateInsertAction, start, end, grid);
        const bool isOnFrames = IsOnFrames({start, end}, grid);
        plan.judge = [=, rate = mRate, start = start, end = end](const Snapshot& before, const Snapshot& after) {
            Demand(SumOfLengths(after) == SumOfLengths(before), "an insert loses nothing");
            if (!isOnFrames) return;
            FrameArrays frames(before, rate);
            Open(frames, before, start, end, [&](const auto& track) { return IsTarget(targets, track.name); });
            frames.Check(after);
        };
    }

    void Lift()
    {
        const auto [start, end] = Range();
        const TrackTargets targets =
            ClearRange(start, end, &ISequenceEditor::CreateLiftAction, &ISequenceEditor::CreateLiftActionForTargets,
                       &ISequenceEditor::CreateLiftTrackAction, &ISequenceEditor::CreateLiftAVTracksAction);
        const bool isOnFrames = IsOnFrames({start, end});
        plan.judge = [=, rate = mRate, start = start, end = end](const Snapshot& before, const Snapshot& after) {
            CheckOrigins(before, after);
            if (!isOnFrames) return;
            FrameArrays frames(before, rate);
            for (const Snapshot::Track& track : before.tracks)
                if (!track.isLocked && IsTarget(targets, track.name)) frames.Clear(track.name, start, end);
            frames.Check(after);
        };
    }

    void Extract()
    {
        const auto [start, end] = Range();
        mEditor->QueryTrackRange(kMediaType_Video, 0, start, end);
        ClearRange(start, end, &ISequenceEditor::CreateExtractAction, &ISequenceEditor::CreateExtractActionForTargets,
                   &ISequenceEditor::CreateExtractTrackAction, &ISequenceEditor::CreateExtractAVTracksAction);
    }

    void Remove()
    {
        const ITrackItemSelectionRef items = Select();
        if (ITrackItemGroupRef(items)->GetItemCount() == 0) return;
        std::vector<std::pair<TickTime, TickTime>> offsets;
        mEditor->QueryRippleDelete(items, true);
        mEditor->GetRippleDeleteOffsets(items, offsets);
        Do(mEditor->CreateRemoveItemsAction(items, Flag("ripple", 2)));
    }

    void RemoveUses()
    {
        const int source = mDice.From(0, int(mRoom.sources.size()) - 1);
        Say(std::string("of ") + char('A' + source));
        const Guid mediaType = mDice.OneIn(2) ? kMediaType_Any : MediaType();
        Do(&ISequenceEditor::CreateDeleteChildClipsAction, mRoom.sources[source], mediaType, Flag("ripple", 2));
        plan.reachesLockedTracks = true;
    }

    void Trim() { TrimWith({.stretch = Flag("stretch", 5)}); }
    void RippleTrim()
    {
        TrimWith({.ripple = true,
                  .fillGapsFirst = Flag("fillGapsFirst", 3),
                  .carryNextItem = Flag("carryNextItem", 3),
                  .noRipple = Flag("noRipple", 8),
                  .stretch = Flag("stretch", 6),
                  .limitByTransitions = Flag("limitByTransitions", 2)});
    }

    void Roll()
    {
        const ITrackItemSelectionRef items = Select();
        const SequenceTrimType side = Side();
        const bool checkTransitions = Flag("checkTransitions", 2);
        const Guid grid = Grid();
        const TickTime offset = Ask([&](const TickTime& request) {
            return mEditor->QueryRoll(items, side, request, checkTransitions, grid, &mFeedback);
        });
        Do(mEditor->CreateRollAction(items, side, offset));
        ExpectFeedback(kKeepsOrigins);
    }

    void Slip() { MoveRuns(&ISequenceEditor::QuerySlip, &ISequenceEditor::CreateSlipAction); }
    void Slide() { MoveRuns(&ISequenceEditor::QuerySlide, &ISequenceEditor::CreateSlideAction); }

    void SlipAndTrim()
    {
        const ClipTrackItemRef clip = Clip();
        if (!clip) return;
        const TickTime shift = Offset(), tailOffset = Offset();
        Do(&ISequenceEditor::CreateSlipAndTrimItemAction, clip, shift, tailOffset);
    }

    void AddTransition()
    {
        const bool isAtCut = !mDice.OneIn(3);
        const auto hasPlainCut = [&](const ITrackItemRef& item) {
            return !ClipTrackItemRef(item)->GetTail() &&
                   mSequence->GetTrackOf(TrackItemInfo(item))->FindClipAt(item->GetEnd());
        };
        const ITrackItemRef clip =
            Item(kTrackItemType_Clip, Frames(0, kBusyFrames), isAtCut ? TrackItemFilter(hasPlainCut) : AllTrackItems);
        if (!clip) return;
        const TickTime time = !isAtCut && Flag("head", 2) ? clip->GetStart() : clip->GetEnd();
        const ITransitionTrackItemRef transition = MakeTransition(clip->GetMediaType());
        const bool isOneSided = Flag("oneSided", 6);
        const Guid grid = Grid();
        mEditor->QueryAddTransition(transition, clip->GetMediaType(), clip->GetTrackIndex(), time, isOneSided, grid,
                                    &mFeedback);
        Do(&ISequenceEditor::CreateAddTransitionAction, transition, clip->GetTrackIndex(), time, isOneSided, grid);
        plan.judge = [feedback = mFeedback](auto&, auto&) {
            CheckTimes(feedback);
            CheckTimes(feedback, kTrackItemType_Transition);
        };
    }

    void MoveTransition()
    {
        const TransitionTrackItemRef transition(Item(kTrackItemType_Transition));
        if (!transition) return;
        const bool slides = Flag("slide", 2), limitToMedia = Flag("limitToMedia", 2);
        const SequenceTrimType side = Side();
        const Guid grid = Grid();
        const TickTime offset = Ask([&](const TickTime& request) {
            return slides ? mEditor->QuerySlideTransition(transition, request, limitToMedia, grid, &mFeedback)
                          : mEditor->QueryTrimTransition(transition, side, request, limitToMedia, grid, &mFeedback);
        });
        if (slides)
            Do(&ISequenceEditor::CreateSlideTransitionAction, transition, offset);
        else
            Do(&ISequenceEditor::CreateTrimTransitionAction, transition, side, offset);
        if (!plan.mayBeRefused)
            plan.judge = [feedback = mFeedback](auto&, auto&) { CheckTimes(feedback, kTrackItemType_Transition); };
    }

    void Link()
    {
        const ITrackItemSelectionRef clips = SelectSeveral(
            [&](const ITrackItemRef& clip) { return mRoom.linksTwice || !mSequence->GetLink(clip, true); });
        if (clips) Do(&ISequenceEditor::CreateLinkAction, clips);
    }

    void Unlink()
    {
        const ClipTrackItemRef clip = Clip();
        if (const auto link = clip ? mSequence->GetLink(clip, false) : nullptr)
            Do(&ISequenceEditor::CreateUnlinkAction, link);
    }

    void Group()
    {
        if (const auto clips = SelectSeveral(AllTrackItems)) Do(&ISequenceEditor::CreateGroupAction, clips);
    }

    void Ungroup()
    {
        const ITrackItemGroupRef items(Select());
        if (items->GetItemCount() > 0) Do(&ISequenceEditor::CreateUngroupAction, items);
    }

    void ChangeClip()
    {
        const ClipTrackItemRef item = Clip();
        if (!item) return;
        if (Flag("mute", 4))
            Do(item->CreateSetMutedAction(!item->IsMuted()));
        else if (Flag("reverse", 4))
            Do(item->GetClip()->CreateSetPlayBackwardsAction(!item->GetClip()->GetPlayBackwards()));
        else
            Do(item->CreateSetPlaybackSpeedAction(Speed()));
    }

    void SwitchTrack()
    {
        const ClipTrackRef track = Track();
        if (Flag("mute", 6))
            Do(track->CreateSetMutedAction(!track->IsMuted()));
        else if (Flag("sync lock", 2))
            Do(track->CreateSetSyncLockedAction(!track->IsSyncLocked()));
        else
            Do(track->CreateSetLockedAction(!track->IsLocked()));
        plan.setsLocks = true;
    }

    void AddOrRemoveTrack()
    {
        constexpr std::size_t kUsualCount = 3;
        const TrackName name = NameOf(*Track());
        const ITrackGroupRef group = mSequence->GetTrackGroup(name.mediaType);
        if (group->GetClipTrackCount() >= kUsualCount &&
            Flag("remove", group->GetClipTrackCount() > kUsualCount ? 1 : 2))
            return Do(&ISequenceEditor::CreateRemoveClipTrackAction, name.mediaType, name.index);
        const IClipTrackRef track = SequenceTestUtils::CreateClipTrack(name.mediaType, group->GetFrameRate());
        if (Flag("append", 3)) return Do(&ISequenceEditor::CreateAppendClipTrackAction, track);
        Do(&ISequenceEditor::CreateInsertClipTrackAction, track, name.index);
    }

    void AddOrRemoveSubMix()
    {
        const IAudioTrackGroupRef group(mSequence->GetTrackGroup(kMediaType_Audio));
        if (group->GetNumSubMixTracks() > 0 && Flag("remove", 2)) return Do(group->CreateRemoveSubMixTrackAction(0));
        Do(group->CreateAppendSubMixTrackAction(
            TrackFactory::CreateAudioMixTrack(MF::kAudioChannelType_Stereo, mSequence->GetAudioFrameRate(), nullptr)));
    }

    void ChangeNestedSequence()
    {
        const ClipTrackRef track = GetAllTracks(*mRoom.nested).front();
        Do(track->CreateSetMutedAction(!track->IsMuted()));
    }

private:
    static constexpr bool kKeepsOrigins = true;

    template <class... Parameters>
    void Do(IActionRef (ISequenceEditor::*inCreate)(Parameters...), std::decay_t<Parameters>... inArguments)
    {
        plan.create = [=, editor = mEditor] { return std::invoke(inCreate, *editor, inArguments...); };
    }
    void Do(const IActionRef& inAction)
    {
        plan.create = [=] { return inAction; };
    }

    void Say(const std::string& inWords) { plan.text += ", " + inWords; }
    TickTime Say(const std::string& inWords, const TickTime& inTime)
    {
        Say(inWords + ' ' + mRoom.painter.Print(inTime));
        return inTime;
    }

    bool Flag(const char* inName, int inOneIn)
    {
        const bool isSet = mDice.OneIn(inOneIn);
        if (isSet) Say(inName);
        return isSet;
    }

    SequenceTrimType Side()
    {
        if (Flag("head", 2)) return kSequenceTrimType_Head;
        Say("tail");
        return kSequenceTrimType_Tail;
    }

    Guid MediaType() { return Flag("of sound", 2) ? kMediaType_Audio : kMediaType_Video; }

    bool IsBetweenFrames() { return mDice.From(1, 100) <= mRoom.percentBetweenFrames; }

    Guid Grid()
    {
        if (!IsBetweenFrames()) return kMediaType_Video;
        if (Flag("on no grid", 3)) return kMediaType_Any;
        Say("on samples");
        return kMediaType_Audio;
    }

    double Speed()
    {
        const double speed = mDice.Of(kSpeeds);
        if (speed != 1) Say("speed " + std::to_string(speed));
        return speed;
    }

    int TrackOffset(const std::string& inName)
    {
        const int offset = mDice.Of({0, 0, 0, 0, 1, 1, -1, 2, -2});
        if (offset != 0) Say(inName + " tracks " + std::to_string(offset));
        return offset;
    }

    TickTime Frames(int inLowest, int inHighest)
    {
        const TickTime frames(mDice.From(inLowest, inHighest), mRate);
        if (!IsBetweenFrames()) return frames;
        const TickTime part = TickTime(1, mRate) * mDice.From(1, 9) / 10;
        return frames + part + TickTime::TicksToTime(mDice.OneIn(8) ? 7 : 0);
    }

    bool IsOnFrames(std::initializer_list<TickTime> inTimes, const Guid& inGrid = kMediaType_Video) const
    {
        const auto isOnFrame = [&](const TickTime& time) { return TickTime(time).AlignToFrame(mRate) == time; };
        return inGrid != kMediaType_Audio && std::ranges::all_of(inTimes, isOnFrame);
    }

    // Often in an item, or at its edge.
    TickTime Position()
    {
        const TickTime time = Frames(0, kBusyFrames);
        const ITrackItemRef item = FindItem(mDice.OneIn(4) ? kTrackItemType_Transition : kTrackItemType_Clip, time);
        const int choice = mDice.From(1, 5);
        if (!item || choice > 3) return Say("at", time);
        return Say("at", choice == 1   ? item->GetEnd()
                         : choice == 2 ? item->GetStart()
                                       : item->GetStart() + Frames(0, 2));
    }

    std::pair<TickTime, TickTime> Range()
    {
        const TickTime start = Position();
        const TickTime length = Frames(0, 12);
        return {start, Say("to", start + (length > kTime_Zero ? length : TickTime(1, mRate)))};
    }

    TickTime Offset() { return Say("by", mDice.OneIn(4) ? Frames(-30, 30) : Frames(-4, 4)); }

    // As a rule the answer of the query. Now and then the request itself, which the edit may refuse.
    TickTime Ask(const std::function<TickTime(const TickTime&)>& inQuery)
    {
        const TickTime request = Offset(), answer = inQuery(request);
        Demand(request >= kTime_Zero ? answer >= kTime_Zero : answer <= kTime_Zero,
               "an answer does not point against the request");
        if (!Flag("unasked", 8)) return Say("granted", answer);
        plan.mayBeRefused = true;
        return request;
    }

    void ExpectFeedback(bool inKeepsOrigins)
    {
        if (plan.mayBeRefused) return;
        plan.judge = [=, feedback = mFeedback](const Snapshot& before, const Snapshot& after) {
            CheckTimes(feedback);
            if (inKeepsOrigins) CheckOrigins(before, after);
        };
    }

    ClipTrackRef FindTrack(const Guid& inMediaType, Dice& ioDice) const
    {
        const ITrackGroupRef group = mSequence->GetTrackGroup(inMediaType);
        return ClipTrackRef(group->GetClipTrack(ioDice.Of({0, 0, 0, 1, 1, 2, 3, 5}) % group->GetClipTrackCount()));
    }

    ClipTrackRef Track()
    {
        const ClipTrackRef track = FindTrack(mDice.Of({kMediaType_Video, kMediaType_Audio}), mDice);
        Say(NameOf(*track).ToText());
        return track;
    }

    TrackTargets TargetsIf(const std::function<bool(const TrackName&)>& inIsTarget) const
    {
        TrackTargets targets{{kMediaType_Video, {}}, {kMediaType_Audio, {}}};
        for (const ClipTrackRef& track : GetAllTracks(*mSequence))
            targets[track->GetMediaType() == kMediaType_Audio].tracks.push_back(inIsTarget(NameOf(*track)));
        return targets;
    }
    TrackTargets AllTracks() const
    {
        return TargetsIf([](const TrackName&) { return true; });
    }
    TrackTargets Targets()
    {
        Dice dice(mDice.Seed());
        Say("targets");
        return TargetsIf([&](const TrackName& track) { return dice.OneIn(2) && (Say(track.ToText()), true); });
    }

    // Of a few that come to hand, the first that is wanted, or else the last.
    ITrackItemRef FindItem(TrackItemType inType, const TickTime& inNear,
                           const TrackItemFilter& inIsWanted = AllTrackItems)
    {
        Dice dice(mDice.Seed());
        ITrackItemRef item;
        for (int tries = 0; tries < 6 && !(item && inIsWanted(item)); ++tries) {
            const ClipTrackRef track = FindTrack(dice.Of({kMediaType_Video, kMediaType_Audio}), dice);
            const TrackItemTrack& row =
                inType == kTrackItemType_Clip ? track->GetClipItemTrack() : track->GetTransitionItemTrack();
            const auto items = row.GetStoredItems();
            const std::size_t position = row.CountEndingUpTo(inNear) + std::size_t(tries / 2);
            if (!items.empty()) item = items[position % items.size()];
        }
        return item;
    }

    ITrackItemRef Item(TrackItemType inType, const TickTime& inNear, const TrackItemFilter& inIsWanted = AllTrackItems)
    {
        const ITrackItemRef item = FindItem(inType, inNear, inIsWanted);
        if (item) Mention(*item);
        return item;
    }
    ITrackItemRef Item(TrackItemType inType) { return Item(inType, Frames(0, kBusyFrames)); }
    ClipTrackItemRef Clip() { return ClipTrackItemRef(Item(kTrackItemType_Clip)); }

    void Mention(const ITrackItem& inItem)
    {
        const char* const kind = inItem.GetType() == kTrackItemType_Clip ? " clip at" : " transition at";
        Say(TrackName{inItem.GetMediaType(), inItem.GetTrackIndex()}.ToText() + kind, inItem.GetStart());
    }

    // The sequence's own selection stays as it is until the next one, as the user's does.
    ITrackItemSelectionRef NewSelection()
    {
        mSequence->GetTrackItemSelection()->Clear();
        return Flag("own selection", 3) ? mSequence->GetTrackItemSelection()
                                        : TrackItemSelectionFactory::CreateSelection();
    }

    // Items near each other, with or without their partners and the clips that follow them.
    ITrackItemSelectionRef Select()
    {
        const ITrackItemSelectionRef selection = NewSelection();
        const auto add = [&](const ITrackItemRef& item) {
            if (!ITrackItemGroupRef(selection)->FindItem(item)) selection->AddItem(item);
        };
        const TickTime time = Frames(0, kBusyFrames);
        const auto isWanted = [wantsTransitions = mDice.OneIn(2)](const ITrackItemRef& item) {
            const ClipTrackItemRef clip(item);
            return !wantsTransitions || !clip || clip->HasTransitions();
        };
        for (int count = mDice.Of({1, 1, 2, 2, 3, 5}); count > 0; --count) {
            const TrackItemType type = mDice.OneIn(8) ? kTrackItemType_Transition : kTrackItemType_Clip;
            const ITrackItemRef item = Item(type, time + Frames(0, 12), isWanted);
            if (!item) continue;
            add(item);
            if (type != kTrackItemType_Clip) continue;
            if (const auto group = mSequence->GetGroup(item); group && Flag("its group", 2))
                selection->AddGroup(group);
            else if (const auto link = mSequence->GetLink(item, true); link && Flag("its link", 2))
                selection->AddLink(link);
            const ClipTrackItemRef next = mSequence->GetTrackOf(TrackItemInfo(item))->FindClipAt(item->GetEnd());
            if (next && Flag("the next", 3)) add(next);
        }
        return selection;
    }

    // Two to four clips, or an empty reference.
    ITrackItemSelectionRef SelectSeveral(const TrackItemFilter& inFilter)
    {
        const ITrackItemSelectionRef selection = NewSelection();
        const ITrackItemGroupRef items(selection);
        const TickTime time = Frames(0, kBusyFrames);
        for (int count = mDice.From(2, 4); count > 0; --count) {
            const ITrackItemRef clip = FindItem(kTrackItemType_Clip, time + Frames(0, 12));
            if (!clip || !inFilter(clip) || items->FindItem(clip)) continue;
            Mention(*clip);
            selection->AddItem(clip);
        }
        return items->GetItemCount() >= 2 ? selection : nullptr;
    }

    ITransitionTrackItemRef MakeTransition(const Guid& inMediaType)
    {
        const TickTime length = Say("long", Frames(1, 8));
        const float alignment = mDice.Of({0.f, 0.5f, 0.5f, 1.f});
        Say("alignment " + std::to_string(alignment).substr(0, 3));
        return TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<TestTransition>("Wipe", inMediaType),
                                                           length, alignment);
    }

    ITrackItemSelectionRef MakeLoneTransition()
    {
        const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
        selection->AddItem(ITrackItemRef(MakeTransition(MediaType())));
        return selection;
    }

    ITrackItemRef MakeClip(IMasterClip& inSource, const Guid& inMediaType, double inSpeed, const TickTime& inInPoint,
                           const TickTime& inLength, const TickTime& inStart)
    {
        const IChildClipRef child = SequenceTestUtils::CreateTestChildClip(&inSource, inMediaType);
        const IClipRef clip = child->GetClip();
        ExecuteActionWithoutUndoOrNotification(clip->CreateSetPlaybackSpeedAction(inSpeed));
        ExecuteActionWithoutUndoOrNotification(clip->CreateSetInPointAction(inInPoint));
        ExecuteActionWithoutUndoOrNotification(clip->CreateSetOutPointAction(inInPoint + inLength));
        const TrackItemRef item(TrackItemFactory::CreateClipTrackItem(child, clip->GetFrameRate(), nullptr, 0));
        item->SetEnd(inStart + inLength);
        item->SetStart(inStart);
        return item;
    }

    // Some sources in a row; picture and sound are linked.
    ITrackItemSelectionRef MakeClips(bool& outIsOnFrames)
    {
        const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
        TickTime start;
        outIsOnFrames = true;
        for (int count = mDice.Of({1, 1, 2, 3, 5}); count > 0; --count) {
            const int index = mDice.From(0, int(mRoom.sources.size()) - 1);
            IMasterClip& source = *mRoom.sources[index];
            Say(std::string(1, char('A' + index)));
            const double speed = Speed();
            const TickTime inPoint = Say("from", mDice.OneIn(4) ? kTime_Zero : Frames(0, 6));
            const TickTime length = Say("long", Frames(1, 12));
            outIsOnFrames &= IsOnFrames({inPoint, length});

            const LinkRef link = BE::Link::Create();
            for (const Guid& mediaType : {kMediaType_Video, kMediaType_Audio})
                if (source.ContainsMedia(mediaType))
                    link->AddItem(MakeClip(source, mediaType, speed, inPoint, length, start));
            if (link->GetItemCount() > 1)
                selection->AddLink(link);
            else
                selection->AddItem(link->GetFirstTrackItem());
            start += length;
        }
        return selection;
    }

    void Add(bool inInsert)
    {
        bool isOnFrames = false;
        const ITrackItemSelectionRef clips = MakeClips(isOnFrames);
        const TickTime time = Position();
        const int video = TrackOffset("video"), audio = TrackOffset("audio");
        const TrackTargets targets = mDice.OneIn(4) ? Targets() : TrackTargets();
        const bool atFirstItem = inInsert && Flag("atFirstItem", 3), lockOthers = Flag("lockOthers", 5);
        const Guid grid = Grid();
        ITrackItemGroupRef feedback;
        Demand(mEditor->QueryAddItems(clips, time, video, audio, inInsert, atFirstItem, grid, true, nullptr,
                                      &feedback) == kSequenceResult_Ok,
               "new clips can be added");
        Do(&ISequenceEditor::CreateAddItemsAction, clips, time, video, audio, targets, inInsert, atFirstItem,
           lockOthers, grid);

        std::vector<std::pair<TrackName, Snapshot::Clip>> landed;
        ForEachFeedback(feedback, kTrackItemType_Clip, [&](const ITrackItem& shown, const TrackItemRef& item) {
            Snapshot::Clip clip = Describe(*ClipTrackItemRef(item));
            clip.start = shown.GetStart();
            clip.end = shown.GetEnd();
            landed.emplace_back(TrackName{shown.GetMediaType(), shown.GetTrackIndex()}, clip);
        });
        isOnFrames &= IsOnFrames({time}, grid);

        plan.judge = [=, rate = mRate](const Snapshot& before, const Snapshot& after) {
            CheckLanding(feedback);
            Demand(!inInsert || SumOfLengths(after) - SumOfLengths(clips) == SumOfLengths(before),
                   "an insert loses nothing");
            if (!isOnFrames || atFirstItem) return;

            const auto getsClips = [&](const Snapshot::Track& track) {
                return feedback->ContainsTrack(track.name.index, track.name.mediaType);
            };
            const auto takesPart = [&](const Snapshot::Track& track) {
                return !track.isLocked && (!lockOthers || getsClips(track));
            };
            FrameArrays frames(before, rate);
            for (const Snapshot::Track& track : before.tracks) {
                const bool isTarget = IsTarget(targets, track.name);
                if (!takesPart(track)) continue;
                if (!inInsert && isTarget) frames.Clear(track.name, time, feedback->GetEnd());
                if (inInsert && (isTarget || track.isSyncLocked || getsClips(track)))
                    frames.Open(track.name, time, feedback->GetEnd());
            }
            for (const auto& [track, clip] : landed) frames.Paint(track, clip);
            frames.Check(after);
        };
    }

    // In one of the four forms that lift and extract have. Answers the tracks that it is aimed at.
    TrackTargets ClearRange(const TickTime& inStart, const TickTime& inEnd, auto inAll, auto inTargets, auto inOne,
                            auto inPair)
    {
        switch (mDice.From(1, 4)) {
        case 1: Do(inAll, inStart, inEnd); return AllTracks();
        case 2: {
            const TrackTargets targets = Targets();
            Do(inTargets, inStart, inEnd, targets);
            return targets;
        }
        case 3: {
            const TrackName one = NameOf(*Track());
            Do(inOne, one.mediaType, one.index, inStart, inEnd);
            return TargetsIf([&](const TrackName& track) { return track == one; });
        }
        }
        const TrackName video = NameOf(*FindTrack(kMediaType_Video, mDice));
        const TrackName audio = NameOf(*FindTrack(kMediaType_Audio, mDice));
        Say("the pair " + video.ToText() + ' ' + audio.ToText());
        Do(inPair, video.index, audio.index, inStart, inEnd);
        return TargetsIf([&](const TrackName& track) { return track == video || track == audio; });
    }

    void TrimWith(TrimOptions inOptions)
    {
        const ITrackItemSelectionRef items = Select();
        const SequenceTrimType side = Side();
        const Guid grid = Grid();
        inOptions.ignoreMedia = inOptions.stretch && !(inOptions.ripple && side == kSequenceTrimType_Head);
        const TickTime offset = Ask([&](const TickTime& request) {
            return mEditor->QueryTrim(items, side, request, inOptions, grid, &mFeedback);
        });
        Do(mEditor->CreateTrimAction(items, side, offset, inOptions));
        if (!inOptions.ripple) ExpectFeedback(!inOptions.stretch);
        plan.mayBeRefused |= inOptions.noRipple;
    }

    void MoveRuns(auto inQuery, auto inCreate)
    {
        const ITrackItemSelectionRef items = Select();
        const Guid grid = Grid();
        const TickTime offset = Ask(
            [&](const TickTime& request) { return std::invoke(inQuery, *mEditor, items, request, grid, &mFeedback); });
        Do(inCreate, items, offset, grid);
        ExpectFeedback(!kKeepsOrigins);
    }

    CuttingRoom& mRoom;
    Dice& mDice;
    const SequenceRef mSequence;
    const ISequenceEditorRef mEditor;
    const kelmediatypes::FrameRate mRate;
    ITrackItemGroupRef mFeedback;
};

struct Kind {
    const char* name;
    void (Planner::*plan)();
    int weight, weightToFurnish = 0;
};

constexpr Kind kKinds[] = {
    {"overwrite", &Planner::Overwrite, 6, 4},
    {"insert", &Planner::InsertClips, 4},
    {"move", &Planner::Move, 12},
    {"add what cannot land", &Planner::AddWhatCannotLand, 1},
    {"razor", &Planner::Razor, 5},
    {"insert a gap", &Planner::InsertGap, 2},
    {"lift", &Planner::Lift, 4},
    {"extract", &Planner::Extract, 5},
    {"remove", &Planner::Remove, 4},
    {"remove the uses", &Planner::RemoveUses, 1},
    {"trim", &Planner::Trim, 6},
    {"ripple trim", &Planner::RippleTrim, 10},
    {"roll", &Planner::Roll, 6},
    {"slip", &Planner::Slip, 6},
    {"slide", &Planner::Slide, 6},
    {"slip and trim", &Planner::SlipAndTrim, 1},
    {"add a transition", &Planner::AddTransition, 22, 10},
    {"move a transition", &Planner::MoveTransition, 5},
    {"link", &Planner::Link, 4, 1},
    {"unlink", &Planner::Unlink, 1},
    {"group", &Planner::Group, 3, 1},
    {"ungroup", &Planner::Ungroup, 2},
    {"change a clip", &Planner::ChangeClip, 2},
    {"switch a track", &Planner::SwitchTrack, 4},
    {"add or remove a track", &Planner::AddOrRemoveTrack, 2},
    {"add or remove a submix", &Planner::AddOrRemoveSubMix, 1},
    {"change the nested sequence", &Planner::ChangeNestedSequence, 1},
};

} // namespace

EditKind ChooseEditKind(Dice& ioDice, bool inOnlyToFurnish)
{
    std::vector<EditKind> lots;
    for (EditKind kind = 0; kind < std::size(kKinds); ++kind)
        lots.insert(lots.end(), std::size_t(inOnlyToFurnish ? kKinds[kind].weightToFurnish : kKinds[kind].weight),
                    kind);
    return ioDice.Of(lots);
}

PlannedEdit PlanEdit(CuttingRoom& ioRoom, EditKind inKind, Dice& ioDice)
{
    Planner planner(ioRoom, ioDice, kKinds[inKind].name);
    try {
        std::invoke(kKinds[inKind].plan, planner);
    } catch (const std::exception& error) {
        throw BrokenRule{"a query does not throw", planner.plan.text + ": " + error.what()};
    }
    return std::move(planner.plan);
}

} // namespace BE::Test
