#include "RippleTrim.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Expect.h"
#include "RippleWithAll.h"
#include "SelectPart.h"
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

// What begins with the shot, or is heard before it, stays when its head is trimmed.
ITrackItemGroup::Items FindStaying(const ISequenceRef& inSequence, const ITrackItemGroupRef& inShot,
                                   const TickTime& inStart, bool inIsLonger)
{
    const TickTime second = inStart + TickTime(1, inSequence->GetVideoFrameRate()); // sound can begin between both
    ITrackItemGroup::Items staying = ClipsOf(inSequence);
    std::erase_if(staying, [&](const ITrackItemRef& clip) {
        if (clip->GetStart() < inShot->GetStart() || clip->GetStart() >= second) return true;
        if (inShot->ContainsTrack(clip->GetTrackIndex(), clip->GetMediaType()) ||
            !MovesWithFilm(TrackOf(inSequence, clip)) || IsCompanion(inSequence, clip))
            return true;
        ITrackItemGroup::Items pictures;
        if (const auto link = inSequence->GetLink(clip, true)) link->GetItemsOfMediaType(kMediaType_Video, pictures);
        if (!pictures.empty() && pictures.front()->GetStart() >= second) return true; // it moves with these
        const IClipTrackRef track(TrackOf(inSequence, clip));
        const IClipTrackItemRef next(track->GetItemAt(kTrackItemType_Clip, clip->GetEnd()));
        return inIsLonger && next && !BelongsToShot(inSequence, clip); // there would be a hole between both
    });
    return staying;
}

// With the music before. They would be lost when the clips are put aside.
std::vector<IActionRef> KeepCrossfades(const ISequenceRef& inSequence, const ITrackItemGroup::Items& inClips)
{
    std::vector<IActionRef> crossfades;
    for (const ITrackItemRef& item : inClips) {
        const IClipTrackItemRef clip(item);
        const ITransitionTrackItemRef fade = clip->GetHeadTransition();
        const IClipTrackRef track(TrackOf(inSequence, item));
        if (const auto before = fade ? track->GetTransitionOutgoingItem(fade) : nullptr)
            crossfades.push_back(inSequence->CreateAddTransitionAction(fade, before, clip));
    }
    return crossfades;
}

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
    if (shots.empty()) ExpectNoLongerSong(mSequence, clip, from);
    // What lies on the pictures that go is deleted with them, but not what begins with the shot.
    const TickTime first = isTail ? from - shorter : start + TickTime(1, mSequence->GetVideoFrameRate());
    const ICompoundActionRef trim = CreateCompoundAction();
    if (const auto part = SelectPart(mSequence, first, from); ITrackItemGroupRef(part)->GetItemCount() > 0)
        trim->AddAction(editor->CreateRemoveItemsAction(part, /*ripple*/ false));
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        Expect((isTail ? clip->GetEnd() - item->GetStart() : item->GetEnd() - start) > shorter,
               "sound that meets its picture");
        // Words that do not reach the edge are not cut off: they get longer before they get shorter.
        const TickTime silence = WayOf(item, mSide, isTail ? clip->GetEnd() : start, possible) - possible;
        const TickTime way = editor->QueryTrim(SelectOne(item), mSide, silence, {}, kMediaType_Audio, nullptr);
        if (way != kTime_Zero) trim->AddAction(editor->CreateTrimAction(SelectOne(item), mSide, way, {}));
    }
    trim->AddAction(editor->CreateTrimAction(shot, mSide, possible, ripple));
    ITrackItemGroup::Items staying;
    if (!isTail) staying = FindStaying(mSequence, ITrackItemGroupRef(shot), start, possible < kTime_Zero);
    const std::vector<IActionRef> crossfades = KeepCrossfades(mSequence, staying);
    transaction.AddAction(RippleWithAll{mSequence, IActionRef(trim), from, /*black is wanted*/ false, -shorter,
                                        /*find*/ {}, staying});
    for (const IActionRef& crossfade : crossfades) transaction.AddAction(crossfade);
}

} // namespace Recipes
