/*
 * Finds the clips of a film by time, track or link, tells what footage they play, and gathers them
 * in selections for an edit. Only CutTracks and LeaveGroup change the film, by actions in the
 * transaction of the caller. Lookups on a track can answer a gap, so test for a clip before you
 * ask for its footage or its name. SelectGroup builds on SelectShot, and that on SelectOne, so
 * whatever the narrower one refuses, the wider one refuses, too.
 */
#include "Clips.h"

#include <algorithm>

#include "BE/Clip/IVideoClip.h"
#include "BE/Content/IMediaContent.h"
#include "Expect.h"

using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// ClipOf, FootageOf and NameOf all go through here, and so refuse a gap.
static IChildClipRef ChildClipOf(const ITrackItemRef& inItem)
{
    const IClipTrackItemRef clip(inItem);
    Expect(bool(clip), "a clip, and no gap");
    return clip->GetChildClip();
}

ITrackItemRef PictureAt(const ISequenceRef& inSequence, const TickTime& inTime)
{
    if (inTime < kTime_Zero) return nullptr;
    return inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0)->GetItemAt(kTrackItemType_Clip, inTime);
}

static void AddClips(ITrackItemGroup::Items& ioClips, const IClipTrackRef& inTrack, const TickTime& inStart,
                     const TickTime& inEnd)
{
    IClipTrack::ItemList items;
    const TickTime start = std::max(inStart, kTime_Zero);
    // A range needs some length, so a single time is widened by one tick. The test below uses the
    // times as they were given: at 10 alone, a clip from 5 to 15 counts, but not one that begins
    // or ends at 10.
    inTrack->GetItemsInRange(kTrackItemType_Clip, start, std::max(inEnd, start + TickTime::TicksToTime(1)), items);
    for (const ITrackItemRef& item : items) // the gaps come, too
        if (item->GetType() != kTrackItemType_Empty && item->GetStart() < inEnd && item->GetEnd() > inStart)
            ioClips.push_back(item);
}

ITrackItemGroup::Items ClipsOf(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    ITrackItemGroup::Items clips;
    // So the list goes by media type and track, and not by time.
    for (const Guid& mediaType : {kMediaType_Video, kMediaType_Audio})
        for (const IClipTrackRef& track : inSequence->GetTrackGroup(mediaType)->CopyClipTracks())
            AddClips(clips, track, inStart, inEnd);
    return clips;
}

// Answers an empty list for null, so the result of a search for a link can be passed as it is. The
// list is separate from the selection, which lets callers remove items from it while they loop.
ITrackItemGroup::Items ItemsOf(const ORX::ORXUnknownRef& inSelection)
{
    ITrackItemGroup::Items items;
    if (const ITrackItemGroupRef group{inSelection}) group->GetItems(items);
    return items;
}

ITrackItemGroup::Items ShotsOf(const ORX::ORXUnknownRef& inFilmOrSelection)
{
    ITrackItemGroup::Items shots;
    if (const ITrackItemGroupRef group{inFilmOrSelection})
        group->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 0, shots);
    // The count is checked first, because a film without video tracks has no lowest one to ask
    // for.
    const ISequenceRef film{inFilmOrSelection};
    if (film && film->GetTrackGroup(kMediaType_Video)->GetClipTrackCount() > 0)
        AddClips(shots, film->GetTrackGroup(kMediaType_Video)->GetClipTrack(0), kTime_Zero, kTime_Max);
    return shots;
}

IClipRef ClipOf(const ITrackItemRef& inItem) { return ChildClipOf(inItem)->GetClip(); }

IMasterClipRef FootageOf(const ITrackItemRef& inItem) { return ChildClipOf(inItem)->GetMasterClip(); }

static Deprecated::IMediaRef PicturesOf(const IMasterClipRef& inFootage)
{
    if (!inFootage->ContainsMedia(kMediaType_Video)) return nullptr;
    const IMediaContentRef content(inFootage->GetClip(kMediaType_Video, 0)->GetContent()); // or it is a scene
    return content ? content->GetMedia() : nullptr;
}

bool IsStill(const IMasterClipRef& inFootage)
{
    const Deprecated::IMediaRef pictures = PicturesOf(inFootage);
    return pictures && pictures->IsInfinite();
}

// A scene has no media of its own and counts as a picture. A title has media, but no file. On a
// video track a gap is refused, so callers rule it out before.
bool Hides(const ITrackItemRef& inClip)
{
    if (inClip->GetMediaType() != kMediaType_Video) return false;
    const Deprecated::IMediaRef pictures = PicturesOf(FootageOf(inClip));
    return !pictures || pictures->IsFileMedia(); // or it is a scene
}

std::string NameOf(const ITrackItemRef& inItem) { return ORX::MakeStdString(ChildClipOf(inItem)->GetName()); }

// Goes by media type and index alone, so it also answers for a copy or a deleted clip that lies on
// no track. Whether the item is there is what IsThere tells.
ITrackRef TrackOf(const ISequenceRef& inSequence, const ITrackItemRef& inItem)
{
    return ITrackRef(inSequence->GetTrackGroup(inItem->GetMediaType())->GetClipTrack(inItem->GetTrackIndex()));
}

bool IsThere(const ISequenceRef& inSequence, const ITrackItemRef& inItem)
{
    // A deleted clip still knows its old place, but the track now has something else there, or
    // nothing.
    return IClipTrackRef(TrackOf(inSequence, inItem))->GetItemAt(kTrackItemType_Clip, inItem->GetStart()) == inItem;
}

TickTime GetShared(const ITrackItemRef& inItem, const TickTime& inStart, const TickTime& inEnd)
{
    // Negative if they do not meet: a clip from 0 to 5 shares -3 with the time from 8 to 10.
    return std::min(inItem->GetEnd(), inEnd) - std::max(inItem->GetStart(), inStart);
}

TickTime EdgeOf(const ITrackItemRef& inItem, SequenceTrimType inSide)
{
    return inSide == kSequenceTrimType_Tail ? inItem->GetEnd() : inItem->GetStart();
}

TickTime FindRest(const ITrackItemRef& inItem)
{
    const IClipRef clip = ClipOf(inItem);
    // The transform starts from the in point, so this maps the end of the clip to a time in its
    // footage. At normal speed, a clip that plays 10 to 30 of 60 has a rest of 30.
    return clip->GetContent()->GetCurrentDuration() -
           clip->GetTimeTransform()->MapTime(inItem->GetDuration(), /*native*/ false);
}

ITrackItemRef ItemBeside(const ISequenceRef& inSequence, const ITrackItemRef& inItem, SequenceTrimType inSide)
{
    // An end is the first time that no longer belongs to the clip, so the next item is found right
    // there. The one before is found a tick ahead of the start.
    const TickTime time = EdgeOf(inItem, inSide) - TickTime::TicksToTime(inSide == kSequenceTrimType_Tail ? 0 : 1);
    if (time < kTime_Zero) return nullptr;
    return IClipTrackRef(TrackOf(inSequence, inItem))->GetItemAt(kTrackItemType_Clip, time);
}

bool HaveOneSource(const ITrackItemRef& inClip, const ITrackItemRef& inOther)
{
    return IClipTrackItemRef(inClip) && IClipTrackItemRef(inOther) && FootageOf(inClip) == FootageOf(inOther);
}

bool AreOneShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip, const ITrackItemRef& inOther)
{
    if (!HaveOneSource(inClip, inOther)) return false;
    // Compares which time of the footage each clip would play at the same time of the film, even
    // outside its own edges. If a shot is cut at 5, the first piece would play 5 there, and the
    // second begins with 5, so the lag is zero. Once the second is slipped by more than a frame,
    // they are two shots.
    const auto isInStep = [&](const TickTime& time) {
        const auto sourceOf = [&](const ITrackItemRef& clip) {
            return ClipOf(clip)->GetTimeTransform()->MapTime(time - clip->GetStart(), /*native*/ false);
        };
        const TickTime lag = sourceOf(inOther) - sourceOf(inClip);
        return std::max(lag, -lag) <= TickTime(1, inSequence->GetVideoFrameRate());
    };
    // Both ends are needed: at different speeds, two clips can agree at one time and drift apart
    // until the other.
    return isInStep(inOther->GetStart()) && isInStep(inOther->GetEnd());
}

void ExpectUnlocked(const ISequenceRef& inSequence, const ITrackItemGroup::Items& inClips)
{
    for (const ITrackItemRef& clip : inClips)
        if (TrackOf(inSequence, clip)->IsLocked()) // only then ask for a name: a transition has none
            Expect(false, "an unlocked track for " + NameOf(clip));
}

ITrackItemSelectionRef SelectOne(const ITrackItemRef& inItem)
{
    Expect(inItem->GetType() != kTrackItemType_Empty, "a clip, and no gap");
    const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
    selection->AddItem(inItem);
    return selection;
}

ITrackItemSelectionRef SelectGroup(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef selection = SelectShot(inSequence, inClip);
    // The link comes from SelectShot, so sound that is linked but not grouped is included.
    if (const ITrackItemGroupRef group = inSequence->GetGroup(inClip)) selection->AddGroup(group);
    return selection;
}

ITrackItemSelectionRef SelectShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef shot = SelectOne(inClip);
    // Partners are found by their place. For a deleted clip those of another would be selected, and deleted next.
    Expect(IsThere(inSequence, inClip), "a clip that is still there");
    if (const ITrackItemGroupRef link = inSequence->GetLink(inClip, /*search groups*/ true)) shot->AddLink(link);
    return shot;
}

void LeaveGroup(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemGroupRef group = inSequence->GetGroup(inClip);
    if (!group) return;
    // Has to be gathered before the group is dissolved, as it is found through that group.
    const ITrackItemSelectionRef others = SelectGroup(inSequence, inClip);
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inClip))) others->RemoveItem(item);
    transaction.AddAction(editor->CreateUngroupAction(group));
    // One item alone makes no group. If a shot leaves a title and music behind, those two are
    // grouped again.
    if (ItemsOf(others).size() > 1) transaction.AddAction(editor->CreateGroupAction(others));
}

void CutTracks(ITransaction& transaction, const ISequenceRef& inSequence, const std::vector<ITrackRef>& inTracks,
               const TickTime& inTime)
{
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    for (const ITrackRef& track : inTracks) {
        const ITrackItemRef clip = IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, inTime);
        // This also passes over linked sound that was cut along with an earlier track of the list:
        // its second piece now begins at this very time. At 25 frames a second, a cut less than
        // 0.02 from an edge is left out, so no sliver arises.
        if (!IClipTrackItemRef(clip) || clip->GetStart() + rounding >= inTime || clip->GetEnd() - rounding <= inTime)
            continue;
        const ISequenceEditorRef editor(inSequence);
        transaction.AddAction(editor->CreateRazorTrackAction(track->GetMediaType(), track->GetIndex(), inTime,
                                                             /*linked items*/ true, kMediaType_Video));
        const IVideoClipRef picture(ClipOf(clip));
        if (!picture || !picture->GetFrameHold()) continue;
        const ITrackItemRef rest = ItemBeside(inSequence, clip, kSequenceTrimType_Tail); // would hold its own picture
        // The clip is now the first piece. If its in point is 10 and the cut comes 4 later, the
        // rest begins with 14, and the way is -4, back to the picture that was held.
        const TickTime way = ClipOf(clip)->GetInPoint() - ClipOf(rest)->GetInPoint();
        transaction.AddAction(editor->CreateSlipAndTrimItemAction(rest, way, kTime_Zero));
    }
}

} // namespace Recipes
