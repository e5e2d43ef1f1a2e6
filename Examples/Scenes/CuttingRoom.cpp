#include "Scenes.h"

#include <cmath>
#include <functional>

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/IVideoClip.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Media/MediaFactory.h"
#include "Crossfade.h"
#include "Dissolve.h"
#include "Footage.h"
#include "NewClips.h"
#include "OrdinaryFilm.h"
#include "Player.h"
#include "Recipes/Clipboard.h"
#include "Recipes/Clips.h"
#include "Recipes/Companions.h"
#include "Recipes/Delete.h"
#include "Recipes/Effects.h"
#include "Recipes/Expect.h"
#include "Recipes/LinkRecording.h"
#include "Recipes/Looks.h"
#include "Recipes/Mixer.h"
#include "Recipes/Move.h"
#include "Recipes/MoveAndCloseUp.h"
#include "Recipes/Place.h"
#include "Recipes/Replace.h"
#include "Recipes/RippleTrim.h"
#include "Recipes/RippleWithAll.h"
#include "Recipes/SelectClip.h"
#include "Recipes/SourceTimes.h"
#include "Recipes/SpeedCurve.h"
#include "Recipes/Trims.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

// Three shots of four seconds each.
ISequenceRef CutThreeShots(Document& ioDocument, const Shots& inShots, const UTF16String& inName)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(inName));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 2_s, 6_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 3_s, 7_s), 4_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 4_s, 8_s), 8_s);
    return scene;
}

void ExpectPictures(const ISequenceRef& inSequence, const std::string& inExpected)
{
    const std::string timeLine = DrawTimeLine(inSequence);
    Expect(timeLine.starts_with("V | " + inExpected + '\n'), inExpected + ", not\n" + timeLine);
}

void ExpectMarkers(const ISequenceRef& inSequence, const std::vector<TickTime>& inTimes)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    Expect(markers->GetMarkerCount() == inTimes.size(), "no other markers");
    for (const TickTime& time : inTimes)
        Expect(bool(markers->GetMarkerAtTime(time)), "a marker at " + std::to_string(time.ToSeconds()) + " s");
}

ITrackItemGroup::Items ClipsOn(const ISequenceRef& inSequence, const Guid& inMediaType, ORX::UInt64 inTrack)
{
    IClipTrack::ItemList items;
    inSequence->GetTrackGroup(inMediaType)->GetClipTrack(inTrack)->GetItems(kTrackItemType_Clip, items);
    std::erase_if(items, [](const ITrackItemRef& item) { return item->GetType() == kTrackItemType_Empty; });
    return {items.begin(), items.end()};
}

void MoveAndPaste(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Order");
    const ITrackItemSelectionRef clipboard = Copy(scene, SelectClip(scene, PictureAt(scene, 0_s)));
    for (const TickTime& time : {1_s, 6_s, 9_s}) ioDocument.Do(AddNote(scene, time, u"Too loud"));
    ioDocument.Do(MoveAndCloseUp{scene, 0_s, 4_s, 8_s});
    ExpectPictures(scene, "0 Street 4 | 4 Interview 8 | 8 Harbour 12 |");
    ExpectMarkers(scene, {2_s, 5_s, 9_s});
    for (const TickTime& time : {12_s, 16_s}) ioDocument.Do(Paste{scene, clipboard, time});
    ExpectPictures(scene, "0 Street 4 | 4 Interview 8 | 8 Harbour 12 | 12 Interview 16 | 16 Interview 20 |");
}

// The street is heard before it is seen. At 29.97 pictures a second that begins between two of them.
void PasteEarlySound(Document& ioDocument, const Shots& inShots)
{
    const FrameRate rate = kFrameRate_VideoNTSC;
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Early sound", rate));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 3_s, 5_s), TickTime(60, rate));
    const ITrackItemRef street = PictureAt(scene, TickTime(60, rate));
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, street->GetStart())), kSequenceTrimType_Head,
                       TickTime(-13, rate)));
    const TickTime time(307, rate);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 9_s, false), TickTime(150, rate));
    ioDocument.Do(Paste{scene, Copy(scene, SelectClip(scene, street)), time, Edit::kInsert});
    Expect(FootageOf(PictureAt(scene, time)) == inShots.street && PictureAt(scene, time)->GetStart() == time,
           "the copy at the playhead, not\n" + DrawTimeLine(scene));
}

// The marks lie between two pictures. What is left of the harbour behind a new shot keeps its sound.
void DropIntoShot(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Drop");
    ioDocument.Do(MoveAndCloseUp{scene, 0_s, TickTime(4.02), TickTime(6.01)});
    ExpectPictures(scene, "0 Street 2 | 2 Interview 6 | 6 Street 8 | 8 Harbour 12 |");
    ioDocument.Do(MoveAndCloseUp{scene, 8_s, 15_s, 0_s}); // the film is shorter
    ExpectPictures(scene, "0 Harbour 4 | 4 Street 6 | 6 Interview 10 | 10 Street 12 |");
    ioDocument.Undo(1);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 1_s), TickTime(8.03));
    ExpectPictures(scene, "0 Street 2 | 2 Interview 6 | 6 Street 8 | 8 Street 9 | 9 Harbour 12 |");
    Expect(ItemsOf(SelectShot(scene, PictureAt(scene, 11_s))).size() == 2, "a picture with its sound");
}

// A head is trimmed: the clip keeps its start, and so does music that begins with it.
void TrimHeads(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Heads");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 3_s), 4_s, 1);
    const ITrackItemRef street = PictureAt(scene, 4_s);
    for (const auto& [way, pictures, music] :
         {std::tuple(-1_s, "0 Interview 4 | 4 Street 9 | 9 Harbour 13 |", "4 Interview 8"),
          {2_s, "0 Interview 4 | 4 Street 7 | 7 Harbour 11 |", "4 Interview 6"}}) {
        ioDocument.Do(RippleTrim{scene, street, kSequenceTrimType_Head, way});
        ExpectPictures(scene, pictures);
        Expect(DrawTimeLine(scene).ends_with("\nA | " + std::string(music) + " |\n"),
               "music from the cut on, not\n" + DrawTimeLine(scene));
    }
    Expect(WhatIsSeen(scene, 4_s) == "Street 4", "the first picture that stays");

    // The trim finds the harbour where the delete has moved it.
    const ITrackItemSelectionRef harbour = SelectShot(scene, PictureAt(scene, 8_s));
    ioDocument.Do(DeleteShot{scene, street}, Trim(scene, harbour, kSequenceTrimType_Tail, -1_s));
    ioDocument.Do(RippleTrim{scene, PictureAt(scene, 0_s), kSequenceTrimType_Head, 1_s});
    ExpectPictures(scene, "0 Interview 3 | 3 Harbour 6 |");
}

// A player can jump to it.
IActionRef AddChapter(const ISequenceRef& inFilm, const TickTime& inTime)
{
    const IMarkerRef chapter = MarkerFactory::CreateLumoCueMarker(inTime, u"Chapter");
    ExecuteActionWithoutUndoOrNotification(ILumoCueMarkerRef(chapter)->CreateSetCueMarkerDataAction(
        MarkerFactory::CreateLumoCueMarkerData(/*navigation*/ true, {})));
    return IMarkerOwnerRef(inFilm)->GetMarkers()->CreateAddMarkerAction(chapter);
}

// The second chapter comes two seconds later. Then it loses its first picture, and begins with the next one. It still
// begins with its shot when the picture is back. The last one is deleted with its shot.
void DelayChapter(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef show = CutThreeShots(ioDocument, inShots, u"Chapters");
    for (const TickTime& time : {4_s, 8_s}) ioDocument.Do(AddChapter(show, time));
    const IActionRef insert = ISequenceEditorRef(show)->CreateInsertAction(4_s, 6_s, kMediaType_Video);
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(RippleWithAll{show, insert, 4_s}); });
    const ITrackItemSelectionRef sound = TakeSound(show, inShots.harbour, 0_s, 2_s); // these would leave the same black
    ExpectRefusal(ioDocument, [&] { ioDocument.Place(show, Edit::kInsert, sound, 4_s); });
    const ITrackItemSelectionRef title = TakeStill(show, MakeTitle("1950"), 2_s);
    ExpectRefusal(ioDocument, [&] { ioDocument.Place(show, Edit::kInsert, title, 4_s, /*track*/ 1); });
    ioDocument.Do(RippleWithAll{show, insert, 4_s, /*black is wanted*/ true});
    ExpectPictures(show, "0 Interview 4 | 6 Street 10 | 10 Harbour 14 |");
    ExpectMarkers(show, {6_s, 10_s});
    const ITrackItemRef black = PictureAt(show, 4_s);
    for (const IActionRef& edit : {CreateAction(SetSpeedFrom{show, black, 5_s, {1_s, 0}}),
                                   CreateAction(PasteLook{show, PictureAt(show, 0_s), black})})
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(edit); });
    ioDocument.Do(RippleTrim{show, PictureAt(show, 6_s), kSequenceTrimType_Head, 1_s});
    ExpectMarkers(show, {6_s, 9_s});
    ioDocument.Do(RippleTrim{show, PictureAt(show, 6_s), kSequenceTrimType_Head, -1_s});
    ExpectMarkers(show, {6_s, 10_s});
    ioDocument.Do(DeleteShot{show, PictureAt(show, 10_s)});
    ExpectMarkers(show, {6_s});
}

void SetLevels(Document& ioDocument, const IComponentParamRef& inFader,
               const std::vector<std::pair<TickTime, float>>& inLevels)
{
    for (const auto& [time, level] : inLevels) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(time);
        keyframe.SetValue(level);
        ioDocument.Do(IComponentParamEditorRef(inFader)->CreateAddKeyframeAction(keyframe));
    }
}

float GetLevel(const IComponentParamRef& inFader, const TickTime& inTime)
{
    MF::Keyframe<float> level;
    inFader->GetValueAtTime(inTime, nullptr, &level);
    return level.GetValue();
}

// The fade of the track stands on the harbour, and stays there.
void CloseUpWithFade(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Fade");
    const IComponentParamRef fader =
        IAudioTrackRef(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0))->GetFader()->GetParam(0);
    SetLevels(ioDocument, fader, {{0_s, 1.0f}, {8_s, 0.25f}, {10_s, 0.75f}});
    const auto getLevel = [&](const TickTime& time) { return GetLevel(fader, time); };
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 4_s)});
    Expect(getLevel(5_s) == 0.5f, "the middle of the fade");
    ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), 0_s);
    Expect(getLevel(2_s) == 1 && getLevel(7_s) == 0.5f, "the fades after an insert at the start");
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateRemoveItemsAction(SelectClip(scene, PictureAt(scene, 0_s)), /*ripple*/ false));
    ioDocument.Do(DeleteAndCloseUp{scene, 0_s, 2_s});
    ExpectPictures(scene, "0 Interview 4 | 4 Harbour 8 |");
    Expect(getLevel(0_s) == 1 && getLevel(5_s) == 0.5f, "the fades after the gap has closed");
    ioDocument.Do(MoveAndCloseUp{scene, 4_s, 8_s, 0_s});
    Expect(getLevel(1_s) == 0.5f && getLevel(4_s) == 1, "the fade with the harbour");

    // Music falls for the speaker behind a cut, wherever this comes to lie.
    const ISequenceRef speech = CutThreeShots(ioDocument, inShots, u"Speech");
    const IComponentParamRef music =
        IAudioTrackRef(speech->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0))->GetFader()->GetParam(0);
    SetLevels(ioDocument, music, {{TickTime(3.5), 1.0f}, {4_s, 0.25f}});
    for (const double way : {-1.0, 2.0}) {
        ioDocument.Do(RippleTrim{speech, PictureAt(speech, 0_s), kSequenceTrimType_Tail, TickTime(way)});
        Expect(GetLevel(music, TickTime(3.5 + way)) == 1 && GetLevel(music, TickTime(4 + way)) == 0.25f,
               "a fade that ends at the cut");
        ioDocument.Undo(1);
    }
}

// Music begins a second before the street, also when the first shot gets shorter. Then more of it follows, after a
// pause of a second. So the film has no room to close up, unless the music is cut with the pictures, or is locked.
void CloseUpBesideMusic(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Music");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 6_s), 3_s, 1);
    const ITrackItemRef interview = PictureAt(scene, 0_s);
    for (const auto& [shorten, start] :
         {std::pair(CreateAction(RippleTrim{scene, interview, kSequenceTrimType_Tail, -2_s}), 1.0),
          std::pair(CreateAction(SetSpeeds{scene, interview, {{2_s, 2}}}), 1.0)}) {
        ioDocument.Do(shorten);
        Expect(ClipsOn(scene, kMediaType_Audio, 1).front()->GetStart() == TickTime(start),
               "the music as early before the street, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    ioDocument.Undo(1);
    for (const auto& [length, song] : {std::pair(4_s, ""), {6_s, " 0 Interview 3 |"}, {8_s, " 0 Interview 5 |"}}) {
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, length), 1_s, 1);
        ioDocument.Do(DeleteShot{scene, PictureAt(scene, 0_s)});
        ExpectTimeLine(ioDocument, scene,
                       "V | 0 Street 4 | 4 Harbour 8 |\nA | 0 Street 4 | 4 Harbour 8 |\nA |" + std::string(song) +
                           '\n');
        ioDocument.Undo(1);
    }
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 4_s), 10_s, 1);
    const ITrackRef music(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1));
    const ITrackItemRef street = PictureAt(scene, 4_s);
    ioDocument.Do(DeleteShot{scene, street}); // the end of the first song would be that of the film
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Harbour 8 |\nA | 0 Interview 4 | 4 Harbour 8 |\n"
                   "A | 1 Interview 5 | 6 Interview 10 |\n");
    ioDocument.Undo(1);
    ioDocument.Do(MoveAndCloseUp{scene, 4_s, 6_s, 2_s}); // it runs across the marks
    Expect(DrawTimeLine(scene).ends_with("\nA | 1 Interview 9 | 10 Interview 14 |\n"),
           "the songs where they were, not\n" + DrawTimeLine(scene));
    ioDocument.Undo(1);
    ioDocument.Do(DeleteShot{scene, street, {music}});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Harbour 8 |\nA | 0 Interview 4 | 4 Harbour 8 |\n"
                   "A | 1 Interview 4 | 4 Interview 5 | 6 Interview 10 |\n");
    ioDocument.Undo(1);
    ioDocument.Do(music->CreateSetLockedAction(true));
    ioDocument.Do(DeleteShot{scene, street});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Harbour 8 |\nA | 0 Interview 4 | 4 Harbour 8 |\n"
                   "A | 1 Interview 9 | 10 Interview 14 |\n");
}

// Each song begins with its chapter, and lasts until the next one does. A name lies over the cut between both.
void CutChapters(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Songs");
    for (const TickTime& time : {0_s, 4_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 4_s), time, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Anna"), 2_s), TickTime(2.6), /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    const ITrackItemRef interview = PictureAt(scene, 0_s), street = PictureAt(scene, 4_s);
    for (const auto& [edit, name, songs] :
         {std::tuple(CreateAction(RippleTrim{scene, interview, kSequenceTrimType_Head, 1_s}), " 1.6 Title 3.6 |",
                     "0 Harbour 3 | 3 Harbour 7 |"),
          std::tuple(CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), 1_s}),
                     " 4.6 Title 6.6 |", "0 Harbour 6 | 6 Harbour 10 |"),
          std::tuple(CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), " 6.6 Title 8 |",
                     "0 Harbour 4 | 4 Harbour 8 |"),
          std::tuple(CreateAction(DeleteAndCloseUp{scene, 2_s, 4_s}), "", "0 Harbour 2 | 2 Harbour 6 |"),
          std::tuple(CreateAction(DeleteAndCloseUp{scene, 3_s, 4_s}), " 2.6 Title 3.6 |",
                     "0 Harbour 3 | 3 Harbour 7 |"),
          std::tuple(CreateAction(DeleteShot{scene, street}), " 2.6 Title 4 |", "0 Harbour 4 |")}) {
        ioDocument.Do(edit);
        const std::string now = DrawTimeLine(scene);
        Expect(now.find("\nV |" + std::string(name) + '\n') != now.npos &&
                   now.ends_with("\nA | " + std::string(songs) + '\n'),
               "the name on its face, and no pause, not\n" + now);
        ioDocument.Undo(1);
    }
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 2_s), 2_s);
    Expect(ClipsOn(scene, kMediaType_Video, 1).empty(), "no name whose face is covered");
}

// The first song ends where people begin to dance to the second one, which has a track of its own, or that of the
// first. Their cut was rolled by a picture.
void CutDance(Document& ioDocument, const Shots& inShots)
{
    for (const int track : {1, 2}) {
        const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Dance");
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 4_s), 0_s, /*track*/ 1);
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 4_s), 4_s, track);
        const ITrackItemRef interview = PictureAt(scene, 0_s), dance = PictureAt(scene, 4_s);
        if (track == 1) ioDocument.Do(LinkRecording{scene, dance, ClipsOn(scene, kMediaType_Audio, 1).back()});
        ioDocument.Do(Roll(scene, SelectOne(interview), kSequenceTrimType_Tail, TickTime(0.04)));
        for (const auto& [edit, way] :
             {std::pair(CreateAction(RippleTrim{scene, interview, kSequenceTrimType_Head, 1_s}), -1_s),
              std::pair(CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), 1_s}),
                        2_s)}) {
            const ITrackItemRef first = ClipsOn(scene, kMediaType_Audio, 1).front(),
                                second = ClipsOn(scene, kMediaType_Audio, track).back();
            const TickTime start = second->GetStart();
            ioDocument.Do(edit);
            Expect(first->GetStart() == 0_s && first->GetEnd() == second->GetStart() &&
                       second->GetStart() == start + way,
                   "one song after the other, not\n" + DrawTimeLine(scene));
            ioDocument.Undo(1);
        }
        ioDocument.Do(DeleteShot{scene, interview});
        Expect(ClipsOn(scene, kMediaType_Audio, 1).size() == (track == 1 ? 1 : 0), "no song of a shot that is gone");
    }
}

// A jingle belongs to the first shot, and a song to the other two, until the film ends.
void CutOpening(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Opening");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 3_s), 0_s, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 8_s), 4_s, /*track*/ 1);
    const ITrackItemRef street = PictureAt(scene, 4_s);
    for (const auto& [edit, music] :
         {std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, -1_s}),
                    "0 Harbour 3 | 4 Interview 11 |"),
          std::pair(CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), 0_s}),
                    "2 Harbour 5 | 6 Interview 14 |"),
          std::pair(CreateAction(SetSpeedFrom{scene, PictureAt(scene, 0_s), 1_s, {1_s, 0}}),
                    "0 Harbour 4 | 5 Interview 13 |"),
          std::pair(CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), "4 Harbour 7 | 8 Interview 12 |"),
          std::pair(CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 12_s}), "0 Harbour 3 | 4 Interview 12 |")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA | " + std::string(music) + '\n'),
               "the music of each shot, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
}

// The first song lies on two shots. It goes when they go, and comes along when they move.
void CutFirstSong(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"First song");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 8_s), 0_s, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.street, 0_s, 4_s), 8_s, /*track*/ 1);
    for (const auto& [edit, music] :
         {std::pair(CreateAction(DeleteAndCloseUp{scene, 0_s, 8_s}), "0 Street 4 |"),
          std::pair(CreateAction(MoveAndCloseUp{scene, 0_s, 8_s, 12_s}), "0 Street 4 | 4 Interview 12 |")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA | " + std::string(music) + '\n'),
               "each song with its shots, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    ioDocument.Do(Roll(scene, SelectOne(ClipsOn(scene, kMediaType_Audio, 1).front()), kSequenceTrimType_Tail,
                       TickTime(0.2))); // somebody placed them by ear
    ioDocument.Do(MoveAndCloseUp{scene, 8_s, 12_s, 0_s});
    Expect(DrawTimeLine(scene).ends_with("\nA | 0.2 Street 4 | 4 Interview 12 |\n"),
           "each song with its shots, not\n" + DrawTimeLine(scene));
}

// Songs lie on their passages, and some begin or end under the words beside these. Who spoke without music still does.
void SwapPassages(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Passages");
    const auto insert = [&](const TickTime& time, bool hasSound) {
        return CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s, hasSound), time});
    };
    for (const auto& [start, cut, end, edit, songs] :
         {std::tuple(4_s, 8_s, 12_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), "0 Harbour 4 | 8 Street 12 |"),
          {4_s, 8_s, 12_s, insert(8_s, /*sound*/ true), "4 Harbour 8 | 10 Street 14 |"},
          {4_s, 8_s, 12_s, insert(8_s, /*sound*/ false), "4 Harbour 10 | 10 Street 14 |"},
          {0_s, 7_s, 12_s, insert(8_s, /*sound*/ true), "0 Harbour 9 | 9 Street 14 |"},
          {3_s, 8_s, 8_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 12_s}), "7 Harbour 12 |"},
          {4_s, 9_s, 9_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), "0 Harbour 5 |"},
          {0_s, 8_s, 8_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 12_s}), "0 Harbour 10 |"},
          {0_s, 6_s, 12_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), "0 Harbour 8 | 8 Street 12 |"},
          {0_s, 4_s, 12_s, CreateAction(MoveAndCloseUp{scene, 0_s, 4_s, 8_s}), "4 Harbour 8 | 8 Street 12 |"},
          {0_s, 4_s, 12_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), "4 Harbour 8 | 8 Street 12 |"},
          {0_s, 8_s, 8_s, insert(0_s, /*sound*/ true), "2 Harbour 10 |"},
          {0_s, 8_s, 8_s, insert(0_s, /*sound*/ false), "0 Harbour 10 |"},
          {0_s, 7_s, 7_s, CreateAction(DeleteShot{scene, PictureAt(scene, 0_s)}), "0 Harbour 3 |"},
          {0_s, 7_s, 7_s, insert(4_s, /*sound*/ true), "0 Harbour 9 |"},
          {8_s, 11_s, 11_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 9_s}), "9 Harbour 11 |"},
          {4_s, 12_s, 12_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), "8 Harbour 12 |"},
          {5_s, 12_s, 12_s, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), "8 Harbour 12 |"},
          {0_s, 7_s, 7_s, CreateAction(DeleteAndCloseUp{scene, 6_s, 8_s}), "0 Harbour 6 |"},
          {4_s, 8_s, 8_s, insert(8_s, /*sound*/ false), "4 Harbour 8 |"},
          {4_s, 9_s, 12_s, insert(8_s, /*sound*/ true), "4 Harbour 11 | 11 Street 14 |"},
          {3_s, 9_s, 9_s, CreateAction(DeleteShot{scene, PictureAt(scene, 4_s)}), ""}}) {
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, cut - start), start, 1);
        if (end > cut)
            ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.street, 0_s, end - cut), cut, 1);
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA |" + std::string(*songs ? " " : "") + songs + '\n'),
               "each song on its passage, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(end > cut ? 3 : 2);
    }
    for (const auto& [start, end] : {std::pair(0_s, 4_s), {4_s, 12_s}})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, end - start), start, 1);
    const ITrackRef music(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1));
    ioDocument.Do(music->CreateSetSyncLockedAction(false), insert(12_s, /*sound*/ false));
    Expect(DrawTimeLine(scene).ends_with("\nA | 0 Harbour 4 | 4 Harbour 12 |\n"), "music that stays");
    ioDocument.Undo(3);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 5_s), 0_s, 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.street, 0_s, 5_s), 7_s, 2);
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 4_s)});
    Expect(DrawTimeLine(scene).ends_with("\nA | 0 Harbour 3 |\nA | 3 Street 8 |\n"), "one song after the other");
    ioDocument.Undo(3);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.street, 0_s, 8_s), 0_s, 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 4_s), 8_s, 1);
    ioDocument.Do(LinkRecording{scene, PictureAt(scene, 8_s), ClipsOn(scene, kMediaType_Audio, 1).back()});
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(MoveAndCloseUp{scene, 8_s, 12_s, 4_s}); }); // a dance parts the song
}

// The camera has no sound, and the recorder a track of its own. A photo hides the middle of what is said there.
void DeleteBesideRecorder(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Recorder"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 9_s, /*sound*/ false), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 9_s), 0_s, /*track*/ 1);
    ioDocument.Do(LinkRecording{scene, PictureAt(scene, 0_s), ClipsOn(scene, kMediaType_Audio, 1).front()});
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 3_s), 3_s);
    ioDocument.Do(DeleteAndCloseUp{scene, 4_s, 5_s});
    const ITrackItemRef words =
        scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1)->GetItemAt(kTrackItemType_Clip, 4_s);
    Expect(ClipOf(words)->GetInPoint() + 4_s - words->GetStart() == 5_s, "what is said behind the marks");
}

// Two seconds of music lie on the last shot, and never more than that.
void CutEnding(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Ending");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 2_s), 10_s, /*track*/ 1);
    ioDocument.Do(MoveAndCloseUp{scene, 8_s, 12_s, 0_s});
    Expect(DrawTimeLine(scene).ends_with("\nA | 2 Interview 4 |\n"), "its music, not\n" + DrawTimeLine(scene));
    ioDocument.Undo(1);
    ioDocument.Do(Trim(scene, SelectOne(ClipsOn(scene, kMediaType_Audio, 1).front()), kSequenceTrimType_Tail, -1_s),
                  RippleTrim{scene, PictureAt(scene, 8_s), kSequenceTrimType_Tail, TickTime(-1.4)});
    Expect(DrawTimeLine(scene).ends_with("\nA | 10 Interview 10.6 |\n"),
           "no music behind the last picture, not\n" + DrawTimeLine(scene));
}

// A programme for the radio. Each part has its music.
void CutRadio(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Radio"));
    for (const auto& [clip, start] : {std::pair(inShots.interview, 0_s), {inShots.street, 4_s}, {inShots.harbour, 8_s}})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, clip, 0_s, 4_s), start);
    for (const auto& [length, start] : {std::pair(4_s, 0_s), {3_s, 4_s}})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, length), start, /*track*/ 1);
    const auto insert = CreateAction(Place{scene, Edit::kInsert, TakeSound(scene, inShots.street, 4_s, 6_s), 4_s});
    for (const auto& [edit, sounds] :
         {std::pair(CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}),
                    "0 Street 4 | 4 Interview 8 | 8 Harbour 12 |\nA | 0 Harbour 3 | 4 Harbour 8 |\n"),
          std::pair(insert, "0 Interview 4 | 4 Street 6 | 6 Street 10 | 10 Harbour 14 |\nA | 0 Harbour 4 | "
                            "6 Harbour 9 |\n")}) {
        ioDocument.Do(edit);
        ExpectTimeLine(ioDocument, scene, "V |\nA | " + std::string(sounds));
        ioDocument.Undo(1);
    }
    for (const TickTime& time : {0_s, 8_s}) ioDocument.Do(AddChapter(scene, time));
    ioDocument.Do(insert);
    ExpectMarkers(scene, {0_s, 10_s});
}

// The street is heard from 4 s on, and seen from 5 s on. What is said there from 4.4 s to 6 s goes, and nothing clicks.
void DeleteSentence(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Sentence");
    const ISequenceEditorRef editor(scene);
    ioDocument.Do(Roll(scene, SelectOne(PictureAt(scene, 0_s)), kSequenceTrimType_Tail, 1_s));
    const TickTime mark(4.42);
    TickTime cut = mark;
    cut.AlignToFrame(scene->GetVideoFrameRate());
    const auto crossfade =
        TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(), TickTime(0.01), 0.5f);
    const ICompoundActionRef edit = CreateCompoundAction();
    edit->AddAction(CreateAction(DeleteAndCloseUp{scene, mark, TickTime(6.01)}));
    edit->AddAction(editor->CreateAddTransitionAction(crossfade, 0, cut, /*one-sided*/ false, kMediaType_Audio));
    ioDocument.Do(IActionRef(edit));
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4.4 | 4.4 Street 6.4 | 6.4 Harbour 10.4 |\n"
                   "A | 0 Interview 4 | 4 Street 4.4 | 4.4 Street 6.4 | 6.4 Harbour 10.4 | (4.395 Crossfade 4.405)\n");
    ioDocument.Undo(1);
    ioDocument.Do(DeleteAndCloseUp{scene, TickTime(4.4), 8_s}); // all pictures of the street, and so all of its words
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4.4 | 4.4 Harbour 8.4 |\nA | 0 Interview 4.4 | 4.4 Harbour 8.4 |\n");
    ioDocument.Undo(1);

    ioDocument.Do(Move{scene, SelectOne(ClipAt(scene, kMediaType_Audio, 4_s)), 0_s, 0, 1},
                  DeleteShot{scene, PictureAt(scene, 5_s)});
    ExpectTimeLine(ioDocument, scene, "V | 0 Interview 5 | 5 Harbour 9 |\nA | 0 Interview 5 | 5 Harbour 9 |\nA |\n");
    ioDocument.Undo(1);

    // A word of the interview, which is heard on under the street.
    ioDocument.Do(Roll(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 0_s)), kSequenceTrimType_Tail, 2_s));
    ioDocument.Do(DeleteAndCloseUp{scene, TickTime(5.2), TickTime(5.6)});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 5 | 5 Street 5.2 | 5.2 Street 7.6 | 7.6 Harbour 11.6 |\n"
                   "A | 0 Interview 5.2 | 5.2 Interview 5.6 | 5.6 Street 7.6 | 7.6 Harbour 11.6 |\n");

    // Its last pictures are silent, and go without a word.
    const ITrackItemRef last = PictureAt(scene, 8_s), words = ClipAt(scene, kMediaType_Audio, 8_s);
    ioDocument.Do(Trim(scene, SelectOne(words), kSequenceTrimType_Tail, -1_s));
    ioDocument.Do(RippleTrim{scene, last, kSequenceTrimType_Tail, -1_s});
    Expect(words->GetDuration() == 3_s, "all words of the harbour");
    ioDocument.Do(DeleteShot{scene, last});
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(DeleteShot{scene, last}); });
}

// The street is heard before it is seen, and pauses where its pictures begin. Its first word stays until all of it
// goes.
void DeletePauseAtCut(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Pause");
    ioDocument.Do(Roll(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 5_s)), kSequenceTrimType_Head, -1_s));
    ioDocument.Do(DeleteAndCloseUp{scene, 4_s, 5_s});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Street 7 | 7 Harbour 11 |\n"
                   "A | 0 Interview 3 | 3 Street 4 | 4 Street 7 | 7 Harbour 11 |\n");
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), TickTime(0.6)), TickTime(3.4));
    ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 2_s), 4_s);
    Expect(DrawTimeLine(scene).find("\nA | 0 Interview 3 | 3 Street 4 | 4 Harbour 6 |") != std::string::npos,
           "the word under the photo, not\n" + DrawTimeLine(scene));
    ioDocument.Undo(2);
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 5_s)});
    ExpectTimeLine(ioDocument, scene, "V | 0 Interview 4 | 4 Harbour 8 |\nA | 0 Interview 4 | 4 Harbour 8 |\n");
}

// One edit, and what the time line shows then.
void MuteTitles(Document& ioDocument, const ISequenceRef& inScene, std::size_t inTrack) // the host draws subtitles
{
    ioDocument.Do(
        ITrackRef(inScene->GetTrackGroup(kMediaType_Video)->GetClipTrack(inTrack))->CreateSetMutedAction(true));
}

void Try(Document& ioDocument, const ISequenceRef& inScene, const IActionRef& inEdit, const std::string& inPart)
{
    ioDocument.Do(inEdit);
    Expect(DrawTimeLine(inScene).find(inPart) != std::string::npos, inPart + ", not\n" + DrawTimeLine(inScene));
    ioDocument.Undo(1);
}

// Whole songs follow one another under a row of photos, and still do when one more comes in.
void PlayWholeSongs(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Songs"));
    for (const auto& [song, time] :
         {std::pair(inShots.harbour, 0_s), {inShots.street, 10_s}, {inShots.interview, 20_s}}) {
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 10_s), time);
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, song, 0_s, 10_s), time, /*track*/ 1);
    }
    Try(ioDocument, scene, CreateAction(Place{scene, Edit::kInsert, TakeStill(scene, MakeTitle("1951"), 2_s), 4_s}),
        "A | 0 Harbour 10 | 10 Street 20 | 20 Interview 30 |");
}

// The harbour is heard a second before it is seen, and a chapter begins with it. Both stay with all of its words.
void KeepEarlyWords(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Early words");
    ioDocument.Do(Roll(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 9_s)), kSequenceTrimType_Head, -1_s),
                  AddChapter(scene, 8_s));
    Try(ioDocument, scene, CreateAction(DeleteAndCloseUp{scene, 4_s, 8_s}), "\nA | 0 Interview 4 | 4 Harbour 9 |\n");
    Try(ioDocument, scene, CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), 8_s}),
        "\nA | 0 Interview 4 | 4 Street 8 | 8 Street 10 | 10 Harbour 15 |\n");
    ioDocument.Do(MoveAndCloseUp{scene, 8_s, 12_s, 4_s});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Harbour 9 | 9 Street 13 |\n"
                   "A | 0 Interview 4 | 4 Harbour 9 | 9 Street 13 |\n");
    ExpectMarkers(scene, {4_s});
}

// A photo lies over the street, which is heard on. What is said stays with its pictures.
void CutAroundPhoto(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Photo");
    const ITrackItemSelectionRef photo = TakePiece(scene, MakeTitle("1950"), 0_s, 1_s);
    ioDocument.Place(scene, Edit::kOverwrite, photo, 5_s);
    for (const IActionRef& edit : // he would pause, or words would go
         {CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, 1_s}),
          CreateAction(RippleTrim{scene, PictureAt(scene, 5_s), kSequenceTrimType_Tail, 1_s}),
          CreateAction(MoveAndCloseUp{scene, 5_s, 6_s, 0_s})})
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(edit); });
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 5_s)}); // he is seen again
    ExpectPictures(scene, "0 Interview 4 | 4 Street 6 | 6 Street 8 | 8 Harbour 12 |");
    Expect(AreOneShot(scene, PictureAt(scene, 5_s), ClipAt(scene, kMediaType_Audio, 5_s)), "his lips with his words");
    ioDocument.Undo(1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1960"), 1_s), TickTime(3.6));
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 4_s)}); // and so are both
    ExpectPictures(scene, "0 Interview 4 | 4 Street 5 | 5 Title 6 | 6 Street 8 | 8 Harbour 12 |");
    ioDocument.Undo(2);
    ioDocument.Do(DeleteAndCloseUp{scene, 5_s, 6_s});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Street 5 | 5 Street 7 | 7 Harbour 11 |\n"
                   "A | 0 Interview 4 | 4 Street 5 | 5 Street 7 | 7 Harbour 11 |\n");
    ioDocument.Undo(2);

    // The engine's own overwrite leaves the sound of the street in one piece, so its last pictures would move alone.
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateAddItemsAction(photo, 5_s, 0, 0, {}, false, false, false, kMediaType_Video));
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Do(RippleTrim{scene, PictureAt(scene, 5_s), kSequenceTrimType_Tail, 1_s}); });
}

// The street goes over the start of the harbour, and a photo into the interview, which can still be trimmed. The sound
// of the interview would cover that of the street.
void DragClips(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Drag");
    const ITrackItemSelectionRef photo = TakePiece(scene, MakeTitle("1950"), 0_s, 1_s);
    ioDocument.Place(scene, Edit::kOverwrite, photo, 5_s, 1);
    ioDocument.Do(Move{scene, SelectClip(scene, PictureAt(scene, 4_s)), 1_s});
    const ITrackItemRef title = ClipsOn(scene, kMediaType_Video, 1).front();
    ioDocument.Do(GroupWithShot{scene, title}); // until it is a shot itself
    ioDocument.Do(Move{scene, SelectClip(scene, title), -4_s, -1});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 1 | 1 Title 2 | 2 Interview 4 | 5 Street 9 | 9 Harbour 12 |\nV |\n"
                   "A | 0 Interview 2 | 2 Interview 4 | 5 Street 9 | 9 Harbour 12 |\n");
    const ITrackItemRef interview = PictureAt(scene, 2_s);
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(Move{scene, SelectClip(scene, interview), 4_s, 1}); });
    ioDocument.Do(RippleTrim{scene, interview, kSequenceTrimType_Tail, -1_s});

    const auto fade = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(), 1_s, 1.0f);
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateAddTransitionAction(fade, 0, 11_s, /*one-sided*/ true, kMediaType_Audio));
    const ITrackItemSelectionRef last = SelectClip(scene, PictureAt(scene, 10_s));
    scene->AddTransitionsToSelection(last);
    ioDocument.Do(Move{scene, last, 4_s});
    Expect(DrawTimeLine(scene).ends_with("(14 Crossfade 15)\n"), "the fade with its shot, not\n" + DrawTimeLine(scene));
}

// A voice ends between two pictures. It goes where its marks go, and is deleted by them.
void MarkVoice(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Voice");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 2_s), TickTime(9.03), 1);
    ioDocument.Do(MoveAndCloseUp{scene, TickTime(9.03), TickTime(11.03), 1_s});
    ioDocument.Do(DeleteAndCloseUp{scene, TickTime(1.03), TickTime(3.03)});
    Expect(ClipsOn(scene, kMediaType_Audio, 1).empty(), "nothing of the voice in\n" + DrawTimeLine(scene));
}

// The interview is heard on under the street, which has no sound.
void CutBesideSilentShot(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Silent shot");
    const ISequenceEditorRef editor(scene);
    ioDocument.Do(editor->CreateRemoveItemsAction(SelectOne(ClipAt(scene, kMediaType_Audio, 4_s)), /*ripple*/ false));
    const ITrackItemSelectionRef speech = SelectOne(ClipAt(scene, kMediaType_Audio, 0_s));
    ioDocument.Do(Trim(scene, speech, kSequenceTrimType_Tail, 4_s));
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 0_s)});
    ExpectTimeLine(ioDocument, scene, "V | 0 Street 4 | 4 Harbour 8 |\nA | 4 Harbour 8 |\n");
    ioDocument.Undo(1);
    const auto moveStreet = [&] { ioDocument.Do(MoveAndCloseUp{scene, 4_s, 8_s, 12_s}); };
    moveStreet(); // he is seen for longer, or the harbour would follow too early for his words
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 8 | 8 Harbour 12 | 12 Street 16 |\n"
                   "A | 0 Interview 8 | 8 Harbour 12 |\n");
    ioDocument.Undo(1);
    ioDocument.Do(Trim(scene, speech, kSequenceTrimType_Tail, -4_s));
    moveStreet();
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Harbour 8 | 8 Street 12 |\n"
                   "A | 0 Interview 4 | 4 Harbour 8 |\n");
}

// The street and the harbour only have noise, which is muted. The interview speaks on there, and loses no word.
void MuteNoise(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Noise");
    for (const TickTime& time : {4_s, 8_s})
        ioDocument.Do(IClipTrackItemRef(ClipAt(scene, kMediaType_Audio, time))->CreateSetMutedAction(true));
    ioDocument.Do(Roll(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 0_s)), kSequenceTrimType_Tail, 2_s));
    const ITrackItemRef interview = PictureAt(scene, 0_s);
    for (const auto& [edit, sound] :
         {std::pair(Roll(scene, SelectShot(scene, interview), kSequenceTrimType_Tail, -1_s),
                    "0 Interview 6 | 6 Street 8"),
          std::pair(CreateAction(MoveAndCloseUp{scene, 8_s, 12_s, 4_s}), "0 Interview 6 | 6 Harbour 8"),
          std::pair(
              CreateAction(Paste{scene, Copy(scene, SelectClip(scene, PictureAt(scene, 8_s))), 4_s, Edit::kInsert}),
              "0 Interview 6 | 6 Harbour 8")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).find("\nA | " + std::string(sound)) != std::string::npos,
               "all that the interview says, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
}

// A photo lies over the middle of the interview. What is said under it stays with it.
void InsertBesidePhoto(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Photo"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 9_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 3_s, /*sound*/ false), 3_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 1_s), 3_s);
    ioDocument.Do(MoveAndCloseUp{scene, 4_s, 6_s, 3_s}); // he speaks on
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 3 | 3 Harbour 5 | 5 Title 6 | 6 Interview 9 |\n"
                   "A | 0 Interview 6 | 6 Interview 9 |\n");
    ioDocument.Undo(2);
    ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), 3_s);
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 3 | 3 Street 5 | 5 Harbour 8 | 8 Interview 11 |\n"
                   "A | 0 Interview 3 | 3 Street 5 | 5 Interview 8 | 8 Interview 11 |\n");
    ExpectRefusal(ioDocument, [&] { // he would pause
        ioDocument.Do(SetSpeeds{scene, PictureAt(scene, 5_s), {{6_s, 0.5}}});
    });
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 1_s), 0_s);
    ioDocument.Do(RippleTrim{scene, PictureAt(scene, 0_s), kSequenceTrimType_Tail, 1_s});
    Expect(DrawTimeLine(scene).find("\nA | 1 Interview 4 |") != std::string::npos,
           "his first words with him, not\n" + DrawTimeLine(scene));
}

// The last words of the interview are heard over a photo. They stay behind its picture, whichever photo is seen there,
// and go only where no photo is left. No speaker can be inserted between.
void KeepLastWords(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Last words"));
    const auto takePhoto = [&] { return TakeStill(scene, MakeTitle("1950"), 3_s); };
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 2_s, 6_s), 0_s);
    for (const TickTime& time : {4_s, 7_s}) ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), time);
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 0_s)), kSequenceTrimType_Tail, 2_s));
    for (const auto& [edit, words] :
         {std::pair(CreateAction(MoveAndCloseUp{scene, 0_s, 4_s, 7_s}), "3 Interview 9 |"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 4_s, 10_s}), "0 Interview 4 |"),
          std::pair(CreateAction(MoveAndCloseUp{scene, 4_s, 7_s, 10_s}), "0 Interview 6 |"),
          std::pair(CreateAction(DeleteShot{scene, PictureAt(scene, 4_s)}), "0 Interview 6 |"),
          std::pair(CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, -2_s}),
                    "0 Interview 6 |"),
          std::pair(CreateAction(Place{scene, Edit::kInsert, takePhoto(), 4_s}), "0 Interview 6 |"),
          std::pair(CreateAction(Place{scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 2_s), 3_s}),
                    "0 Interview 3 | 3 Street 5 | 5 Interview 6 |"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, TickTime(4.4), TickTime(5.4)}),
                    "0 Interview 4.4 | 4.4 Interview 5 |"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 2_s, 4_s}), "0 Interview 2 | 2 Interview 4 |")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA | " + std::string(words) + '\n'),
               "the last words with their speaker, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Ada"), 3_s), 4_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    Try(ioDocument, scene, CreateAction(DeleteShot{scene, PictureAt(scene, 4_s)}), "\nV |\n"); // it named the photo
    ioDocument.Undo(2);
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Do(RippleTrim{scene, PictureAt(scene, 0_s), kSequenceTrimType_Tail, -1_s}); });
    Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, 0_s, 4_s, 10_s}), "\nA | 6 Interview 12 |\n");
    const auto insert = [&](const TickTime& time) {
        return CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), time});
    };
    Try(ioDocument, scene, insert(4_s), "\nA | 0 Interview 6 | 6 Street 8 |\n");
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(insert(5_s)); });
}

// A photo lies over the end of the interview, and has been cut twice. So the words under its last pieces have no
// picture of their speaker any more. They still belong to the film, and do not go with the photo.
void KeepWordsWithoutFace(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"No face");
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 3_s), 1_s);
    for (const double time : {1.4, 2.0})
        ioDocument.Do(DeleteAndCloseUp{scene, TickTime(time), TickTime(time + 0.2)}); // leaves 1, 1.4, 2 and 3.6 s
    const ITrackItemRef photo = PictureAt(scene, TickTime(1.6));
    for (const IActionRef& edit : {CreateAction(RippleTrim{scene, photo, kSequenceTrimType_Tail, TickTime(-0.2)}),
                                   CreateAction(DeleteShot{scene, photo})})
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(edit); });
    ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 1_s), TickTime(1.6));
    Expect(
        DrawTimeLine(scene).ends_with("\nA | 0 Interview 1.4 | 1.4 Interview 1.6 | 1.6 Street 2.6 | 2.6 Interview 3 | "
                                      "3 Interview 4.6 | 4.6 Street 8.6 | 8.6 Harbour 12.6 |\n"),
        "one speaker between the words of the other, not\n" + DrawTimeLine(scene));

    // The next one has a track for his sound, which begins earlier, and another photo over his first pictures.
    const ISequenceRef next = CutThreeShots(ioDocument, inShots, u"No face yet");
    ioDocument.Do(Place{next, Edit::kOverwrite, TakePiece(next, inShots.street, 2_s, 6_s), 12_s, 0, /*sound track*/ 1});
    ioDocument.Do(Trim(next, SelectOne(ClipsOn(next, kMediaType_Audio, 1).front()), kSequenceTrimType_Head, -1_s));
    ioDocument.Place(next, Edit::kOverwrite, TakeStill(next, MakeTitle("1950"), 1_s), 12_s);
    ioDocument.Do(DeleteAndCloseUp{next, 10_s, 12_s});
    Expect(DrawTimeLine(next).ends_with("\nA | 10 Street 14 |\n"), "his words as one clip, not\n" + DrawTimeLine(next));
}

// A photo lies over the middle of the interview. When both pieces of that are deleted, nobody hears it any more. And
// where another photo covers the second one, its words still are one sentence.
void DeleteSpeakerAroundPhoto(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Around a photo"));
    const auto takePhoto = [&] { return TakeStill(scene, MakeTitle("1950"), 3_s); };
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 9_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 3_s), 9_s);
    ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), 3_s);
    for (const auto& [first, second] : {std::pair(0_s, 3_s), {6_s, 0_s}}) {
        ioDocument.Do(DeleteShot{scene, PictureAt(scene, first)});
        ioDocument.Do(DeleteShot{scene, PictureAt(scene, second)});
        ExpectTimeLine(ioDocument, scene, "V | 0 Title 3 | 3 Street 6 |\nA | 3 Street 6 |\n");
        ioDocument.Undo(2);
    }
    const ITrackItemRef rest = ClipAt(scene, kMediaType_Audio, 6_s);
    for (const IActionRef& change :
         {IAudioClipRef(ClipOf(rest))->CreateSetGainAction(2.0F),
          Animate(rest, EffectsOf(rest)[0]->GetParam(1), {{0_s, 0.5F}, {2_s, 0.1F}})}) { // or it would be lost
        ioDocument.Do(change);
        ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), 6_s);
        Expect(DrawTimeLine(scene).ends_with("\nA | 0 Interview 6 | 6 Interview 9 | 9 Street 12 |\n"),
               "words as loud as they were, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(2);
    }
    ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), 6_s);
    ExpectRefusal(ioDocument, [&] { ioDocument.Place(scene, Edit::kInsert, takePhoto(), 5_s); }); // within a sentence
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(MoveAndCloseUp{scene, 6_s, 9_s, 12_s}); });
    ioDocument.Undo(1);

    // What he says under the last photo stays, as long as he is seen before.
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 2_s), 7_s);
    ioDocument.Do(DeleteAndCloseUp{scene, 6_s, 7_s});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 3 | 3 Title 6 | 6 Title 8 | 8 Street 11 |\n"
                   "A | 0 Interview 6 | 6 Interview 8 | 8 Street 11 |\n");
}

// A sentence is spoken over a photo. It is spoken over another one, too, but not while somebody else talks.
void LayOverSentence(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Over a sentence"));
    const auto takePhoto = [&] { return TakeStill(scene, MakeTitle("1950"), 4_s); };
    const auto takeStreet = [&](const TickTime& length) { return TakePiece(scene, inShots.street, 0_s, length); };
    ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 4_s), 4_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 2_s), 1_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    const ITrackItemSelectionRef photo = Copy(scene, SelectClip(scene, PictureAt(scene, 0_s)));
    for (const auto& [edit, sentences] :
         {std::pair(CreateAction(Place{scene, Edit::kOverwrite, takePhoto(), 0_s}), "1 Interview 3 |"),
          std::pair(CreateAction(Place{scene, Edit::kOverwrite, takeStreet(1_s), 3_s}), "1 Interview 3 |"),
          std::pair(CreateAction(RippleTrim{scene, PictureAt(scene, 0_s), kSequenceTrimType_Tail, -2_s}),
                    "0 Interview 2 |"), // it begins earlier
          std::pair(CreateAction(DeleteAndCloseUp{scene, 1_s, TickTime(2.6)}), "0.4 Interview 2.4 |"),
          std::pair(CreateAction(Paste{scene, photo, 4_s}), "1 Interview 3 | 5 Interview 7 |")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA | " + std::string(sentences) + '\n'),
               "one voice at a time, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    const ITrackItemRef harbour = PictureAt(scene, 4_s);
    for (const IActionRef& edit :
         {CreateAction(Place{scene, Edit::kOverwrite, takeStreet(1_s), TickTime(1.4)}),
          CreateAction(Place{scene, Edit::kOverwrite, takeStreet(4_s), 0_s}), CreateAction(Paste{scene, photo, 0_s}),
          CreateAction(Place{scene, Edit::kInsert, takeStreet(1_s), TickTime(1.4)}),
          CreateAction(RippleTrim{scene, PictureAt(scene, 0_s), kSequenceTrimType_Tail, -3_s}),
          CreateAction(Move{scene, SelectClip(scene, harbour), TickTime(-2.5)})})
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(edit); });
    ioDocument.Place(scene, Edit::kOverwrite, takeStreet(4_s), 8_s);
    ioDocument.Do(Trim(scene, SelectOne(ClipsOn(scene, kMediaType_Audio, 1).front()), kSequenceTrimType_Tail, 2_s));
    const ITrackItemSelectionRef longer = Copy(scene, SelectClip(scene, PictureAt(scene, 0_s)));
    Try(ioDocument, scene, CreateAction(Paste{scene, longer, 8_s, Edit::kInsert}),
        "\nA | 1 Interview 5 | 9 Interview 12 |\n"); // it ends with its picture
    ioDocument.Undo(2);
    ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), 0_s); // now the sentence belongs to this one
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Do(RippleTrim{scene, PictureAt(scene, 0_s), kSequenceTrimType_Tail, -3_s}); });
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 0_s)});
    ExpectTimeLine(ioDocument, scene, "V | 0 Harbour 4 |\nA | 0 Harbour 4 |\nA |\n");
}

// A story runs over three photos, and belongs to all of them. It begins with the first one, whichever that is.
void TellStory(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Story"));
    const auto takePhoto = [&] { return TakeStill(scene, MakeTitle("1950"), 2_s); };
    for (const TickTime& time : {0_s, 2_s, 4_s}) ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 4_s), 6_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 5_s), 0_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    const ITrackRef story(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1));
    for (const auto& [edit, words] :
         {std::pair(CreateAction(MoveAndCloseUp{scene, 0_s, 2_s, 4_s}), "0 Interview 5 |"),
          std::pair(Roll(scene, SelectShot(scene, PictureAt(scene, 0_s)), kSequenceTrimType_Tail, 1_s),
                    "0 Interview 5 |"),
          std::pair(Roll(scene, SelectShot(scene, PictureAt(scene, 4_s)), kSequenceTrimType_Tail, 1_s),
                    "6 Street 10 |\nA | 0 Interview 5 |"), // his words stay
          std::pair(CreateAction(DeleteShot{scene, PictureAt(scene, 2_s), /*along*/ {story}}),
                    "0 Interview 2 | 2 Interview 3 |"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 0_s, 6_s}), "")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA |" + std::string(*words ? " " : "") + words + '\n'),
               "a story with its photos, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    // The story goes on over another photo. After a cut it pauses there.
    ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), 10_s);
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(MoveAndCloseUp{scene, 10_s, 12_s, 2_s}); });
    ioDocument.Place(scene, Edit::kInsert, takePhoto(), 2_s);
    Expect(DrawTimeLine(scene).ends_with("\nA | 0 Interview 5 |\n"), "a story without a pause");
    ioDocument.Undo(1);
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Audio, 1, 2_s, /*linked*/ true, kMediaType_Audio));
    ioDocument.Place(scene, Edit::kInsert, takePhoto(), 2_s);
    Expect(DrawTimeLine(scene).ends_with("\nA | 0 Interview 2 | 4 Interview 7 |\n"), "a pause in the story");
    ioDocument.Undo(3);
    const ITrackItemSelectionRef voice = SelectOne(ClipsOn(scene, kMediaType_Audio, 1).front());
    ioDocument.Do(Trim(scene, voice, kSequenceTrimType_Tail, 1_s),
                  Trim(scene, voice, kSequenceTrimType_Head, TickTime(0.6)), MoveAndCloseUp{scene, 4_s, 6_s, 0_s});
    Expect(DrawTimeLine(scene).ends_with("\nA | 0.6 Interview 6 |\n"), "the story as late on its first photo");
    ioDocument.Undo(1);
    for (const TickTime& time : {0_s, 2_s, 4_s}) { // the photo beside it takes its place
        ioDocument.Do(DeleteShot{scene, PictureAt(scene, time)});
        Expect(ShotsOf(scene).size() == 3 &&
                   DrawTimeLine(scene).ends_with("\nA | 6 Street 10 |\nA | 0 Interview 5 |\n"),
               "all of the story, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Video, 0, 1_s, /*linked*/ true, kMediaType_Video));
    Try(ioDocument, scene, CreateAction(DeleteShot{scene, PictureAt(scene, 0_s)}), // not by its other half
        "V | 0 Title 1 | 1 Title 3 | 3 Title 5 | 5 Street 9 |");
    ioDocument.Undo(1);
    ioDocument.Do(Trim(scene, SelectOne(ClipsOn(scene, kMediaType_Audio, 1).front()), kSequenceTrimType_Tail, 1_s),
                  DeleteShot{scene, PictureAt(scene, 2_s), /*along*/ {story}}); // its pieces are still no music
    for (const double time : {1.0, 2.4})
        ExpectRefusal(ioDocument, [&] {
            ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), TickTime(time));
        });
    ioDocument.Undo(1);
    ioDocument.Do(Trim(scene, SelectShot(scene, PictureAt(scene, 0_s)), kSequenceTrimType_Head, 1_s)); // over black
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), 2_s); });

    // Another photo comes first. The words still begin on the old one, though more of them lie on the second.
    const ISequenceRef other = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Another photo"));
    for (const auto& [time, length] : {std::pair(0_s, 3_s), {3_s, 5_s}, {8_s, 4_s}})
        ioDocument.Place(other, Edit::kOverwrite, TakeStill(other, MakeTitle("1950"), length), time);
    ioDocument.Place(other, Edit::kOverwrite, TakeSound(other, inShots.interview, 0_s, 7_s), TickTime(0.4), 1);
    ioDocument.Do(GroupWithShot{other, ClipsOn(other, kMediaType_Audio, 1).front()},
                  MoveAndCloseUp{other, 8_s, 12_s, 0_s});
    Expect(DrawTimeLine(other).ends_with("\nA | 4.4 Interview 11.4 |\n"), "the first photo with its words");
}

// The narrator begins while the interview still speaks, and always as early before his first photo. But the street
// never speaks into his words.
void NarrateEarly(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Early narrator"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 4_s), 0_s);
    for (const TickTime& time : {4_s, 8_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 4_s), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 7_s), TickTime(3.2), /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    const auto insert = [&](const TickTime& time) {
        return CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 2_s), time});
    };
    const ITrackItemRef interview = PictureAt(scene, 0_s);
    for (const auto& [edit, words] :
         {std::pair(CreateAction(RippleTrim{scene, interview, kSequenceTrimType_Tail, -1_s}), " 2.2 Harbour 9.2 |"),
          std::pair(insert(4_s), " 6 Harbour 13 |"), std::pair(insert(2_s), " 5.2 Harbour 12.2 |"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 4_s, 12_s}), "")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA |" + std::string(words) + '\n'),
               "the narrator as early as before, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(insert(8_s)); }); // somebody would talk into the story
    ioDocument.Do(IClipTrackItemRef(ClipAt(scene, kMediaType_Audio, 0_s))->CreateSetMutedAction(true), insert(4_s));
    Expect(ClipsOn(scene, kMediaType_Audio, 1).front()->GetStart() == 6_s, "no word of his under the street");
}

// He speaks over the noise of the street. The harbour may not come to talk into his words, not even step by step.
void NarrateOverNoise(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Narrator");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 4_s), 4_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    const auto trim = [&](double way) {
        ioDocument.Do(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, TickTime(way)});
    };
    ExpectRefusal(ioDocument, [&] { trim(-2); });
    trim(-0.08);
    ExpectRefusal(ioDocument, [&] { trim(-0.08); });
    ExpectRefusal(ioDocument, [&] { // or his words would go with the old noise
        ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 4_s), 4_s);
    });

    // A subtitle tells what he says, and not what the street does.
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Here"), 3_s), 4_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    MuteTitles(ioDocument, scene, 1);
    Try(ioDocument, scene,
        CreateAction(Move{scene, SelectClip(scene, ClipsOn(scene, kMediaType_Audio, 1).front()), TickTime(0.4)}),
        "\nV | 4.4 Title 7.4 |\n");

    // He begins while the interview still speaks, which also follows.
    const ISequenceRef next = CutThreeShots(ioDocument, inShots, u"Early over noise");
    ioDocument.Place(next, Edit::kOverwrite, TakePiece(next, inShots.interview, 6_s, 10_s), 8_s);
    ioDocument.Place(next, Edit::kOverwrite, TakeSound(next, inShots.harbour, 0_s, 4_s), TickTime(3.52), /*track*/ 1);
    ioDocument.Do(GroupWithShot{next, ClipsOn(next, kMediaType_Audio, 1).front()});
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Do(RippleTrim{next, PictureAt(next, 4_s), kSequenceTrimType_Tail, -2_s}); });

    // The street has stood still for a part of his words.
    const ISequenceRef still = CutThreeShots(ioDocument, inShots, u"Explained");
    ioDocument.Do(SetSpeedFrom{still, PictureAt(still, 4_s), 6_s, {2_s, 0}});
    ioDocument.Place(still, Edit::kOverwrite, TakeSound(still, inShots.interview, 0_s, 5_s), 4_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{still, ClipsOn(still, kMediaType_Audio, 1).front()});
    ioDocument.Do(SetSpeeds{still, PictureAt(still, 4_s), {{6_s, 1}}});
    Expect(DrawTimeLine(still).ends_with("\nA | 4 Interview 9 |\n"), "all of his words, not\n" + DrawTimeLine(still));
}

// The sentence lies on both photos. What is left of them has room for all of it, or for no more of it than was left.
void DeletePhotoOfSentence(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Sentence on two photos"));
    for (const auto& [time, length] : {std::pair(0_s, 3_s), {3_s, 6_s}})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), length), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 4_s), 9_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, TickTime(5.6)), 0_s, 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 0_s)});
    Expect(DrawTimeLine(scene).ends_with("\nA | 0 Interview 5.6 |\n"), "the sentence, not\n" + DrawTimeLine(scene));
    ioDocument.Undo(1);
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(DeleteAndCloseUp{scene, 0_s, 4_s}); });
    const ITrackItemRef words = ClipsOn(scene, kMediaType_Audio, 1).front();
    ioDocument.Do(Trim(scene, SelectOne(words), kSequenceTrimType_Tail, TickTime(-0.61)));
    Expect(ItemsOf(SelectClip(scene, PictureAt(scene, 0_s))).size() == 1, "a photo without the sentence of both");
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(MoveAndCloseUp{scene, 3_s, 9_s, 13_s}); }); // most is on the other
    ioDocument.Do(DeleteAndCloseUp{scene, words->GetStart(), words->GetEnd()}); // it ends between two pictures
    ExpectTimeLine(ioDocument, scene, "V | 0 Title 4 | 4 Street 8 |\nA | 4 Street 8 |\nA |\n");

    // A silent shot goes on under the sentence, too. What was heard of the harbour alone goes with its pictures.
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Sentence on two shots"));
    for (const auto& [shot, time] : {std::pair(inShots.street, 0_s), {inShots.harbour, 4_s}})
        ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, shot, 0_s, 4_s, /*sound*/ false), time);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.interview, 0_s, 6_s), 1_s);
    ioDocument.Do(GroupWithShot{film, ClipAt(film, kMediaType_Audio, 1_s)});
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.harbour, 0_s, 4_s), 4_s, /*track*/ 1);
    ioDocument.Do(DeleteShot{film, PictureAt(film, 4_s)});
    ExpectTimeLine(ioDocument, film, "V | 0 Street 8 |\nA | 1 Interview 7 |\nA |\n");
}

// The speech is finished, and locked. So a photo can lie over the end of a shot. What is left behind it would be
// silent.
void LayPhotoOverLockedSpeech(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Locked speech");
    const ITrackRef speech(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    const auto place = [&](const TickTime& time) {
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 1_s), time);
    };
    ioDocument.Do(speech->CreateSetLockedAction(true));
    for (const TickTime& time : {4_s, 5_s}) ExpectRefusal(ioDocument, [&] { place(time); });
    const ITrackItemSelectionRef harbour = TakePiece(scene, inShots.harbour, 0_s, 4_s);
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(Place{scene, Edit::kOverwrite, harbour, 4_s, 0, /*sound*/ 1}); });
    place(7_s);
    ioDocument.Do(speech->CreateSetLockedAction(false), DeleteShot{scene, PictureAt(scene, 4_s)});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Title 5 | 5 Harbour 9 |\nA | 0 Interview 4 | 5 Harbour 9 |\n");
}

// Two of the sounds belong to the street. The second one rings on under the harbour, which has one of its own.
void KeepSoundsOnPictures(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Bells");
    for (const auto& [time, length] : {std::pair(5.0, 0.4), std::pair(7.4, 1.0), std::pair(9.0, 0.4)}) {
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, TickTime(length)),
                         TickTime(time), /*track*/ 1);
        ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).back()});
    }
    const ITrackItemRef street = PictureAt(scene, 4_s);
    for (const auto& [edit, bells] : {std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, 1_s}),
                                                "4 Interview 4.4 | 6.4 Interview 7.4 | 8 Interview 8.4 |"),
                                      std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, -1_s}),
                                                "5 Interview 5.4 | 8 Interview 8.4 |"),
                                      std::pair(CreateAction(DeleteShot{scene, street}), "5 Interview 5.4 |"),
                                      std::pair(CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}),
                                                "1 Interview 1.4 | 3.4 Interview 4.4 | 9 Interview 9.4 |")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA | " + std::string(bells) + '\n'),
               "each sound on its picture, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    const ITrackItemRef bell = ClipsOn(scene, kMediaType_Audio, 1).front();
    ioDocument.Do(AddChapter(scene, 9_s), DeleteAndCloseUp{scene, 9_s, 10_s});
    Expect(DrawTimeLine(scene).ends_with("| 9 Interview 9.4 |\n"), "a bell where the chapter begins now");
    ioDocument.Undo(1);
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(RippleTrim{scene, bell, kSequenceTrimType_Tail, 3_s}); });
    ioDocument.Do(DeleteAndCloseUp{scene, TickTime(8.2), 9_s});
    Expect(DrawTimeLine(scene).ends_with("\nA | 5 Interview 5.4 | 7.4 Interview 8.2 | 8.2 Interview 8.6 |\n"),
           "one that ends where the next one rings, not\n" + DrawTimeLine(scene));
    ioDocument.Undo(1);
    const ITrackItemRef sound = ClipAt(scene, kMediaType_Audio, 4_s);
    ioDocument.Do(Trim(scene, SelectOne(sound), kSequenceTrimType_Head, TickTime(2.4)));
    Expect(ItemsOf(SelectClip(scene, sound)).size() == 4, "the street with both of its sounds");

    // A sentence goes on under a photo that lies over the street, or comes in.
    ioDocument.Do(Trim(scene, SelectOne(bell), kSequenceTrimType_Tail, 2_s));
    for (const auto& [edit, time] : {std::pair(Edit::kInsert, 5.4), {Edit::kOverwrite, 4.8}}) {
        ioDocument.Place(scene, edit, TakeStill(scene, MakeTitle("1950"), 3_s), TickTime(time));
        Expect(ClipsOn(scene, kMediaType_Audio, 1).front()->GetStart() == 5_s,
               "the sentence where it was, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
    ioDocument.Do(Move{scene, SelectClip(scene, bell), TickTime(-1.2)}, DeleteShot{scene, PictureAt(scene, 0_s)});
    Expect(bell->GetStart() == 0_s && bell->GetDuration() == TickTime(2.4),
           "all that is said from before the street on, not\n" + DrawTimeLine(scene));
}

// A name, or a cutaway, lies within the street, and is never seen over the harbour.
void KeepOnShot(Document& ioDocument, const Shots& inShots, const IMasterClipRef& inName)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Name");
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inName, 0_s, 2_s), 5_s, 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    const ITrackItemRef street = PictureAt(scene, 4_s);
    const bool isName = !Hides(ClipsOn(scene, kMediaType_Video, 1).front()); // a cutaway hides what it hid
    for (const auto& [edit, start, end] :
         {std::tuple(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, -2_s}), 5.0, 6.0),
          std::tuple(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, TickTime(2.4)}), 4.0,
                     isName ? 5.6 : 4.6),
          std::tuple(Trim(scene, SelectShot(scene, street), kSequenceTrimType_Tail, -2_s), 5.0, 6.0),
          std::tuple(Roll(scene, SelectShot(scene, street), kSequenceTrimType_Head, 2_s), 6.0, isName ? 8.0 : 7.0),
          std::tuple(CreateAction(SetSpeeds{scene, street, {{2_s, 2}}}), 4.52, isName ? 6.0 : 5.52),
          std::tuple(CreateAction(DeleteAndCloseUp{scene, TickTime(5.2), TickTime(5.6)}), 5.0, isName ? 7.0 : 6.6),
          std::tuple(CreateAction(SetSpeedFrom{scene, street, TickTime(5.4), {2_s, 0}}), 5.0, isName ? 9.0 : 7.0),
          std::tuple(CreateAction(MoveAndCloseUp{scene, TickTime(5.2), 6_s, 8_s}), isName ? 5.0 : 5.2,
                     isName ? 7.0 : 6.2),
          // A shot covers its beginning, and another one parts it. So it goes on behind them.
          std::tuple(CreateAction(Place{scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 2_s), 4_s}),
                     6.0, isName ? 8.0 : 7.0),
          std::tuple(
              CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 1_s), TickTime(5.2)}),
              6.2, isName ? 8.2 : 8.0)}) {
        ioDocument.Do(edit);
        const ITrackItemRef name = ClipsOn(scene, kMediaType_Video, 1).front();
        Expect(name->GetStart() == TickTime(start) && name->GetEnd() == TickTime(end),
               "the name on its shot, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }

    // Another one follows at once. So the first gets shorter when a word goes under it.
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inName, 0_s, 1_s), 7_s, 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).back()});
    const auto expectNames = [&](const std::vector<std::pair<double, double>>& inTimes) {
        std::vector<std::pair<double, double>> times;
        for (const ITrackItemRef& name : ClipsOn(scene, kMediaType_Video, 1))
            times.emplace_back(name->GetStart().ToSeconds(), name->GetEnd().ToSeconds());
        Expect(times == inTimes, "other names than\n" + DrawTimeLine(scene));
    };
    ioDocument.Do(DeleteAndCloseUp{scene, TickTime(5.2), TickTime(5.6)});
    expectNames({{5, 6.6}, {6.6, 7.6}});
    ioDocument.Undo(3);

    // The shot is cut under the beginning of the name, and that piece is dragged away.
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Video, 0, TickTime(5.4), true, kMediaType_Video));
    ioDocument.Do(Move{scene, SelectClip(scene, street), 8_s});
    expectNames({{5.4, isName ? 7.4 : 7.0}});
    ioDocument.Undo(2);

    // Of a piece of the shot, a copy has a piece of the name. The name ends where the other piece is dragged away.
    ioDocument.Do(ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Video, 0, 6_s, true, kMediaType_Video));
    ioDocument.Do(Paste{scene, Copy(scene, SelectClip(scene, street)), 12_s});
    expectNames({{5, 7}, {13, 14}});
    ioDocument.Do(Move{scene, SelectClip(scene, PictureAt(scene, 6_s)), 8_s});
    expectNames({{5, 6}, {13, 14}});
}

// A close-up without its sound, which belongs to the shot below.
void LayPhoto(Document& ioDocument, const ISequenceRef& inScene, const IMasterClipRef& inPicture,
              const TickTime& inFirst, const TickTime& inTime)
{
    const ITrackItemSelectionRef photo = TakePiece(inScene, inPicture, inFirst, 2_s, /*sound*/ false);
    ioDocument.Place(inScene, Edit::kOverwrite, photo, inTime, /*track*/ 1);
    ioDocument.Do(GroupWithShot{inScene, ItemsOf(photo).front()});
}

// A card lies over the cut between two faces, and stays there. What comes between them parts it.
void KeepAcrossCut(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Card");
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Tonight"), 1_s), 2_s, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Card"), 3_s), 3_s, /*track*/ 1);
    for (const ITrackItemRef& title : ClipsOn(scene, kMediaType_Video, 1)) ioDocument.Do(GroupWithShot{scene, title});
    const ITrackItemRef interview = PictureAt(scene, 0_s), street = PictureAt(scene, 4_s);
    const auto insert = [&](const TickTime& time) {
        return CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 2_s), time});
    };
    for (const auto& [edit, titles] :
         {std::pair(CreateAction(RippleTrim{scene, interview, kSequenceTrimType_Tail, TickTime(0.4)}),
                    "2 Title 3 | 4.4 Title 7.4 |"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, TickTime(3.4), TickTime(3.6)}), "2 Title 3 | 3 Title 6 |"),
          std::pair(insert(4_s), "2 Title 3 | 6 Title 9 |"), std::pair(insert(1_s), "4 Title 5 | 5 Title 8 |"),
          std::pair(CreateAction(SetSpeeds{scene, street, {{8_s, 0.5}}}), "2 Title 3 | 3 Title 8 |"),
          // The card of the copy would begin where the first title lies.
          std::pair(CreateAction(Paste{scene, Copy(scene, SelectClip(scene, street)), 3_s, Edit::kInsert}),
                    "2 Title 3 | 3 Title 5 | 7 Title 10 |")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).find("\nV | " + std::string(titles) + '\n') != std::string::npos,
               "each title on its pictures, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }

    // Two photos hide such a cut, and its words go and come back.
    for (const TickTime& time : {7_s, 9_s}) LayPhoto(ioDocument, scene, inShots.harbour, 0_s, time);
    const auto expectPhotos = [&](const std::string& photos) {
        Expect(DrawTimeLine(scene).find("| " + photos + " |\n") != std::string::npos,
               "a hidden cut, not\n" + DrawTimeLine(scene));
    };
    ioDocument.Do(insert(8_s));
    expectPhotos("7 Harbour 8 | 10 Harbour 11 | 11 Harbour 13");
    ioDocument.Undo(1);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 5_s, 9_s), 8_s);
    expectPhotos("7 Harbour 8");
    ioDocument.Undo(1);
    ioDocument.Do(DeleteAndCloseUp{scene, TickTime(8.4), TickTime(8.8)});
    expectPhotos("7 Harbour 8.6 | 8.6 Harbour 10.6");
    ioDocument.Do(RippleTrim{scene, PictureAt(scene, 8_s), kSequenceTrimType_Tail, TickTime(0.4)});
    expectPhotos("7 Harbour 9 | 9 Harbour 11");
    LayPhoto(ioDocument, scene, inShots.harbour, 0_s, 11_s);
    ioDocument.Do(insert(12_s)); // behind the film
    expectPhotos("7 Harbour 9 | 9 Harbour 11 | 11 Harbour 12");
}

// An arrow points at a frozen picture, and at no other one.
void PointAtFreeze(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Arrow");
    const ITrackItemRef street = PictureAt(scene, 4_s);
    ioDocument.Do(SetSpeedFrom{scene, street, 5_s, {2_s, 0}});
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Arrow"), 2_s), 5_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    const auto expectArrow = [&](const std::string& arrow) {
        Expect(DrawTimeLine(scene).find("\nV |" + arrow + '\n') != std::string::npos,
               "the arrow on the frozen picture, not\n" + DrawTimeLine(scene));
    };
    for (const auto& [length, arrow] : {std::pair(TickTime(1.4), " 5 Title 6.4 |"),
                                        {TickTime(0.8), " 5 Title 5.8 |"},
                                        {4_s, " 5 Title 9 |"},
                                        {0_s, ""}}) {
        std::vector<Stretch> speeds = GetSpeeds(street, 0_s, 6_s);
        speeds.at(1).length = length;
        std::erase_if(speeds, [](const Stretch& stretch) { return stretch.length == 0_s; });
        ioDocument.Do(SetSpeeds{scene, street, speeds});
        expectArrow(arrow);
        ioDocument.Undo(1);
    }
    ioDocument.Do(SetSpeedFrom{scene, street, 7_s, {2_s, 0.5}}); // it plays on slowly
    expectArrow(" 5 Title 7 |");
    ioDocument.Do(DeleteAndCloseUp{scene, TickTime(5.4), TickTime(6.4)});
    expectArrow(" 5 Title 6 |");
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Arrow"), 1_s), 1_s, /*track*/ 1);
    ioDocument.Do(SetSpeeds{scene, ClipsOn(scene, kMediaType_Video, 1).front(), {{2_s, 0.5}}}); // over speech
    expectArrow(" 1 Title 3 | 5 Title 6 |");

    const IVideoClipRef held(ClipOf(PictureAt(scene, 0_s)));
    ioDocument.Do(held->CreateSetFrameHoldAction(1), DeleteAndCloseUp{scene, 1_s, 2_s});
    Expect(ClipOf(PictureAt(scene, 1_s))->GetInPoint() == ClipOf(PictureAt(scene, 0_s))->GetInPoint(),
           "the same picture on both sides of a cut");

    // The middle of a shot is held, and its sound goes on. Its arrow ends when it moves again.
    const ISequenceRef replay = CutThreeShots(ioDocument, inShots, u"Replay");
    for (const TickTime& time : {5_s, 7_s})
        ioDocument.Do(ISequenceEditorRef(replay)->CreateRazorTrackAction(kMediaType_Video, 0, time, /*linked*/ true,
                                                                         kMediaType_Video));
    ioDocument.Place(replay, Edit::kOverwrite, TakeStill(replay, MakeTitle("Arrow"), 2_s), 5_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{replay, ClipsOn(replay, kMediaType_Video, 1).front()},
                  IVideoClipRef(ClipOf(PictureAt(replay, 5_s)))->CreateSetFrameHoldAction(1));
    Try(ioDocument, replay, Roll(replay, SelectShot(replay, PictureAt(replay, 5_s)), kSequenceTrimType_Tail, -1_s),
        "\nV | 5 Title 6 |\n");

    // A subtitle begins when the picture moves again.
    const ISequenceRef talk = CutThreeShots(ioDocument, inShots, u"After a freeze");
    ioDocument.Do(SetSpeedFrom{talk, PictureAt(talk, 4_s), 6_s, {2_s, 0}});
    ioDocument.Do(
        ISequenceEditorRef(talk)->CreateRazorTrackAction(kMediaType_Video, 0, 8_s, /*linked*/ true, kMediaType_Video));
    ioDocument.Place(talk, Edit::kOverwrite, TakeStill(talk, MakeTitle("Look"), 2_s), 8_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{talk, ClipsOn(talk, kMediaType_Video, 1).front()});
    MuteTitles(ioDocument, talk, 1);
    Try(ioDocument, talk, CreateAction(DeleteAndCloseUp{talk, 4_s, 5_s}), "\nV | 7 Title 9 |\n");
}

// A click takes the name alone. Dragged to the harbour, it belongs to that, or to its half when that is cut in two.
void DragName(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Dragged name");
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Ada"), 1_s), 5_s, 1);
    const ITrackItemRef name = ClipsOn(scene, kMediaType_Video, 1).front();
    ioDocument.Do(GroupWithShot{scene, name});
    ioDocument.Do(Move{scene, SelectClip(scene, name), 4_s});
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 4_s)});
    ioDocument.Do(ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Video, 0, 7_s, true, kMediaType_Video));
    ioDocument.Do(Move{scene, SelectClip(scene, PictureAt(scene, 7_s)), 1_s});
    ioDocument.Do(Paste{scene, Copy(scene, SelectClip(scene, PictureAt(scene, 4_s))), 0_s});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Harbour 3 | 3 Interview 4 | 4 Harbour 7 | 8 Harbour 9 |\nV | 1 Title 2 | 5 Title 6 |\n"
                   "A | 0 Harbour 3 | 3 Interview 4 | 4 Harbour 7 | 8 Harbour 9 |\n");
}

// The street is a single word on a track of its own, under which the harbour is already heard.
void CutAroundWord(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Word");
    ioDocument.Do(DeleteAndCloseUp{scene, 4_s, 8_s});
    ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 1_s), 4_s);
    ioDocument.Do(Move{scene, SelectOne(ClipAt(scene, kMediaType_Audio, 4_s)), 0_s, 0, 1});
    const ITrackItemRef harbour = PictureAt(scene, 5_s);
    const ITrackItemSelectionRef sound = SelectOne(ClipAt(scene, kMediaType_Audio, 5_s));
    ioDocument.Do(Trim(scene, sound, kSequenceTrimType_Head, -9_s)); // as far as the interview
    ioDocument.Do(RippleTrim{scene, harbour, kSequenceTrimType_Head, 1_s});
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Street 5 | 5 Harbour 8 |\n"
                   "A | 0 Interview 4 | 4 Harbour 8 |\nA | 4 Street 5 |\n");
    ioDocument.Do(Roll(scene, SelectShot(scene, harbour), kSequenceTrimType_Head, TickTime(0.4)));
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 4 | 4 Street 5.4 | 5.4 Harbour 8 |\n"
                   "A | 0 Interview 4 | 4.4 Harbour 8 |\nA | 4 Street 5.4 |\n");
    ioDocument.Undo(1);
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 4_s)});
    ExpectTimeLine(ioDocument, scene, "V | 0 Interview 4 | 4 Harbour 8 |\nA | 0 Interview 4 | 4 Harbour 8 |\nA |\n");
    const auto slip = [&] { ioDocument.Do(Slip(scene, SelectShot(scene, harbour), 9_s)); };
    slip(); // as far as the footage goes
    ExpectRefusal(ioDocument, slip);
}

// Another camera shows one sentence of the street. Whatever the user does, the lips fit the words.
void KeepAngleInStep(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Angle");
    const ISequenceEditorRef editor(scene);
    const ITrackItemSelectionRef piece = TakePiece(scene, inShots.interview, 5_s, 7_s, /*sound*/ false);
    ioDocument.Place(scene, Edit::kOverwrite, piece, 5_s, 1);
    for (const TickTime& time : {5_s, 7_s})
        ioDocument.Do(editor->CreateRazorTrackAction(kMediaType_Video, 0, time, true, kMediaType_Video));
    const ITrackItemRef street = PictureAt(scene, 5_s);
    ioDocument.Do(LinkRecording{scene, street, ClipsOn(scene, kMediaType_Video, 1).front()});
    const auto getLag = [&](const ITrackItemRef& angle, const TickTime& time) {
        return GetSourceTime(IClipTrackItemRef(angle), time) -
               GetSourceTime(IClipTrackItemRef(ClipAt(scene, kMediaType_Audio, time)), time);
    };
    const TickTime lag = getLag(ClipsOn(scene, kMediaType_Video, 1).front(), 5_s);
    for (const auto& [edit, count] :
         {std::pair(CreateAction(DeleteAndCloseUp{scene, TickTime(5.4), TickTime(5.8)}), 2),
          std::pair(CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 1_s), 6_s}), 2),
          std::pair(CreateAction(Place{scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 1_s), 5_s}), 1),
          std::pair(CreateAction(MoveAndCloseUp{scene, 6_s, 8_s, 0_s}), 2),
          std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, 1_s}), 1),
          std::pair(CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, TickTime(-0.4)}), 1),
          std::pair(Slip(scene, SelectShot(scene, street), TickTime(0.4)), 1),
          std::pair(CreateAction(SetSpeedFrom{scene, street, 6_s, {1_s, 0.5}}), 1),
          std::pair(CreateAction(SetSpeeds{scene, street, {{1_s, 2}}}), 1)}) {
        ioDocument.Do(edit);
        const ITrackItemGroup::Items angles = ClipsOn(scene, kMediaType_Video, 1);
        Expect(int(angles.size()) == count, "the other angle, not\n" + DrawTimeLine(scene));
        for (const ITrackItemRef& angle : angles)
            for (const TickTime& time : {angle->GetStart(), angle->GetEnd() - TickTime(1, kVideoRate)})
                Expect(std::abs((getLag(angle, time) - lag).ToSeconds()) < 0.001, "lips that fit the words");
        ioDocument.Undo(1);
    }
    Try(ioDocument, scene, // a photo covers the angle alone
        CreateAction(Place{scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 1_s), 5_s, /*track*/ 1}),
        "V | 0 Interview 4 | 4 Street 5 | 5 Street 7 | 7 Street 8 | 8 Harbour 12 |\n"
        "V | 5 Title 6 | 6 Interview 7 |\n");
    ioDocument.Do(SetSpeeds{scene, ClipsOn(scene, kMediaType_Video, 1).front(), {{1_s, 2}}}); // clicked at the angle
    ExpectPictures(scene, "0 Interview 4 | 4 Street 5 | 5 Street 6 | 6 Street 7 | 7 Harbour 11 |");
    ioDocument.Undo(1);
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Do(Replace{scene, street, inShots.harbour}); }); // it would be seen in both
    ioDocument.Do(Roll(scene, SelectShot(scene, PictureAt(scene, 4_s)), kSequenceTrimType_Tail, 1_s));
    ioDocument.Do(Roll(scene, SelectShot(scene, street), kSequenceTrimType_Tail, TickTime(0.4)));
    ioDocument.Do(Roll(scene, SelectOne(street), kSequenceTrimType_Tail, TickTime(0.2)));
    const ITrackItemRef angle = ClipsOn(scene, kMediaType_Video, 1).front();
    Expect(angle->GetStart() == 6_s && angle->GetEnd() == TickTime(7.6), "the other angle as long as its shot");
    ioDocument.Do(Trim(scene, SelectOne(angle), kSequenceTrimType_Tail, -1_s));
    ioDocument.Do(Trim(scene, SelectOne(angle), kSequenceTrimType_Tail, 2_s));
    Expect(angle->GetEnd() == TickTime(8.6), "an angle as long as he drags it");
}

// The voice is finished. A shot is laid to it without its sound, and a take comes in place of a storyboard panel.
void LayPicturesToVoice(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Puppets"));
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 7_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Panel 1"), 3_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 4_s, false), 3_s);
    const ITrackItemRef panel = PictureAt(scene, 0_s);
    ioDocument.Do(Replace{scene, panel, inShots.street, 2_s});
    Expect(FootageOf(panel) == inShots.street && GetSourceTime(IClipTrackItemRef(panel), 1_s) == 3_s,
           "the take from its mark on");
    ExpectTimeLine(ioDocument, scene, "V | 0 Title 3 | 3 Harbour 7 |\nA | 0 Interview 7 |\n");
    const ITrackItemRef voice = ClipAt(scene, kMediaType_Audio, 0_s);
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Audio, 0, 3_s, /*linked*/ true, kMediaType_Video));
    ioDocument.Do(GroupWithShot{scene, voice}, GroupWithShot{scene, ClipAt(scene, kMediaType_Audio, 3_s)});
    Try(ioDocument, scene, Roll(scene, SelectShot(scene, panel), kSequenceTrimType_Tail, 1_s),
        "V | 0 Title 4 | 4 Harbour 7 |\nA | 0 Interview 3 | 3 Interview 7 |\n");
    ioDocument.Undo(2);
    ioDocument.Do(Trim(scene, SelectOne(voice), kSequenceTrimType_Tail, -5_s), SetSpeeds{scene, voice, {{1_s, 2}}});
    ExpectTimeLine(ioDocument, scene, "V | 0 Title 3 | 3 Harbour 7 |\nA | 0 Interview 1 |\n");
}

// The action begins a second later in the other take. The shot begins there, too, and its note and its fade stay on it.
void SwapLaterTake(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Takes");
    const ITrackItemRef shot = PictureAt(scene, 0_s);
    const IComponentParamRef opacity = OpacityOf(shot);
    const auto getMarkers = [&] { return IMarkerOwnerRef(ClipOf(shot))->GetMarkers(); };
    ioDocument.Do(getMarkers()->CreateAddMarkerAction(MarkerFactory::CreateMarker(u"Look", 3_s, 0_s, 1.0, 10_s, {})));
    ioDocument.Do(Animate(shot, opacity, {{0_s, 0}, {4_s, 100}}));
    const auto getNoteAndLevel = [&] {
        std::vector<IMarkerRef> notes;
        getMarkers()->GetMarkers(notes);
        MF::Keyframe<float> level;
        opacity->GetValueAtTime(ClipOf(shot)->GetTimeTransform()->MapTime(1_s, false), nullptr, &level);
        return std::pair(notes.at(0)->GetTime() - ClipOf(shot)->GetInPoint(), level.GetValue());
    };
    const auto getSourceTimes = [&](const TickTime& offset) {
        std::vector<TickTime> times;
        for (const ITrackItemRef& item : ItemsOf(SelectShot(scene, shot)))
            for (const TickTime& time : {TickTime(0.5), 1_s, TickTime(2.5), 3_s})
                times.push_back(GetSourceTime(IClipTrackItemRef(item), time) + offset);
        return times;
    };
    const std::vector<Stretch> noCurve, ramp = {{1_s, 1}, {1_s, {}}, {1_s, 0.5}, {1_s, 0}};
    struct Case {
        double speed;
        bool isBackwards;
        std::vector<Stretch> stretches;
    };
    for (const auto& [speed, isBackwards, stretches] :
         {Case{1, false, noCurve}, Case{0.5, true, noCurve}, Case{1, false, ramp}}) {
        const ICompoundActionRef prepare = CreateCompoundAction();
        if (!stretches.empty()) prepare->AddAction(CreateAction(SetSpeeds{scene, shot, stretches}));
        for (const ITrackItemRef& item : ItemsOf(SelectShot(scene, shot))) {
            prepare->AddAction(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(speed));
            prepare->AddAction(ClipOf(item)->CreateSetPlayBackwardsAction(isBackwards));
        }
        ioDocument.Do(IActionRef(prepare));
        const auto before = getNoteAndLevel();
        const std::vector<TickTime> later = getSourceTimes(1_s);
        ioDocument.Do(Replace{scene, shot, inShots.street, 1_s});
        Expect(getSourceTimes(0_s) == later, "picture and sound of a second later");
        Expect(getNoteAndLevel() == before, "the note and the fade where they were");
        ioDocument.Undo(1);
        Expect(getNoteAndLevel() == before && getSourceTimes(1_s) == later, "the old take");
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(Replace{scene, shot, inShots.street, 60_s}); });
        ioDocument.Undo(1);
    }
}

// Music lies on the second track. A cutaway covers another one, and its sound that of this one.
void PlaceCutaways(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Cutaways");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 9_s), 1_s, /*track*/ 1);
    const auto place = [&](const IMasterClipRef& clip, const TickTime& time, const TickTime& length, int soundTrack) {
        const ITrackItemSelectionRef piece = TakePiece(scene, clip, 0_s, length);
        ioDocument.Do(Place{scene, Edit::kOverwrite, piece, time, /*track*/ 1, soundTrack});
    };
    for (const int speechOrMusic : {0, 1})
        ExpectRefusal(ioDocument, [&] { place(inShots.street, 2_s, 4_s, speechOrMusic); });
    place(inShots.street, 2_s, 4_s, 2);
    place(inShots.harbour, 3_s, 2_s, 2);
    Expect(DrawTimeLine(scene).ends_with("\nA | 1 Interview 10 |\nA | 2 Street 3 | 3 Harbour 5 | 5 Street 6 |\n"),
           "whole music, not\n" + DrawTimeLine(scene));
}

// What no edit of a shot may disturb. Each shot has a note, which says on what picture it stands.
void ExpectInOrder(const ISequenceRef& inFilm)
{
    std::vector<IMarkerRef> notes;
    IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkers(notes);
    for (const IMarkerRef& note : notes)
        Expect(note->GetComments() == ORX::MakeString(WhatIsSeen(inFilm, note->GetTime())), "each note on its picture");
    const ITrackItemGroup::Items pictures = ClipsOn(inFilm, kMediaType_Video, 0);
    Expect(notes.size() == pictures.size(), "the notes of all shots");
    for (const ITrackItemRef& title : ClipsOn(inFilm, kMediaType_Video, 1))
        Expect(WhatIsSeen(inFilm, title->GetStart()) == "Street 1" && title->GetDuration() == 2_s, "the whole title");
    for (const ITrackItemRef& picture : pictures)
        for (const ITrackItemRef& item : ItemsOf(SelectShot(inFilm, picture))) {
            const TickTime time = picture->GetStart() + 1_s;
            const TickTime lag =
                GetSourceTime(IClipTrackItemRef(item), time) - GetSourceTime(IClipTrackItemRef(picture), time);
            Expect(std::abs(lag.ToSeconds()) < 0.02, "sound in step with its picture"); // half a picture
        }
    const auto music = ClipsOn(inFilm, kMediaType_Audio, 1), voice = ClipsOn(inFilm, kMediaType_Audio, 2);
    Expect(music.size() == 1, "the music in one piece");
    Expect(voice.size() == 1 && voice.front()->GetEnd() == 10_s, "the locked voice in its place");
}

// The first shot has the sounds of two files.
void SwapTake(Document& ioDocument, const ISequenceRef& inFilm, const UTF16String& inFolder)
{
    const IMasterClipRef take =
        ImportWithRecorder(ioDocument, inFolder + kStreet.fileName, inFolder + kInterview.fileName);
    ioDocument.Do(Replace{inFilm, PictureAt(inFilm, 0_s), take});
    const IAudioClipRef sound(ClipOf(ClipAt(inFilm, kMediaType_Audio, 0_s)));
    for (const ORX::UInt32 channel : {0, 1}) {
        IContentRef file;
        ORX::UInt64 channelOfFile = 0;
        sound->GetSecondaryContent(file, channel, channelOfFile);
        Expect(file == take->GetClip(kMediaType_Audio, channel)->GetContent(), "both files of the other take");
    }
    ioDocument.Undo(1);
}

// One of the tracks is finished, and locked. So words would be out of step, or the title would lie on another face.
void LockTrack(Document& ioDocument, const ISequenceRef& inFilm, const Guid& inMediaType, ORX::UInt64 inTrack)
{
    const ITrackRef track(inFilm->GetTrackGroup(inMediaType)->GetClipTrack(inTrack));
    ioDocument.Do(track->CreateSetLockedAction(true));
    const std::string before = DrawTimeLine(inFilm);
    const ITrackItemRef shot = PictureAt(inFilm, 8_s), titled = PictureAt(inFilm, 16_s);
    for (const IActionRef& edit :
         {CreateAction(RippleTrim{inFilm, shot, kSequenceTrimType_Tail, -1_s}),
          CreateAction(SetSpeeds{inFilm, shot, {{2_s, 2}}}), CreateAction(MoveAndCloseUp{inFilm, 8_s, 12_s, 0_s}),
          CreateAction(DeleteShot{inFilm, shot}),
          CreateAction(Place{inFilm, Edit::kOverwrite, TakePiece(inFilm, FootageOf(shot), 0_s, 4_s), 16_s})})
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(edit); });
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Do(Trim(inFilm, SelectShot(inFilm, titled), kSequenceTrimType_Tail, -1_s)); });
    Expect(DrawTimeLine(inFilm) == before, "the film as it was");
    ioDocument.Undo(1);
}

// The export of a scene plays in its place, and shows the same piece.
void PlayExport(Document& ioDocument, const ISequenceRef& inFilm, const UTF16String& inPath)
{
    const ITrackItemRef shot = PictureAt(inFilm, 12_s);
    const ISequenceRef scene = MasterClipUtils::GetSequence(FootageOf(shot));
    RenderPreviews(scene);
    Player player(MixOf(scene), 0_s, scene->GetEnd(), Player::Mode::kExport);
    ExpectSuccess(player.WriteWave(inPath), "an export");

    const TickTime in = ClipOf(shot)->GetInPoint();
    const IMasterClipRef file = ioDocument.Import(inPath);
    ioDocument.Do(Replace{inFilm, shot, file});
    Expect(FootageOf(shot) == file && ClipOf(shot)->GetInPoint() == in, "the same piece of the export");
}

// The edits above, on a film as editors have it.
void EditOrdinaryFilm(Document& ioDocument, const UTF16String& inFolder)
{
    const ISequenceRef film = CutOrdinaryFilm(ioDocument, inFolder);
    for (const double time : {1.5, 5.5, 9.5, 12.5, 17.5, 21.5, 25.5})
        ioDocument.Do(AddNote(film, TickTime(time), ORX::MakeString(WhatIsSeen(film, TickTime(time)))));
    const std::string before = DrawTimeLine(film);
    const auto play = [&](const std::string& pictures, const std::function<void()>& edit) {
        edit();
        ExpectPictures(film, pictures);
        ExpectInOrder(film);
        ioDocument.Undo(1);
        Expect(DrawTimeLine(film) == before, "the film before the edit");
    };

    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Street 19 | 19 Harbour 23 | 23 Street 27 |",
         [&] { ioDocument.Do(RippleTrim{film, PictureAt(film, 16_s), kSequenceTrimType_Tail, -1_s}); });
    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Street 19 | 19 Harbour 23 | 23 Street 27 |",
         [&] { ioDocument.Do(RippleTrim{film, PictureAt(film, 16_s), kSequenceTrimType_Head, 1_s}); });
    play("0 Interview 4 | 4 Street 6 | 6 Harbour 10 | 10 Old scene 14 | 14 Street 18 | 18 Harbour 22 | 22 Street 26 |",
         [&] { ioDocument.Do(SetSpeeds{film, PictureAt(film, 4_s), {{2_s, 2}}}); });
    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Harbour 20 | 20 Street 24 | 24 Street 28 |",
         [&] { ioDocument.Do(MoveAndCloseUp{film, 20_s, 24_s, 16_s}); });
    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Harbour 20 | 20 Street 24 |",
         [&] { ioDocument.Do(DeleteShot{film, PictureAt(film, 16_s)}); });
    play("0 Interview 4 | 4 Street 8 | 8 Old scene 12 | 12 Street 16 | 16 Harbour 20 | 20 Street 24 |",
         [&] { ioDocument.Do(DeleteShot{film, PictureAt(film, 8_s)}); });
    play("0 Street 5 | 5 Harbour 9 | 9 Old scene 13 | 13 Street 17 | 17 Harbour 21 | 21 Street 25 |",
         [&] { ioDocument.Do(DeleteShot{film, PictureAt(film, 0_s)}); });
    play("0 Street 5 | 5 Interview 9 | 9 Harbour 13 | 13 Old scene 17 | 17 Street 21 | 21 Harbour 25 | 25 Street 29 |",
         [&] { ioDocument.Do(MoveAndCloseUp{film, 0_s, 4_s, 8_s}); });
    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Street 20 | 20 Harbour 24 | 24 Street 28 |",
         [&] { ioDocument.Do(Replace{film, PictureAt(film, 12_s), FootageOf(PictureAt(film, 12_s))->Clone()}); });
    SwapTake(ioDocument, film, inFolder);
    for (const auto& [type, track] : {std::pair(kMediaType_Video, 0), {kMediaType_Video, 1}, {kMediaType_Audio, 0}})
        LockTrack(ioDocument, film, type, track);

    const IMasterClipRef street = FootageOf(PictureAt(film, 4_s));
    ioDocument.Place(film, Edit::kInsert, TakePiece(film, street, 0_s, 2_s), 4_s);
    ioDocument.Place(film, Edit::kInsert, TakePiece(film, street, 0_s, 2_s), 19_s);
    Expect(
        DrawTimeLine(film).ends_with("A | 0 Interview 4 | 4 Street 6 | 6 Street 11 | 11 Harbour 16 | 16 Old scene 19 |"
                                     " 19 Street 21 | 21 Street 25 | 25 Harbour 29 | 29 Street 33 |\n"
                                     "A | 16 Interview 26 |\nA | 0 Harbour 10 |\n"),
        "straight cuts at both inserts, and whole music, not\n" + DrawTimeLine(film));
    ioDocument.Undo(2);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, street, 0_s, 4_s), 4_s);
    Expect(DrawTimeLine(film).find("A | 0 Interview 4 | 4 Street 8 | 8 Harbour 13 |") != std::string::npos,
           "no early or late word of the shot that is gone, not\n" + DrawTimeLine(film));
    ioDocument.Undo(1);

    // The harbour is heard on under the scene, the start of which goes with it.
    const TickTime end(12.4);
    for (const auto& [edit, sound] :
         {std::pair(CreateAction(Place{film, Edit::kOverwrite, TakePiece(film, street, 0_s, end - 8_s), 8_s}),
                    " 8 Street 12.4 | 12.4 Old scene 16 |"),
          std::pair(CreateAction(DeleteAndCloseUp{film, 8_s, end}), " 8 Old scene 11.6 |")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(film).find("A | 0 Interview 3 | 3 Street 8 |" + std::string(sound)) != std::string::npos,
               "no late word of the harbour, not\n" + DrawTimeLine(film));
        ioDocument.Undo(1);
    }
    ioDocument.Do(Trim(film, SelectShot(film, PictureAt(film, 12_s)), kSequenceTrimType_Head, 1_s));
    Expect(ClipAt(film, kMediaType_Audio, 13_s)->GetStart() == 13_s, "all words of the pictures that stay");
    ioDocument.Undo(1);

    // All that the street says is heard under the interview. That is so before the edit, too.
    ioDocument.Do(Roll(film, SelectOne(ClipAt(film, kMediaType_Audio, 8_s)), kSequenceTrimType_Head, TickTime(-3.6)));
    const ITrackItemRef shot = PictureAt(film, 4_s);
    for (const auto& trim : {Trim(film, SelectShot(film, shot), kSequenceTrimType_Head, 1_s),
                             Roll(film, SelectShot(film, shot), kSequenceTrimType_Head, 1_s)})
        Try(ioDocument, film, trim, "| 4 Street 4.4 | 4.4 Harbour 13 |");
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(RippleTrim{film, shot, kSequenceTrimType_Head, 1_s}); });
    ioDocument.Undo(1);

    // The street is in a group with its title, and heard early, where something is inserted.
    ioDocument.Do(Roll(film, SelectOne(ClipAt(film, kMediaType_Audio, 16_s)), kSequenceTrimType_Head, -1_s));
    ioDocument.Place(film, Edit::kInsert, TakePiece(film, street, 0_s, 2_s), TickTime(15.4));
    Expect(ClipAt(film, kMediaType_Audio, 18_s)->GetStart() == TickTime(17.4), "the rest of the early sound");
    ioDocument.Undo(2);

    // Its sound begins a second earlier. Where the copy comes to, somebody else still speaks then.
    ioDocument.Do(Paste{film, Copy(film, SelectClip(film, PictureAt(film, 4_s))), 28_s});
    Expect(PictureAt(film, 28_s)->GetStart() == 28_s && ClipAt(film, kMediaType_Audio, 28_s)->GetStart() == 28_s,
           "a copy that is heard with its picture");
    ioDocument.Undo(1);

    Expect(GetSourceTime(IClipTrackItemRef(PictureAt(film, 24_s)), 24_s) >= TickTime(7, kFrameRate_Film24),
           "no picture before the mark");
    Expect(ItemsOf(Copy(film, SelectClip(film, ClipsOn(film, kMediaType_Audio, 2).front()))).size() == 1,
           "a copy of the locked voice");
    PlayExport(ioDocument, film, inFolder + u"Old scene.wav");
}

// A silent replay lies over the street, whose second recorder is linked with it. Its edges cover and uncover what is
// said, and a face always has its own words.
void PullEdgesOfReplay(Document& ioDocument, const Shots& inShots)
{
    constexpr auto head = kSequenceTrimType_Head, tail = kSequenceTrimType_Tail;
    const TickTime way(0.4);
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Replay");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 4_s), 4_s, /*track*/ 1);
    ioDocument.Do(LinkRecording{scene, PictureAt(scene, 4_s), ClipsOn(scene, kMediaType_Audio, 1).front()});
    const auto play = [&](const IActionRef& edit, const std::string& pictures, const std::string& sound,
                          const std::string& recorder) {
        ioDocument.Do(edit);
        ExpectTimeLine(ioDocument, scene,
                       "V | 0 Interview 4 | 4 Street " + pictures + "\nA | 0 Interview 4 | 4 Street " + sound +
                           "\nA | 4 Interview " + recorder + '\n');
        ioDocument.Undo(1);
    };
    const auto placeReplay = [&](const TickTime& time) {
        ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 3_s, 4_s, /*sound*/ false), time);
        return std::pair(PictureAt(scene, 4_s), PictureAt(scene, time));
    };

    const auto [street, replay] = placeReplay(5_s); // the street goes on behind it
    play(Roll(scene, SelectShot(scene, replay), tail, way), "5 | 5 Harbour 6.4 | 6.4 Street 8 | 8 Harbour 12 |",
         "6 | 6 Street 8 | 8 Harbour 12 |", "6 | 6 Interview 8 |");
    play(Roll(scene, SelectShot(scene, replay), tail, -way), "5 | 5 Harbour 5.6 | 5.6 Street 8 | 8 Harbour 12 |",
         "5.6 | 5.6 Street 8 | 8 Harbour 12 |", "5.6 | 5.6 Interview 8 |");
    for (const auto& [side, wish] : {std::pair(tail, -way), {head, way}, {tail, way}}) // words would go, or pause
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(RippleTrim{scene, replay, side, wish}); });
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(RippleTrim{scene, street, tail, -way}); });
    play(Trim(scene, SelectShot(scene, street), tail, -way), "4.6 | 5 Harbour 6 | 6 Street 8 | 8 Harbour 12 |",
         "6 | 6 Street 8 | 8 Harbour 12 |", "6 | 6 Interview 8 |");
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), way, 0.5f);
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateAddTransitionAction(dissolve, 0, 6_s, /*one-sided*/ false, kMediaType_Video));
    play(Roll(scene, SelectShot(scene, replay), tail, way),
         "5 | 5 Harbour 6.4 | 6.4 Street 8 | 8 Harbour 12 | (6.2 Dissolve 6.6)", "6 | 6 Street 8 | 8 Harbour 12 |",
         "6 | 6 Interview 8 |");
    ioDocument.Undo(2);

    const auto [before, last] = placeReplay(7_s); // another face follows
    play(Roll(scene, SelectShot(scene, before), tail, way), "7.4 | 7.4 Harbour 8 | 8 Harbour 12 |",
         "8 | 8 Harbour 12 |", "8 |");
    play(Roll(scene, SelectShot(scene, last), tail, -way), "7 | 7 Harbour 7.6 | 7.6 Harbour 12 |",
         "7.6 | 7.6 Harbour 12 |", "7.6 |");
}

// At 29.97 pictures a second a picture can begin between two samples, and what belongs to it begins there, too.
void RollBetweenSamples(Document& ioDocument, const Shots& inShots)
{
    constexpr FrameRate kRate = kFrameRate_VideoNTSC;
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Samples", kRate));
    const TickTime cut(100, kRate), way(12, kRate);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, cut + way), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 1_s, 4_s), cut);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 1_s, 4_s), cut, /*track*/ 1);
    const ITrackItemRef street = PictureAt(scene, cut), recorder = ClipsOn(scene, kMediaType_Audio, 1).front();
    ioDocument.Do(LinkRecording{scene, street, recorder});
    ioDocument.Do(Roll(scene, SelectShot(scene, street), kSequenceTrimType_Head, way));
    Expect(street->GetStart() == cut + way && recorder->GetStart() == cut + way,
           "a recorder that begins with its shot");
    const ITrackItemRef sound = ClipAt(scene, kMediaType_Audio, 5_s); // it is heard before its picture, on both tracks
    ioDocument.Do(Roll(scene, SelectOne(sound), kSequenceTrimType_Head, -way));
    const TickTime lag = recorder->GetStart() - sound->GetStart();
    Expect(sound->GetStart() < street->GetStart() && std::abs(lag.ToSeconds()) < 0.001, "a recorder beside the sound");
}

// A name lies on the first words of the street. As long as there is enough of the street, it has its name.
void KeepName(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Name");
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Ada"), 2_s), TickTime(4.4), /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    const ITrackItemRef interview = PictureAt(scene, 0_s), street = PictureAt(scene, 4_s);
    for (const auto& [edit, name] :
         {std::pair(CreateAction(DeleteAndCloseUp{scene, 4_s, 7_s}), " 4 Title 5 |"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 3_s, 6_s}), " 3 Title 5 |"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 3_s, TickTime(5.8)}), " 3 Title 5 |"),
          std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, TickTime(1.8)}), " 4 Title 6 |"),
          std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, 3_s}), " 4 Title 5 |"),
          std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, -1_s}), " 5.4 Title 7.4 |"),
          std::pair(Roll(scene, SelectShot(scene, interview), kSequenceTrimType_Tail, 2_s), " 6 Title 8 |"),
          std::pair(Roll(scene, SelectShot(scene, interview), kSequenceTrimType_Tail, 3_s), " 7 Title 8 |"),
          std::pair(CreateAction(DeleteShot{scene, street}), "")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).find("\nV |" + std::string(name) + '\n') != std::string::npos,
               "the name of the street, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }

    // With a ding it tells of a moment, and goes with that.
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, TickTime(0.4)), TickTime(4.4),
                     /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, 3_s}), "\nV |\n");
    ioDocument.Undo(2);

    // The end of the street becomes another shot, which has no name.
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Video, 0, 6_s, /*linked*/ true, kMediaType_Video));
    ioDocument.Do(Replace{scene, PictureAt(scene, 7_s), inShots.harbour}, DeleteShot{scene, street});
    Expect(ClipsOn(scene, kMediaType_Video, 1).empty(), "no name on another shot");

    // Two people speak in one recording. The name of one is never seen on the other.
    const ISequenceRef talk = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Talk"));
    for (const TickTime& time : {0_s, 3_s, 6_s})
        ioDocument.Place(talk, Edit::kOverwrite, TakePiece(talk, inShots.street, time, time + 3_s), time);
    for (const TickTime& time : {TickTime(0.4), TickTime(3.4)}) {
        ioDocument.Place(talk, Edit::kOverwrite, TakeStill(talk, MakeTitle("Ada"), 2_s), time, /*track*/ 1);
        ioDocument.Do(GroupWithShot{talk, ClipsOn(talk, kMediaType_Video, 1).back()});
    }
    Try(ioDocument, talk, CreateAction(DeleteShot{talk, PictureAt(talk, 4_s)}), "\nV | 0.4 Title 2.4 |\n");
    Try(ioDocument, talk, CreateAction(DeleteAndCloseUp{talk, 3_s, 5_s}), "\nV | 0.4 Title 2.4 | 3 Title 4 |\n");

    // What hides a face does so on both sides of a shot that comes in.
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 3_s), TickTime(0.4), /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 1_s), 2_s);
    Expect(DrawTimeLine(scene).find("\nV | 0.4 Street 2 | 3 Street 4.4 |\n") != std::string::npos,
           "a hidden face, not\n" + DrawTimeLine(scene));
}

// One song fades into the next, and that ends under the first words of the harbour.
void FadeSongs(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Songs");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 2_s), 0_s, /*track*/ 3);
    Expect(DrawTimeLine(scene).ends_with("\nA |\nA |\nA | 0 Harbour 2 |\n"), "the third track, with those below it");
    ioDocument.Undo(1);

    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 1_s, 5_s), 0_s, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.street, 1_s, 7_s), 4_s, /*track*/ 1);
    const auto fade = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(), 1_s, 0.5f);
    ioDocument.Do(ISequenceEditorRef(scene)->CreateAddTransitionAction(fade, /*track*/ 1, 4_s, /*one-sided*/ false,
                                                                       kMediaType_Audio));
    const ITrackItemRef interview = PictureAt(scene, 0_s), street = PictureAt(scene, 4_s);
    for (const auto& [edit, music] :
         {std::pair(CreateAction(DeleteAndCloseUp{scene, 0_s, 2_s}),
                    "0 Interview 2 | 2 Street 8 | (1.5 Crossfade 2.5)"),
          std::pair(CreateAction(RippleTrim{scene, interview, kSequenceTrimType_Head, 1_s}),
                    "0 Interview 3 | 3 Street 9 | (2.5 Crossfade 3.5)"),
          std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, -2_s}),
                    "0 Interview 4 | 4 Street 8 | (3.5 Crossfade 4.5)"),
          std::pair(CreateAction(DeleteShot{scene, street}), "0 Interview 4 | 4 Street 6 | (3.5 Crossfade 4.5)")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with("\nA | " + std::string(music) + '\n'),
               "the songs on their pictures, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }

    // Songs lie on samples, and pictures at this rate do not.
    const FrameRate rate = kFrameRate_VideoNTSC;
    const ISequenceRef show = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Slide show", rate));
    const auto at = [&](int picture) { return TickTime(picture, rate); };
    for (const int picture : {0, 22, 44, 66})
        ioDocument.Place(show, Edit::kOverwrite, TakeStill(show, MakeTitle("1950"), at(22)), at(picture));
    for (const auto& [song, time] : {std::pair(inShots.interview, at(0)), {inShots.street, at(44)}})
        ioDocument.Place(show, Edit::kOverwrite, TakeSound(show, song, 1_s, 1_s + at(44)), time, /*track*/ 1);
    const auto next = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(), TickTime(0.4), 0.5f);
    ioDocument.Do(ISequenceEditorRef(show)->CreateAddTransitionAction(next, /*track*/ 1, at(44), /*one-sided*/ false,
                                                                      kMediaType_Audio));
    Expect(DrawTimeLine(show).find("Crossfade") != std::string::npos, "a fade to begin with");
    for (const int picture : {0, 22}) {
        ioDocument.Do(DeleteShot{show, PictureAt(show, at(picture))});
        Expect(DrawTimeLine(show).find("Crossfade") != std::string::npos,
               "songs that still fade into each other, not\n" + DrawTimeLine(show));
        ioDocument.Undo(1);
    }
}

// A voice tells over photos and work with noise. They can change places. But nobody comes to talk into it: neither when
// a stopped picture goes on, nor because a voice was laid before its pictures.
void TellOverWork(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Work"));
    const auto takePhoto = [&] { return TakeStill(scene, MakeTitle("1950"), 2_s); };
    const ITrackItemSelectionRef told = TakeSound(scene, inShots.interview, 0_s, 5_s);
    ioDocument.Place(scene, Edit::kOverwrite, told, TickTime(1.5), /*track*/ 1);
    const ITrackItemRef voice = ItemsOf(told).front();
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(GroupWithShot{scene, voice}); });
    for (const TickTime& time : {0_s, 2_s, 6_s}) ioDocument.Place(scene, Edit::kOverwrite, takePhoto(), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 3_s, 5_s), 4_s);
    ioDocument.Do(GroupWithShot{scene, voice});
    for (const TickTime& time : {0_s, 2_s}) // it stays over both that change places
        Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, time, time + 2_s, time + 4_s}),
            "\nA | 1.5 Interview 6.5 |\n");
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1960"), 1_s), 8_s);
    ioDocument.Do(MoveAndCloseUp{scene, 8_s, 9_s, 0_s});
    Expect(DrawTimeLine(scene).ends_with("\nA | 2.5 Interview 7.5 |\n"), "the voice with all of its pictures");

    const ISequenceRef stop = CutThreeShots(ioDocument, inShots, u"Remark");
    ioDocument.Do(SetSpeedFrom{stop, PictureAt(stop, 4_s), 5_s, {2_s, 0}});
    ioDocument.Place(stop, Edit::kOverwrite, TakeSound(stop, inShots.interview, 0_s, 2_s), 5_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{stop, ClipsOn(stop, kMediaType_Audio, 1).front()});
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(DeleteAndCloseUp{stop, TickTime(5.6), TickTime(6.6)}); });
}

// Each step of the work has a sentence. One that gets shorter is still told as a whole, also by another take, and the
// next sentence waits for it.
void TellStepByStep(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Steps"));
    for (const TickTime& time : {0_s, 4_s}) {
        ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, time, time + 4_s, /*sound*/ false),
                         time);
        const ITrackItemSelectionRef told = TakeSound(scene, inShots.interview, 0_s, 3_s);
        ioDocument.Place(scene, Edit::kOverwrite, told, time + TickTime(0.2), /*track*/ 1);
        ioDocument.Do(GroupWithShot{scene, ItemsOf(told).front()});
    }
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Video, 0, 2_s, /*linked*/ true, kMediaType_Video));
    ioDocument.Do(Replace{scene, ClipsOn(scene, kMediaType_Audio, 1).front(), inShots.harbour});
    for (const auto& [way, told] : {std::pair(-0.4, "0.2 Interview 3.2 | 3.8 Interview 6.8 |"),
                                    {-1.0, "0.2 Interview 3.2 | 3.2 Interview 6.2 |"},
                                    {-1.4, "0.2 Interview 3.2 | 3.2 Interview 6.2 |"}}) {
        ioDocument.Do(RippleTrim{scene, PictureAt(scene, 3_s), kSequenceTrimType_Tail, TickTime(way)});
        Expect(DrawTimeLine(scene).ends_with("\nA | " + std::string(told) + '\n'),
               "one sentence after the other, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
}

// A sound begins with its shot, wherever the cut goes. Two photos that meet there hide it as before.
void RollUnderPhotos(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Roll");
    for (const TickTime& time : {2_s, 4_s}) LayPhoto(ioDocument, scene, inShots.harbour, 0_s, time);
    const ITrackItemSelectionRef bell = TakeSound(scene, inShots.interview, 0_s, TickTime(0.4));
    ioDocument.Place(scene, Edit::kOverwrite, bell, 4_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ItemsOf(bell).front()});
    for (const auto& [way, sound] : {std::pair(-1_s, " 3 Interview 3.4 |"), {1_s, " 5 Interview 5.4 |"}}) {
        ioDocument.Do(Roll(scene, SelectShot(scene, PictureAt(scene, 0_s)), kSequenceTrimType_Tail, way));
        const std::string now = DrawTimeLine(scene);
        Expect(now.find("\nV | 2 Harbour 4 | 4 Harbour 6 |\n") != std::string::npos &&
                   now.ends_with("\nA |" + std::string(sound) + '\n'),
               "the photos where they were, and the sound with its shot, not\n" + now);
        ioDocument.Undo(1);
    }
    // It goes on under another photo. With a photo it can be laid over speech, which goes on, too.
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 4_s), 4_s);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1960"), 4_s), 4_s);
    ioDocument.Do(Paste{scene, Copy(scene, SelectClip(scene, PictureAt(scene, 4_s))), 8_s});
    Expect(DrawTimeLine(scene).ends_with(
               "\nA | 0 Interview 4 | 4 Street 8 | 8 Harbour 12 |\nA | 4 Interview 4.4 | 8 Interview 8.4 |\n"),
           "both sounds, and the speech, not\n" + DrawTimeLine(scene));
}

// Each shot has its song, which fades into the next one. It goes with its shot, and no rest of it is heard elsewhere.
void CutFadingSongs(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Stations");
    int track = 0;
    for (const auto& [song, start, end] :
         {std::tuple(inShots.harbour, 0.0, 5.0), {inShots.interview, 4.0, 8.6}, {inShots.street, 8.0, 12.0}})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, song, 0_s, TickTime(end - start)), TickTime(start),
                         ++track);
    for (const auto& [edit, songs] :
         {std::pair(CreateAction(DeleteAndCloseUp{scene, 4_s, 8_s}), "\nA | 0 Harbour 4 |\nA |\nA | 4 Street 8 |\n"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 0_s, 4_s}),
                    "\nA |\nA | 0 Interview 4.6 |\nA | 4 Street 8 |\n"),
          std::pair(CreateAction(MoveAndCloseUp{scene, 0_s, 4_s, 8_s}),
                    "\nA | 4 Harbour 8 |\nA | 0 Interview 4.6 |\nA | 8 Street 12 |\n")}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).ends_with(songs), "each song with its shot, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }
}

// A sentence goes out of the speech under a photo. What is said there stays in one piece, whatever comes in behind it.
void CutUnderPhoto(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Sentence"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 9_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 4_s, /*sound*/ false), 3_s);
    ioDocument.Do(DeleteAndCloseUp{scene, 4_s, 5_s});
    Expect(DrawTimeLine(scene).ends_with("\nA | 0 Interview 4 | 4 Interview 6 | 6 Interview 8 |\n"),
           "a cut in the speech, not\n" + DrawTimeLine(scene));
    for (const IActionRef& edit :
         {CreateAction(Place{scene, Edit::kInsert, TakeStill(scene, MakeTitle("1950"), 1_s), 6_s}),
          CreateAction(RippleTrim{scene, PictureAt(scene, 5_s), kSequenceTrimType_Tail, 1_s})})
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(edit); }); // he would pause within a sentence
}

// Two close-ups dissolve, and another angle lies over the middle of the harbour. Edits elsewhere leave them as they
// are, and they go with their pictures.
void KeepWhatLiesAbove(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Above");
    for (const TickTime& time : {5_s, 6_s}) LayPhoto(ioDocument, scene, inShots.harbour, 1_s, time);
    const auto fade = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), TickTime(0.4), 0.5f);
    ioDocument.Do(ISequenceEditorRef(scene)->CreateAddTransitionAction(fade, /*track*/ 1, 6_s, /*one-sided*/ false,
                                                                       kMediaType_Video));
    const ITrackItemSelectionRef angle = TakePiece(scene, inShots.street, 1_s, 2_s, /*sound*/ false);
    ioDocument.Place(scene, Edit::kOverwrite, angle, 9_s, /*track*/ 2);
    ioDocument.Do(LinkRecording{scene, PictureAt(scene, 8_s), ItemsOf(angle).front()});
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 2_s), 12_s);
    const ITrackItemRef street = PictureAt(scene, 4_s), harbour = PictureAt(scene, 8_s);
    const std::string hands = " 5 Harbour 6 | 6 Harbour 7 | (5.8 Dissolve 6.2)";
    for (const auto& [edit, first, second] :
         {std::tuple(CreateAction(DeleteAndCloseUp{scene, 4_s, TickTime(4.6)}),
                     std::string(" 4.4 Harbour 5.4 | 5.4 Harbour 6.4 | (5.2 Dissolve 5.6)"), " 8.4 Street 9.4 |"),
          {CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), " 1 Harbour 2 | 2 Harbour 3 | (1.8 Dissolve 2.2)",
           " 9 Street 10 |"},
          {CreateAction(DeleteShot{scene, street}), "", " 5 Street 6 |"},
          {CreateAction(RippleTrim{scene, harbour, kSequenceTrimType_Tail, 1_s}), hands, " 9 Street 10 |"},
          {Roll(scene, SelectShot(scene, harbour), kSequenceTrimType_Tail, 1_s), hands, " 9 Street 10 |"},
          {Roll(scene, SelectShot(scene, harbour), kSequenceTrimType_Head, 2_s), hands, ""},
          {CreateAction(RippleTrim{scene, harbour, kSequenceTrimType_Tail, -3_s}), hands, ""}}) {
        ioDocument.Do(edit);
        Expect(DrawTimeLine(scene).find("\nV |" + first + "\nV |" + second + '\n') != std::string::npos,
               "the same pictures above, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }

    // A song plays through, and a story in no group goes with its pictures.
    const ISequenceRef told = CutThreeShots(ioDocument, inShots, u"Told");
    ioDocument.Place(told, Edit::kOverwrite, TakeSound(told, inShots.harbour, 0_s, 10_s), 0_s, /*track*/ 1);
    ioDocument.Place(told, Edit::kOverwrite, TakeSound(told, inShots.street, 0_s, 2_s), 5_s, /*track*/ 2);
    ioDocument.Do(MoveAndCloseUp{told, 0_s, 4_s, 8_s});
    Expect(DrawTimeLine(told).ends_with("\nA | 0 Harbour 10 |\nA | 1 Street 3 |\n"),
           "the story on the street, not\n" + DrawTimeLine(told));
}

// A close-up lies over a cut in the speech, with a price on it. Both go where most of the pictures below go, and
// neither is seen without the other. What is left of the close-up shows what it showed there.
void KeepPriceOnCloseUp(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Price");
    LayPhoto(ioDocument, scene, inShots.harbour, 0_s, TickTime(3.4));
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("8.50"), TickTime(0.6)), TickTime(4.4), 2);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 2).front()});
    const ITrackItemRef interview = PictureAt(scene, 0_s), street = PictureAt(scene, 4_s);
    const ITrackItemRef closeUp = ClipsOn(scene, kMediaType_Video, 1).front();
    for (const auto& [edit, titles] :
         {std::pair(CreateAction(RippleTrim{scene, interview, kSequenceTrimType_Tail, 1_s}),
                    "| 3.4 Harbour 6.4 |\nV | 5.4 Title 6 |"),
          std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, -1_s}),
                    "| 3.4 Harbour 6.4 |\nV | 5.4 Title 6 |"),
          std::pair(CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 2_s), 4_s}),
                    "\nV | 6 Harbour 7.4 |\nV | 6.4 Title 7 |"),
          std::pair(
              CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 2_s), TickTime(4.6)}),
              "| 3.4 Harbour 4.6 | 6.6 Harbour 7.4 |\nV | 4.4 Title 4.6 | 6.6 Title 7 |"),
          std::pair(CreateAction(Place{scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 1_s), 4_s}),
                    "| 3.4 Harbour 4 |\nV |\n"),
          std::pair(CreateAction(DeleteShot{scene, street}), "| 3.4 Harbour 4 |\nV |\n"),
          std::pair(CreateAction(Move{scene, SelectClip(scene, closeUp), 4_s}),
                    "| 7.4 Harbour 9.4 |\nV | 8.4 Title 9 |")})
        Try(ioDocument, scene, edit, titles);
    const TickTime first(3.4), shown = GetSourceTime(IClipTrackItemRef(closeUp), first);
    ioDocument.Do(DeleteAndCloseUp{scene, 3_s, 4_s});
    Expect(GetSourceTime(IClipTrackItemRef(closeUp), 3_s) == shown + TickTime(0.6), "what it showed over the street");
    ioDocument.Undo(1);
    ioDocument.Do(DeleteShot{scene, street});
    Expect(GetSourceTime(IClipTrackItemRef(closeUp), first) == shown, "the picture that hid this one before");
    LayPhoto(ioDocument, scene, inShots.harbour, 0_s, 5_s);
    ioDocument.Do(DeleteAndCloseUp{scene, TickTime(5.4), TickTime(5.8)});
    ioDocument.Do(RippleTrim{scene, PictureAt(scene, 5_s), kSequenceTrimType_Tail, TickTime(0.4)}); // it is back
    Expect(DrawTimeLine(scene).find("| 5 Harbour 7 |") != std::string::npos, "all of it hidden again");
}

// A sentence is spoken anew, and lies in place of the old one. A photo that lay over the speech is taken away. Later
// edits find picture and sound cut at the same times.
void CutSoundWithPicture(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Anew");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 1_s), 5_s);
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, PictureAt(scene, 7_s), kSequenceTrimType_Tail, -1_s}),
        "V | 0 Interview 4 | 4 Street 5 | 5 Street 6 | 6 Street 7 | 7 Harbour 11 |\n"
        "A | 0 Interview 4 | 4 Street 5 | 5 Harbour 6 | 6 Street 7 | 7 Harbour 11 |\n");

    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 8_s)), kSequenceTrimType_Tail, TickTime(-0.6)));
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, PictureAt(scene, 8_s), kSequenceTrimType_Tail, 1_s}),
        "| 8 Harbour 12.4 |\n"); // it is heard longer, too

    const ISequenceRef talk = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Diagram"));
    ioDocument.Place(talk, Edit::kOverwrite, TakePiece(talk, inShots.interview, 0_s, 9_s), 0_s);
    ioDocument.Place(talk, Edit::kOverwrite, TakeStill(talk, MakeTitle("1950"), 2_s), 3_s);
    ioDocument.Do(Roll(talk, SelectShot(talk, PictureAt(talk, 3_s)), kSequenceTrimType_Tail, 1_s));
    Try(ioDocument, talk, CreateAction(DeleteShot{talk, PictureAt(talk, 3_s)}),
        "V | 0 Interview 5 | 5 Interview 9 |\nA | 0 Interview 5 | 5 Interview 9 |\n");
    ioDocument.Place(talk, Edit::kOverwrite, TakeSound(talk, inShots.harbour, 0_s, TickTime(0.6)), 4_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{talk, ClipsOn(talk, kMediaType_Audio, 1).front()}); // a ding is no speech of the photo
    Try(ioDocument, talk, CreateAction(DeleteAndCloseUp{talk, 0_s, 3_s}),
        "A | 0 Interview 2 | 2 Interview 6 |\nA | 1 Harbour 1.6 |\n");
}

// His last words are heard under a photo, and a part of them has gone. So they have no link to him any more, and stay
// under the photo, until he is deleted.
void KeepRestOfWords(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Rest of the words");
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 8_s)});
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 4_s), 8_s);
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 4_s)), kSequenceTrimType_Tail, 2_s));
    const ITrackItemSelectionRef face = Copy(scene, SelectClip(scene, PictureAt(scene, 4_s)));
    Try(ioDocument, scene, CreateAction(Paste{scene, face, 12_s}),
        "\nA | 0 Interview 4 | 4 Street 10 | 12 Street 16 |\n");
    Try(ioDocument, scene, CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 2_s), 8_s}),
        "\nA | 0 Interview 4 | 4 Street 10 | 10 Harbour 12 |\n"); // they get a picture
    ioDocument.Do(DeleteAndCloseUp{scene, 7_s, 8_s});
    Try(ioDocument, scene, CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.harbour, 0_s, 2_s), 7_s}),
        "\nA | 0 Interview 4 | 4 Street 7 | 7 Harbour 9 | 9 Street 11 |\n");
    Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, 4_s, 7_s, 0_s}),
        "\nA | 0 Street 3 | 3 Interview 7 | 7 Street 9 |\n");
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(MoveAndCloseUp{scene, 7_s, 11_s, 0_s}); });
    Try(ioDocument, scene, CreateAction(DeleteShot{scene, PictureAt(scene, 4_s)}), "\nA | 0 Interview 4 |\n");
    Try(ioDocument, scene, CreateAction(DeleteAndCloseUp{scene, 4_s, 7_s}), // which does not mark them
        "\nA | 0 Interview 4 | 4 Street 6 |\n");

    // The other sentence of the same footage does not keep them.
    const ISequenceRef again = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Said again"));
    ioDocument.Place(again, Edit::kOverwrite, TakePiece(again, inShots.interview, 0_s, 2_s), 0_s);
    ioDocument.Place(again, Edit::kOverwrite, TakeStill(again, MakeTitle("1950"), 1_s), 2_s);
    ioDocument.Place(again, Edit::kOverwrite, TakePiece(again, inShots.interview, 7_s, 9_s), 3_s);
    ioDocument.Do(Trim(again, SelectOne(ClipAt(again, kMediaType_Audio, 3_s)), kSequenceTrimType_Head, TickTime(-0.8)));
    Try(ioDocument, again, CreateAction(DeleteShot{again, PictureAt(again, 3_s)}), "\nA | 0 Interview 2 |\n");

    // But all of his last sentence is heard under a photo. The one before it goes alone.
    const ISequenceRef last = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Last sentence"));
    for (const auto& [time, source] : {std::pair(0_s, 0_s), {2_s, 4_s}})
        ioDocument.Place(last, Edit::kOverwrite, TakePiece(last, inShots.interview, source, source + 2_s), time);
    ioDocument.Place(last, Edit::kOverwrite, TakeStill(last, MakeTitle("1950"), 3_s), 4_s);
    ioDocument.Do(Trim(last, SelectOne(ClipAt(last, kMediaType_Audio, 3_s)), kSequenceTrimType_Tail, 3_s));
    Try(ioDocument, last, CreateAction(DeleteAndCloseUp{last, 2_s, 4_s}), "\nA | 0 Interview 2 | 2 Interview 5 |\n");
}

// A voice tells what one sees in a long silent shot, and stays on the moment of which it speaks.
void TellOverLongShot(Document& ioDocument, const Shots& inShots, Folder inFolder)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Long shot"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 9_s, /*sound*/ false), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 3_s), 9_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 3_s), 1_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    Try(ioDocument, scene, CreateAction(DeleteAndCloseUp{scene, 2_s, 5_s}), "\nA | 1 Interview 4 |\n");
    ExpectRefusal(ioDocument, [&] { // the rest of its pictures lies behind these words
        ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 4_s), 0_s);
    });

    // The same camera has filmed noise, over which he speaks, and a sentence.
    kStreet.Shoot(inFolder + u"Long.wav", 0, 30);
    const IMasterClipRef street = ioDocument.Import(inFolder + u"Long.wav");
    const ISequenceRef work = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Noise and a sentence"));
    for (const auto& [start, time] : {std::pair(20_s, 0_s), {2_s, 4_s}})
        ioDocument.Place(work, Edit::kOverwrite, TakePiece(work, street, start, start + 4_s), time);
    ioDocument.Place(work, Edit::kOverwrite, TakeSound(work, inShots.interview, 0_s, TickTime(3.8)), 0_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{work, ClipsOn(work, kMediaType_Audio, 1).front()});
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(DeleteAndCloseUp{work, 1_s, TickTime(1.8)}); });
    ioDocument.Do(Trim(work, SelectOne(ClipsOn(work, kMediaType_Audio, 1).front()), kSequenceTrimType_Tail, 3_s));
    for (const ITrackItemRef& noise : ClipsOn(work, kMediaType_Audio, 0))
        ioDocument.Do(IClipTrackItemRef(noise)->CreateSetMutedAction(true));
    ExpectRefusal(ioDocument, [&] { // he would tell of the second part over the first one
        ioDocument.Do(SetSpeeds{work, PictureAt(work, 0_s), {{8_s, 0.5}}});
    });

    // Two photos have one sentence.
    const ISequenceRef photos = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"One sentence"));
    for (const TickTime& time : {0_s, 3_s, 6_s})
        ioDocument.Place(photos, Edit::kOverwrite, TakeStill(photos, MakeTitle("1950"), 3_s), time);
    ioDocument.Place(photos, Edit::kOverwrite, TakeSound(photos, inShots.interview, 0_s, 5_s), TickTime(0.4), 1);
    ioDocument.Do(GroupWithShot{photos, ClipsOn(photos, kMediaType_Audio, 1).front()});
    for (const auto& [start, place] : {std::pair(0_s, 6_s), {3_s, 0_s}})
        Try(ioDocument, photos, CreateAction(MoveAndCloseUp{photos, start, start + 3_s, place}),
            "\nA | 0.4 Interview 5.4 |\n");
}

// Songs change a little before a cut. However long the shots get, there is no silence between them.
void KeepSongsTogether(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"No silence");
    for (const auto& [start, end] : {std::pair(0.0, 7.2), {7.2, 12.0}})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, TickTime(end - start)),
                         TickTime(start), /*track*/ 1);
    const ITrackItemRef street = PictureAt(scene, 4_s);
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, 1_s}),
        "\nA | 0 Interview 8.2 | 8.2 Interview 13 |\n");
    Try(ioDocument, scene, CreateAction(SetSpeedFrom{scene, street, TickTime(7.6), {1_s, 0}}),
        "\nA | 0 Interview 8.2 | 8.2 Interview 13 |\n");
    const ITrackItemSelectionRef silent = TakePiece(scene, inShots.street, 0_s, 1_s, /*sound*/ false);
    Try(ioDocument, scene, CreateAction(Place{scene, Edit::kInsert, silent, 8_s}),
        "\nA | 0 Interview 8.2 | 8.2 Interview 13 |\n");
    for (const TickTime& time : {12_s, 14_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 2_s), time);
    for (const TickTime& place : {12_s, 14_s}) // they have no song, and one is dropped where it was
        Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, 14_s, 16_s, place}),
            "\nA | 0 Interview 7.2 | 7.2 Interview 12 |\n");
}

// Another camera with its own sound runs along for a part of the shot. It stays on its pictures, and goes with them.
void CutBesideAngle(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Slope");
    const ITrackItemSelectionRef slope = TakePiece(scene, inShots.harbour, 2_s, 3_s);
    ioDocument.Place(scene, Edit::kOverwrite, slope, 5_s, /*track*/ 1);
    const ITrackItemRef street = PictureAt(scene, 4_s);
    ioDocument.Do(LinkRecording{scene, street, ItemsOf(slope).front()}, AddChapter(scene, 8_s));
    for (const auto& [edit, angle] :
         {std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, 1_s}), "5 Harbour 6"),
          std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, TickTime(-2.4)}), "5 Harbour 5.6"),
          std::pair(Roll(scene, SelectShot(scene, street), kSequenceTrimType_Tail, TickTime(-2.4)), "5 Harbour 5.6"),
          std::pair(CreateAction(SetSpeedFrom{scene, street, TickTime(4.4), {1_s, 0}}), "6 Harbour 7")})
        for (const std::string track : {"\nV | ", "\nA | "}) Try(ioDocument, scene, edit, track + angle + " |\n");
    ioDocument.Do(Roll(scene, SelectShot(scene, street), kSequenceTrimType_Tail, -1_s));
    ExpectMarkers(scene, {7_s}); // where the harbour begins
    ioDocument.Do(AddNote(scene, 4_s, u"Too loud"));
    ioDocument.Do(Roll(scene, SelectShot(scene, PictureAt(scene, 4_s)), kSequenceTrimType_Head, -1_s));
    ExpectMarkers(scene, {4_s, 7_s}); // a note stays on its picture
}

// The heading of a chapter stays a second behind its beginning, whatever is seen there, and goes with it. The name of a
// speaker waits for it.
void KeepHeading(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Winter");
    for (const TickTime& time : {5_s, 9_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Winter"), 2_s), time, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).back()}, AddChapter(scene, 4_s));
    const ITrackItemRef street = PictureAt(scene, 4_s);
    for (const auto& [edit, titles] :
         {std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, 3_s}), " 5 Title 7 | 7 Title 9 |"),
          {CreateAction(DeleteShot{scene, street}), " 5 Title 7 | 7 Title 8 |"},
          {CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.interview, 6_s, 8_s), 6_s}),
           " 5 Title 7 | 11 Title 13 |"},
          {CreateAction(MoveAndCloseUp{scene, 6_s, 8_s, 12_s}), " 5 Title 7 | 7 Title 9 |"},
          {CreateAction(MoveAndCloseUp{scene, 4_s, 12_s, 0_s}), " 1 Title 3 | 5 Title 7 |"},
          {CreateAction(DeleteAndCloseUp{scene, 4_s, 12_s}), ""}})
        Try(ioDocument, scene, edit, "\nV |" + std::string(titles) + "\nA |");
    const ISequenceRef board = CutThreeShots(ioDocument, inShots, u"Board"); // it lies over all of that
    ioDocument.Place(board, Edit::kOverwrite, TakeStill(board, MakeTitle("Summer"), 4_s), 4_s, /*track*/ 1);
    ioDocument.Do(AddChapter(board, 4_s));
    Try(ioDocument, board, CreateAction(RippleTrim{board, PictureAt(board, 4_s), kSequenceTrimType_Tail, 1_s}),
        "\nV | 4 Title 9 |\n");
}

// A voice tells of two rooms. No edit leaves it with another one, but a photo can get a little shorter.
void TellOfRooms(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Rooms"));
    for (const TickTime& time : {0_s, 4_s, 8_s, 12_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Room"), 4_s), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 7_s), TickTime(4.6), 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    for (const IActionRef& edit :
         {CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 0_s}), CreateAction(DeleteAndCloseUp{scene, 8_s, 12_s})})
        ExpectRefusal(ioDocument, [&] { ioDocument.Do(edit); });
    Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 12_s}), "\nA | 4.6 Interview 11.6 |\n");
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, -1_s}),
        "\nA | 4 Interview 11 |\n");
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("At home"), 2_s), 5_s, 1);
    ioDocument.Do(AddChapter(scene, 4_s));
    Try(ioDocument, scene, CreateAction(DeleteShot{scene, PictureAt(scene, 4_s)}),
        "12 | 12 Title 16 |\nV | 5 Title 7 |\n");
    ioDocument.Undo(2);

    // A subtitle is seen as long as its sentence is heard.
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Two rooms"), 7_s), TickTime(4.6), 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    MuteTitles(ioDocument, scene, 1);
    const ITrackItemRef voice = ClipsOn(scene, kMediaType_Audio, 1).front();
    for (const auto& [edit, times] :
         {std::pair(CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, -1_s}), "4 Title 11"),
          std::pair(CreateAction(Place{scene, Edit::kInsert, TakeStill(scene, MakeTitle("1950"), 2_s), 4_s}),
                    "6.6 Title 13.6"),
          std::pair(Trim(scene, SelectOne(voice), kSequenceTrimType_Tail, -1_s), "4.6 Title 10.6"),
          std::pair(CreateAction(Move{scene, SelectOne(voice), TickTime(0.4)}), "5 Title 12"),
          std::pair(CreateAction(Move{scene, SelectOne(ClipsOn(scene, kMediaType_Video, 1).front()), TickTime(0.4)}),
                    "5 Title 12"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 4_s, 12_s}), "")})
        Try(ioDocument, scene, edit, "\nV |" + (*times ? ' ' + std::string(times) + " |" : "") + "\nA |\n");
    ioDocument.Do(Move{scene, SelectClip(scene, voice), TickTime(0.4)}); // both still belong to the rooms
    Try(ioDocument, scene, CreateAction(Place{scene, Edit::kInsert, TakeStill(scene, MakeTitle("1950"), 2_s), 4_s}),
        "\nV | 7 Title 14 |\nA |\nA | 7 Interview 14 |\n");
}

// A tune opens the film, and another one closes it. Both are heard to their last note, whatever goes or comes in. Where
// a song ends too early, the next one begins there.
void HearSongsWhole(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Tunes");
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 9_s), 12_s);
    for (const TickTime& time : {0_s, 11_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 10_s), time, /*track*/ 1);
    Try(ioDocument, scene, CreateAction(DeleteAndCloseUp{scene, 5_s, 7_s}),
        "\nA | 0 Harbour 9 | 9 Harbour 19 |\n"); // no two at once
    Try(ioDocument, scene, CreateAction(DeleteAndCloseUp{scene, 14_s, 15_s}), "\nA | 0 Harbour 10 | 10 Harbour 20 |\n");
    const ITrackItemRef tune = ClipsOn(scene, kMediaType_Audio, 1).front(); // nothing lies before it
    Try(ioDocument, scene, Roll(scene, SelectOne(tune), kSequenceTrimType_Head, 1_s),
        "\nA | 1 Harbour 10 | 11 Harbour 21 |\n");

    const ISequenceRef photos = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Songs for photos"));
    ioDocument.Place(photos, Edit::kOverwrite, TakePiece(photos, inShots.interview, 0_s, 4_s), 0_s);
    for (const TickTime& time : {4_s, 12_s})
        ioDocument.Place(photos, Edit::kOverwrite, TakeStill(photos, MakeTitle("1950"), 8_s), time);
    ioDocument.Place(photos, Edit::kOverwrite, TakeSound(photos, inShots.harbour, 0_s, 10_s), 2_s, /*track*/ 1);
    ioDocument.Place(photos, Edit::kOverwrite, TakeSound(photos, inShots.street, 0_s, 8_s), 12_s, /*track*/ 1);
    for (const auto& [time, songs] : // the first one begins as early before its photos as before
         {std::pair(4_s, "4 Harbour 14 | 14 Street 22"), {8_s, "2 Harbour 12 | 12 Street 22"}})
        Try(ioDocument, photos,
            CreateAction(Place{photos, Edit::kInsert, TakeStill(photos, MakeTitle("1960"), 2_s), time}),
            "\nA | " + std::string(songs) + " |\n");

    const ISequenceRef logo = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Logo")); // it ends no song
    for (const TickTime& time : {0_s, 8_s})
        ioDocument.Place(logo, Edit::kOverwrite, TakeStill(logo, MakeTitle("1950"), 8_s), time);
    ioDocument.Place(logo, Edit::kOverwrite, TakeSound(logo, inShots.harbour, 0_s, 10_s), 0_s, /*track*/ 1);
    ioDocument.Place(logo, Edit::kOverwrite, TakeStill(logo, MakeTitle("Logo"), 3_s), 11_s, /*track*/ 1);
    Try(ioDocument, logo, CreateAction(DeleteAndCloseUp{logo, 0_s, 4_s}), "\nA | 0 Harbour 10 |\n");

    const ISequenceRef end = CutThreeShots(ioDocument, inShots, u"Last note"); // of a piece that closes the film
    ioDocument.Place(end, Edit::kOverwrite, TakeSound(end, inShots.interview, 6_s, 10_s), 8_s, /*track*/ 1);
    for (const TickTime& way : {-1_s, 2_s}) {
        ioDocument.Do(RippleTrim{end, PictureAt(end, 8_s), kSequenceTrimType_Tail, way});
        const ITrackItemRef piece = ClipsOn(end, kMediaType_Audio, 1).front();
        Expect(piece->GetStart() == 8_s && piece->GetEnd() == 12_s + way && FindRest(piece) == 0_s,
               "the last note at the end of the film, not\n" + DrawTimeLine(end));
        ioDocument.Undo(1);
    }
}

// The film is still being made: a song is longer than that, and a name lasts into the next shot.
void AppendShots(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Half a film");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 10_s), 8_s, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Ada"), 3_s), 11_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, -1_s}),
        "\nA | 7 Harbour 17 |\n");
    Try(ioDocument, scene,
        CreateAction(Place{scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 4_s), 12_s}),
        "\nV | 11 Title 14 |\n");
}

// Songs in full length follow one another. A shot comes in and goes again, or changes its place, and they play on.
void ChangeMindUnderSongs(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Evenings"));
    for (const TickTime& time : {0_s, 3_s, 6_s, 9_s, 12_s, 15_s, 18_s, 21_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 3_s, 6_s), time);
    for (const TickTime& time : {0_s, 10_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 10_s), time, /*track*/ 1);
    const std::string songs = "\nA | 0 Harbour 10 | 10 Harbour 20 |\n";
    ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, inShots.interview, 2_s, 5_s), 3_s);
    Expect(DrawTimeLine(scene).ends_with(songs), "both songs, not\n" + DrawTimeLine(scene));
    for (const IActionRef& edit :
         {CreateAction(DeleteShot{scene, PictureAt(scene, 3_s)}), CreateAction(MoveAndCloseUp{scene, 3_s, 6_s, 15_s}),
          CreateAction(RippleTrim{scene, PictureAt(scene, 3_s), kSequenceTrimType_Tail, 1_s})})
        Try(ioDocument, scene, edit, songs);
}

// Subtitles lie under a photo, and stay with their words. An author lies on a book, and is never seen without it.
void KeepTitlesWithTheirOwn(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Subtitles");
    const auto lay = [&](const IMasterClipRef& still, double start, double end, int track) {
        const ITrackItemSelectionRef title = TakeStill(scene, still, TickTime(end - start));
        ioDocument.Place(scene, Edit::kOverwrite, title, TickTime(start), track);
        ioDocument.Do(GroupWithShot{scene, ItemsOf(title).front()});
        return ItemsOf(title).front();
    };
    LayPhoto(ioDocument, scene, inShots.harbour, 0_s, 5_s);
    const ITrackItemRef book = ClipsOn(scene, kMediaType_Video, 1).front(), author = lay(MakeTitle("Ada"), 5.4, 7, 2);
    Try(ioDocument, scene, Trim(scene, SelectOne(book), kSequenceTrimType_Tail, -1_s), "\nV | 5.4 Title 6 |\n");
    Try(ioDocument, scene,
        CreateAction(Place{scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 2_s, false), 6_s, 1}),
        "\nV | 5.4 Title 6 |\n");

    Try(ioDocument, scene, // a face comes in under the book, and is seen
        CreateAction(Place{scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 1_s), TickTime(5.6)}),
        "\nV | 5 Harbour 5.6 |\nV |\n");
    lay(MakeTitle("Street"), 4.2, 5, 3);
    Try(ioDocument, scene, CreateAction(DeleteAndCloseUp{scene, TickTime(4.4), TickTime(4.8)}), // and not on the book
        "\nV | 4.2 Title 4.6 |\n");
    ioDocument.Undo(2);

    ioDocument.Do(Trim(scene, SelectOne(author), kSequenceTrimType_Tail, -1_s));
    lay(MakeTitle("Ben"), 6.2, 7, 2);
    MuteTitles(ioDocument, scene, 2);
    const ITrackItemRef street = PictureAt(scene, 5_s);
    for (const auto& [edit, titles] :
         {std::pair(CreateAction(DeleteAndCloseUp{scene, TickTime(5.2), TickTime(6.2)}), "5.2 Title 6"),
          std::pair(CreateAction(Move{scene, SelectClip(scene, book), TickTime(0.4)}), "5.4 Title 6 | 6.2 Title 7"),
          std::pair(CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, 1_s}), "4.4 Title 5 | 5.2 Title 6"),
          std::pair(Slip(scene, SelectShot(scene, street), 1_s), "6.4 Title 7 | 7.2 Title 8"),
          std::pair(CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.interview, 0_s, 1_s), 6_s}),
                    "5.4 Title 6 | 7.2 Title 8")})
        Try(ioDocument, scene, edit, "\nV | " + std::string(titles) + " |\n");

    // A ding rings just after a subtitle begins.
    const ISequenceRef quiz = CutThreeShots(ioDocument, inShots, u"Ding and subtitle");
    ioDocument.Place(quiz, Edit::kOverwrite, TakeStill(quiz, MakeTitle("Yes"), 2_s), TickTime(4.4), /*track*/ 1);
    ioDocument.Place(quiz, Edit::kOverwrite, TakeSound(quiz, inShots.interview, 0_s, TickTime(0.6)), TickTime(4.44), 1);
    ioDocument.Do(GroupWithShot{quiz, ClipsOn(quiz, kMediaType_Video, 1).front()},
                  GroupWithShot{quiz, ClipsOn(quiz, kMediaType_Audio, 1).front()});
    MuteTitles(ioDocument, quiz, 1);
    Try(ioDocument, quiz, CreateAction(RippleTrim{quiz, PictureAt(quiz, 0_s), kSequenceTrimType_Tail, -1_s}),
        "\nA | 3.44 Interview 4.04 |\n");
}

// Two songs in full length under photos, with one name for each pair, and a greeting behind them.
void CutFamilyFilm(Document& ioDocument, const Shots& inShots, Folder inFolder)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Family"));
    for (const auto& [time, name] : {std::pair(0_s, u"Tent still.wav"),
                                     {5_s, u"Lake still.wav"},
                                     {10_s, u"Boat still.wav"},
                                     {15_s, u"Fire still.wav"}}) {
        kStreet.Shoot(inFolder + name, 0, 1);
        ioDocument.Place(film, Edit::kOverwrite, TakeStill(film, ioDocument.Import(inFolder + name), 5_s), time);
    }
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 0_s, 6_s), 20_s);
    for (const TickTime& time : {0_s, 10_s}) {
        const ITrackItemSelectionRef name = TakeStill(film, MakeTitle("Ada"), 10_s);
        ioDocument.Place(film, Edit::kOverwrite, name, time, /*track*/ 1);
        ioDocument.Do(GroupWithShot{film, ItemsOf(name).front()});
        ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.harbour, 0_s, 10_s), time, /*track*/ 1);
    }
    const auto expect = [&](const IActionRef& edit, const std::string& names, const std::string& songs) {
        Try(ioDocument, film, edit, "\nV | " + names + " |\n");
        Try(ioDocument, film, edit, "\nA | " + songs + " |\n");
    };
    const std::string both = "0 Harbour 10 | 10 Harbour 20";
    const ITrackItemRef second = PictureAt(film, 5_s);
    const IActionRef longer = CreateAction(RippleTrim{film, second, kSequenceTrimType_Tail, 2_s});
    const IActionRef gone = CreateAction(DeleteShot{film, second});
    const IActionRef greeting =
        CreateAction(Place{film, Edit::kInsert, TakePiece(film, inShots.interview, 6_s, 9_s), 10_s});
    expect(longer, "0 Title 12 | 12 Title 22", both);
    expect(greeting, "0 Title 10 | 13 Title 23", "0 Harbour 10 | 13 Harbour 23");
    expect(Roll(film, SelectShot(film, second), kSequenceTrimType_Tail, 1_s), "0 Title 11 | 11 Title 20", both);
    expect(CreateAction(MoveAndCloseUp{film, 5_s, 10_s, 15_s}), "0 Title 5 | 5 Title 10 | 10 Title 15 | 15 Title 20",
           both);

    ioDocument.Do(AddChapter(film, 10_s)); // with its song
    expect(longer, "0 Title 12 | 12 Title 22", "0 Harbour 10 | 12 Harbour 22");
    expect(gone, "0 Title 5 | 5 Title 15", "0 Harbour 5 | 5 Harbour 15");
    ioDocument.Do(MoveAndCloseUp{film, 10_s, 15_s, 20_s});
    ExpectMarkers(film, {10_s});
    ioDocument.Undo(1);
    ioDocument.Do(MoveAndCloseUp{film, 10_s, 15_s, 0_s});
    ExpectMarkers(film, {15_s});
    ioDocument.Undo(1);
    ioDocument.Do(MoveAndCloseUp{film, 10_s, 26_s, 0_s});
    ExpectMarkers(film, {0_s});
    ioDocument.Undo(1);
    ioDocument.Do(DeleteAndCloseUp{film, 10_s, 22_s}); // what is left of the greeting needs no chapter
    ExpectMarkers(film, {});
}

// A card has its music, and a silent shot its noise. The music begins a little earlier; or with the card, under which
// somebody speaks on.
void CutAtCard(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Card"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 4_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Summer"), 3_s), 4_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 3_s, /*sound*/ false), 7_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.street, 0_s, 3_s), 7_s, /*track*/ 1);
    const ITrackItemRef interview = PictureAt(scene, 0_s);
    const auto insert = [&](bool speaks) {
        return CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.interview, 4_s, 8_s, speaks), 4_s});
    };
    const ITrackItemSelectionRef early = TakeSound(scene, inShots.harbour, 0_s, TickTime(2.4));
    ioDocument.Place(scene, Edit::kOverwrite, early, TickTime(3.4), /*track*/ 1);
    for (const auto& [edit, music] :
         {std::pair(CreateAction(RippleTrim{scene, interview, kSequenceTrimType_Tail, 2_s}),
                    "5.4 Harbour 7.8 | 9 Street 12"),
          {insert(/*speaks*/ false), "7.4 Harbour 9.8 | 11 Street 14"},
          {insert(/*speaks*/ true), "7.4 Harbour 9.8 | 11 Street 14"},
          {CreateAction(MoveAndCloseUp{scene, 4_s, 7_s, 10_s}), "4 Street 6.4 | 6.4 Harbour 8.8"}})
        Try(ioDocument, scene, edit, "\nA | " + std::string(music) + " |\n");
    ioDocument.Undo(1);

    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 3_s), 4_s, /*track*/ 1);
    const IActionRef roll = Roll(scene, SelectShot(scene, interview), kSequenceTrimType_Tail, 1_s);
    Try(ioDocument, scene, roll, "\nA | 5 Harbour 7 | 7 Street 10 |\n");
    ioDocument.Do(ITrackRef(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1))->CreateSetLockedAction(true));
    Try(ioDocument, scene, roll, "\nA | 4 Harbour 7 | 7 Street 10 |\n");
    ioDocument.Undo(1);
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 0_s)), kSequenceTrimType_Tail, 1_s));
    Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, 4_s, 10_s, 0_s}),
        "V | 0 Title 3 | 3 Street 6 | 6 Interview 11 |\nA | 6 Interview 11 |\nA | 0 Harbour 3 | 3 Street 6 |\n");
    Try(ioDocument, scene, insert(/*speaks*/ true), "\nA | 9 Harbour 12 | 12 Street 15 |\n");
}

// A song begins under the last words, and the next one with a row of photos. A map begins the next day.
void TravelOn(Document& ioDocument, const Shots& inShots, Folder inFolder)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Two days"));
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 0_s, 8_s), 0_s);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.street, 0_s, 5_s, /*sound*/ false), 8_s);
    const auto takePhoto = [&](const UTF16String& name, const TickTime& length) {
        kStreet.Shoot(inFolder + name, 0, 1);
        return TakeStill(film, ioDocument.Import(inFolder + name), length);
    };
    for (const auto& [time, name] :
         {std::pair(13_s, u"Inn still.wav"), {16_s, u"Hill still.wav"}, {19_s, u"Map still.wav"}})
        ioDocument.Place(film, Edit::kOverwrite, takePhoto(name, 3_s), time);
    for (const TickTime& time : {22_s, 26_s})
        ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.harbour, 0_s, 4_s), time);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.harbour, 0_s, TickTime(6.5)), TickTime(6.5), 1);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.street, 0_s, 6_s), 13_s, /*track*/ 1);
    for (const auto& [edit, songs] :
         {std::pair(CreateAction(DeleteAndCloseUp{film, 5_s, 8_s}), "3.5 Harbour 10 | 10 Street 16"),
          {CreateAction(Place{film, Edit::kInsert, takePhoto(u"Sea still.wav", 3_s), 13_s}),
           "6.5 Harbour 13 | 13 Street 22"},
          {Roll(film, SelectShot(film, PictureAt(film, 8_s)), kSequenceTrimType_Tail, 1_s),
           "6.5 Harbour 14 | 14 Street 19"}})
        Try(ioDocument, film, edit, "\nA | " + std::string(songs) + " |\n");

    ioDocument.Do(AddChapter(film, 19_s));
    ioDocument.Do(MoveAndCloseUp{film, 22_s, 26_s, 19_s});
    ExpectMarkers(film, {19_s}); // the harbour is one of its shots
    ioDocument.Undo(1);

    ioDocument.Place(film, Edit::kOverwrite, takePhoto(u"Face still.wav", 6_s), 1_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{film, ClipsOn(film, kMediaType_Video, 1).front()});
    Try(ioDocument, film, CreateAction(DeleteAndCloseUp{film, TickTime(2.4), 8_s}), "\nV | 1 Face still 2.4 |\n");
    ioDocument.Do(Trim(film, SelectOne(ClipAt(film, kMediaType_Audio, 0_s)), kSequenceTrimType_Tail, 5_s));
    ioDocument.Do(AddChapter(film, 13_s));
    ExpectRefusal(ioDocument, [&] { // his last words would lie in it
        ioDocument.Do(SetSpeeds{film, PictureAt(film, 8_s), {{1_s, 5}}});
    });
    ioDocument.Undo(2);
    ioDocument.Place(film, Edit::kOverwrite, takePhoto(u"Gate still.wav", 3_s), 30_s);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 3_s, 6_s), 33_s);
    ioDocument.Do(AddChapter(film, 30_s));
    ioDocument.Do(Trim(film, SelectOne(ClipAt(film, kMediaType_Audio, 33_s)), kSequenceTrimType_Head, -2_s));
    ExpectRefusal(ioDocument, [&] { // his first words would lie in the day before
        ioDocument.Do(RippleTrim{film, PictureAt(film, 30_s), kSequenceTrimType_Tail, -2_s});
    });
    ioDocument.Undo(4);

    ioDocument.Do(IClipTrackItemRef(ClipAt(film, kMediaType_Audio, 22_s))->CreateSetMutedAction(true));
    Try(ioDocument, film, CreateAction(Place{film, Edit::kOverwrite, TakePiece(film, inShots.street, 0_s, 4_s), 22_s}),
        "\nA | 0 Interview 8 | 22 Street 26 | 26 Harbour 30 |\n");
}

// He is seen, and speaks on over photos: another part of the same recording.
void TellOnOverPhotos(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"He tells on"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 3_s), 0_s);
    for (const TickTime& time : {3_s, 6_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 3_s), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 4_s, 9_s), TickTime(3.4), 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(MoveAndCloseUp{scene, 0_s, 3_s, 6_s}); });
}

// The last song begins behind the last word, and a photo takes the place of a cutaway with its noise.
void CutPortrait(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Portrait"));
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 0_s, 10_s), 0_s);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.street, 0_s, 6_s, /*sound*/ false), 10_s);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.harbour, 0_s, 10_s), 0_s, /*track*/ 1);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.street, 0_s, 6_s), 10_s, /*track*/ 1);
    Try(ioDocument, film, CreateAction(DeleteAndCloseUp{film, 2_s, 4_s}), "\nA | 0 Harbour 8 | 8 Street 14 |\n");

    const ITrackItemSelectionRef hands = TakePiece(film, inShots.street, 0_s, 2_s);
    ioDocument.Do(Place{film, Edit::kOverwrite, hands, 3_s, /*track*/ 1, /*sound track*/ 2},
                  GroupWithShot{film, ItemsOf(hands).front()});
    Try(ioDocument, film,
        CreateAction(Place{film, Edit::kOverwrite, TakeStill(film, MakeTitle("1950"), 2_s), 3_s, /*track*/ 1}),
        "\nA | 0 Harbour 10 | 10 Street 16 |\nA |\n");
}

// A grandmother tells of her photos between those of two songs.
void TellBetweenSongs(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Between songs"));
    for (const TickTime& time : {0_s, 5_s, 9_s, 13_s, 17_s})
        ioDocument.Place(film, Edit::kOverwrite, TakeStill(film, MakeTitle("1950"), 5_s), time);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.street, 4_s, 8_s), 21_s);
    for (const auto& [start, end] : {std::pair(0_s, 5_s), {13_s, 21_s}})
        ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.harbour, 0_s, end - start), start, 1);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.interview, 1_s, 8_s), TickTime(5.5), 2);
    ioDocument.Do(GroupWithShot{film, ClipsOn(film, kMediaType_Audio, 2).front()});
    const std::string songs = "\nA | 0 Harbour 5 | 13 Harbour 21 |\n";
    Try(ioDocument, film, CreateAction(MoveAndCloseUp{film, 9_s, 13_s, 5_s}), songs);
    Try(ioDocument, film, CreateAction(RippleTrim{film, PictureAt(film, 21_s), kSequenceTrimType_Head, -2_s}), songs);
    ioDocument.Do(MoveAndCloseUp{film, 5_s, 13_s, 0_s});
    Try(ioDocument, film, CreateAction(MoveAndCloseUp{film, 0_s, 8_s, 13_s}), songs); // nor under her words
    ioDocument.Undo(1);

    // Now she is seen first, and speaks on under her photos, but not into the next song.
    ioDocument.Undo(2);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 0_s, 4_s), 5_s);
    ioDocument.Do(Trim(film, SelectOne(ClipsOn(film, kMediaType_Audio, 0).front()), kSequenceTrimType_Tail, 4_s));
    Try(ioDocument, film, CreateAction(MoveAndCloseUp{film, 9_s, 13_s, 17_s}), "\nA | 0 Harbour 5 | 17 Harbour 21 |\n");
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(MoveAndCloseUp{film, 5_s, 9_s, 13_s}); });
}

// Photos lie under a song, and she is heard under the last one. One more photo has the song, too, and all keep their
// length. When she reads a letter over them, each name stays on its photos, also one that fills two.
void ReadLetter(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Letter"));
    const auto take = [&](const TickTime& length) { return TakeStill(film, MakeTitle("1950"), length); };
    for (const TickTime& time : {0_s, 4_s, 8_s}) ioDocument.Place(film, Edit::kOverwrite, take(4_s), time);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 4_s, 8_s), 12_s);
    ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.harbour, 0_s, 8_s), 0_s, /*track*/ 1);
    const ITrackItemSelectionRef silent = TakePiece(film, inShots.street, 0_s, 2_s, /*sound*/ false);
    Try(ioDocument, film, CreateAction(Place{film, Edit::kInsert, silent, 8_s}), "\nA | 0 Harbour 10 |\n");
    Try(ioDocument, film, CreateAction(Place{film, Edit::kInsert, take(2_s), 8_s}), "\nA | 0 Harbour 8 |\n"); // a card
    ioDocument.Do(Roll(film, SelectOne(ClipAt(film, kMediaType_Audio, 13_s)), kSequenceTrimType_Head, -2_s));
    Try(ioDocument, film, CreateAction(MoveAndCloseUp{film, 8_s, 12_s, 0_s}),
        "V | 0 Title 4 | 4 Title 8 | 8 Title 12 | 12 Interview 16 |\nA | 10 Interview 16 |\n");
    const ITrackItemSelectionRef angle = TakePiece(film, inShots.street, 5_s, 6_s, /*sound*/ false);
    ioDocument.Do(Place{film, Edit::kOverwrite, angle, 14_s, 1},
                  LinkRecording{film, PictureAt(film, 12_s), ItemsOf(angle).front()});
    Try(ioDocument, film, CreateAction(Place{film, Edit::kInsert, TakePiece(film, inShots.street, 0_s, 2_s), 12_s}),
        "\nV | 18 Street 19 |\n"); // her first words make room, and another angle stays as it is
    ioDocument.Undo(3);

    const auto lay = [&](const ITrackItemSelectionRef& piece, const TickTime& time, int track) {
        ioDocument.Do(Place{film, Edit::kOverwrite, piece, time, track}, GroupWithShot{film, ItemsOf(piece).front()});
    };
    lay(take(8_s), 0_s, 1);
    lay(take(4_s), 8_s, 1);
    lay(TakeSound(film, inShots.interview, 0_s, 7_s), 1_s, 2);
    Try(ioDocument, film, CreateAction(Place{film, Edit::kInsert, take(2_s), 8_s}),
        "\nV | 0 Title 8 | 10 Title 14 |\n");
}

// Goals change places under a running score, and a short sentence takes its interpreter along.
void SwapGoals(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Goals");
    for (const TickTime& time : {0_s, 5_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1:0"), 5_s), time, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 10_s), 0_s, /*track*/ 1);
    Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, 0_s, 4_s, 8_s}),
        "\nV | 0 Title 1 | 1 Title 4 | 4 Title 8 | 8 Title 10 |\n");
    const ITrackRef interpreter(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1));
    Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, 5_s, 7_s, 4_s, {interpreter}}),
        "\nA | 0 Harbour 4 | 4 Harbour 6 | 6 Harbour 7 | 7 Harbour 10 |\n");
}

// The interview speaks on under two shots, whose noise lies on a track of its own.
void SpeakOverNoise(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"River"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 4_s), 0_s);
    for (const auto& [shot, time] : {std::pair(inShots.street, 4_s), {inShots.harbour, 8_s}})
        ioDocument.Do(Place{scene, Edit::kOverwrite, TakePiece(scene, shot, 2_s, 6_s), time, 0, /*sound track*/ 1});
    const ITrackItemSelectionRef words = SelectOne(ClipAt(scene, kMediaType_Audio, 0_s));
    ioDocument.Do(Trim(scene, words, kSequenceTrimType_Tail, 6_s));
    Try(ioDocument, scene, CreateAction(MoveAndCloseUp{scene, 8_s, 12_s, 4_s}),
        "\nA | 0 Interview 10 |\nA | 4 Harbour 8 | 8 Street 12 |\n");
    Try(ioDocument, scene, Roll(scene, SelectShot(scene, PictureAt(scene, 4_s)), kSequenceTrimType_Head, -1_s),
        "\nA | 0 Interview 10 |\nA | 3 Street 8 | 8 Harbour 12 |\n");
    const ITrackItemSelectionRef shot = TakePiece(scene, inShots.street, 0_s, 2_s);
    Try(ioDocument, scene, CreateAction(Place{scene, Edit::kOverwrite, shot, 4_s, 0, /*sound track*/ 1}),
        "\nA | 0 Interview 10 |\nA | 4 Street 6 | 6 Street 8 | 8 Harbour 12 |\n");
}

// A drawing lies over his words, with arrows on it. They go with the drawing, and keep to the words.
void PointAtDrawing(Document& ioDocument, const Shots& inShots, Folder inFolder)
{
    const ISequenceRef lesson = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Lesson"));
    ioDocument.Place(lesson, Edit::kOverwrite, TakePiece(lesson, inShots.interview, 0_s, 10_s), 0_s);
    const auto lay = [&](const IMasterClipRef& still, const TickTime& start, const TickTime& end, int track) {
        const ITrackItemSelectionRef piece = TakeStill(lesson, still, end - start);
        ioDocument.Place(lesson, Edit::kOverwrite, piece, start, track);
        ioDocument.Do(GroupWithShot{lesson, ItemsOf(piece).front()});
    };
    kStreet.Shoot(inFolder + u"Drawing still.wav", 0, 1);
    lay(ioDocument.Import(inFolder + u"Drawing still.wav"), 1_s, 8_s, 1);
    for (const TickTime& time : {4_s, 6_s}) lay(MakeTitle("Here"), time, time + 1_s, 2);
    const ITrackItemRef drawing = ClipsOn(lesson, kMediaType_Video, 1).front();
    for (const auto& [edit, arrows] :
         {std::pair(CreateAction(DeleteAndCloseUp{lesson, 2_s, 3_s}), "\nV | 3 Title 4 | 5 Title 6 |\n"),
          {CreateAction(Move{lesson, SelectClip(lesson, drawing), 1_s}), "\nV | 5 Title 6 | 7 Title 8 |\n"},
          {CreateAction(SetSpeedFrom{lesson, PictureAt(lesson, 0_s), 5_s, {2_s, 0}}),
           "\nV | 4 Title 5 | 8 Title 9 |\n"}})
        Try(ioDocument, lesson, edit, arrows);
}

// A sentence ends softly under the next picture. Nothing of it is left when it goes.
void DeleteBesideSoftCut(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Soft cut");
    const ITrackItemRef words = ClipAt(scene, kMediaType_Audio, 0_s);
    ioDocument.Do(Roll(scene, SelectOne(words), kSequenceTrimType_Tail, TickTime(0.2)));
    Try(ioDocument, scene, CreateAction(DeleteAndCloseUp{scene, 2_s, 4_s}),
        "\nA | 0 Interview 2 | 2 Street 6 | 6 Harbour 10 |\n");

    // He ends under a photo, and is seen there instead.
    ioDocument.Undo(1);
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 4_s)});
    ioDocument.Place(scene, Edit::kInsert, TakeStill(scene, MakeTitle("1950"), 3_s), 4_s);
    ioDocument.Do(Trim(scene, SelectOne(words), kSequenceTrimType_Tail, 2_s));
    Try(ioDocument, scene, CreateAction(DeleteShot{scene, PictureAt(scene, 4_s)}),
        "V | 0 Interview 6 | 6 Harbour 10 |\nA | 0 Interview 6 | 6 Harbour 10 |\n");

    // A pause is muted, and can be slower.
    ioDocument.Do(ISequenceEditorRef(scene)->CreateRazorAction(1_s, kMediaType_Video),
                  ISequenceEditorRef(scene)->CreateRazorAction(2_s, kMediaType_Video));
    ioDocument.Do(IClipTrackItemRef(ClipAt(scene, kMediaType_Audio, 1_s))->CreateSetMutedAction(true));
    Try(ioDocument, scene, CreateAction(SetSpeedFrom{scene, PictureAt(scene, 1_s), 1_s, {2_s, 0.5}}),
        "V | 0 Interview 1 | 1 Interview 3 |");
}

// The camera and a recorder are both heard before their speaker is seen. They stay together when his head is trimmed.
void TrimBesideRecorder(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Early recorder"));
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 4_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 2_s, 8_s), 4_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 3_s, 9_s), 4_s, /*track*/ 1);
    const ITrackItemRef speaker = PictureAt(scene, 4_s), recorder = ClipsOn(scene, kMediaType_Audio, 1).front();
    ioDocument.Do(LinkRecording{scene, speaker, recorder});
    for (const ITrackItemRef& sound : {ClipAt(scene, kMediaType_Audio, 4_s), recorder})
        ioDocument.Do(Trim(scene, SelectOne(sound), kSequenceTrimType_Head, -1_s));
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, speaker, kSequenceTrimType_Head, TickTime(0.4)}),
        "\nA | 3 Interview 9.6 |\nA | 3 Harbour 9.6 |\n");
    Try(ioDocument, scene, Trim(scene, SelectShot(scene, speaker), kSequenceTrimType_Head, 1_s),
        "\nA | 3 Interview 10 |\nA | 3 Harbour 10 |\n");

    ioDocument.Do(Replace{scene, recorder, inShots.street});
    Expect(FootageOf(recorder) == inShots.street && FootageOf(speaker) == inShots.interview, "another recording alone");
    ioDocument.Undo(1);

    // He speaks into the recorder alone, and a photo lies over him.
    ioDocument.Do(IClipTrackItemRef(ClipAt(scene, kMediaType_Audio, 5_s))->CreateSetMutedAction(true));
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 2_s), 6_s);
    Try(ioDocument, scene, CreateAction(DeleteShot{scene, PictureAt(scene, 6_s)}),
        "V | 0 Title 4 | 4 Interview 8 | 8 Interview 10 |");
}

// Parts change places. One without music still has none, and a chapter stays with most of its pictures. The song of the
// last photo goes on under one more.
void ChangeParts(Document& ioDocument, const Shots& inShots, Folder inFolder)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Parts"));
    for (const auto& [shot, time] : {std::pair(inShots.interview, 0_s), {inShots.street, 5_s}, {inShots.harbour, 10_s}})
        ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, shot, 0_s, 5_s), time);
    for (const TickTime& time : {5_s, 10_s})
        ioDocument.Place(film, Edit::kOverwrite, TakeSound(film, inShots.harbour, 0_s, 5_s), time, /*track*/ 1);
    Try(ioDocument, film, CreateAction(MoveAndCloseUp{film, 5_s, 10_s, 0_s}), "\nA | 0 Harbour 5 | 10 Harbour 15 |\n");

    const ISequenceRef trip = CutThreeShots(ioDocument, inShots, u"Trip");
    const auto takeMap = [&] { return TakeStill(trip, ioDocument.Import(inFolder + u"Map still.wav"), 2_s); };
    ioDocument.Place(trip, Edit::kInsert, takeMap(), 8_s);
    ioDocument.Do(AddChapter(trip, 8_s));
    ioDocument.Do(MoveAndCloseUp{trip, 8_s, 10_s, 4_s});
    ExpectMarkers(trip, {10_s});
    for (const TickTime& time : {14_s, 16_s}) ioDocument.Place(trip, Edit::kOverwrite, takeMap(), time);
    ioDocument.Place(trip, Edit::kOverwrite, TakeSound(trip, inShots.street, 0_s, 4_s), 14_s, /*track*/ 1);
    Try(ioDocument, trip, CreateAction(Place{trip, Edit::kInsert, takeMap(), 18_s}), "\nA | 14 Street 20 |\n");
}

// The first one speaks on, and his recorder with him. A sentence that was cut out under a photo does not come back.
void RollSpeech(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Two recorders");
    for (const TickTime& time : {0_s, 4_s}) {
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, time + 1_s, time + 5_s), time, 1);
        ioDocument.Do(
            LinkRecording{scene, PictureAt(scene, time), ClipsOn(scene, kMediaType_Audio, /*track*/ 1).back()});
    }
    Try(ioDocument, scene, Roll(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 0_s)), kSequenceTrimType_Tail, 1_s),
        "\nA | 0 Interview 5 | 5 Street 8 | 8 Harbour 12 |\nA | 0 Harbour 5 | 5 Harbour 8 |\n");

    const ISequenceRef story = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Cut out"));
    ioDocument.Place(story, Edit::kOverwrite, TakePiece(story, inShots.interview, 0_s, 10_s), 0_s);
    ioDocument.Place(story, Edit::kOverwrite, TakeStill(story, MakeTitle("1950"), 4_s), 3_s);
    ioDocument.Do(DeleteAndCloseUp{story, 6_s, 8_s});
    ExpectRefusal(ioDocument, [&] {
        ioDocument.Do(Roll(story, SelectShot(story, PictureAt(story, 4_s)), kSequenceTrimType_Tail, -1_s));
    });
    ioDocument.Do(DeleteAndCloseUp{story, 2_s, 3_s}); // now all words under the photo are a piece of their own
    Try(ioDocument, story, CreateAction(Place{story, Edit::kInsert, TakePiece(story, inShots.street, 0_s, 2_s), 2_s}),
        "\nA | 0 Interview 2 | 2 Street 4 | 4 Interview 7 | 7 Interview 9 |\n");
}

// The harbour is heard early, under the street, and a song ends where its words begin.
void CutBesideFirstWords(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"First words"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 4_s, /*sound*/ false), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 2_s, 6_s), 4_s);
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 6_s)), kSequenceTrimType_Head, -1_s));
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 3_s), 0_s, /*track*/ 1);
    const ITrackItemRef street = PictureAt(scene, 1_s);
    Try(ioDocument, scene, CreateAction(DeleteAndCloseUp{scene, TickTime(3.5), 4_s}),
        "\nA | 3 Harbour 3.48 | 3.48 Harbour 7.48 |\n");
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, -1_s}),
        "\nA | 2 Harbour 7 |\nA | 0 Interview 2 |\n");
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 5_s)), kSequenceTrimType_Head, -1_s));
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Do(RippleTrim{scene, PictureAt(scene, 5_s), kSequenceTrimType_Head, 1_s}); });
}

// Somebody speaks on under a photo with its song, but never into the next chapter.
void KeepOutOfNextChapter(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Next chapter"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 3_s), 0_s);
    for (const TickTime& time : {3_s, 5_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 3_s), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 3_s, /*sound*/ false), 8_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.street, 0_s, 4_s), 3_s, /*track*/ 1);
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 1_s)), kSequenceTrimType_Tail, 4_s),
                  AddChapter(scene, 8_s));
    ExpectRefusal(ioDocument,
                  [&] { ioDocument.Do(RippleTrim{scene, PictureAt(scene, 6_s), kSequenceTrimType_Tail, -2_s}); });
}

// Two songs fade into each other on two tracks. Of somebody who comes between both, they cover a second at each end.
void SpeakBetweenSongs(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Fading songs"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 4_s, /*sound*/ false), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 4_s, /*sound*/ false), 4_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 5_s), 0_s, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 5_s), 3_s, /*track*/ 2);
    Try(ioDocument, scene,
        CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.interview, 0_s, 8_s), 4_s}),
        "\nA | 4 Interview 12 |\nA | 0 Interview 5 |\nA | 11 Harbour 16 |\n");
}

// His words run on under a photo, and fade out there. A copy of his face has neither.
void CopyFadingWords(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Fading words"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 4_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 2_s), 4_s);
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 1_s)), kSequenceTrimType_Tail, 2_s));
    const auto fade = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(), 1_s, 1.0f);
    ioDocument.Do(
        ISequenceEditorRef(scene)->CreateAddTransitionAction(fade, 0, 6_s, /*one-sided*/ true, kMediaType_Audio));
    Try(ioDocument, scene, CreateAction(Paste{scene, Copy(scene, SelectClip(scene, PictureAt(scene, 1_s))), 8_s}),
        "\nA | 0 Interview 6 | 8 Interview 12 | (5 Crossfade 6)\n");
}

// His words run on under a photo, with a subtitle. The copy has what is said under its own pictures.
void CopyWordsUnderPhoto(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Words of a copy"));
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, 0_s, 9_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 2_s), 4_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("We had no boat"), 2_s), TickTime(3.8), 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    MuteTitles(ioDocument, scene, 1);
    const ITrackItemSelectionRef face = SelectClip(scene, PictureAt(scene, 0_s)),
                                 photo = SelectGroup(scene, PictureAt(scene, 4_s)), both = face->Clone();
    both->AddItem(PictureAt(scene, 4_s));
    for (const auto& [clips, copy] :
         {std::pair(face, "\nV | 3.8 Title 5.8 |\nA | 0 Interview 6 | 6 Interview 9 | 9 Interview 13 |\n"),
          std::pair(photo, "\nV | 3.8 Title 5.8 |\nA | 0 Interview 6 | 6 Interview 9 |\n"),
          std::pair(both, "\nV | 3.8 Title 5.8 | 12.8 Title 14.8 |\n"
                          "A | 0 Interview 6 | 6 Interview 9 | 9 Interview 15 |\n")})
        Try(ioDocument, scene, CreateAction(Paste{scene, Copy(scene, clips), 9_s}), copy);
}

// Somebody tells of three rooms, and stays there whatever these do. So does the music that is low under him.
void KeepMusicLow(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Low music"));
    for (const TickTime& time : {0_s, 4_s, 8_s, 12_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Room"), 4_s), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 10_s), 1_s, /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    const IComponentParamRef fader =
        IAudioTrackRef(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0))->GetFader()->GetParam(0);
    SetLevels(ioDocument, fader, {{0_s, 1.0f}, {1_s, 0.25f}, {11_s, 0.25f}, {12_s, 1.0f}});
    for (const IActionRef& edit : {CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, -1_s}),
                                   CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, 1_s}),
                                   CreateAction(MoveAndCloseUp{scene, 8_s, 12_s, 0_s})}) {
        ioDocument.Do(edit);
        for (const auto& [time, level] : {std::pair(2_s, 0.25f), {6_s, 0.25f}, {11_s, 0.25f}, {14_s, 1.0f}})
            Expect(GetLevel(fader, time) == level, "music that is low under the voice, not\n" + DrawTimeLine(scene));
        ioDocument.Undo(1);
    }

    // He begins earlier, since his last photo gets shorter, and the street speaks behind it.
    const ISequenceRef early = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Low from his first word"));
    for (const TickTime& time : {0_s, 4_s})
        ioDocument.Place(early, Edit::kOverwrite, TakeStill(early, MakeTitle("Room"), 4_s), time);
    ioDocument.Place(early, Edit::kOverwrite, TakePiece(early, inShots.street, 0_s, 4_s), 8_s);
    ioDocument.Place(early, Edit::kOverwrite, TakeSound(early, inShots.interview, 0_s, TickTime(6.5)), 1_s, 1);
    ioDocument.Do(GroupWithShot{early, ClipsOn(early, kMediaType_Audio, 1).front()});
    const IComponentParamRef level =
        IAudioTrackRef(early->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0))->GetFader()->GetParam(0);
    SetLevels(ioDocument, level, {{TickTime(0.5), 1.0f}, {1_s, 0.25f}});
    ioDocument.Do(RippleTrim{early, PictureAt(early, 4_s), kSequenceTrimType_Tail, -1_s});
    const TickTime first = ClipsOn(early, kMediaType_Audio, 1).front()->GetStart();
    Expect(first < 1_s && GetLevel(level, first) == 0.25f && GetLevel(level, first - TickTime(0.5)) == 1,
           "music that is low from his first word on, not\n" + DrawTimeLine(early));
}

// Music is low under the street alone, and nowhere else, whatever happens to that.
void FadeBesideSpeaker(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Low under the street");
    const ITrackItemRef street = PictureAt(scene, 4_s);
    const IComponentParamRef fader =
        IAudioTrackRef(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0))->GetFader()->GetParam(0);
    SetLevels(ioDocument, fader, {{TickTime(3.6), 1.0f}, {4_s, 0.25f}, {8_s, 0.25f}, {TickTime(8.4), 1.0f}});
    for (const auto& [edit, start, end] :
         {std::tuple(CreateAction(DeleteShot{scene, street}), 0.0, 0.0),
          {CreateAction(RippleTrim{scene, street, kSequenceTrimType_Head, -1_s}), 4.0, 9.0},
          {CreateAction(RippleTrim{scene, street, kSequenceTrimType_Tail, -1_s}), 4.0, 7.0},
          {CreateAction(MoveAndCloseUp{scene, 4_s, 8_s, 12_s}), 8.0, 12.0},
          {CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.interview, 6_s, 8_s), 4_s}), 4.0, 10.0},
          {CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.interview, 6_s, 8_s, false), 4_s}), 6.0,
           10.0},
          {Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 4_s)), kSequenceTrimType_Tail, -1_s), 4.0, 7.0}}) {
        ioDocument.Do(edit);
        for (double time = 0.5; time < 11; time += 0.5)
            Expect(GetLevel(fader, TickTime(time)) == (time >= start && time <= end && end > 0 ? 0.25f : 1),
                   "music that is low under the street, not at " + std::to_string(time));
        ioDocument.Undo(1);
    }
    ioDocument.Do(RippleTrim{scene, PictureAt(scene, 8_s), kSequenceTrimType_Tail, -2_s});
    ioDocument.Do(DeleteShot{scene, PictureAt(scene, 8_s)});
    for (const double time : {5.0, 6.5, 7.5})
        Expect(GetLevel(fader, TickTime(time)) == 0.25f, "music that is low until the last word");
}

// An interpreter speaks over a photo, and then with the street. Who is placed there takes only the place of the street.
void KeepInterpreter(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Interpreter"));
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 4_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.street, 0_s, 4_s), 4_s);
    for (const TickTime& time : {0_s, 4_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, time, time + 4_s), time, 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()},
                  LinkRecording{scene, PictureAt(scene, 4_s), ClipsOn(scene, kMediaType_Audio, 1).back()});
    Try(ioDocument, scene,
        CreateAction(Place{scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 4_s), 4_s}),
        "\nA | 0 Interview 4 |\n");
}

// A cutaway hides the cut before a sentence, which is seen once more at the head of the film.
void CopyToHead(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Teaser");
    LayPhoto(ioDocument, scene, inShots.harbour, 0_s, TickTime(3.2));
    Try(ioDocument, scene,
        CreateAction(Paste{scene, Copy(scene, SelectClip(scene, PictureAt(scene, 4_s))), 0_s, Edit::kInsert}),
        "\nV | 0 Harbour 1.2 | 7.2 Harbour 9.2 |\n");
}

// The harbour is heard under the street, with a subtitle. A photo comes between both, and the words lie under that.
// When the harbour loses its first second, and then the street goes, nobody may lose what was said there.
void KeepWordsUnderStreet(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Words under the street");
    ioDocument.Do(Roll(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 8_s)), kSequenceTrimType_Head, -2_s));
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("Land ahoy"), 1_s), TickTime(6.4),
                     /*track*/ 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Video, 1).front()});
    MuteTitles(ioDocument, scene, 1);
    Try(ioDocument, scene, CreateAction(Place{scene, Edit::kInsert, TakeStill(scene, MakeTitle("1950"), 2_s), 8_s}),
        "\nV | 10.4 Title 11.4 |\n");
    ioDocument.Do(DeleteAndCloseUp{scene, 8_s, 9_s});
    ExpectRefusal(ioDocument, [&] { ioDocument.Do(DeleteShot{scene, PictureAt(scene, 4_s)}); });
}

// The interview gives way to the street, which is heard a second early. At the end of the film it has its own sound.
void CopyWithOwnSound(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Own sound");
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 1_s)), kSequenceTrimType_Tail, -1_s));
    ioDocument.Do(Trim(scene, SelectOne(ClipAt(scene, kMediaType_Audio, 5_s)), kSequenceTrimType_Head, -1_s));
    Try(ioDocument, scene, CreateAction(Paste{scene, Copy(scene, SelectClip(scene, PictureAt(scene, 1_s))), 12_s}),
        "\nA | 0 Interview 3 | 3 Street 8 | 8 Harbour 12 | 12 Interview 16 |\n");
}

// A few notes lead to the harbour.
void KeepJingle(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Jingle");
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 2_s), 7_s, /*track*/ 1);
    for (const auto& [edit, music] :
         {std::pair(CreateAction(MoveAndCloseUp{scene, 8_s, 12_s, 4_s}), "\nA | 3 Interview 5 |\n"),
          std::pair(CreateAction(RippleTrim{scene, PictureAt(scene, 4_s), kSequenceTrimType_Tail, 1_s}),
                    "\nA | 8 Interview 10 |\n"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 8_s, 9_s}), "\nA | 7 Interview 9 |\n"),
          std::pair(CreateAction(DeleteAndCloseUp{scene, 8_s, 12_s}), "\nA |\n")})
        Try(ioDocument, scene, edit, music);
}

// The street begins with its noise and a song, and ends with the noise. A horn stays whole where the cut comes to lie
// at its beginning.
void RollBesideNoise(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Noise");
    const ITrackItemRef street = PictureAt(scene, 4_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 4_s), 4_s, /*track*/ 1);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 8_s), 4_s, /*track*/ 2);
    Try(ioDocument, scene, Roll(scene, SelectShot(scene, street), kSequenceTrimType_Head, 1_s),
        "\nA | 5 Interview 8 |\nA | 5 Harbour 12 |\n");
    Try(ioDocument, scene, Roll(scene, SelectShot(scene, street), kSequenceTrimType_Tail, 1_s),
        "\nA | 4 Interview 9 |\nA | 4 Harbour 12 |\n");

    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.harbour, 0_s, 2_s), 5_s, /*track*/ 3);
    ioDocument.Do(LinkRecording{scene, street, ClipsOn(scene, kMediaType_Audio, 3).front()});
    Try(ioDocument, scene, Roll(scene, SelectShot(scene, street), kSequenceTrimType_Head, 1_s),
        "\nA | 5 Harbour 7 |\n");
}

// He pauses for two seconds. They were cut out, and a card of the same length has come in. It can be longer.
void TrimCardInPause(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Pause"));
    for (const TickTime& time : {0_s, 5_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.interview, time, time + 3_s), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1950"), 2_s), 3_s);
    Try(ioDocument, scene, CreateAction(RippleTrim{scene, PictureAt(scene, 3_s), kSequenceTrimType_Tail, 1_s}),
        "\nA | 0 Interview 3 | 6 Interview 9 |\n");
}

// Somebody tells of two photos, and then the harbour speaks. A refusal names what helps.
void CutVoiceInPause(Document& ioDocument, const Shots& inShots)
{
    Deprecated::IMediaRef photo; // its file is not there yet
    Deprecated::MediaFactory::CreateOfflineMedia(
        {.mTitle = u"1950", .mInfinite = true, .mVideoStreams = {{kVideoRate, 5_s, /*still*/ true}}},
        kMediaOffline_FileNotFound, photo);
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Pause"));
    ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, ioDocument.Add(MakeMasterClip(photo)), 20_s), 0_s);
    ioDocument.Do(RippleTrim{scene, PictureAt(scene, 0_s), kSequenceTrimType_Tail, 44_s});
    for (const TickTime& time : {64_s, 68_s})
        ioDocument.Place(scene, Edit::kOverwrite, TakeStill(scene, MakeTitle("1951"), 4_s), time);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, inShots.harbour, 0_s, 4_s), 72_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakeSound(scene, inShots.interview, 0_s, 7_s), TickTime(64.4), 1);
    ioDocument.Do(GroupWithShot{scene, ClipsOn(scene, kMediaType_Audio, 1).front()});
    const auto insert = CreateAction(Place{scene, Edit::kInsert, TakePiece(scene, inShots.street, 0_s, 4_s), 68_s});
    const auto move = CreateAction(MoveAndCloseUp{scene, 64_s, 68_s, 76_s});
    for (const auto& [edit, words] :
         {std::pair(insert, "Interview cut in its pause at 1:08"),
          {move, "Interview cut in its pause at 1:08"},
          {CreateAction(RippleTrim{scene, PictureAt(scene, 68_s), kSequenceTrimType_Tail, -3_s}),
           "Interview (at 1:04) 2.0 s shorter"}}) {
        std::string refusal;
        try {
            ioDocument.Do(edit);
        } catch (const std::exception& error) {
            refusal = error.what();
        }
        Expect(refusal.starts_with("Expected: " + std::string(words)), words + (", not\n" + refusal));
    }
    ioDocument.Do(ISequenceEditorRef(scene)->CreateRazorTrackAction(kMediaType_Audio, 1, 68_s, true, kMediaType_Video));
    Try(ioDocument, scene, insert, "\nA | 64.4 Interview 68 | 72 Interview 75.4 |\n");
    Try(ioDocument, scene, move, "\nA | 64 Interview 67.4 | 72.4 Interview 76 |\n");
}

} // namespace

void CuttingRoom(Folder inFolder, Previews inPreviews)
{
    Document document = Document::Create(u"Cutting room", inPreviews);
    const Shots shots = ImportShots(document, inFolder);
    MoveAndPaste(document, shots);
    PasteEarlySound(document, shots);
    DropIntoShot(document, shots);
    TrimHeads(document, shots);
    DelayChapter(document, shots);
    CloseUpWithFade(document, shots);
    CloseUpBesideMusic(document, shots);
    CutChapters(document, shots);
    CutDance(document, shots);
    CutOpening(document, shots);
    CutFirstSong(document, shots);
    SwapPassages(document, shots);
    PlayWholeSongs(document, shots);
    DeleteBesideRecorder(document, shots);
    CutEnding(document, shots);
    CutRadio(document, shots);
    DeleteSentence(document, shots);
    DeletePauseAtCut(document, shots);
    KeepEarlyWords(document, shots);
    CutAroundPhoto(document, shots);
    DragClips(document, shots);
    MarkVoice(document, shots);
    CutBesideSilentShot(document, shots);
    MuteNoise(document, shots);
    InsertBesidePhoto(document, shots);
    KeepLastWords(document, shots);
    KeepWordsWithoutFace(document, shots);
    DeleteSpeakerAroundPhoto(document, shots);
    LayOverSentence(document, shots);
    TellStory(document, shots);
    NarrateEarly(document, shots);
    NarrateOverNoise(document, shots);
    DeletePhotoOfSentence(document, shots);
    LayPhotoOverLockedSpeech(document, shots);
    KeepSoundsOnPictures(document, shots);
    KeepOnShot(document, shots, MakeTitle("Ada"));
    KeepOnShot(document, shots, shots.street);
    PlaceCutaways(document, shots);
    KeepAcrossCut(document, shots);
    PointAtFreeze(document, shots);
    DragName(document, shots);
    CutAroundWord(document, shots);
    KeepAngleInStep(document, shots);
    LayPicturesToVoice(document, shots);
    SwapLaterTake(document, shots);
    EditOrdinaryFilm(document, inFolder);
    PullEdgesOfReplay(document, shots);
    RollBetweenSamples(document, shots);
    KeepName(document, shots);
    FadeSongs(document, shots);
    TellOverWork(document, shots);
    TellStepByStep(document, shots);
    RollUnderPhotos(document, shots);
    CutFadingSongs(document, shots);
    CutUnderPhoto(document, shots);
    KeepWhatLiesAbove(document, shots);
    KeepPriceOnCloseUp(document, shots);
    CutSoundWithPicture(document, shots);
    KeepRestOfWords(document, shots);
    TellOverLongShot(document, shots, inFolder);
    CutFamilyFilm(document, shots, inFolder);
    CutAtCard(document, shots);
    TravelOn(document, shots, inFolder);
    TellOnOverPhotos(document, shots);
    CutPortrait(document, shots);
    TellBetweenSongs(document, shots);
    ReadLetter(document, shots);
    SpeakOverNoise(document, shots);
    SwapGoals(document, shots);
    PointAtDrawing(document, shots, inFolder);
    KeepSongsTogether(document, shots);
    CutBesideAngle(document, shots);
    KeepHeading(document, shots);
    TellOfRooms(document, shots);
    HearSongsWhole(document, shots);
    AppendShots(document, shots);
    ChangeMindUnderSongs(document, shots);
    KeepTitlesWithTheirOwn(document, shots);
    DeleteBesideSoftCut(document, shots);
    TrimBesideRecorder(document, shots);
    ChangeParts(document, shots, inFolder);
    RollSpeech(document, shots);
    CopyWithOwnSound(document, shots);
    KeepJingle(document, shots);
    FadeBesideSpeaker(document, shots);
    CutVoiceInPause(document, shots);
    KeepMusicLow(document, shots);
    KeepInterpreter(document, shots);
    CopyToHead(document, shots);
    KeepWordsUnderStreet(document, shots);
    CopyFadingWords(document, shots);
    CopyWordsUnderPhoto(document, shots);
    CutBesideFirstWords(document, shots);
    SpeakBetweenSongs(document, shots);
    KeepOutOfNextChapter(document, shots);
    RollBesideNoise(document, shots);
    TrimCardInPause(document, shots);
}
