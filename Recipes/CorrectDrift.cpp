/*
 * Stretches or shrinks the files on one track of a scene so that a clap at the wrong time falls on
 * the right one. Times are scaled around mFirst, which stays in place, and each file gets a new
 * speed, start and length to match.
 */
#include "CorrectDrift.h"

#include <algorithm>
#include <cmath>

#include "Clips.h"
#include "Expect.h"
#include "SpeedCurve.h"

using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

void CorrectDrift::Commit(ITransaction& transaction) const
{
    const double change = (mWrong - mFirst).ToSeconds() / (mRight - mFirst).ToSeconds();
    // With mFirst 10 s, mRight 3610 s and mWrong 3613.6 s the ratio is 1.001. Equal mFirst and
    // mRight give no finite ratio and fail here, too.
    Expect(std::abs(change - 1) < 0.05, "the same clap at both times");
    ITrackItemGroup::Items files = ClipsOf(mScene);
    std::erase_if(files, [&](const ITrackItemRef& file) { return TrackOf(mScene, file) != mTrack; });
    if (change < 1) std::ranges::reverse(files); // each gets longer, and needs the room behind it

    const ISequenceEditorRef editor(mScene);
    const Guid mediaType = mTrack->GetMediaType();
    const FrameRate rate = mediaType == kMediaType_Video ? mScene->GetVideoFrameRate() : mScene->GetAudioFrameRate();
    const auto correct = [&](const TickTime& time) { // rounded alike, so files that meet still do
        return (mFirst + (time - mFirst) / change + TickTime(1, rate) / 2).AlignToFrame(rate);
    };
    for (const ITrackItemRef& file : files) {
        const ITrackItemSelectionRef shot = SelectShot(mScene, file);
        const TickTime start = correct(file->GetStart()), length = correct(file->GetEnd()) - start;
        const auto trim = [&](const TickTime& to) {
            transaction.AddAction(editor->CreateTrimAction(shot, kSequenceTrimType_Tail, to - file->GetDuration(), {}));
        };
        // The speed at the start of the file is taken for all of it.
        const double speed = GetSpeeds(file, kTime_Zero, file->GetDuration()).front().speed.value() * change;
        trim(std::min(length, file->GetDuration())); // or the file is too short for a higher speed
        transaction.AddAction(SetSpeeds{mScene, file, {{file->GetDuration(), speed}}});
        transaction.AddAction(editor->CreateMoveItemsAction(editor->CopyExpandedSelection(shot),
                                                            start - file->GetStart(), 0, 0, /*insert*/ false, false,
                                                            false, false, mediaType));
        // A file that gets longer grows only now, after the slower speed and the move.
        trim(length);
    }
}
