#include "CutSound.h"

#include <algorithm>

#include "Clips.h"
#include "Crossfade.h"
#include "Expect.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr TickTime kShortFade(0.01);

TickTime GetEndOfVoices(const ISequenceRef& inPlay, const std::vector<bool>& inVoices)
{
    TickTime end;
    for (std::size_t track = 0; track < inVoices.size(); ++track)
        if (inVoices[track])
            end = std::max(end, ITrackRef(inPlay->GetTrackGroup(kMediaType_Audio)->GetClipTrack(track))->GetEnd());
    return end;
}

} // namespace

IActionRef CutSound(const ISequenceRef& inFilm, const TickTime& inTime)
{
    return ISequenceEditorRef(inFilm)->CreateRazorTrackGroupAction(kMediaType_Audio, inTime, kMediaType_Audio);
}

void CutFromPlay::Commit(ITransaction& transaction) const
{
    const TickTime end = GetEndOfVoices(mPlay, mVoices);
    const IActionRef extract =
        ISequenceEditorRef(mPlay)->CreateExtractActionForTargets(mStart, mEnd, {{kMediaType_Audio, mVoices}});
    transaction.AddAction(RippleWithAll{mPlay, extract, mEnd});
    // What throws here takes the cut back.
    Expect(end <= mEnd || GetEndOfVoices(mPlay, mVoices) == end - (mEnd - mStart), "room on all tracks");
    for (std::size_t track = 0; track < mVoices.size(); ++track)
        if (mVoices[track]) transaction.AddAction(AddCrossfade(mPlay, mStart, kShortFade, track));
}

void CutFromSpeech::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mPlay);
    const IClipTrackRef track = mPlay->GetTrackGroup(kMediaType_Audio)->GetClipTrack(mTrack);
    Expect(!ITrackRef(track)->IsLocked(), "a track that is not locked");
    transaction.AddAction(editor->CreateLiftTrackAction(kMediaType_Audio, mTrack, mStart, mEnd));
    const ITrackItemSelectionRef rest = TrackItemSelectionFactory::CreateSelection();
    for (ITrackItemRef item = track->GetItemAt(kTrackItemType_Clip, mEnd); IClipTrackItemRef(item);
         item = track->GetItemAt(kTrackItemType_Clip, item->GetEnd())) {
        const ITrackItemGroupRef link = mPlay->GetLink(item, /*search groups*/ true);
        Expect(!link || !link->ContainsMediaType(kMediaType_Video), "sound without its picture"); // or out of step
        rest->AddItem(item);
    }
    if (ItemsOf(rest).empty()) return; // these were his last words before the pause
    transaction.AddAction(editor->CreateMoveItemsAction(editor->CopyExpandedSelection(rest), mStart - mEnd, 0, 0,
                                                        /*insert*/ false, false, /*ripple*/ false, false,
                                                        kMediaType_Audio));
    transaction.AddAction(AddCrossfade(mPlay, mStart, kShortFade, mTrack));
}
