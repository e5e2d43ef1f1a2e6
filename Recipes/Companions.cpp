#include "Companions.h"

#include <algorithm>
#include <map>

#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr TickTime kAway(2'000'000.0); // there they are in nobody's way

ITrackItemGroup::Items GetShots(const ITrackItemGroupRef& inGroup)
{
    ITrackItemGroup::Items shots;
    if (inGroup) inGroup->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 0, shots);
    return shots;
}

// A picture on the lowest track, with what is linked to it. Its sound is known by its footage if it has been cut off.
bool IsOfShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemGroupRef link = inSequence->GetLink(inClip, /*search groups*/ true);
    if (link && link->ContainsMediaType(kMediaType_Video)) return !GetShots(link).empty();
    if (inClip->GetMediaType() == kMediaType_Video) return inClip->GetTrackIndex() == 0;
    return std::ranges::count(GetShots(inSequence->GetGroup(inClip)), FootageOf(inClip), FootageOf) > 0;
}

// Where the shot of a title ends, of which an edit may have left several pieces. The time is that of a picture of it.
TickTime GetEndOfShot(const ISequenceRef& inSequence, const ITrackItemRef& inTitle, const TickTime& inTime)
{
    TickTime end = inTime;
    IMasterClipRef footage;
    for (const ITrackItemRef& shot : GetShots(inSequence->GetGroup(inTitle))) {
        const IMasterClipRef own = FootageOf(shot);
        if (shot->GetStart() > end || shot->GetEnd() <= end || (footage && own != footage)) continue;
        footage = own;
        end = shot->GetEnd();
    }
    return end;
}

} // namespace

void GroupWithShot::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clip = SelectShot(mSequence, mClip);
    if (const ITrackItemGroupRef old = mSequence->GetGroup(mClip)) { // or both groups would become one
        const ITrackItemSelectionRef others = TrackItemSelectionFactory::CreateSelection();
        for (const ITrackItemRef& item : ItemsOf(SelectClip(mSequence, mClip)))
            if (!ITrackItemGroupRef(clip)->FindItem(item)) others->AddItem(item);
        transaction.AddAction(editor->CreateUngroupAction(old));
        if (ItemsOf(others).size() > 1) transaction.AddAction(editor->CreateGroupAction(others));
    }
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, PictureAt(mSequence, mClip->GetStart()))))
        clip->AddItem(item);
    transaction.AddAction(editor->CreateGroupAction(clip));
}

bool BelongsToShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return IsOfShot(inSequence, inClip) || !GetShots(inSequence->GetGroup(inClip)).empty();
}

bool IsCompanion(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return !IsOfShot(inSequence, inClip) && BelongsToShot(inSequence, inClip);
}

std::vector<Companion> LiftCompanions(ITransaction& transaction, const ISequenceRef& inSequence)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    std::vector<Companion> companions;
    const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
        const ITrackRef track = TrackOf(inSequence, clip);
        if (clip->GetStart() >= kAway || track->IsLocked() || !track->IsSyncLocked()) continue;
        if (!IsCompanion(inSequence, clip)) continue;
        const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true);
        const TickTime start = link ? link->GetStart() : clip->GetStart();
        const ITrackItemGroup::Items shots = GetShots(inSequence->GetGroup(clip));
        const auto shot =
            std::ranges::find_if(shots, [&](const ITrackItemRef& item) { return item->GetEnd() > start; });
        const TickTime first = shot == shots.end() ? start : std::max(start, (*shot)->GetStart());
        const TickTime end = GetEndOfShot(inSequence, clip, first);
        const bool isTitle =
            link ? link->ContainsMediaType(kMediaType_Video) : clip->GetMediaType() == kMediaType_Video;
        TickTime last = first;
        if (isTitle) last = std::min(clip->GetEnd(), shots.back()->GetEnd()) - frame;
        if (first - start >= frame) last = end - frame; // it stays at the start of its shot, whichever picture that is
        companions.emplace_back(clip, clip->GetStart(), first, last, isTitle && clip->GetEnd() <= end);
        clips->AddItem(clip);
    }
    if (!companions.empty()) MoveInTime(transaction, inSequence, clips, kAway);
    return companions;
}

void LandCompanions(ITransaction& transaction, const ISequenceRef& inSequence,
                    const std::vector<Companion>& inCompanions,
                    const std::function<std::optional<TickTime>(const TickTime&)>& inFind)
{
    const ISequenceEditorRef editor(inSequence);
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    struct Clip {
        ITrackItemRef clip;
        TickTime limit;
    };
    std::multimap<TickTime, Clip, std::greater<>> landing; // the last one first, so each finds the next
    const ITrackItemSelectionRef deleted = TrackItemSelectionFactory::CreateSelection();
    for (const auto& [clip, start, first, last, isWithinShot] : inCompanions) {
        std::optional<TickTime> picture = inFind(first);
        for (TickTime time = first; !picture && time < last; picture = inFind(time)) time += frame;
        if (picture && isWithinShot) picture->AlignToFrame(inSequence->GetVideoFrameRate());
        if (picture)
            landing.emplace(*picture + start - first,
                            Clip{clip, isWithinShot ? GetEndOfShot(inSequence, clip, *picture) : kTrackTime_Max});
        else
            deleted->AddItem(clip);
    }
    if (landing.size() < inCompanions.size())
        transaction.AddAction(editor->CreateRemoveItemsAction(deleted, /*ripple*/ false));

    for (const auto& [time, landed] : landing) {
        const auto& [clip, limit] = landed;
        const auto trim = [&, clip = clip](SequenceTrimType side, const TickTime& offset) {
            transaction.AddAction(editor->CreateTrimAction(SelectOne(clip), side, offset, {}));
        };
        if (time < kTime_Zero) trim(kSequenceTrimType_Head, -time); // it began before a shot that is the first one now
        const TickTime start = std::max(time, kTime_Zero);
        IClipTrack::ItemList others;
        const TickTime oldEnd = start + clip->GetDuration();
        TickTime end = std::min(oldEnd, limit);
        IClipTrackRef(TrackOf(inSequence, clip))->GetItemsInRange(kTrackItemType_Clip, start, end, others);
        std::erase_if(others, [](const ITrackItemRef& other) { return other->GetType() == kTrackItemType_Empty; });
        if (!others.empty()) {
            Expect(others.front()->GetStart() > start, "room on all tracks");
            end = others.front()->GetStart();
        }
        if (end < oldEnd) trim(kSequenceTrimType_Tail, end - oldEnd);
        MoveInTime(transaction, inSequence, SelectOne(clip), start - clip->GetStart());
    }
}
