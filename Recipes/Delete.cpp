#include "Delete.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"
#include "SelectPart.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// | A | B | C |  ->  | A | C |
void DeleteAndCloseUp::Commit(ITransaction& transaction) const
{
    const FrameRate rate = mSequence->GetVideoFrameRate(); // marks that were set by ear lie between two pictures
    const TickTime start = TickTime(mStart).AlignToFrame(rate), end = FindEndOfPart(mSequence, mEnd);
    const ITrackItemGroup::Items shots = ShotsOf(mSequence); // none in a film of sound alone
    Expect(start < std::min(end, shots.empty() ? mSequence->GetEnd() : shots.back()->GetEnd()),
           "a picture of the film between the marks");
    for (const ITrackItemRef& shot : ShotsOf(SelectPart(mSequence, start, end)))
        TakeWordsBack(transaction, mSequence, shot);
    for (const TickTime& time : {start, end}) PartShots(transaction, mSequence, time, /*words*/ nullptr, mAlong);
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef part = SelectPart(mSequence, start, end);
    const ICompoundActionRef remove = CreateCompoundAction();
    if (ITrackItemGroupRef(part)->GetItemCount() > 0) // or it is a gap
        remove->AddAction(editor->CreateRemoveItemsAction(part, /*ripple*/ false));
    remove->AddAction(editor->CreateExtractTrackAction(kMediaType_Video, 0, start, end));
    transaction.AddAction(
        RippleWithAll{mSequence, IActionRef(remove), end, /*black is wanted*/ false, Change{start, end, start - end}});
    JoinWords(transaction, mSequence, start, start + TickTime(1, rate)); // they can belong to what follows
}

// | A | Photo | B |  ->  |  A  |  B  |        What is said under it goes on, so what lies beside it is seen for longer:
// the face of the speaker, or another photo under the same voice.
static bool KeepWords(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPhoto,
                      const std::vector<ITrackRef>& inAlong)
{
    const FrameRate rate = inSequence->GetVideoFrameRate();
    const TickTime start = inPhoto->GetStart(), end = inPhoto->GetEnd(), frame(1, rate);
    const ITrackItemRef before = ItemBeside(inSequence, inPhoto, kSequenceTrimType_Head);
    const ITrackItemRef after = ItemBeside(inSequence, inPhoto, kSequenceTrimType_Tail);
    TickTime cut = start, next = end; // until then the one before goes on, and from then on the one behind
    ITrackItemGroup::Items clips = ClipsOf(inSequence, start, end);
    for (const ITrackItemRef& words : clips) {
        if (!IsHeard(inSequence, words) || std::ranges::count(inAlong, TrackOf(inSequence, words)) > 0) continue;
        const auto isUnder = [&](const ITrackItemRef& picture) {
            return std::min(words->GetEnd(), picture->GetEnd()) - std::max(words->GetStart(), picture->GetStart()) >=
                   TickTime(1.0);
        };
        const bool isVoice = IsVoice(inSequence, words);
        const auto goesOn = [&](const ITrackItemRef& beside) {
            return isVoice
                       ? IClipTrackItemRef(beside) && !Speaks(inSequence, beside) && isUnder(beside) && isUnder(inPhoto)
                       : AreOneShot(inSequence, beside, words);
        };
        if (goesOn(before)) cut = std::max(cut, isVoice ? end : std::min(words->GetEnd(), end));
        if (goesOn(after)) next = std::min(next, isVoice ? start : std::max(words->GetStart(), start));
    }
    if (next > cut + frame || (cut == start && next == end)) return false;
    const auto voices =
        std::ranges::stable_partition(clips, [&](const ITrackItemRef& clip) { return !IsVoice(inSequence, clip); });
    const std::vector<Companion> companions = LiftCompanions(transaction, inSequence, {clips.begin(), voices.begin()});
    transaction.AddAction(
        ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(SelectShot(inSequence, inPhoto), /*ripple*/ false));
    cut.AlignToFrame(rate);
    next = end;
    if (cut > start) cut = start + TrimOne(transaction, inSequence, before, kSequenceTrimType_Tail, cut - start);
    if (cut < end && IClipTrackItemRef(after))
        next = end + TrimOne(transaction, inSequence, after, kSequenceTrimType_Head, cut - end);
    Expect(cut == end || next <= cut, "more footage beside " + NameOf(inPhoto));
    LandCompanions(transaction, inSequence, companions, Change{start, end, kTime_Zero});
    for (const ITrackItemRef& voice : voices) transaction.AddAction(GroupWithShot{inSequence, voice});
    return true;
}

void DeleteShot::Commit(ITransaction& transaction) const
{
    const TickTime start = mPicture->GetStart(), end = mPicture->GetEnd();
    Expect(mPicture->GetMediaType() == kMediaType_Video && mPicture->GetTrackIndex() == 0,
           "a picture on the lowest track");
    Expect(PictureAt(mSequence, start) == mPicture, "a shot of the film that is still there");
    const bool isSilent = IsSilent(mSequence, mPicture);
    if (!IClipTrackItemRef(mPicture)->IsLinked() && KeepWords(transaction, mSequence, mPicture, mAlong)) return;
    Words words; // of others
    for (const TickTime& time : {start, end}) TakeWordsBack(transaction, mSequence, time, &words);
    std::erase_if(words, [&](const LateWords& own) { return own.mPicture == mPicture; });
    if (isSilent) ExpectNoWords(mSequence, start, end);
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, end, mAlong});
    RunOn(transaction, mSequence, words);
}

} // namespace Recipes
