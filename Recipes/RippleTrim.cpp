#include "RippleTrim.h"

#include <algorithm>
#include <functional>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// What begins with the shot, or is heard before it, stays when its head is trimmed. It would move with its pictures.
struct TrimHead {
    ISequenceRef mSequence;
    ITrackItemSelectionRef mShot;
    IActionRef mTrim;
    TickTime mStart;
    bool mIsLonger;

    void Commit(ITransaction& transaction) const
    {
        std::vector<std::pair<ITrackItemRef, TickTime>> others; // and when it begins
        std::vector<IActionRef> crossfades;                     // with the music before
        const TickTime first = ITrackItemGroupRef(mShot)->GetStart();
        const TickTime second = mStart + TickTime(1, mSequence->GetVideoFrameRate()); // sound can begin between both
        for (const ITrackItemRef& clip : ClipsOf(mSequence)) {
            if (clip->GetStart() < first || clip->GetStart() >= second) continue;
            ITrackItemGroup::Items pictures;
            if (const auto link = mSequence->GetLink(clip, true)) link->GetItemsOfMediaType(kMediaType_Video, pictures);
            if (!pictures.empty() && pictures.front()->GetStart() >= second) continue; // it moves with these
            const ITrackRef owner = TrackOf(mSequence, clip);
            if (owner->IsLocked() || !owner->IsSyncLocked() ||
                std::ranges::count(ItemsOf(mShot), owner, std::bind_front(TrackOf, mSequence)) > 0)
                continue;
            const IClipTrackItemRef piece(clip);
            const IClipTrackRef track(owner);
            const IClipTrackItemRef next(track->GetItemAt(kTrackItemType_Clip, clip->GetEnd()));
            if (mIsLonger && next && !BelongsToShot(mSequence, clip)) continue; // there would be a hole between both
            others.emplace_back(clip, clip->GetStart());
            const ITransitionTrackItemRef fade = piece->GetHeadTransition();
            if (const auto before = fade ? track->GetTransitionOutgoingItem(fade) : nullptr)
                crossfades.push_back(mSequence->CreateAddTransitionAction(fade, before, piece));
        }

        constexpr TickTime kAway(3'003'000.0); // in nobody's way, and whole pictures at each frame rate
        for (const auto& [clip, start] : others) MoveInTime(transaction, mSequence, SelectOne(clip), kAway);
        transaction.AddAction(mTrim);
        const Lengths lengths = GetLengths(mSequence);
        for (const auto& [clip, start] : others)
            MoveInTime(transaction, mSequence, SelectOne(clip), start - clip->GetStart()); // the trim has moved it, too
        ExpectWholeClips(mSequence, lengths);
        for (const IActionRef& crossfade : crossfades) transaction.AddAction(crossfade);
    }
};

} // namespace

void RippleTrim::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, mClip);
    const TrimOptions ripple{.ripple = true};
    const ITrackItemGroup::Items shots = ShotsOf(shot);
    Expect(!shots.empty() || GetEndOf(mSequence, kMediaType_Video) == kTime_Zero, "a shot; for other clips take Trim");
    const ITrackItemRef clip = shots.empty() ? mClip : shots.front(); // its sound can begin and end elsewhere
    const TickTime possible = editor->QueryTrim(shot, mSide, mWish, ripple, kMediaType_Video, nullptr);
    Expect(possible != kTime_Zero, "more footage");
    const bool isTail = mSide == kSequenceTrimType_Tail;
    const TickTime start = clip->GetStart(), shorter = isTail ? -possible : possible;
    const TickTime from = isTail ? clip->GetEnd() : start + std::max(possible, kTime_Zero);
    // In a film of sound alone a longer song would tear the speech apart.
    for (const ITrackItemRef& other : shots.empty() ? MusicOf(mSequence) : ITrackItemGroup::Items()) {
        const IClipTrackRef track(TrackOf(mSequence, other));
        Expect(other == clip || other->GetStart() >= from || other->GetEnd() <= from ||
                   !IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, other->GetEnd())),
               "a cut here in " + NameOf(other) + "; or take Trim");
    }
    // What lies on the pictures that go is deleted with them, but not what begins with the shot.
    const TickTime first = isTail ? from - shorter : start + TickTime(1, mSequence->GetVideoFrameRate());
    const ICompoundActionRef trim = CreateCompoundAction();
    if (const auto part = SelectPart(mSequence, first, from); ITrackItemGroupRef(part)->GetItemCount() > 0)
        trim->AddAction(editor->CreateRemoveItemsAction(part, /*ripple*/ false));
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect((isTail ? clip->GetEnd() - item->GetStart() : item->GetEnd() - start) > shorter,
               "sound that meets its picture");
        // Words that do not reach the edge are not cut off: they get longer before they get shorter.
        const TickTime beside = isTail ? clip->GetEnd() - item->GetEnd() : item->GetStart() - start;
        const TickTime silence = std::clamp(beside, kTime_Zero, std::max(shorter, kTime_Zero));
        const TickTime way =
            editor->QueryTrim(SelectOne(item), mSide, isTail ? silence : -silence, {}, kMediaType_Audio, nullptr);
        if (way != kTime_Zero) trim->AddAction(editor->CreateTrimAction(SelectOne(item), mSide, way, {}));
    }
    trim->AddAction(editor->CreateTrimAction(shot, mSide, possible, ripple));
    const TrimHead trimHead{mSequence, shot, IActionRef(trim), start, possible < kTime_Zero};
    transaction.AddAction(RippleWithAll{mSequence, isTail ? IActionRef(trim) : CreateAction(trimHead), from,
                                        /*black is wanted*/ false, -shorter});
}

} // namespace Recipes
