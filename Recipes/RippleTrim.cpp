#include "RippleTrim.h"

#include <algorithm>

#include "Belonging.h"
#include "Clips.h"
#include "Edges.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"
#include "SelectPart.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// It ends where another one begins to speak. Then both go on doing so.
static bool MeetsWords(const ISequenceRef& inSequence, const ITrackItemRef& inItem, SequenceTrimType inSide)
{
    const ITrackItemRef next = ItemBeside(inSequence, inItem, inSide);
    return inItem->GetMediaType() == kMediaType_Audio && IClipTrackItemRef(next) && IsOfShot(inSequence, next);
}

void RippleTrim::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemGroup::Items shots = ShotsOf(SelectShot(mSequence, mClip));
    const bool isFilm = !shots.empty(), isTail = mSide == kSequenceTrimType_Tail;
    Expect(isFilm || std::ranges::count(ClipsOf(mSequence), kMediaType_Video, &ITrackItem::GetMediaType) == 0,
           "a shot; for other clips take Trim");
    const ITrackItemRef clip = isFilm ? shots.front() : mClip; // its sound can begin and end elsewhere
    const TickTime edge = EdgeOf(clip, mSide);
    if (!isFilm) PartShots(transaction, mSequence, edge, nullptr); // or it would tear speech apart
    // Words would go, at the cut or at their end.
    if (isTail ? mWish < kTime_Zero : mWish > kTime_Zero)
        for (const ITrackItemRef& sound : ItemsOf(SelectShot(mSequence, clip))) {
            const bool meets =
                isTail ? sound->GetEnd() < edge + TickTime(0.9) : sound->GetStart() > edge - TickTime(1.5);
            Expect(meets || !IsHeard(mSequence, sound), "a roll of this cut, or a part deleted between marks, since " +
                                                            NameOf(sound) + " is heard beyond it");
        }
    Words others; // speak on under a silent picture, whatever its length
    if (IsSilent(mSequence, clip)) TakeWordsBack(transaction, mSequence, edge, &others);

    const auto selectWhatFollows = [&] { return SelectEdge(SelectShot(mSequence, clip), mSide, edge); };
    const TrimOptions withAll{.ripple = true};
    const TickTime way = editor->QueryTrim(selectWhatFollows(), mSide, mWish, withAll, kMediaType_Video, nullptr);
    Expect(way != kTime_Zero, "more footage");
    const TickTime growth = isTail ? way : -way, gone = std::max(-growth, kTime_Zero);
    const TickTime from = isTail ? edge : edge + gone; // all that follows the edge moves
    if (IsSilent(mSequence, clip)) ExpectNoWords(mSequence, from - gone, from);
    Expect(growth < kTime_Zero || !SpeaksOn(mSequence, edge), "a roll of this cut, since somebody speaks on across it");
    LiftAngles(transaction, mSequence, clip, from - gone, from);
    const ITrackItemSelectionRef shot = selectWhatFollows();
    // Sound that begins before its picture would take along what begins beside it. So it goes back for the edit.
    std::vector<std::pair<ITrackItemRef, TickTime>> early;
    for (const ITrackItemRef& item : ItemsOf(shot))
        if (!isTail && item->GetStart() < edge)
            early.emplace_back(item, TrimOne(transaction, mSequence, item, mSide, edge - item->GetStart()));
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect(isTail ? item->GetStart() < edge + way : item->GetEnd() > edge + way, "sound that meets its picture");
        const TickTime follows = MeetsWords(mSequence, item, mSide) ? way : WayOf(item, mSide, edge, way);
        if (follows == kTime_Zero) // it does not reach the edge
            shot->RemoveItem(item);
        else
            TrimOne(transaction, mSequence, item, mSide, follows - way);
    }
    ITrackItemGroup::Items voices = ItemsOf(SelectGroup(mSequence, clip));
    std::erase_if(voices, [&](const ITrackItemRef& item) { return !IsVoice(mSequence, item); });
    RippleWithAll ripple{mSequence, editor->CreateTrimAction(shot, mSide, way, withAll), from};
    if (isFilm) ripple.mChange = Change{from - gone, from, growth};
    transaction.AddAction(ripple);
    for (const auto& [sound, lead] : early) TrimOne(transaction, mSequence, sound, mSide, -lead);
    RunOn(transaction, mSequence, others);
    for (const ITrackItemRef& voice : voices)
        Expect(IsThere(mSequence, voice), "a shorter trim, or first " + NameOf(voice) + " deleted, which lies there");
}

} // namespace Recipes
