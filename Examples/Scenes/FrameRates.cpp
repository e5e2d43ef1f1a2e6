#include "Scenes.h"

#include <cmath>

#include "BE/Clip/MasterClipUtils.h"
#include "NewClips.h"
#include "OrdinaryFilm.h"
#include "Recipes/Clips.h"
#include "Recipes/Companions.h"
#include "Recipes/Delete.h"
#include "Recipes/Expect.h"
#include "Recipes/MoveAndCloseUp.h"
#include "Recipes/SourceTimes.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

// The user marks any picture of the footage. What lies beside his marks belongs to other shots.
void TakeShots(Document& ioDocument, const UTF16String& inPath, const FrameRate& inRate)
{
    constexpr FrameRate kFast = kFrameRate_VideoNTSC_HD;
    const IMasterClipRef footage = ioDocument.Add(MakeMasterClip(MakeMedia(inPath, kFast)));
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Shots", inRate));
    const TickTime picture(1, inRate);
    for (int i = 0; i < 10; ++i) {
        const TickTime in(i, kFast), out(i + 60, kFast), start = film->GetEnd();
        ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, footage, in, out), start);
        const IClipTrackItemRef shot(PictureAt(film, start));
        const TickTime first = GetSourceTime(shot, start), last = GetSourceTime(shot, film->GetEnd() - picture);
        Expect(first >= in && first < in + picture, "the first picture between the marks");
        Expect(last < out && last + picture >= out, "the last picture between the marks");
    }
}

// At 29.97 only each fifth picture begins with a sample. A song that was laid at a cut keeps to its shot all the same,
// a voice that covers a shot goes with it, and a photo lasts as long as the voice under it.
void LaySounds(Document& ioDocument, const UTF16String& inPath, const FrameRate& inRate)
{
    const IMasterClipRef footage = ioDocument.Import(inPath);
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Sounds", inRate));
    const auto insert = [&](const TickTime& time) {
        ioDocument.Place(film, Edit::kInsert, TakePiece(film, footage, 0_s, TickTime(61, inRate)), time);
    };
    for (int i = 0; i < 6; ++i) insert(0_s);
    const TickTime in(1.0123), picture(1, inRate);
    for (int i = 1; i < 6; ++i) {
        const ITrackItemRef shot = PictureAt(film, TickTime(61 * i, inRate));
        const ITrackItemSelectionRef song = TakeSound(film, footage, in, 2_s);
        const ITrackItemRef clip = ItemsOf(song).front();
        ioDocument.Place(film, Edit::kOverwrite, song, shot->GetStart(), /*track*/ 1);
        insert(shot->GetStart());
        Expect(clip->GetStart() == shot->GetStart(), "a song that keeps to its shot");
        const TickTime lag = GetSourceTime(IClipTrackItemRef(clip), clip->GetStart()) - in;
        Expect(std::abs(lag.ToSeconds()) < 0.0001, "the song from its mark on");
        ioDocument.Undo(2);

        const ITrackItemSelectionRef voice = TakeSound(film, footage, 0_s, shot->GetDuration());
        ioDocument.Place(film, Edit::kOverwrite, voice, shot->GetStart(), /*track*/ 1);
        ioDocument.Do(DeleteShot{film, shot});
        Expect(ITrackRef(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1))->GetEnd() == 0_s, "no voice alone");
        ioDocument.Undo(2);

        const ITrackItemSelectionRef words = TakeSound(film, footage, 0_s, TickTime(1.5)), others = words->DeepClone();
        ioDocument.Place(film, Edit::kOverwrite, words, shot->GetStart() + TickTime(0.3), /*track*/ 1);
        ioDocument.Do(GroupWithShot{film, ItemsOf(words).front()}, DeleteAndCloseUp{film, 0_s, picture * 7});
        ioDocument.Place(film, Edit::kOverwrite, others, ItemsOf(words).front()->GetStart(), /*track*/ 1);
        Expect(!IClipTrackItemRef(ItemBeside(film, ItemsOf(others).front(), kSequenceTrimType_Tail)),
               "nothing left of the words below");
        ioDocument.Undo(3);

        const TickTime length(5.3 + i * 0.01);
        const TickTime photo = ITrackItemGroupRef(TakeStill(film, MakeTitle("Photo"), length))->GetEnd();
        Expect(photo >= length && photo < length + picture, "a photo as long as its voice");
    }
}

} // namespace

void FrameRates(Folder inFolder, Previews inPreviews)
{
    Document document = Document::Create(u"Frame rates", inPreviews);
    for (const FrameRate& rate : {kFrameRate_23976, kFrameRate_VideoNTSC}) {
        TakeShots(document, inFolder + kStreet.fileName, rate);
        LaySounds(document, inFolder + kStreet.fileName, rate);

        const ISequenceRef film = CutOrdinaryFilm(document, inFolder, rate);
        const TickTime start = PictureAt(film, 5_s)->GetStart(), end = PictureAt(film, 5_s)->GetEnd();
        document.Do(MoveAndCloseUp{film, start, end, 0_s});
        Expect(WhatIsSeen(film, 0_s) == "Street 2" && WhatIsSeen(film, 6_s) == "Interview 2", "a moved shot");
    }
}
