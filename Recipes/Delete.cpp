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

// | A | Photo | B |  ->  |  A  |  B  |        If they speak on under it, they are seen again.
static bool ShowFaces(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPhoto)
{
    const FrameRate rate = inSequence->GetVideoFrameRate();
    const TickTime start = inPhoto->GetStart(), end = inPhoto->GetEnd(), frame(1, rate);
    const ITrackItemRef before = ItemBeside(inSequence, inPhoto, kSequenceTrimType_Head);
    const ITrackItemRef after = ItemBeside(inSequence, inPhoto, kSequenceTrimType_Tail);
    TickTime cut = start, next = end; // until then the one before speaks, and from then on the one behind
    for (const ITrackItemRef& words : ClipsOf(inSequence, start, end)) {
        if (!IsHeard(inSequence, words)) continue;
        if (AreOneShot(inSequence, before, words)) cut = std::max(cut, std::min(words->GetEnd(), end));
        if (AreOneShot(inSequence, after, words)) next = std::min(next, std::max(words->GetStart(), start));
    }
    if (next > cut + frame || (cut == start && next == end)) return false;
    cut.AlignToFrame(rate);
    const std::vector<Companion> companions = LiftCompanions(transaction, inSequence, ClipsOf(inSequence, start, end));
    transaction.AddAction(
        ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(SelectShot(inSequence, inPhoto), /*ripple*/ false));
    if (cut > start) TrimOne(transaction, inSequence, before, kSequenceTrimType_Tail, cut - start);
    if (cut < end) TrimOne(transaction, inSequence, after, kSequenceTrimType_Head, cut - end);
    LandCompanions(transaction, inSequence, companions, Change{start, end, kTime_Zero});
    return true;
}

void DeleteShot::Commit(ITransaction& transaction) const
{
    const TickTime start = mPicture->GetStart(), end = mPicture->GetEnd();
    Expect(mPicture->GetMediaType() == kMediaType_Video && mPicture->GetTrackIndex() == 0,
           "a picture on the lowest track");
    Expect(PictureAt(mSequence, start) == mPicture, "a shot of the film that is still there");
    const bool isSilent = IsSilent(mSequence, mPicture);
    if (isSilent && !IClipTrackItemRef(mPicture)->IsLinked() && ShowFaces(transaction, mSequence, mPicture)) return;
    Words words; // of others
    for (const TickTime& time : {start, end}) TakeWordsBack(transaction, mSequence, time, &words);
    std::erase_if(words, [&](const LateWords& own) { return own.mPicture == mPicture; });
    if (isSilent) ExpectNoWords(mSequence, start, end);
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, end, mAlong});
    RunOn(transaction, mSequence, words);
}

} // namespace Recipes
