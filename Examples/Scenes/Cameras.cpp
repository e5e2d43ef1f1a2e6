#include "Scenes.h"

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/ISequenceContent.h"
#include "NewClips.h"
#include "Player.h"
#include "Recipes/Clips.h"
#include "Recipes/Companions.h"
#include "Recipes/Delete.h"
#include "Recipes/Expect.h"
#include "Recipes/LinkRecording.h"
#include "Recipes/Mixer.h"
#include "Recipes/MoveAndCloseUp.h"
#include "Recipes/Replace.h"
#include "Recipes/RippleTrim.h"
#include "Recipes/SpeedCurve.h"
#include "Recipes/SwitchCamera.h"
#include "Recipes/Trims.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

// Two cameras, and a recorder that has run all along.
IMasterClipRef LineUp(Document& ioDocument, const UTF16String& inName, const IMasterClipRef& inLeft,
                      const IMasterClipRef& inRight, const IMasterClipRef& inRecorder)
{
    const IMasterClipRef clip = ioDocument.AddSequence(inName);
    const ISequenceRef scene = MasterClipUtils::GetSequence(clip);
    for (int track = 0; const IMasterClipRef& camera : {inLeft, inRight})
        ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, camera, 0_s, 10_s, /*sound*/ false), 0_s, track++);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inRecorder, 0_s, 10_s), 0_s);
    const ISequenceContentRef pictures(clip->GetClip(kMediaType_Video, 0)->GetContent());
    ioDocument.Do(pictures->CreateSetIsMulticamAction(true)); // every new clip of it shows one camera
    return clip;
}

// "LRR": the camera in each second.
std::string CamerasOf(const ISequenceRef& inFilm)
{
    std::string cameras;
    for (TickTime time; time < inFilm->GetEnd(); time += 1_s)
        cameras += WhatIsSeen(inFilm, time).starts_with("Street") ? 'L' : 'R';
    return cameras;
}

void CutConcert(Document& ioDocument, const Shots& inShots, const UTF16String& inFolder,
                const Document::SourceFactory& inPreviews)
{
    const auto& [recorder, left, right] = inShots;
    const IMasterClipRef concert = LineUp(ioDocument, u"Concert", left, right, recorder),
                         rehearsal = LineUp(ioDocument, u"Rehearsal", right, left, recorder);
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Film"));
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, concert, 2_s, 10_s), 0_s);
    ioDocument.Place(film, Edit::kOverwrite, TakeStill(film, MakeTitle("Encore"), 4_s), 1_s, 1);

    ioDocument.Do(KeepSwitches{film, {{1_s, 1}, {TickTime(3.01), 0}, {5_s, 1}}, TickTime(7.01)});
    Expect(CamerasOf(film) == "LRRLLRRL", "what he has switched");
    ioDocument.Do(KeepSwitches{film, {{2_s, 0}, {4_s, 1}}, 6_s});
    Expect(CamerasOf(film) == "LRLLRRRL", "the second try alone");
    ioDocument.Do(SwitchCamera{film, TickTime(6.01), 0});
    Expect(CamerasOf(film) == "LRLLRRLL", "another camera up to the next cut");
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(SwitchCamera{film, 7_s, 2}); }); // there are two
    Expect(DrawTimeLine(film).find("V | 1 Title 5 |") != std::string::npos, "the title in one piece");
    const UTF16String mix = inFolder + u"Concert.wav", path = inFolder + u"Concert.ktproj";
    ExpectSuccess(Player(MixOf(film), 0_s, 8_s, Player::Mode::kExport).WriteWave(mix), "the sound of the film");
    ExpectToHear(ReadWave(mix), {0, 8, &kInterview, 2});

    ioDocument.Do(Replace{film, PictureAt(film, 4_s), rehearsal});
    Expect(CamerasOf(film) == "LRLLLRLL", "the right camera, which stood on the left in the rehearsal");
    ioDocument.Save(path);
    Expect(CamerasOf(Document::Open(path, inPreviews).FindSequence(u"Film")) == CamerasOf(film), "the saved cameras");

    // The name of the singer goes on where the left camera shows her again, and not over the audience.
    const ISequenceRef song = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Song"));
    for (const TickTime& time : {0_s, 3_s, 6_s})
        ioDocument.Place(song, Edit::kOverwrite, TakePiece(song, concert, time, time + 3_s), time);
    const ITrackItemSelectionRef name = TakeStill(song, MakeTitle("Ann"), 2_s);
    ioDocument.Place(song, Edit::kOverwrite, name, 1_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{song, ItemsOf(name).front()}, SwitchCamera{song, 3_s, 1},
                  DeleteShot{song, PictureAt(song, 0_s)});
    Expect(DrawTimeLine(song).find("V | 3 Title 5 |") != std::string::npos,
           "the name on her face, not\n" + DrawTimeLine(song));
    ioDocument.Do(Roll(song, SelectShot(song, PictureAt(song, 0_s)), kSequenceTrimType_Tail, 1_s));
    Expect(DrawTimeLine(song).find("V | 4 Title 6 |") != std::string::npos,
           "the name on her face, not\n" + DrawTimeLine(song));
}

// The speaker coughs when a new slide begins. Later he says something better, and longer.
void CutWithSlides(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Course"));
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 0_s, 9_s), 0_s);
    for (const TickTime& time : {0_s, 3_s, 6_s})
        ioDocument.Place(film, Edit::kOverwrite, TakeStill(film, MakeTitle("Slide"), 3_s), time, 1);
    const ITrackRef slides(film->GetTrackGroup(kMediaType_Video)->GetClipTrack(1));
    ioDocument.Do(DeleteAndCloseUp{film, 3_s, 4_s, {slides}});
    ExpectTimeLine(ioDocument, film,
                   "V | 0 Interview 3 | 3 Interview 8 |\nV | 0 Title 3 | 3 Title 5 | 5 Title 8 |\n"
                   "A | 0 Interview 3 | 3 Interview 8 |\n");

    ioDocument.Place(film, Edit::kInsert, TakePiece(film, inShots.street, 0_s, 2_s), 2_s);
    ioDocument.Do(MoveAndCloseUp{film, 0_s, 1_s, 5_s, {slides}});
    ExpectTimeLine(ioDocument, film,
                   "V | 0 Interview 1 | 1 Street 3 | 3 Interview 4 | 4 Interview 5 | 5 Interview 10 |\n"
                   "V | 0 Title 4 | 4 Title 5 | 5 Title 7 | 7 Title 10 |\n"
                   "A | 0 Interview 1 | 1 Street 3 | 3 Interview 4 | 4 Interview 5 | 5 Interview 10 |\n");
}

// The recording of his screen has begun two seconds later.
void CutWithScreen(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Screen"));
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 0_s, 9_s), 0_s);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.street, 0_s, 7_s), 2_s, 1);
    const ITrackItemRef screen =
        film->GetTrackGroup(kMediaType_Video)->GetClipTrack(1)->GetItemAt(kTrackItemType_Clip, 2_s);
    ioDocument.Do(LinkRecording{film, PictureAt(film, 0_s), screen});
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(SetSpeeds{film, PictureAt(film, 0_s), {{18_s, 0.5}}}); });
    const auto expectInStep = [&](const TickTime& time, const char* speaker, const char* shown) {
        Expect(WhatIsSeen(film, time) == speaker && WhatIsSeen(film, time, 1) == shown, "both in step");
    };
    ioDocument.Do(DeleteAndCloseUp{film, 4_s, 5_s});
    expectInStep(4_s, "Interview 5", "Street 3");
    ioDocument.Do(SetSpeeds{film, PictureAt(film, 4_s), {{2_s, 2}}});
    expectInStep(5_s, "Interview 7", "Street 5");
    ioDocument.Do(RippleTrim{film, PictureAt(film, 0_s), kSequenceTrimType_Tail, -1_s});
    expectInStep(2_s, "Interview 2", "Street 0");
    expectInStep(4_s, "Interview 7", "Street 5");
}

} // namespace

void Cameras(Folder inFolder, Previews inPreviews)
{
    Document document = Document::Create(u"Cameras", inPreviews);
    const Shots shots = ImportShots(document, inFolder);
    CutConcert(document, shots, inFolder, inPreviews);
    CutWithSlides(document, shots);
    CutWithScreen(document, shots);
}
