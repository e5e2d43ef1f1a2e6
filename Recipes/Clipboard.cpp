/*
 * Makes copies of selected clips that no longer depend on the film, and puts them back at another
 * time. Copy first sorts out subtitles among the originals, then completes the selection with
 * transitions and links, clones it deeply, and trims the clones to the range of their shots. Paste
 * clones once more and leaves the edit itself to Place.
 */
#include "Clipboard.h"

#include "Belonging.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

//     V | A | Photo |          V | A |
//     A |     A     |    ->    A | A |        Beside it, somebody else speaks at the new place.
//
//     V |  A  | B |            V |  A  |
//     A | A |  B  |      ->    A |  A  |      And there nobody else is heard under its own pictures.
static void FitToPictures(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inCopies)
{
    const ITrackItemGroup::Items shots = ShotsOf(inCopies);
    if (shots.empty()) return;
    for (const ITrackItemRef& clip : ItemsOf(inCopies)) {
        const IClipTrackItemRef item(clip);
        if (!item) continue;
        const IClipRef source = ClipOf(clip);
        TickTime start = std::max(clip->GetStart(), shots.front()->GetStart()),
                 end = std::min(clip->GetEnd(), shots.back()->GetEnd());
        // The copies lie on no track, but still have their old times and track index. So the film
        // can be asked for their neighbours, as long as they are not trimmed.
        const ITrackItemGroup::Items own = ShotsOf(inCopies->FindLink(clip, /*search groups*/ true));
        const auto givesWay = [&](SequenceTrimType side) {
            const ITrackItemRef next = ItemBeside(inSequence, clip, side);
            return !own.empty() && clip->GetMediaType() == kMediaType_Audio && IClipTrackItemRef(next) &&
                   !ITrackItemGroupRef(inCopies)->FindItem(next);
        };
        // The sound grows back to the start of its own picture, but no further than its footage
        // reaches. If it starts at 12 with an in point of 1, and the picture at 10, it can start
        // at 11.
        if (givesWay(kSequenceTrimType_Head))
            start = std::min(start, std::max(own.front()->GetStart(), clip->GetStart() - source->GetInPoint()));
        if (givesWay(kSequenceTrimType_Tail))
            end = std::max(end, std::min(own.back()->GetEnd(), clip->GetEnd() + FindRest(clip)));
        const TickTime more = end - start - clip->GetDuration(), rounding(0.001);
        if (start >= end || std::max(more, -more) < rounding) continue;
        for (const ITransitionTrackItemRef& fade : {item->GetHeadTransition(), item->GetTailTransition()})
            if (const ITrackItemRef each(fade); each && (each->GetStart() < start || each->GetEnd() > end))
                inCopies->RemoveItem(each);
        // A clip from 10 to 20 with an in point of 5 that is trimmed to 12 to 18 now plays 7 to
        // 13. All four actions are made before the first one runs, so none is computed from a
        // changed clip.
        const TickTime first = source->GetInPoint() + start - clip->GetStart();
        for (const IActionRef& trim :
             {source->CreateSetInPointAction(first), source->CreateSetOutPointAction(first + end - start),
              clip->CreateSetStartAction(start), clip->CreateSetEndAction(end)})
            ExecuteActionWithoutUndoOrNotification(trim);
    }
}

// Their words can be heard under pictures that are not copied.
static void LeaveSubtitles(const ISequenceRef& inSequence, const ITrackItemSelectionRef& ioClips)
{
    const ITrackItemGroupRef clips(ioClips);
    const ITrackItemGroup::Items shots = ShotsOf(clips);
    if (shots.empty()) return;
    for (const ITrackItemRef& title : ItemsOf(clips)) {
        if (!IClipTrackItemRef(title) || !IsSubtitle(inSequence, title)) continue;
        const ITrackItemRef words = FindPhoto(inSequence, title);
        // A title of 3 must share at least 0.5 with the copied pictures, one of 0.6 only 0.3. If
        // it lies outside, the shared time is negative, and it goes, too.
        const TickTime left = GetShared(title, shots.front()->GetStart(), shots.back()->GetEnd()),
                       flash = std::min(title->GetDuration() / 2, TickTime(0.5));
        if (!words || !clips->FindItem(words) || left < flash) ioClips->RemoveItem(title);
    }
}

ITrackItemSelectionRef Copy(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inSelection)
{
    const ITrackItemSelectionRef all = inSelection->Clone(); // CopyExpandedSelection would leave out what is locked
    // This compares clips with those in the film, so it comes before the cloning. Links are
    // completed before it as well, since FitToPictures looks for them among the copies.
    LeaveSubtitles(inSequence, all);
    inSequence->AddTransitionsToSelection(all);
    inSequence->SyncSelectionLinksAndGroups(all);
    const ITrackItemSelectionRef copies = all->DeepClone();
    FitToPictures(inSequence, copies);
    return copies;
}

void Paste::Commit(ITransaction& transaction) const
{
    // One shot, or sound alone, passes this check.
    const ITrackItemGroup::Items shots = ShotsOf(mClipboard);
    for (std::size_t i = 1; i < shots.size(); ++i)
        Expect(shots[i]->GetStart() == shots[i - 1]->GetEnd(), "a copy of shots that follow one another");
    const ITrackItemSelectionRef copies = mClipboard->DeepClone(); // the items themselves go on the tracks
    transaction.AddAction(Place{mSequence, mEdit, copies, mTime, /*track*/ 0, mSoundTrackOffset});
}

} // namespace Recipes
