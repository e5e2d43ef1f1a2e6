#include "RippleTrim.h"

#include <algorithm>

#include "Clips.h"
#include "MoveInTime.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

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
        std::vector<std::pair<ITrackItemRef, TickTime>> music;                        // and when it begins
        std::vector<IActionRef> crossfades;                                           // with the music before
        const TickTime second = mStart + TickTime(1, mSequence->GetVideoFrameRate()); // sound can begin between both
        for (const ITrackItemRef& clip : MusicOf(mSequence)) {
            if (clip->GetStart() < mStart || clip->GetStart() >= second) continue;
            if (ITrackItemGroupRef(mShot)->FindItem(clip)) continue;
            const IClipTrackItemRef piece(clip);
            const IClipTrackRef track(TrackOf(mSequence, clip));
            const IClipTrackItemRef next(track->GetItemAt(kTrackItemType_Clip, clip->GetEnd()));
            if (mIsLonger && next) continue; // that moves, and there would be a hole between both
            music.emplace_back(clip, clip->GetStart());
            const ITransitionTrackItemRef fade = piece->GetHeadTransition();
            if (const auto before = fade ? track->GetTransitionOutgoingItem(fade) : nullptr)
                crossfades.push_back(mSequence->CreateAddTransitionAction(fade, before, piece));
        }

        constexpr TickTime kAway(3'003'000.0); // in nobody's way, and whole pictures at each frame rate
        for (const auto& [clip, start] : music) MoveInTime(transaction, mSequence, SelectOne(clip), kAway);
        transaction.AddAction(mTrim);
        const TickTime length = GetLengthOfClips(mSequence);
        for (const auto& [clip, start] : music)
            MoveInTime(transaction, mSequence, SelectOne(clip), start - clip->GetStart()); // the trim has moved it, too
        ExpectAllOfClips(mSequence, length);
        for (const IActionRef& crossfade : crossfades) transaction.AddAction(crossfade);
    }
};

} // namespace

void RippleTrim::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, mClip);
    const TrimOptions ripple{.ripple = true};
    const TickTime possible = editor->QueryTrim(shot, mSide, mWish, ripple, kMediaType_Video, nullptr);
    const TickTime start = mClip->GetStart();
    const IActionRef trim = editor->CreateTrimAction(shot, mSide, possible, ripple);
    transaction.AddAction(
        mSide == kSequenceTrimType_Tail
            ? RippleWithAll{mSequence, trim, mClip->GetEnd()}
            : RippleWithAll{mSequence, CreateAction(TrimHead{mSequence, shot, trim, start, possible < kTime_Zero}),
                            start + std::max(possible, kTime_Zero)});
}

} // namespace Recipes
