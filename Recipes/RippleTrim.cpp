#include "RippleTrim.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// Music and titles that begin with the shot still do so when its head is trimmed. They would move with its pictures.
struct TrimHead {
    ISequenceRef mSequence;
    ITrackItemSelectionRef mShot;
    IActionRef mTrim;
    TickTime mStart;
    bool mIsLonger;

    void Commit(ITransaction& transaction) const
    {
        const ITrackItemSelectionRef music = TrackItemSelectionFactory::CreateSelection();
        std::vector<IActionRef> crossfades; // with the music before

        const TickTime second = mStart + TickTime(1, mSequence->GetVideoFrameRate()); // sound can begin between both
        for (const ITrackItemRef& clip : ClipsOf(mSequence)) {
            const ITrackRef track = TrackOf(mSequence, clip);
            if (clip->GetStart() < mStart || clip->GetStart() >= second) continue;
            if (track->IsLocked() || !track->IsSyncLocked()) continue; // it stays anyway
            if (ITrackItemGroupRef(mShot)->FindItem(clip) || BelongsToShot(mSequence, clip)) continue;
            const IClipTrackItemRef piece(clip);
            const IClipTrackItemRef next(IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, clip->GetEnd()));
            if (mIsLonger && next) continue; // that moves, and there would be a hole between both
            music->AddItem(clip);
            const ITransitionTrackItemRef fade = piece->GetHeadTransition();
            if (const auto before = fade ? IClipTrackRef(track)->GetTransitionOutgoingItem(fade) : nullptr)
                crossfades.push_back(mSequence->CreateAddTransitionAction(fade, before, piece));
        }
        EditWithout(transaction, mSequence, music, mTrim);
        for (const IActionRef& crossfade : crossfades) transaction.AddAction(crossfade);
    }
};

} // namespace

void RippleTrim::Commit(ITransaction& transaction) const
{
    PartSpeech(transaction, mSequence, mClip->GetEnd());
    const bool getsShorter = (mSide == kSequenceTrimType_Tail) == (mWish < kTime_Zero);
    const ITrackItemSelectionRef selection =
        getsShorter ? SelectWithSpeech(transaction, mSequence, mClip) : SelectShot(mSequence, mClip);
    const ISequenceEditorRef editor(mSequence);
    const TrimOptions ripple{.ripple = true};
    const TickTime possible = editor->QueryTrim(selection, mSide, mWish, ripple, kMediaType_Video, nullptr);
    const TickTime start = mClip->GetStart();
    const IActionRef trim = editor->CreateTrimAction(selection, mSide, possible, ripple);
    transaction.AddAction(
        mSide == kSequenceTrimType_Tail
            ? RippleWithAll{mSequence, trim, mClip->GetEnd()}
            : RippleWithAll{mSequence, CreateAction(TrimHead{mSequence, selection, trim, start, possible < kTime_Zero}),
                            start + std::max(possible, kTime_Zero)});
}
