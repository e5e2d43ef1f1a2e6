#include "Delete.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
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

void DeleteShot::Commit(ITransaction& transaction) const
{
    const TickTime start = mPicture->GetStart(), end = mPicture->GetEnd();
    Expect(mPicture->GetMediaType() == kMediaType_Video && mPicture->GetTrackIndex() == 0,
           "a picture on the lowest track");
    Expect(PictureAt(mSequence, start) == mPicture, "a shot of the film that is still there");
    Words words; // of others
    for (const TickTime& time : {start, end}) TakeWordsBack(transaction, mSequence, time, &words);
    std::erase_if(words, [&](const LateWords& own) { return own.mPicture == mPicture; });
    if (IsSilent(mSequence, mPicture)) ExpectNoWords(mSequence, start, end);
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, end, mAlong});
    RunOn(transaction, mSequence, words);
}

} // namespace Recipes
