#include "DeleteBars.h"

#include "Clips.h"
#include "Delete.h"

using namespace BE;
using namespace kelmediatypes;

void DeleteBars::Commit(ITransaction& transaction) const
{
    TickTime start = mStart, length = mLength + TickTime(1, mSequence->GetVideoFrameRate()) / 2; // the nearest picture
    for (TickTime* time : {&start, &length}) time->AlignToFrame(mSequence->GetVideoFrameRate());
    const IClipTrackRef track(TrackOf(mSequence, mSong));
    const IMasterClipRef song = FootageOf(mSong);
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, start + length});
    const ISequenceEditorRef editor(mSequence);
    const TickTime offset = length - mLength;
    IClipTrackItemRef piece(track->GetItemAt(kTrackItemType_Clip, start));
    while (piece && piece->GetChildClip()->GetMasterClip() == song) {
        const ITrackItemSelectionRef alone = SelectOne(ITrackItemRef(piece));
        const TickTime end = ITrackItemRef(piece)->GetEnd();
        const TickTime missing = editor->QuerySlip(alone, offset, kMediaType_Any, /*feedback*/ nullptr) - offset;
        if (missing > kTime_Zero)
            transaction.AddAction(editor->CreateTrimAction(alone, kSequenceTrimType_Tail, -missing, {}));
        transaction.AddAction(editor->CreateSlipAction(alone, offset));
        piece = IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, end));
    }
}
