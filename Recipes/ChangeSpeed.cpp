#include "ChangeSpeed.h"

#include <algorithm>

#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr TickTime kTick = TickTime::TicksToTime(1);

// Sound that does not begin with its picture, which has got another speed: what it plays is now due at another time.
// Behind other sound it keeps its start, if it has the footage. Behind a gap it moves: its recorder was started late.
void KeepInStep(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inSound,
                const TickTime& inOffset)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef sound = SelectOne(inSound);
    const IClipTrackRef track(TrackOf(inSequence, inSound));
    TickTime move = inOffset;
    move.AlignToFrame(inSequence->GetVideoFrameRate());
    if (move < inOffset) move += TickTime(1, inSequence->GetVideoFrameRate());
    if (IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, inSound->GetStart() - kTick)))
        move -= editor->QuerySlip(sound, move, kMediaType_Video, /*feedback*/ nullptr);

    if (move > kTime_Zero) transaction.AddAction(editor->CreateTrimAction(sound, kSequenceTrimType_Head, move, {}));
    transaction.AddAction(editor->CreateSlipAction(sound, inOffset));
    if (move >= kTime_Zero) return;
    move = editor->QueryTrim(sound, kSequenceTrimType_Head, move, {}, kMediaType_Video, /*feedback*/ nullptr);
    transaction.AddAction(editor->CreateTrimAction(sound, kSequenceTrimType_Head, move, {}));
}

// The notes of a shot stay on their pictures when it lasts longer or shorter.
void StretchNotes(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
                  const TickTime& inLength, double inRatio)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    std::vector<IMarkerRef> all;
    markers->GetMarkers(all);
    if (inRatio > 1) std::ranges::reverse(all); // no two may ever begin at the same time
    for (const IMarkerRef& marker : all)
        if (const TickTime offset = marker->GetTime() - inStart; offset >= kTime_Zero && offset < inLength)
            transaction.AddAction(markers->CreateMoveMarkerAction(marker, inStart + offset * inRatio));
}

} // namespace

void ChangeSpeed::Commit(ITransaction& transaction) const
{
    ExpectUnlockedShots(mSequence, mPicture->GetStart());
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, mPicture)))
        Expect(item->GetStart() < mPicture->GetEnd() && item->GetEnd() > mPicture->GetStart(),
               "sound that meets its picture");
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        RollSoundBack(transaction, mSequence, mPicture, side);
    PartSpeech(transaction, mSequence, mPicture->GetEnd());
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence);
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, mPicture);
    const double ratio = ClipOf(mPicture)->GetPlaybackSpeed() / mSpeed;
    const TickTime start = mPicture->GetStart(), oldLength = mPicture->GetDuration();
    TickTime length = oldLength * ratio;
    length.AlignToFrame(mSequence->GetVideoFrameRate());

    // A clip gets no faster than its footage allows at its length, so it gets its new length first. That removes the
    // notes in the piece by which the shot gets shorter. So they leave it before, or enter the new piece afterwards.
    if (ratio < 1) StretchNotes(transaction, mSequence, start, oldLength, ratio);
    const ITrackItemSelectionRef all = ratio < 1 ? SelectWithSpeech(transaction, mSequence, mPicture) : shot;
    for (const ITrackItemRef& item : ItemsOf(all)) Expect(item->GetDuration() > oldLength - length, "enough footage");
    const IActionRef trim = editor->CreateTrimAction(all, kSequenceTrimType_Tail, length - oldLength, {.ripple = true});
    transaction.AddAction(RippleWithAll{mSequence, trim, start + oldLength});
    if (ratio > 1) StretchNotes(transaction, mSequence, start, oldLength, ratio);

    for (const ITrackItemRef& item : ItemsOf(shot)) {
        transaction.AddAction(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(mSpeed));
        const TickTime delay = item->GetStart() - start;
        if (delay != kTime_Zero) KeepInStep(transaction, mSequence, item, delay * (ratio - 1));
    }
    LandCompanions(transaction, mSequence, companions, [&](const TickTime& time) {
        if (time < start) return time;
        if (time >= start + oldLength) return time + length - oldLength;
        return start + std::min((time - start) * ratio, length - TickTime(1, mSequence->GetVideoFrameRate()));
    });
}
