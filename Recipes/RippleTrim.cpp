#include "RippleTrim.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Expect.h"
#include "RippleWithAll.h"
#include "Trims.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// In a film of sound alone it would tear the speech apart.
void ExpectNoLongerSong(const ISequenceRef& inSequence, const ITrackItemRef& inClip, const TickTime& inFrom)
{
    for (const ITrackItemRef& song : MusicOf(inSequence)) {
        if (song == inClip || song->GetStart() >= inFrom || song->GetEnd() <= inFrom) continue;
        const IClipTrackRef track(TrackOf(inSequence, song));
        const IClipTrackItemRef next(track->GetItemAt(kTrackItemType_Clip, song->GetEnd()));
        Expect(!next, "a cut here in " + NameOf(song) + "; or take Trim");
    }
}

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
    const ITrackItemSelectionRef shot = SelectShot(mSequence, mClip);
    const TrimOptions withAll{.ripple = true};
    const ITrackItemGroup::Items shots = ShotsOf(shot);
    Expect(!shots.empty() || GetEndOf(mSequence, kMediaType_Video) == kTime_Zero, "a shot; for other clips take Trim");
    const ITrackItemRef clip = shots.empty() ? mClip : shots.front(); // its sound can begin and end elsewhere
    const TickTime possible = editor->QueryTrim(shot, mSide, mWish, withAll, kMediaType_Video, nullptr);
    Expect(possible != kTime_Zero, "more footage");
    const bool isTail = mSide == kSequenceTrimType_Tail;
    const TickTime start = clip->GetStart(), shorter = isTail ? -possible : possible;
    const TickTime from = isTail ? clip->GetEnd() : start + std::max(possible, kTime_Zero);
    if (shots.empty()) ExpectNoLongerSong(mSequence, clip, from);
    const std::vector<std::pair<ITrackItemRef, TickTime>> early =
        FindEarly(mSequence, ITrackItemGroupRef(shot), isTail ? kTime_Zero : start);
    for (const auto& [sound, lead] : early)
        transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), mSide, lead, {}));
    const ICompoundActionRef trim = CreateCompoundAction();
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect((isTail ? clip->GetEnd() - item->GetStart() : item->GetEnd() - start) > shorter,
               "sound that meets its picture");
        // Words that do not reach the edge are not cut off: they get longer before they get shorter.
        const TickTime silence = WayOf(item, mSide, isTail ? clip->GetEnd() : start, possible) - possible;
        const TickTime way = editor->QueryTrim(SelectOne(item), mSide, silence, {}, kMediaType_Audio, nullptr);
        if (way != kTime_Zero) trim->AddAction(editor->CreateTrimAction(SelectOne(item), mSide, way, {}));
    }
    trim->AddAction(editor->CreateTrimAction(shot, mSide, possible, withAll));
    RippleWithAll ripple{mSequence, IActionRef(trim), from};
    if (!shots.empty()) ripple.mChange = Change{from - std::max(shorter, kTime_Zero), from, -shorter};
    transaction.AddAction(ripple);
    for (const auto& [sound, lead] : early)
        transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), mSide, -lead, {}));
}

} // namespace Recipes
