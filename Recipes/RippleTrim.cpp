#include "RippleTrim.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Edges.h"
#include "Expect.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// Sound that begins before its picture would take along what begins beside it. So it goes back for the edit.
std::vector<std::pair<ITrackItemRef, TickTime>> FindEarly(const ISequenceRef& inSequence,
                                                          const ITrackItemGroupRef& inShot, const TickTime& inStart)
{
    const auto isBeside = [&](const ITrackItemRef& clip) {
        return clip->GetStart() >= inShot->GetStart() && clip->GetStart() < inStart && !inShot->FindItem(clip);
    };
    std::vector<std::pair<ITrackItemRef, TickTime>> early;
    if (!std::ranges::any_of(ClipsOf(inSequence, inShot->GetStart(), inStart), isBeside)) return early;
    for (const ITrackItemRef& item : ItemsOf(inShot))
        if (item->GetStart() < inStart) early.emplace_back(item, inStart - item->GetStart());
    return early;
}

} // namespace

void RippleTrim::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemGroup::Items shots = ShotsOf(SelectShot(mSequence, mClip));
    const bool isFilm = !shots.empty(), isTail = mSide == kSequenceTrimType_Tail;
    Expect(isFilm || GetEndOf(mSequence, kMediaType_Video) == kTime_Zero, "a shot; for other clips take Trim");
    const ITrackItemRef clip = isFilm ? shots.front() : mClip; // its sound can begin and end elsewhere
    const TickTime edge = EdgeOf(clip, mSide);
    if (!isFilm) PartShots(transaction, mSequence, edge, nullptr); // or it would tear speech apart
    Words others; // speak on under a silent picture, whatever its length
    if (IsSilent(mSequence, clip)) TakeWordsBack(transaction, mSequence, edge, &others);

    const TrimOptions withAll{.ripple = true};
    const TickTime way =
        editor->QueryTrim(SelectShot(mSequence, clip), mSide, mWish, withAll, kMediaType_Video, nullptr);
    Expect(way != kTime_Zero, "more footage");
    const TickTime growth = isTail ? way : -way, gone = std::max(-growth, kTime_Zero);
    const TickTime from = isTail ? edge : edge + gone; // all that follows the edge moves
    if (gone > kTime_Zero && IsSilent(mSequence, clip))
        LiftWordsOfOthers(transaction, mSequence, from - gone, from, clip);

    // Words that run on under a silent picture stay whole, and no new ones come, as far as that picture has room.
    const ITrackItemGroup::Items words = FindWordsBeside(mSequence, clip, mSide);
    const ITrackItemRef next = PictureBeside(mSequence, edge, mSide);
    ITrackItemGroup::Items whole = words;
    std::erase_if(whole, [&](const ITrackItemRef& item) {
        const TickTime end = EdgeOf(item, mSide) - way, room = EdgeOf(next, mSide);
        return gone > kTime_Zero &&
               ((isTail ? end > room : end < room) ||
                editor->QueryTrim(SelectOne(item), mSide, -way, {}, kMediaType_Audio, nullptr) != -way);
    });
    for (const ITrackItemRef& item : words)
        if (gone > kTime_Zero && std::ranges::count(whole, item) == 0)
            transaction.AddAction(
                editor->CreateLiftTrackAction(item->GetMediaType(), item->GetTrackIndex(), from - gone, from));

    const ITrackItemSelectionRef shot = SelectShot(mSequence, clip);
    const auto early = FindEarly(mSequence, ITrackItemGroupRef(shot), isTail ? kTime_Zero : edge);
    for (const auto& [sound, lead] : early)
        transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), mSide, lead, {}));
    const ICompoundActionRef trim = CreateCompoundAction();
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect(isTail ? item->GetStart() < edge + way : item->GetEnd() > edge + way, "sound that meets its picture");
        // Words that do not reach the edge are not cut off: they get longer before they get shorter.
        const TickTime rest = edge + way - EdgeOf(item, mSide);
        const TickTime silence = std::ranges::count(whole, item) > 0
                                     ? (isTail ? std::max(rest, kTime_Zero) : std::min(rest, kTime_Zero)) - way
                                 : MeetsWords(mSequence, item, mSide) ? kTime_Zero
                                                                      : WayOf(item, mSide, edge, way) - way;
        const TickTime possible = editor->QueryTrim(SelectOne(item), mSide, silence, {}, kMediaType_Audio, nullptr);
        if (possible != kTime_Zero) trim->AddAction(editor->CreateTrimAction(SelectOne(item), mSide, possible, {}));
    }
    trim->AddAction(editor->CreateTrimAction(shot, mSide, way, withAll));
    RippleWithAll ripple{mSequence, IActionRef(trim), from};
    if (isFilm) ripple.mChange = Change{from - gone, from, growth};
    transaction.AddAction(ripple);
    for (const auto& [sound, lead] : early)
        transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), mSide, -lead, {}));
    RunOn(transaction, mSequence, others);
}

} // namespace Recipes
