/*
 * Tries out work on several versions of one film: it edits them and checks their sound, pictures,
 * groups and grades against the film they came from. VersionRoom builds and mixes the film and
 * exports the finished sound once; helpers that check sound compare their own mix with those
 * samples. Versions are looked up by name, so the step that makes one has to run before the steps
 * that ask for it. A Part links the two sides of a comparison: start in the old film, start in the
 * new one, length.
 */
#include "VersionRoom.h"

#include <algorithm>
#include <cmath>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Sequence/TrackFactory.h"
#include "Bins.h"
#include "Clips.h"
#include "CompareCuts.h"
#include "Delete.h"
#include "Differences.h"
#include "Dissolve.h"
#include "Drawing.h"
#include "Expect.h"
#include "Footage.h"
#include "Looks.h"
#include "Markers.h"
#include "Mixer.h"
#include "MoveAndCloseUp.h"
#include "NewCut.h"
#include "OrdinaryFilm.h"
#include "Pictures.h"
#include "Place.h"
#include "Player.h"
#include "Relinking.h"
#include "RippleTrim.h"
#include "Shapes.h"
#include "SoundPreviews.h"
#include "SpeedCurve.h"
#include "Steps.h"
#include "SwitchCamera.h"
#include "TakeParts.h"
#include "Takes.h"
#include "Versions.h"
#include "VideoEffect.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

// The name has to belong to a sequence of the project, since the item that is found is used
// without a check.
IMasterClipRef FindVersion(const Document& inDocument, const UTF16String& inName)
{
    return IClipProjectItemRef(FindSequenceItem(inDocument.GetProject()->GetRootItem(), inName))->GetMasterClip();
}

Samples Listen(const ISequenceRef& inFilm, const UTF16String& inPath)
{
    // Previews are rendered before the mix is exported. The export runs from zero to the end of
    // the film, so an index in the samples follows directly from a time in the film.
    RenderPreviews(inFilm);
    ExpectSuccess(Player(MixOf(inFilm), 0_s, inFilm->GetEnd(), Player::Mode::kExport).WriteWave(inPath), "a mix");
    return ReadWave(inPath);
}

// The mixer smooths a level that jumps, so the last millisecond of a part can differ.
void ExpectSameSound(const Samples& inOld, const Samples& inNew, const Part& inPart)
{
    // Samples of all channels lie side by side, so a time becomes a frame number first and is then
    // multiplied by the channels. Two seconds are frame 96000. Rounding before the multiplication
    // keeps the index on the first channel.
    const auto sampleAt = [](const TickTime& time) { return std::llround(time.ToSeconds() * 48000) * kChannelCount; };
    const auto old = inOld.begin() + sampleAt(inPart.oldStart), now = inNew.begin() + sampleAt(inPart.newStart);
    // One millisecond, or 48 frames, is left off at the end of the part. The part has to lie
    // within both recordings, and to be longer than that millisecond, because the iterators are
    // not checked.
    Expect(std::equal(old, old + sampleAt(inPart.length - TickTime(0.001)), now,
                      [](float a, float b) { return std::abs(a - b) < 1e-4; }),
           "the finished sound");
}

// A ride on the master track, and music that is quieter in a submix. No other sequence has them.
void Mix(Document& ioDocument, const ISequenceRef& inFilm, const Document::SourceFactory& inPreviews)
{
    const IAudioTrackRef submix = TrackFactory::CreateAudioMixTrack(kStereo, kAudioRate, inPreviews);
    const IAudioTrackRef music(inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1));
    const IComponentParamEditorRef master(MixerOf(inFilm)->GetMasterTrack()->GetFader()->GetParam(0));
    // The submix joins the mixer before the music is sent to it by its ID. The music is the sound
    // track with index 1.
    ioDocument.Do(MixerOf(inFilm)->CreateAppendSubMixTrackAction(submix));
    ioDocument.Do(MixerOf(inFilm)->CreateAssignAudioTrackAction(music, submix->GetID()));
    ioDocument.Do(SetLevel(submix->GetFader()->GetParam(0), 0.3f));
    // The level depends on the time in the film. A part that moves, such as 16 seconds to 3,
    // therefore sounds the same only if its stretch of the ride moves with it. This is what the
    // later comparisons rely on.
    for (const auto& [time, level] : {std::pair(0_s, 0.2f), std::pair(10_s, 0.8f), std::pair(20_s, 0.4f)}) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(time);
        keyframe.SetValue(level);
        ioDocument.Do(master->CreateAddKeyframeAction(keyframe));
    }
}

// The film is mixed already when its picture is cut anew.
void FollowNewCut(Document& ioDocument, const ISequenceRef& inFilm, const Samples& inMix, const UTF16String& inPath)
{
    const ISequenceRef cut = AddVersion(ioDocument, MakeVersion(inFilm, u"Cut 2"));
    ioDocument.Do(ITrackRef(cut->GetTrackGroup(kMediaType_Audio)->GetClipTrack(2))->CreateSetLockedAction(false));
    const IMasterClipRef interview = FootageOf(PictureAt(inFilm, 0_s));
    // The edits build on each other, and each time counts in the cut as the edit before has left
    // it. Without second 5, the range from 15 to 19 holds the old 16 to 20.
    ioDocument.Do(DeleteAndCloseUp{cut, 5_s, 6_s});
    ioDocument.Do(MoveAndCloseUp{cut, 15_s, 19_s, 3_s});
    ioDocument.Place(cut, Edit::kInsert, ioDocument.TakePiece(interview, 8_s, 9_s), 9_s);

    const std::vector<Part> parts = CompareCuts(inFilm, cut);
    // The old 16 to 20 lands at 3 and pushes the old 3 to 5 to 7. The new second goes in at 9, so
    // the old 6 to 16 starts at 10. One second is gone and one is new, so the old 20 is at 20
    // again.
    const std::vector<Part> expected = {
        {0_s, 0_s, 3_s}, {16_s, 3_s, 4_s}, {3_s, 7_s, 2_s}, {6_s, 10_s, 10_s}, {20_s, 20_s, 8_s}};
    Expect(parts == expected, "what has stayed of the old cut");

    const ISequenceRef slow = AddVersion(ioDocument, MakeVersion(inFilm, u"Slow"));
    ioDocument.Do(IClipTrackItemRef(PictureAt(slow, 9_s))->CreateSetPlaybackSpeedAction(0.5));
    // The shot from 8 to 12 is missing from the list, and what follows it has kept its place.
    const std::vector<Part> others = {{0_s, 0_s, 8_s}, {12_s, 12_s, 16_s}};
    Expect(CompareCuts(inFilm, slow) == others, "all but the shot that has another speed");

    // The film is put together from parts of the finished one, at the places they have in the new
    // cut, so levels, note and dissolve have to come along. The new second from 9 to 10 is in no
    // part and is not compared.
    const ISequenceRef film = AddVersion(ioDocument, TakeParts(inFilm, parts, u"Mix 2"));
    const Samples mix = Listen(film, inPath);
    for (const Part& part : parts) ExpectSameSound(inMix, mix, part);
    // The note was at 17 in the old film. The part from 16 starts at 3 now, so it is at 4. In the
    // same way the dissolve goes from 12 to 16, as the part from 6 starts at 10.
    Expect(IMarkerOwnerRef(film)->GetMarkers()->GetMarkerAtTime(4_s)->GetComments() == u"Too dark", "the note");
    const IClipTrackRef pictures = film->GetTrackGroup(kMediaType_Video)->GetClipTrack(0);
    Expect(bool(ITransitionTrackItemRef(pictures->GetItemAt(kTrackItemType_Transition, 16_s))), "the dissolve");
    Expect(ItemsOf(SelectClip(film, PictureAt(film, 4_s))).size() == 3, "the title in a group with its shot");
    for (const TickTime& time : {1_s, 4_s, 12_s, 25_s}) {
        Expect(WhatIsSeen(film, time) == WhatIsSeen(cut, time), "the pictures of the new cut");
        Expect(ItemsOf(SelectShot(film, PictureAt(film, time))).size() == 2, "a shot with its sound");
    }
}

// The storm of today has a new file. The show of last Tuesday keeps the old one.
void KeepOldFile(Document& ioDocument, const ISequenceRef& inFilm, const UTF16String& inFolder)
{
    const ISequenceRef today = AddVersion(ioDocument, MakeVersion(inFilm, u"Today"));
    const ITrackItemRef storm = PictureAt(today, 5_s);
    // The version needs footage of its own before the file is exchanged. If both versions still
    // shared the master clip, the new file would show up in the old film as well.
    ioDocument.Do(Separate{ioDocument.GetProject(), today, storm});
    const UTF16String old = inFolder + kStreet.fileName, now = inFolder + kHarbour.fileName;
    TakeNewVersion(ioDocument.GetProject(), FootageOf(storm), {{old, now}}, /*the same first picture*/ 0_s);
    Expect(GetMedia(ClipOf(storm))->GetFilePath() == now, "the new file");
    Expect(GetMedia(ClipOf(PictureAt(inFilm, 5_s)))->GetFilePath() == old, "the old file in the other version");
}

// A lawyer has to see all that is different: a new text, a muted word, a picture above the interview, a shot that is
// shorter. Then a scene of the old version comes back.
void CompareVersions(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ISequenceRef version = AddVersion(ioDocument, MakeVersion(inFilm, u"Version 4"));
    // A fresh version has to be free of differences, or the lists below could not be put down to
    // the edits made here.
    Expect(ListDifferences(inFilm, version).inNew.empty(), "the same film");
    const auto track = [](const ISequenceRef& film, const kelcore::utility::Guid& mediaType, ORX::UInt64 index) {
        return ITrackRef(film->GetTrackGroup(mediaType)->GetClipTrack(index));
    };
    const auto titles = [&](const ISequenceRef& film) { return track(film, kMediaType_Video, 1); };
    const ITrackItemRef title = IClipTrackRef(titles(version))->GetItemAt(kTrackItemType_Clip, 17_s);
    // The title is separated first, so that its new preferences do not reach the title of the old
    // version.
    ioDocument.Do(Separate{ioDocument.GetProject(), version, title});
    ioDocument.Do(IMediaContentRef(ClipOf(title)->GetContent())->GetMedia()->CreateSetImporterPrefsAction({'?'}));
    // The cuts leave linked items alone, so only the sound is split and the picture of the shot
    // stays in one piece. The piece from 1 to 2 is then muted.
    for (const TickTime& time : {1_s, 2_s})
        ioDocument.Do(
            ISequenceEditorRef(version)->CreateRazorTrackAction(kMediaType_Audio, 0, time, false, kMediaType_Audio));
    ioDocument.Do(IClipTrackItemRef(ClipAt(version, kMediaType_Audio, 1_s))->CreateSetMutedAction(true));
    ioDocument.Place(version, Edit::kOverwrite, ioDocument.TakePiece(AddTitle(ioDocument, "Photo"), 0_s, 1_s), 2_s, 1);
    const ITrackRef music = track(version, kMediaType_Audio, 1);
    // The music is named as a track that goes along with the deletion. Its missing second
    // therefore appears among the old differences below.
    ioDocument.Do(DeleteAndCloseUp{version, 19_s, 20_s, /*along*/ {music}});

    const Difference photo{titles(version), 2_s, 3_s}, word{track(version, kMediaType_Audio, 0), 1_s, 2_s};
    const Differences found = ListDifferences(inFilm, version);
    // Times in this list count in the version, those in the other list in the old film. The
    // deleted second is not here, since nothing new stands in its place. Both lists go by track,
    // pictures before sound, and by time within a track.
    Expect(found.inNew == std::vector<Difference>{photo, {titles(version), 17_s, 19_s}, word}, "what is new");
    // The new title and the muted word stand in both lists, as each replaces something. The photo
    // has no entry here, and the deleted second has one for each track that lost it, with the
    // master track at the end.
    const std::vector<Difference> old = {
        {track(inFilm, kMediaType_Video, 0), 19_s, 20_s}, {titles(inFilm), 17_s, 19_s},
        {track(inFilm, kMediaType_Audio, 0), 1_s, 2_s},   {track(inFilm, kMediaType_Audio, 0), 19_s, 20_s},
        {track(inFilm, kMediaType_Audio, 1), 19_s, 20_s}, {ITrackRef(MixerOf(inFilm)->GetMasterTrack()), 19_s, 20_s}};
    Expect(found.inOld == old, "what was there before");

    // Five seconds of the version make room for six of the old film, because the second from 19 to
    // 20 was deleted there. This also brings back the old title.
    ioDocument.Do(RestoreScene{version, 14_s, 19_s, inFilm, 14_s, 20_s});
    Expect(ListDifferences(inFilm, version).inNew == std::vector<Difference>{photo, word}, "the scene as it was");
    // What is left is the word from 1 to 2, which the restored scene does not touch.
    Expect(ListDifferences(inFilm, version).inOld.size() == 1, "all of it");
    ioDocument.Undo(1);
    Expect(ListDifferences(inFilm, version).inOld == old, "the new scene after one undo");
}

// The film plays as one clip in another sequence: its ending after the opening of another version, each with its own
// levels, or under the mix that has come back as a file.
void PlayInOthers(Document& ioDocument, const IMasterClipRef& inFilm, const Samples& inMix, const UTF16String& inFolder,
                  const Document::SourceFactory& inPreviews)
{
    const TickTime end = MasterClipUtils::GetSequence(inFilm)->GetEnd();
    const IMasterClipRef opening = FindVersion(ioDocument, u"Mix 2");
    const ISequenceRef joined = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Joined"));
    ioDocument.Place(joined, Edit::kOverwrite, ioDocument.TakePiece(opening, 0_s, 7_s), 0_s);
    ioDocument.Place(joined, Edit::kOverwrite, ioDocument.TakePiece(inFilm, 12_s, end), 7_s);
    const Samples sound = Listen(joined, inFolder + u"Joined.wav");
    // The opening comes from "Mix 2", where the old 16 to 20 lies at 3 to 7. So these four seconds
    // are compared with that place in the finished mix, not with its beginning.
    ExpectSameSound(inMix, sound, {16_s, 3_s, 4_s});
    ExpectSameSound(inMix, sound, {12_s, 7_s, end - 12_s});

    // The file is the mix that VersionRoom has exported before. The film gives only its pictures
    // to this sequence, or its own sound would play along with the finished one.
    const IMasterClipRef mix = ioDocument.Import(inFolder + u"Finished.wav", ioDocument.GetProject()->GetRootItem());
    const ISequenceRef master = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Master"));
    const ITrackItemSelectionRef pictures = TrackItemSelectionFactory::CreateSelection(
        inFilm, kVideoRate, inPreviews, 0_s, /*video*/ true, /*audio*/ false, /*native rate*/ false);
    ioDocument.Place(master, Edit::kOverwrite, pictures, 0_s);
    ioDocument.Place(master, Edit::kOverwrite, ioDocument.TakeSound(mix), 0_s);
    ExpectSameSound(inMix, Listen(master, inFolder + u"Master.wav"), {0_s, 0_s, end});
}

// The trailer was cut from the film, which has a new cut now.
void CutTrailer(Document& ioDocument, const IMasterClipRef& inFilm, const IMasterClipRef& inNewCut)
{
    const ISequenceRef trailer = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Trailer"));
    std::vector<std::string> seen;
    for (const TickTime& in : {17_s, 5_s, 25_s, 1_s}) {
        // The pictures are noted from the film before the trailer changes, to be compared with
        // what it shows after the exchange. Each shot lasts one second and goes to the end, so the
        // place in the list is also the second in the trailer.
        seen.push_back(WhatIsSeen(MasterClipUtils::GetSequence(inFilm), in));
        ioDocument.Place(trailer, Edit::kOverwrite, ioDocument.TakePiece(inFilm, in, in + 1_s), trailer->GetEnd());
    }
    const std::vector<Part> parts = CompareCuts(MasterClipUtils::GetSequence(inFilm),
                                                MasterClipUtils::GetSequence(inNewCut), /*cameras count*/ true);
    // The edit is only prepared here and done in the next line. The shot taken at 5 lies in the
    // second that the new cut has lost, so it is reported as gone and keeps playing the old film.
    // The one from 17 is found at 4.
    const auto [edit, gone] = TakeNewCut(trailer, inFilm, inNewCut, parts);
    ioDocument.Do(edit);
    Expect(gone == ITrackItemGroup::Items{PictureAt(trailer, 1_s)}, "the shot that is not in the new cut");
    for (std::size_t second = 0; second < seen.size(); ++second) {
        const TickTime time = TickTime(double(second));
        const IMasterClipRef& film = second == 1 ? inFilm : inNewCut;
        for (const ITrackItemRef& item : ItemsOf(SelectShot(trailer, PictureAt(trailer, time))))
            Expect(FootageOf(item) == film, "the new cut, with its sound");
        Expect(WhatIsSeen(trailer, time) == seen[second], "the same pictures of the new cut");
    }
}

// Many shots of a trailer are only a few pictures long.
void CompareShortShots(Document& ioDocument, const IMasterClipRef& inTake)
{
    // Each shot takes four pictures of the same take, from the given number on. Shots differ only
    // in where they start in the take.
    const auto cut = [&](const UTF16String& name, const std::vector<int>& starts) {
        const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(name));
        for (const int start : starts)
            ioDocument.Place(film, Edit::kOverwrite,
                             ioDocument.TakePiece(inTake, TickTime(start, kVideoRate), TickTime(start + 4, kVideoRate)),
                             film->GetEnd());
        return film;
    };
    const auto picture = [](int number) { return TickTime(number, kVideoRate); };
    // The shot from 90 moves from picture 8 to 0, and the one from 10 moves from 0 to 8. Those
    // from 50 and 150 have no partner. The parts are in the order of the new film, even where the
    // old times run backwards.
    const std::vector<Part> expected = {{picture(8), picture(0), picture(4)}, {picture(0), picture(8), picture(4)}};
    Expect(CompareCuts(cut(u"Short", {10, 50, 90}), cut(u"Short 2", {90, 150, 10})) == expected, "the short shots");
}

constexpr VideoEffect::Param kWarmth[] = {{u"Warmth", 0.0f, 0, 100}};
constexpr VideoEffect::Definition kGrade{"Room.Grade", u"Grade", kWarmth};

// ShowSpeaker stores a framing under this number and LayUpright asks for it with the same one.
// With two different numbers, the setting would not be found.
constexpr ORX::SInt32 kUpright = 1;

void LayUpright(const std::vector<Layer>& inLayers, const ORX::ParamRect& inFilm, std::vector<Framed>& ioFramed)
{
    for (const Layer& layer : inLayers) {
        const std::vector<Framed> framed = GetFramed(*layer.clip, kUpright, inFilm, {0, 0, 1080, 1920});
        std::ranges::copy(framed, std::back_inserter(ioFramed));
        // An empty result has to mean a clip that holds a scene, since the scene is taken without
        // a check. Its layers are laid out in turn, measured by the frame of that clip, and go
        // into the same list at this place.
        if (framed.empty()) LayUpright(layer.clip->scene.value(), layer.clip->frame, ioFramed);
    }
}

std::vector<Framed> LayUpright(const ISequenceRef& inFilm, const TickTime& inTime)
{
    std::vector<Framed> framed;
    LayUpright(ReadLayers(inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks(), inTime),
               inFilm->GetVideoFrameRect(), framed);
    return framed;
}

void ShowSpeaker(Document& ioDocument, const ITrackItemRef& inClip)
{
    MF::PointKeyframe speaker;
    speaker.SetValue({0.3, 0.5});
    // The middle moves to 0.3 of the width. A 16:9 picture that fills the height of 1920 is 3413.3
    // wide, so its left edge is at 540 - 0.3 * 3413.3 = -484. Without a setting it is at 540 -
    // 1706.7 = -1166.7.
    const IComponentRef framing = AddFraming(ioDocument, inClip, kUpright);
    ioDocument.Do(IComponentParamEditorRef(framing->GetParam(ORX::UInt32(Framing::kMiddle)))
                      ->CreateSetValueAction(speaker, false));
}

// The same film in an upright frame. What the user sets there for a shot stays on its pictures.
void FrameUpright(Document& ioDocument, const ISequenceRef& inFilm)
{
    const auto lay = [&](const TickTime& time) { return LayUpright(inFilm, time); };
    const ISequenceRef loop = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Loop of spots"));
    const IMasterClipRef spot = FindVersion(ioDocument, inFilm->GetName());
    ioDocument.Place(loop, Edit::kOverwrite, ioDocument.TakePiece(spot, 5_s, 6_s), 0_s);
    // The second 5 is shown directly and through a sequence that holds the film as a clip; both
    // have to give the same. The shot is first in the list and the title above it second.
    for (const std::vector<Framed>& framed : {lay(5_s), LayUpright(loop, 0_s)})
        Expect(framed.size() == 2 && framed[0].left < -1166 && framed[1].width == 1080,
               "the middle of the shot, and the whole title");

    ShowSpeaker(ioDocument, PictureAt(inFilm, 13_s));
    // A grade is pasted on the shot after its speaker was set, and then the shot is cut apart. The
    // setting has to outlast both.
    ioDocument.Do(AddLook{PictureAt(inFilm, 1_s), ORX::NewInstance<VideoEffect>(kGrade)});
    ioDocument.Do(PasteLook{inFilm, PictureAt(inFilm, 1_s), PictureAt(inFilm, 13_s)});
    ioDocument.Do(DeleteAndCloseUp{inFilm, 13_s, 14_s});
    // The shot ran from 12 to 16 and has lost its second 13. So 12 is in the first piece, and 13
    // and 14 are in the other one.
    for (const TickTime& time : {12_s, 13_s, 14_s}) // the shot is in two pieces now
        Expect(std::lround(lay(time).at(0).left) == -484, "the speaker");
    Expect(lay(11_s).at(0).left < -1166, "the middle of the shot before him");
}

// Each camera of a scene has a grade of its own.
void GradeCameras(Document& ioDocument, const UTF16String& inFolder)
{
    const IMasterClipRef talk = ioDocument.AddSequence(u"Talk");
    int track = 0;
    for (const Take& take : {kInterview, kHarbour}) {
        const IMasterClipRef camera =
            ioDocument.Import(inFolder + take.fileName, ioDocument.GetProject()->GetRootItem());
        // Both cameras start at zero on tracks of their own, so a track index chooses a camera and
        // the time in the scene stays the same.
        ioDocument.Place(MasterClipUtils::GetSequence(talk), Edit::kOverwrite, ioDocument.TakePiece(camera, 0_s, 10_s),
                         0_s, track++);
    }
    const auto cut = [&](const UTF16String& name, int camera) {
        const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(name));
        ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(talk, 1_s, 5_s), 0_s);
        const ISequenceContentRef shown(ClipOf(PictureAt(film, 0_s))->GetContent());
        ioDocument.Do(shown->CreateSetIsMulticamAction(true));
        ioDocument.Do(shown->CreateSelectTrackIndexAction(camera));
        return film;
    };
    const ISequenceRef graded = cut(u"Graded", 0);
    ioDocument.Do(AddLook{PictureAt(graded, 0_s), ORX::NewInstance<VideoEffect>(kGrade)});
    // Another film with the same camera finds the grade, although its clip is not the graded one.
    // The next check asks with the second camera, which must find nothing.
    Expect(FindGraded(graded, PictureAt(cut(u"Same camera", 0), 0_s)) == PictureAt(graded, 0_s), "the graded shot");
    const ISequenceRef other = cut(u"Other camera", 1);
    Expect(!FindGraded(graded, PictureAt(other, 0_s)), "no grade of another camera");
    // Both films use the same stretch of the scene, so without the cameras they match as one part.
    // When the cameras count, no part is left.
    Expect(CompareCuts(graded, other).size() == 1 && CompareCuts(graded, other, /*cameras count*/ true).empty(),
           "a change for the grade, and none for the sound");

    // One version has cameras of its own, and still shows the same.
    const ISequenceRef version = AddVersion(ioDocument, MakeVersion(graded, u"Own cameras"));
    ioDocument.Do(SwitchCamera{version, 2_s, 1});
    ioDocument.Do(Separate{ioDocument.GetProject(), version, PictureAt(version, 0_s)});
    const auto sceneAt = [](const ISequenceRef& film, const TickTime& time) {
        return ISequenceContentRef(ClipOf(PictureAt(film, time))->GetContent())->GetSequence();
    };
    // Separate gives the version a scene of its own, and the shot made by the switch at 2 has to
    // use that same scene. With one copy for each shot, a change to the scene would reach only
    // some of them.
    Expect(sceneAt(version, 0_s) != sceneAt(graded, 0_s) && sceneAt(version, 0_s) == sceneAt(version, 3_s),
           "one scene for all shots of the version");
    // The shots begin at second 1 of the scene, so 1 in the film shows second 2 of the first
    // camera, and 3 shows second 4 of the other.
    Expect(WhatIsSeen(version, 1_s) == "Interview 2" && WhatIsSeen(version, 3_s) == "Harbour 4", "the chosen cameras");
    Expect(CompareCuts(graded, version, /*cameras count*/ true) == std::vector<Part>{{0_s, 0_s, 2_s}},
           "the pictures that are the same");
    Expect(FindGraded(graded, PictureAt(version, 0_s)) == PictureAt(graded, 0_s), "the grade of the old version");

    // The framing is set inside the scene, on the clip of one camera. It applies where that camera
    // is chosen and leaves the other one in the middle.
    ShowSpeaker(ioDocument, PictureAt(sceneAt(version, 0_s), 2_s)); // as the first camera sees him
    Expect(std::lround(LayUpright(version, 1_s).at(0).left) == -484, "the speaker");
    Expect(LayUpright(version, 3_s).at(0).left < -1166, "the middle of the other camera");
}

// Two languages explain the last step of a recipe. One of them begins before its picture.
void KeepVoicesWithStep(Document& ioDocument, const IMasterClipRef& inTake, const IMasterClipRef& inVoice)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Recipe"));
    for (int step = 0; step < 3; ++step)
        ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inTake, 2_s, 6_s), film->GetEnd());
    const ITrackItemRef first = PictureAt(film, 0_s), last = PictureAt(film, 8_s);
    const ITrackItemSelectionRef group = SelectShot(film, last);
    // The steps start at 0, 4 and 8. The voices last from 7.8 to 9.8 and from 8.4 to 10.4, so both
    // can be found at second 9.
    for (const auto& [start, track] : {std::pair(7.8, 1), std::pair(8.4, 2)}) {
        ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakeSound(inVoice, 0_s, 2_s), TickTime(start), track);
        group->AddItem(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(track)->GetItemAt(kTrackItemType_Clip, 9_s));
    }
    ioDocument.Do(ISequenceEditorRef(film)->CreateGroupAction(group));
    const auto getPlaces = [&] {
        std::vector<TickTime> places;
        // Places are measured from the picture of the last step, so they stay equal when the whole
        // group moves: the early voice is at -0.2 and the late one at 0.4.
        for (const ITrackItemRef& item : ItemsOf(group)) places.push_back(item->GetStart() - last->GetStart());
        return places;
    };
    const std::vector<TickTime> places = getPlaces();
    const ITrackItemSelectionRef shot = ioDocument.TakePiece(inTake, 0_s, 1_s).MakeItems(film);
    // All these actions are created before the first one is done, so each is made for the
    // untouched film. The undo at the end of the loop brings that state back for the next one.
    for (const IActionRef& edit :
         {CreateAction(RippleTrim{film, first, kSequenceTrimType_Tail, 2_s}),
          CreateAction(Place{film, Edit::kInsert, shot, 8_s}), CreateAction(DeleteShot{film, first}),
          CreateAction(MoveAndCloseUp{film, 8_s, 12_s, 4_s}), CreateAction(SetSpeeds{film, first, {{2_s, 2}}})}) {
        ioDocument.Do(edit);
        // The step must have left second 8, or equal places would prove nothing. Deleting the
        // first shot, for example, brings it to 4.
        Expect(last->GetStart() != 8_s && getPlaces() == places,
               "the voices with their step, not\n" + DrawTimeLine(film));
        ioDocument.Undo(1);
    }
}

} // namespace

void VersionRoom(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Versions", inPreviews);
    const ISequenceRef film = CutOrdinaryFilm(document, inFolder);
    Mix(document, film, inPreviews);
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 1_s, 0.5f);
    document.Do(
        ISequenceEditorRef(film)->CreateAddTransitionAction(dissolve, 0, 12_s, /*one-sided*/ false, kMediaType_Video));
    document.Do(AddNote{film, 17_s, u"Too dark"});
    // The mix, the dissolve and the note have to be in the film before this export, since the
    // later sounds are compared with it and the versions are made from the film.
    const Samples mix = Listen(film, inFolder + u"Finished.wav");

    const ISequenceRef excerpt = AddVersion(document, TakeParts(film, {{5_s, 0_s, 10_s}}, u"Excerpt"));
    Expect(excerpt->GetEnd() == 10_s, "an excerpt of ten seconds");
    ExpectSameSound(mix, Listen(excerpt, inFolder + u"Excerpt.wav"), {5_s, 0_s, 10_s});
    CompareVersions(document, film);
    KeepOldFile(document, film, inFolder);
    // This step makes "Cut 2" and "Mix 2", which the steps below look up by name.
    FollowNewCut(document, film, mix, inFolder + u"Cut 2.wav");
    PlayInOthers(document, FindVersion(document, u"Ordinary"), mix, inFolder, inPreviews);
    CutTrailer(document, FindVersion(document, u"Ordinary"), FindVersion(document, u"Cut 2"));
    CompareShortShots(document, FootageOf(PictureAt(film, 0_s)));
    GradeCameras(document, inFolder);
    KeepVoicesWithStep(document, FootageOf(PictureAt(film, 5_s)), FootageOf(PictureAt(film, 0_s)));
    // This comes last because it cuts a second out of "Cut 2" itself, which CutTrailer has
    // compared with the film.
    FrameUpright(document, MasterClipUtils::GetSequence(FindVersion(document, u"Cut 2")));
}
