#include "FollowNarration.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "RippleTrim.h"

using namespace BE;
using namespace kelmediatypes;

void FollowNarration::Commit(ITransaction& transaction) const
{
    constexpr TickTime kTick = TickTime::TicksToTime(1);
    const FrameRate rate = mSequence->GetVideoFrameRate();
    TickTime change =
        mChange > kTime_Zero ? mChange + TickTime(1, rate) - kTick : mChange; // room for the whole sentence
    change.AlignToFrame(rate);
    // Speech ends between two pictures. If it ends with a shot, that one gets longer, and not the next one.
    TickTime end = mEnd;
    end.AlignToFrame(rate);
    const ITrackItemRef shot = PictureAt(mSequence, end - kTick);
    const TickTime cut = shot->GetEnd();

    // A next sentence can be grouped with the shot. It moves, too, but a ding on another track stays on its picture.
    const TickTime newEnd = mEnd + std::min(mChange, kTime_Zero); // a shorter sentence has been trimmed already
    const ITrackItemGroup::Items clips = ClipsOf(mSequence);
    const auto isNextSentence = [&](const ITrackItemRef& clip) {
        return IsCompanion(mSequence, clip) && clip->GetMediaType() == kMediaType_Audio &&
               std::ranges::any_of(clips, [&](const ITrackItemRef& sentence) {
                   return TrackOf(mSequence, sentence) == TrackOf(mSequence, clip) &&
                          sentence->GetEnd() > newEnd - TickTime(1, rate) && sentence->GetEnd() <= mEnd;
               });
    };
    const ITrackItemSelectionRef later = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : clips)
        if (clip->GetStart() >= mEnd && clip->GetStart() < cut &&
            (!BelongsToShot(mSequence, clip) || isNextSentence(clip)))
            later->AddItem(clip);
    const auto moveLater = [&] {
        const ITrackItemSelectionRef clips = ISequenceEditorRef(mSequence)->CopyExpandedSelection(later);
        if (ItemsOf(clips).empty()) return;
        const TickTime length = GetLengthOfClips(mSequence);
        MoveInTime(transaction, mSequence, clips, change);
        ExpectAllOfClips(mSequence, length);
    };
    if (change < kTime_Zero) moveLater();
    transaction.AddAction(RippleTrim{mSequence, shot, kSequenceTrimType_Tail, change});
    Expect(shot->GetEnd() == cut + change, "enough footage");
    if (change > kTime_Zero) moveLater();
}
