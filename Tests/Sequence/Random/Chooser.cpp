/*
 * Draws the arguments of random edits from dice and adds the choices to a text. Times, tracks and
 * offsets are the small draws, and selections and new clips are put together from them. Existing
 * items are looked up near a drawn time, so that edits tend to meet instead of scattering.
 * FindItem and Targets, which need a varying number of draws, use dice of their own seeded by one
 * draw, so the main dice advance equally however the sequence looks.
 */
#include "Sequence/Random/Chooser.h"

#include "BE/Clip/IChildClip.h"
#include "BE/Core/IExecutor.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Support/TestTransition.h"
#include "TestCode/Sequence/SequenceTestUtils.h"

namespace BE::Test {

using kelcore::utility::Guid;
using kelmediatypes::kTime_Zero;

namespace {

ITrackItemRef MakeClip(IMasterClip& inSource, const Guid& inMediaType, double inSpeed, const TickTime& inInPoint,
                       const TickTime& inLength, const TickTime& inStart)
{
    const IChildClipRef child = SequenceTestUtils::CreateTestChildClip(&inSource, inMediaType);
    const IClipRef clip = child->GetClip();
    ExecuteActionWithoutUndoOrNotification(clip->CreateSetPlaybackSpeedAction(inSpeed));
    ExecuteActionWithoutUndoOrNotification(clip->CreateSetInPointAction(inInPoint));
    ExecuteActionWithoutUndoOrNotification(clip->CreateSetOutPointAction(inInPoint + inLength));
    const TrackItemRef item(TrackItemFactory::CreateClipTrackItem(child, clip->GetFrameRate(), nullptr, 0));
    // The end moves first: a start set to a later time would otherwise pass the end that the new
    // item still has.
    item->SetEnd(inStart + inLength);
    item->SetStart(inStart);
    return item;
}

} // namespace

// mSequence is declared before mRate, so it is already set when the frame rate is read from it.
// The text belongs to the caller and grows with the draws.
Chooser::Chooser(CuttingRoom& ioRoom, Dice& ioDice, std::string& ioText)
    : mRoom(ioRoom), mDice(ioDice), mSequence(ioRoom.sequence), mRate(mSequence->GetVideoFrameRate()), mText(ioText)
{}

void Chooser::Say(const std::string& inWords) { mText += ", " + inWords; }
TickTime Chooser::Say(const std::string& inWords, const TickTime& inTime)
{
    Say(inWords + ' ' + mRoom.painter.Print(inTime));
    return inTime;
}

bool Chooser::Flag(const char* inName, int inOneIn)
{
    const bool isSet = mDice.OneIn(inOneIn);
    if (isSet) Say(inName);
    return isSet;
}

SequenceTrimType Chooser::Side()
{
    if (Flag("head", 2)) return kSequenceTrimType_Head;
    Say("tail");
    return kSequenceTrimType_Tail;
}

Guid Chooser::MediaType() { return Flag("of sound", 2) ? kMediaType_Audio : kMediaType_Video; }

// At 0 percent this is never true and at 100 always, as the draw runs from 1 to 100.
bool Chooser::IsBetweenFrames() { return mDice.From(1, 100) <= mRoom.percentBetweenFrames; }

// With 30 percent between frames, about 70 draws of 100 give the video grid, 10 no grid and 20 the
// audio grid.
Guid Chooser::Grid()
{
    if (!IsBetweenFrames()) return kMediaType_Video;
    if (Flag("on no grid", 3)) return kMediaType_Any;
    Say("on samples");
    return kMediaType_Audio;
}

double Chooser::Speed()
{
    const double speed = mDice.Of({1.0, 1.0, 1.0, 1.0, 2.0, 0.37});
    if (speed != 1) Say("speed " + std::to_string(speed));
    return speed;
}

int Chooser::TrackOffset(const std::string& inName)
{
    const int offset = mDice.Of({0, 0, 0, 0, 1, 1, -1, 2, -2});
    if (offset != 0) Say(inName + " tracks " + std::to_string(offset));
    return offset;
}

TickTime Chooser::Frames(int inLowest, int inHighest)
{
    const TickTime frames(mDice.From(inLowest, inHighest), mRate);
    if (!IsBetweenFrames()) return frames;
    // Adds one to nine tenths of a frame, so a draw can pass inHighest by less than a frame: 4 may
    // become 4.9. In one case of eight, 7 more ticks take the time off the even tenths.
    const TickTime part = TickTime(1, mRate) * mDice.From(1, 9) / 10;
    return frames + part + TickTime::TicksToTime(mDice.OneIn(8) ? 7 : 0);
}

bool Chooser::IsOnFrames(std::initializer_list<TickTime> inTimes, const Guid& inGrid) const
{
    const auto isOnFrame = [&](const TickTime& time) { return TickTime(time).AlignToFrame(mRate) == time; };
    return inGrid != kMediaType_Audio && std::ranges::all_of(inTimes, isOnFrame);
}

TickTime Chooser::Position()
{
    const TickTime time = Frames(0, kBusyFrames);
    const ITrackItemRef item = FindItem(mDice.OneIn(4) ? kTrackItemType_Transition : kTrackItemType_Clip, time);
    // Three draws in five use the item: its end, its start, or a point shortly after its start.
    // The other two, or a lookup that found nothing, take the plain time.
    const int choice = mDice.From(1, 5);
    if (!item || choice > 3) return Say("at", time);
    return Say("at", choice == 1 ? item->GetEnd() : choice == 2 ? item->GetStart() : item->GetStart() + Frames(0, 2));
}

std::pair<TickTime, TickTime> Chooser::Range()
{
    const TickTime start = Position();
    const TickTime length = Frames(0, 12);
    // A length of zero becomes one frame, so the end lies after the start.
    return {start, Say("to", start + (length > kTime_Zero ? length : TickTime(1, mRate)))};
}

TickTime Chooser::Offset() { return Say("by", mDice.OneIn(4) ? Frames(-30, 30) : Frames(-4, 4)); }

ClipTrackRef Chooser::FindTrack(const Guid& inMediaType, Dice& ioDice) const
{
    const ITrackGroupRef group = mSequence->GetTrackGroup(inMediaType);
    // Low tracks come up most, and the remainder folds the rest into the tracks there are: 5 on
    // three tracks gives 2. The group needs at least one track.
    return ClipTrackRef(group->GetClipTrack(ioDice.Of({0, 0, 0, 1, 1, 2, 3, 5}) % group->GetClipTrackCount()));
}

ClipTrackRef Chooser::Track()
{
    const ClipTrackRef track = FindTrack(mDice.Of({kMediaType_Video, kMediaType_Audio}), mDice);
    Say(NameOf(*track).ToText());
    return track;
}

TrackTargets Chooser::TargetsIf(const std::function<bool(const TrackName&)>& inIsTarget) const
{
    TrackTargets targets{{kMediaType_Video, {}}, {kMediaType_Audio, {}}};
    // The comparison picks the list: false is 0, the video targets, and true is 1, the audio
    // targets. Flags follow the order of the tracks.
    for (const ClipTrackRef& track : GetAllTracks(*mSequence))
        targets[track->GetMediaType() == kMediaType_Audio].tracks.push_back(inIsTarget(NameOf(*track)));
    return targets;
}
TrackTargets Chooser::AllTracks() const
{
    return TargetsIf([](const TrackName&) { return true; });
}
TrackTargets Chooser::Targets()
{
    Dice dice(mDice.Seed());
    Say("targets");
    return TargetsIf([&](const TrackName& track) { return dice.OneIn(2) && (Say(track.ToText()), true); });
}

// Of a few that come to hand, the first that is wanted, or else the last.
ITrackItemRef Chooser::FindItem(TrackItemType inType, const TickTime& inNear, const TrackItemFilter& inIsWanted)
{
    Dice dice(mDice.Seed());
    ITrackItemRef item;
    for (int tries = 0; tries < 6 && !(item && inIsWanted(item)); ++tries) {
        const ClipTrackRef track = FindTrack(dice.Of({kMediaType_Video, kMediaType_Audio}), dice);
        const TrackItemTrack& row =
            inType == kTrackItemType_Clip ? track->GetClipItemTrack() : track->GetTransitionItemTrack();
        const auto items = row.GetStoredItems();
        // Two tries share each step along the row, 0, 0, 1, 1, 2, 2, and past the last item it
        // wraps: with 4 items, 3 of them ending up to inNear, the last tries take 5 % 4, item 1.
        const std::size_t position = row.CountEndingUpTo(inNear) + std::size_t(tries / 2);
        // An empty row keeps the item found before, so the answer is empty just when every row
        // tried was. It may be an unwanted item, so a caller that insists has to test it again.
        if (!items.empty()) item = items[position % items.size()];
    }
    return item;
}

ITrackItemRef Chooser::Item(TrackItemType inType, const TickTime& inNear, const TrackItemFilter& inIsWanted)
{
    const ITrackItemRef item = FindItem(inType, inNear, inIsWanted);
    if (item) Mention(*item);
    return item;
}
ITrackItemRef Chooser::Item(TrackItemType inType) { return Item(inType, Frames(0, kBusyFrames)); }
ClipTrackItemRef Chooser::Clip() { return ClipTrackItemRef(Item(kTrackItemType_Clip)); }

void Chooser::Mention(const ITrackItem& inItem)
{
    const char* const kind = inItem.GetType() == kTrackItemType_Clip ? " clip at" : " transition at";
    Say(TrackName{inItem.GetMediaType(), inItem.GetTrackIndex()}.ToText() + kind, inItem.GetStart());
}

// The sequence's own selection stays as it is until the next one, as the user's does.
ITrackItemSelectionRef Chooser::NewSelection()
{
    // Cleared even when a fresh selection is handed out, so it does not carry items over from an
    // earlier edit.
    mSequence->GetTrackItemSelection()->Clear();
    return Flag("own selection", 3) ? mSequence->GetTrackItemSelection() : TrackItemSelectionFactory::CreateSelection();
}

ITrackItemSelectionRef Chooser::Select()
{
    const ITrackItemSelectionRef selection = NewSelection();
    const auto add = [&](const ITrackItemRef& item) {
        // Random picks repeat, and the next clip may have been picked already; a place that is
        // taken is not filled twice.
        if (!ITrackItemGroupRef(selection)->FindItem(item)) selection->AddItem(item);
    };
    const TickTime time = Frames(0, kBusyFrames);
    // Decided once for the whole selection: either any item will do, or clips with transitions are
    // looked for. An item that is no clip passes in both cases.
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
        // The link gets its turn when there is no group or the dice turned the group down, so at
        // most one of the two is added for an item.
        if (const auto group = mSequence->GetGroup(item); group && Flag("its group", 2))
            selection->AddGroup(group);
        else if (const auto link = mSequence->GetLink(item, true); link && Flag("its link", 2))
            selection->AddLink(link);
        const ClipTrackItemRef next = mSequence->GetTrackOf(TrackItemInfo(item))->FindClipAt(item->GetEnd());
        if (next && Flag("the next", 3)) add(next);
    }
    return selection;
}

ITrackItemSelectionRef Chooser::SelectSeveral(const TrackItemFilter& inFilter)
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
    // Skipped picks are not made up for, so fewer than two clips can be left; the answer is then
    // empty, and callers must expect that.
    return items->GetItemCount() >= 2 ? selection : nullptr;
}

ITransitionTrackItemRef Chooser::MakeTransition(const Guid& inMediaType)
{
    const TickTime length = Say("long", Frames(1, 8));
    const float alignment = mDice.Of({0.f, 0.5f, 0.5f, 1.f});
    Say("alignment " + std::to_string(alignment).substr(0, 3));
    return TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<TestTransition>("Wipe", inMediaType), length,
                                                       alignment);
}

ITrackItemSelectionRef Chooser::MakeLoneTransition()
{
    const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
    selection->AddItem(ITrackItemRef(MakeTransition(MediaType())));
    return selection;
}

ITrackItemSelectionRef Chooser::MakeClips(bool& outIsOnFrames)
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
        // One time between frames turns this off for the whole row, since the later clips start at
        // the sum of the lengths before them.
        outIsOnFrames &= IsOnFrames({inPoint, length});

        const LinkRef link = BE::Link::Create();
        for (const Guid& mediaType : {kMediaType_Video, kMediaType_Audio})
            if (source.ContainsMedia(mediaType))
                link->AddItem(MakeClip(source, mediaType, speed, inPoint, length, start));
        // Picture and sound go in as a link, a single medium as a plain item. The source needs at
        // least one of them, or there is no first item to add.
        if (link->GetItemCount() > 1)
            selection->AddLink(link);
        else
            selection->AddItem(link->GetFirstTrackItem());
        start += length;
    }
    return selection;
}

} // namespace BE::Test
