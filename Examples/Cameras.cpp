#include "Cameras.h"

#include <algorithm>
#include <cmath>

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "CameraShot.h"
#include "Clipboard.h"
#include "Clips.h"
#include "CorrectDrift.h"
#include "Crossfade.h"
#include "Delete.h"
#include "Drawing.h"
#include "Effects.h"
#include "Expect.h"
#include "Footage.h"
#include "Gaps.h"
#include "LinkRecording.h"
#include "Mixer.h"
#include "MoveAndCloseUp.h"
#include "ORX/Timecode.h"
#include "Pictures.h"
#include "Place.h"
#include "Player.h"
#include "Replace.h"
#include "RippleTrim.h"
#include "SetTitle.h"
#include "Sound.h"
#include "SourceTime.h"
#include "Steps.h"
#include "Takes.h"
#include "TimedFootage.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

void PlaceByTimecode(Document& ioDocument, const ISequenceRef& inScene, int inTrack,
                     const std::vector<IMasterClipRef>& inFiles, const TickTime& inFirst)
{
    struct Span {
        TickTime start, end;
        IMasterClipRef file; // none where a clip lies already
    };
    std::vector<Span> places;
    for (const ITrackItemRef& clip : ClipsOf(inScene))
        if (clip->GetMediaType() == kMediaType_Video && int(clip->GetTrackIndex()) == inTrack)
            places.push_back({clip->GetStart(), clip->GetEnd(), nullptr});
    for (const IMasterClipRef& file : inFiles) {
        const IClipRef picture = file->GetClip(kMediaType_Video, 0);
        TickTime start = IMediaContentRef(picture->GetContent())->GetMedia()->GetStart() - inFirst;
        if (start < -14'400_s) start += 86'400_s; // after midnight
        Expect(start >= 0_s, "a scene that begins before its cameras");
        const TickTime end = start + picture->GetSourceDuration();
        for (const Span& other : places) // some cameras repeat the last moment in the next file
            Expect(start + 1_s > other.end || other.start + 1_s > end, "files of one day, each of them once");
        places.push_back({start, end, file});
    }
    for (const auto& [start, end, file] : places)
        if (file)
            ioDocument.Place(inScene, Edit::kOverwrite, ioDocument.TakePiece(file, 0_s, end - start), start, inTrack);
}

ORX::UInt32 KeepSoFar(Document& ioDocument, const KeepSwitches& inSwitches, std::optional<ORX::UInt32> inLast)
{
    const IExecutorRef executor(ioDocument.GetProject());
    if (inLast == executor->GetChangeIndex()) ioDocument.Undo(1);
    ioDocument.Do(inSwitches);
    return executor->GetChangeIndex();
}

ISequenceRef AddLayout(Document& ioDocument, const ISequenceRef& inScene, const std::vector<int>& inCameras,
                       const UTF16String& inName)
{
    const ISequenceRef layout = inScene->CreateCopy(); // has the frame size of the scene, and is in no project yet
    const ISequenceEditorRef editor(layout);
    ExecuteActionWithoutUndoOrNotification(layout->CreateSetNameAction(inName));
    for (const Guid& mediaType : {kMediaType_Video, kMediaType_Audio})
        while (layout->GetTrackGroup(mediaType)->GetClipTrackCount() > 0)
            ExecuteActionWithoutUndoOrNotification(editor->CreateRemoveClipTrackAction(mediaType, 0));
    for (int track = 0; const int camera : inCameras) {
        const ITrackItemSelectionRef files = TrackItemSelectionFactory::CreateSelection();
        for (const ITrackItemRef& clip : ClipsOf(inScene))
            if (clip->GetMediaType() == kMediaType_Video && int(clip->GetTrackIndex()) == camera) files->AddItem(clip);
        ExecuteActionWithoutUndoOrNotification(
            CreateAction(Place{layout, Edit::kOverwrite, Copy(inScene, files), ITrackItemGroupRef(files)->GetStart(),
                               track++ - camera})); // copies count from their old track
    }
    const Document::Piece clip = ioDocument.TakePiece(ioDocument.AddSequence(layout), 0_s, layout->GetEnd());
    ioDocument.Place(inScene, Edit::kOverwrite, clip.MakeItems(inScene, /*sound*/ false), 0_s,
                     int(inScene->GetTrackGroup(kMediaType_Video)->GetClipTrackCount()));
    return layout;
}

namespace {

// The camera of each shot on the lowest track, by its start.
std::map<TickTime, int> SwitchesIn(const ISequenceRef& inFilm)
{
    IClipTrack::ItemList items;
    inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0)->GetItems(kTrackItemType_Clip, items);
    std::map<TickTime, int> cameras;
    for (const ITrackItemRef& item : items)
        if (const ISequenceContentRef scene = CamerasOf(item))
            cameras[item->GetStart()] = scene->GetSelectedTrackIndex();
    return cameras;
}

// A concert around midnight. The first camera has paused, the second one has not, and a recorder has run all along.
IMasterClipRef LineUp(Document& ioDocument, const UTF16String& inFolder)
{
    const IProjectItemRef bin = ioDocument.AddBin(u"Concert");
    const auto shoot = [&](const Take& take, const char16_t* name) {
        take.Shoot(inFolder + name);
        return ioDocument.Import(Document::MakeMedia(OpenTimedFootage(inFolder + name)), bin);
    };
    const IMasterClipRef concert = ioDocument.AddSequence(u"Concert");
    const ISequenceRef scene = MasterClipUtils::GetSequence(concert);
    const TickTime first = ORX::Timecode::StringToTime(u"23:59:55:00", kVideoRate, kTimeDisplay_25Timecode, false);
    PlaceByTimecode(ioDocument, scene, 0,
                    {shoot(kInterview, u"Left 23-59-55-00.wav"), shoot(kStreet, u"Left 00-00-07-00.wav")}, first);
    PlaceByTimecode(ioDocument, scene, 1, {shoot(kHarbour, u"Right 23-59-57-00.wav")}, first);
    Expect(DrawTimeLine(scene).starts_with("V | 0 Left 23-59-55-00 10 | 12 Left 00-00-07-00 22 |\n"
                                           "V | 2 Right 23-59-57-00 12 |\n"),
           "each file at its time");

    const std::string evening = DrawTimeLine(scene);
    bool isRefused = false;
    try {
        PlaceByTimecode(ioDocument, scene, 0,
                        {shoot(kStreet, u"Next day 00-00-17-00.wav"), shoot(kStreet, u"Next day 23-59-58-00.wav")},
                        first);
    } catch (const std::runtime_error&) {
        isRefused = true;
    }
    Expect(isRefused && DrawTimeLine(scene) == evening, "no file of the next day over this one");

    const ITrackItemSelectionRef noise = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : ClipsOf(scene))
        if (clip->GetMediaType() == kMediaType_Audio) noise->AddItem(clip);
    ioDocument.Do(ISequenceEditorRef(scene)->CreateRemoveItemsAction(noise, /*ripple*/ false));
    const IMasterClipRef recorder = ioDocument.Import(inFolder + kInterview.fileName, bin);
    ioDocument.Place(scene, Edit::kOverwrite, ioDocument.TakeSound(recorder, 0_s, 10_s), 1_s, /*track*/ 2);
    ioDocument.Do(ShowOneCamera(concert));
    return concert;
}

// One shot plays another take, which the same cameras have filmed. Then its pictures come back from the effects.
void FinishShot(Document& ioDocument, const IMasterClipRef& inConcert, const UTF16String& inFolder)
{
    const IProjectItemRef bin = ioDocument.AddBin(u"Rehearsal");
    const IMasterClipRef rehearsal = ioDocument.AddSequence(u"Rehearsal");
    for (int camera = 0; const Take& take : {kStreet, kHarbour}) {
        const IMasterClipRef file = ioDocument.Import(inFolder + take.fileName, bin);
        ioDocument.Place(MasterClipUtils::GetSequence(rehearsal), Edit::kOverwrite,
                         ioDocument.TakePiece(file, 0_s, 10_s), 0_s, camera++);
    }
    ioDocument.Do(ShowOneCamera(rehearsal));

    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Two takes"));
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inConcert, 2_s, 10_s), 0_s);
    ioDocument.Do(SwitchCamera{film, 4_s, 1});
    const ITrackItemRef shot = PictureAt(film, 4_s);
    ioDocument.Do(Replace{film, shot, rehearsal});
    Expect(WhatIsSeen(film, 3_s) == "Left 23-59-55-00 5" && WhatIsSeen(film, 5_s) == "Harbour 7", "the same camera");

    const IMasterClipRef effects = ioDocument.Import(inFolder + kInterview.fileName, bin);
    const TickTime start = GetSourceTime(IClipTrackItemRef(shot), 4_s); // in the scene, and not in a file
    const ITrackRef sound = TrackOf(film, ClipAt(film, kMediaType_Audio, 4_s));
    ioDocument.Do(sound->CreateSetLockedAction(true));
    ioDocument.Do(Replace{film, shot, effects, -start});
    ioDocument.Do(sound->CreateSetLockedAction(false));
    Expect(GetSourceTime(IClipTrackItemRef(shot), 5_s) == 1_s && !GetCameraShot(film, 5_s).clip,
           "the finished pictures");
    Expect(GetCameraShot(film, 3_s).time == 5_s, "the camera before it");
    Expect(GetSceneSounds(IClipTrackItemRef(ClipAt(film, kMediaType_Audio, 5_s))).size() == 2, "the sound of the take");
}

// A name is silenced, or a shot is finished. Then the user tries other cameras around it, and comes back to the old
// one.
void KeepWhatIsFinished(Document& ioDocument, const ISequenceRef& inFilm)
{
    const TickTime start(7.4), end(7.6);
    const IComponentParamRef fade = EffectsOf(PictureAt(inFilm, start))[0]->GetParam(0);
    const ICompoundActionRef cuts = CreateCompoundAction();
    cuts->AddAction(IComponentParamEditorRef(fade)->CreateSetTimeVaryingAction(true));
    for (const TickTime& time : {start, end})
        cuts->AddAction(ISequenceEditorRef(inFilm)->CreateRazorTrackAction(kMediaType_Video, 0, time, /*linked*/ true,
                                                                           kMediaType_Video));
    ioDocument.Do(IActionRef(cuts));
    const ITrackItemRef picture = PictureAt(inFilm, start), sound = ClipAt(inFilm, kMediaType_Audio, start);
    const IComponentRef opacity = EffectsOf(picture)[0];
    const auto keyframe = opacity->GetParam(0)->GetStartKeyframe()->Clone();
    keyframe->SetPosition(GetSourceTime(IClipTrackItemRef(picture), start));
    const IMarkerRef note = MarkerFactory::CreateMarker(u"Note", keyframe->GetPosition(), 0_s, 1.0, 10_s, u"Too dark");
    const std::pair<const char*, IActionRef> edits[] = {
        {"a silenced name", IClipTrackItemRef(sound)->CreateSetMutedAction(true)},
        {"a gain", IAudioClipRef(ClipOf(sound))->CreateSetGainAction(0.5f)},
        {"an effect", IComponentChainEditorRef(ChainOf(picture))->CreateAppendAction(opacity->Clone())},
        {"the name of a speaker", CreateAction(SetTitle{picture, u"Emma"})},
        {"a note", IMarkerOwnerRef(ClipOf(picture))->GetMarkers()->CreateAddMarkerAction(note)},
        {"a switched off effect", opacity->CreateSetBypassAction(true)},
        {"an animation", IComponentParamEditorRef(opacity->GetParam(0))->CreateAddKeyframeAction(keyframe)},
        {"", nullptr}};
    for (const auto& [what, edit] : edits) {
        if (edit) ioDocument.Do(edit);
        ioDocument.Do(KeepSwitches{inFilm, {{TickTime(7.2), 0}}, TickTime(7.8)});
        const TickTime cut = PictureAt(inFilm, 7_s)->GetEnd();
        Expect(cut == (edit ? start : 8_s), edit ? what : "one shot where nothing is lost");
        ioDocument.Undo(edit ? 2 : 1);
    }
    ioDocument.Undo(1);
}

// A talk with its slides. Their recorder has a fast clock, so after eight seconds they come a picture late.
void ShowBoth(Document& ioDocument, const UTF16String& inFolder)
{
    const IMasterClipRef talk = ioDocument.AddSequence(u"Talk");
    const ISequenceRef scene = MasterClipUtils::GetSequence(talk);
    for (int camera = 0; const Take& take : {kInterview, kHarbour}) {
        const IMasterClipRef file = ioDocument.Import(inFolder + take.fileName, ioDocument.GetProject()->GetRootItem());
        ioDocument.Place(scene, Edit::kOverwrite, ioDocument.TakePiece(file, 0_s, 10_s), 0_s, camera++);
    }
    const IClipTrackRef slides = scene->GetTrackGroup(kMediaType_Video)->GetClipTrack(1);
    for (const double clap : {1 + 8 / 0.96, 9.04}) { // an old tape recorder is far off
        if (clap == 9.04) ioDocument.Undo(1);
        ioDocument.Do(CorrectDrift{scene, ITrackRef(slides), 1_s, TickTime(clap), 9_s});
        const IClipTrackItemRef file(slides->GetItemAt(kTrackItemType_Clip, 9_s));
        Expect(std::abs(GetSourceTime(file, 9_s).ToSeconds() - clap) < 0.01, "the second clap in step");
        Expect(std::abs(GetSourceTime(file, 1_s).ToSeconds() - 1) < 0.01, "the first clap in step");
    }

    const ITrackItemRef noise =
        scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1)->GetItemAt(kTrackItemType_Clip, 1_s);
    ioDocument.Do(ISequenceEditorRef(scene)->CreateRemoveItemsAction(SelectOne(noise), /*ripple*/ false));
    ioDocument.Do(ShowOneCamera(talk));
    AddLayout(ioDocument, scene, {1, 0}, u"Speaker in a corner");
    ioDocument.Place(AddLayout(ioDocument, scene, {0}, u"Speaker with his name"), Edit::kOverwrite,
                     TakeStill(ioDocument, AddTitle(ioDocument, "Ann"), 10_s), 0_s, 1);
    AddLayout(ioDocument, scene, {0, 0, 0, 0}, u"Four tiles of one recording");
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Talk for the web"));
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(talk, 1_s, 9_s), 0_s);
    ioDocument.Do(KeepSwitches{film, {{2_s, 2}, {4_s, 3}, {5_s, 4}}, 6_s});
    const auto getLayout = [&](const TickTime& time) {
        const std::vector<Layer> layers = ReadLayers(film->GetTrackGroup(kMediaType_Video)->CopyClipTracks(), time);
        return layers.at(0).clip->scene->at(0).clip->scene.value();
    };
    const std::vector<Layer> both = getLayout(3_s), named = getLayout(4_s), tiles = getLayout(5_s);
    Expect(both.size() == 2 && both[0].clip->file->GetTitle(0) == u"Harbour" && both[1].clip->time == 4_s,
           "the slides, and the speaker above them");
    Expect(named.size() == 2 && named[1].clip->settings == MF::BinaryData{'A', 'n', 'n'}, "his name above him");
    Expect(tiles.size() == 4 && std::ranges::all_of(tiles, [](const Layer& tile) { return tile.clip->time == 6_s; }),
           "one recording in each tile");
    const Gaps gaps = FindGaps(film);
    Expect(gaps.missing.empty() && gaps.silenced.empty() && gaps.doubtful.empty(), "a film that can leave the house");
}

// A comedian, and the people who laugh. The laugh runs on where a pause of his is cut out, and stays in step. So do the
// points that he gets, which are titles in a scene of their own.
void CutShow(Document& ioDocument, const UTF16String& inFolder)
{
    const auto import = [&](const Take& take) {
        return ioDocument.Import(inFolder + take.fileName, ioDocument.GetProject()->GetRootItem());
    };
    const IMasterClipRef show = ioDocument.AddSequence(u"Show"), room = ioDocument.AddSequence(u"Room"),
                         scores = ioDocument.AddSequence(u"Scores");
    const ISequenceRef scene = MasterClipUtils::GetSequence(show);
    const IMasterClipRef guests = import(kStreet);
    ioDocument.Place(scene, Edit::kOverwrite, ioDocument.TakePiece(import(kInterview), 0_s, 10_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, ioDocument.TakePiece(guests, 0_s, 10_s).MakeItems(scene, /*sound*/ false),
                     0_s, 1);
    ioDocument.Place(MasterClipUtils::GetSequence(room), Edit::kOverwrite,
                     ioDocument.TakeSound(import(kHarbour), 0_s, 10_s), 0_s);
    ioDocument.Place(MasterClipUtils::GetSequence(scores), Edit::kOverwrite,
                     TakeStill(ioDocument, AddTitle(ioDocument, "Points"), 10_s), 0_s);
    ioDocument.Do(ShowOneCamera(show));

    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Show for the web"));
    const ITrackItemSelectionRef laughs = ioDocument.TakeSound(room, 0_s, 9_s);
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(show, 0_s, 9_s), 0_s);
    ioDocument.Place(film, Edit::kOverwrite, laughs, 0_s, 1);
    const ITrackItemSelectionRef points = // without the silence of their scene
        ioDocument.TakePiece(scores, 0_s, 9_s).MakeItems(film, /*sound*/ false);
    ioDocument.Place(film, Edit::kOverwrite, points, 0_s, 1);
    for (const ITrackItemSelectionRef& along : {laughs, points})
        ioDocument.Do(LinkRecording{film, PictureAt(film, 0_s), ItemsOf(along).front()});

    ioDocument.Do(DeleteAndCloseUp{film, 3_s, 4_s});
    ioDocument.Do(KeepSwitches{film, {{1_s, 1}, {5_s, 0}}, 6_s});
    const auto crossfade = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(100), 1_s, 0.5f);
    ioDocument.Do(ISequenceEditorRef(film)->CreateAddTransitionAction(crossfade, /*track*/ 1, 3_s, /*one-sided*/ false,
                                                                      kMediaType_Audio));
    ioDocument.Place(film, Edit::kInsert, ioDocument.TakePiece(guests, 0_s, 1_s), 4_s);
    ioDocument.Do(MoveAndCloseUp{film, 7_s, 8_s, 1_s});
    ioDocument.Do(RippleTrim{film, PictureAt(film, 0_s), kSequenceTrimType_Tail, TickTime(-0.4)});
    Expect(DrawTimeLine(film).ends_with("A | 0 Room 0.6 | 0.6 Room 1.6 | 1.6 Room 3.6 | 3.6 Room 4.6 | 5.6 Room 6.6 | "
                                        "6.6 Room 7.6 | 7.6 Room 8.6 | (3.1 Crossfade 4.1)\n"),
           "the room, cut with its shots");
    Expect(DrawTimeLine(film).find(
               "V | 0 Scores 0.6 | 0.6 Scores 1.6 | 1.6 Scores 3.6 | 3.6 Scores 4.6 | 5.6 Scores") != std::string::npos,
           "the scores, cut in the same way");
    for (const ITrackItemRef& clip : ClipsOf(film))
        if (FootageOf(clip) == room || FootageOf(clip) == scores)
            Expect(ClipOf(clip)->GetInPoint() == ClipOf(PictureAt(film, clip->GetStart()))->GetInPoint(),
                   "each laugh, and each point");
}

} // namespace

void Cameras(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Cameras", inPreviews);
    const IMasterClipRef concert = LineUp(document, inFolder);
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Film"));
    document.Place(film, Edit::kOverwrite, document.TakePiece(concert, 2_s, 10_s), 0_s);
    document.Place(film, Edit::kOverwrite, document.TakePiece(AddTitle(document, "Encore"), 0_s, 4_s), 1_s, 1);

    using Switches = std::map<TickTime, int>;
    const KeepSwitches pass{film, {{1_s, 1}, {TickTime(3.01), 0}, {5_s, 1}}, TickTime(7.01)};
    const ORX::UInt32 early = KeepSoFar(document, {film, {{1_s, 1}}, 2_s}); // the film plays on
    KeepSoFar(document, pass, early);
    document.Undo(1);
    Expect(SwitchesIn(film) == Switches{{0_s, 0}}, "one step of undo for the whole pass");
    KeepSoFar(document, pass, early); // that is gone, so nothing else is undone
    Expect(SwitchesIn(film) == Switches{{0_s, 0}, {1_s, 1}, {3_s, 0}, {5_s, 1}, {7_s, 0}}, "what he has switched");
    document.Do(KeepSwitches{film, {{2_s, 0}, {4_s, 1}}, 6_s});
    Expect(SwitchesIn(film) == Switches{{0_s, 0}, {1_s, 1}, {2_s, 0}, {4_s, 1}, {7_s, 0}}, "the second try alone");
    Expect(DrawTimeLine(film).find("V | 1 Title 5 |") != std::string::npos, "the title in one piece");

    KeepWhatIsFinished(document, film);

    document.Do(SwitchCamera{film, 5_s, 0});
    const CameraShot shot = GetCameraShot(film, 6_s);
    const Deprecated::IMediaRef file = IMediaContentRef(ClipOf(ITrackItemRef(shot.clip))->GetContent())->GetMedia();
    Expect(file->GetTitle() == u"Left 23-59-55-00" && shot.time == 8_s, "the file of the chosen camera");

    const IClipTrackItemRef sound(ClipAt(film, kMediaType_Audio, 6_s));
    const std::vector<SceneSound> sounds = GetSceneSounds(sound);
    Expect(sounds.size() == 1, "the recorder alone");
    const SceneSound& recorder = sounds[0];
    Expect(recorder.isHeard && recorder.start == 5_s && recorder.end == 7_s && recorder.time == 6_s, "its piece");
    const ITrackItemRef microphone(recorder.clip);
    document.Do(TrackOf(MasterClipUtils::GetSequence(concert), microphone)->CreateSetMutedAction(true));
    Expect(!GetSceneSounds(sound).at(0).isHeard, "a muted microphone");
    document.Undo(1);

    const UTF16String mix = inFolder + u"Concert.wav";
    ExpectSuccess(Player(MixOf(film), 0_s, 8_s, Player::Mode::kExport).WriteWave(mix), "the sound of the film");
    ExpectToHear(ReadWave(mix), {0, 8, &kInterview, 1});

    FinishShot(document, concert, inFolder);
    ShowBoth(document, inFolder);
    CutShow(document, inFolder);

    // The battery of the second camera was empty for a second.
    Expect(FindGaps(film).doubtful.empty(), "pictures all along");
    document.Do(ISequenceEditorRef(MasterClipUtils::GetSequence(concert))
                    ->CreateLiftTrackAction(kMediaType_Video, 1, TickTime(6.2), TickTime(7.2)));
    const std::vector<Gap> black = FindGaps(film).doubtful;
    Expect(black.size() == 1 && black.front().start == TickTime(4.2), "word of the black");

    const UTF16String path = inFolder + u"Concert.ktproj";
    document.Save(path);
    Expect(SwitchesIn(Document::Open(path, inPreviews).FindSequence(u"Film")) == SwitchesIn(film), "the saved cameras");
}
