#include "Scenes.h"

#include "BE/Clip/MasterClipUtils.h"
#include "NewClips.h"
#include "OrdinaryFilm.h"
#include "Recipes/Clips.h"
#include "Recipes/Expect.h"
#include "Recipes/MoveAndCloseUp.h"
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

} // namespace

void FrameRates(Folder inFolder, Previews inPreviews)
{
    Document document = Document::Create(u"Frame rates", inPreviews);
    for (const FrameRate& rate : {kFrameRate_23976, kFrameRate_VideoNTSC}) {
        TakeShots(document, inFolder + kStreet.fileName, rate);

        const ISequenceRef film = CutOrdinaryFilm(document, inFolder, rate);
        const TickTime start = PictureAt(film, 5_s)->GetStart(), end = PictureAt(film, 5_s)->GetEnd();
        document.Do(MoveAndCloseUp{film, start, end, 0_s});
        Expect(WhatIsSeen(film, 0_s) == "Street 3" && WhatIsSeen(film, end - start) == "Interview 2", "a moved shot");
    }
}
