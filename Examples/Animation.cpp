#include "Animation.h"

#include <cmath>
#include <regex>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/TreeFactory.h"
#include "Clips.h"
#include "Dissolve.h"
#include "Drawing.h"
#include "Effects.h"
#include "Expect.h"
#include "Footage.h"
#include "Keyframes.h"
#include "Layers.h"
#include "LoadSupport.h"
#include "Looks.h"
#include "Markers.h"
#include "Mixer.h"
#include "MoveAndCloseUp.h"
#include "OrdinaryFilm.h"
#include "Pictures.h"
#include "Presets.h"
#include "SourceTime.h"
#include "SpeedCurve.h"
#include "Steps.h"
#include "VideoEffect.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

IComponentParamRef OpacityOf(const ITrackItemRef& inClip) { return ChainOf(inClip)->GetComponent(0)->GetParam(0); }
IComponentParamRef ScaleOf(const ITrackItemRef& inClip) { return ChainOf(inClip)->GetComponent(1)->GetParam(1); }

// The times count from the start of the clip, here and below.
struct Value {
    TickTime time;
    float value;
};

void Animate(Document& ioDocument, const ITrackItemRef& inClip, const IComponentParamRef& inParam,
             const std::vector<Value>& inValues)
{
    const IComponentParamEditorRef editor(inParam);
    const ICompoundActionRef animation = CreateCompoundAction();
    animation->AddAction(editor->CreateSetTimeVaryingAction(true));
    for (const auto& [time, value] : inValues) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(ClipOf(inClip)->GetTimeTransform()->MapTime(time, false));
        keyframe.SetValue(value);
        animation->AddAction(editor->CreateAddKeyframeAction(keyframe));
    }
    ioDocument.Do(IActionRef(animation));
}

void ExpectValues(const ITrackItemRef& inClip, const IComponentParamRef& inParam, const std::vector<Value>& inValues)
{
    for (const auto& [time, value] : inValues) {
        MF::Keyframe<float> keyframe;
        inParam->GetValueAtTime(ClipOf(inClip)->GetTimeTransform()->MapTime(time, false), nullptr, &keyframe);
        Expect(std::abs(keyframe.GetValue() - value) < 0.01, std::to_string(value) + " after " +
                                                                 std::to_string(time.ToSeconds()) + " s, not " +
                                                                 std::to_string(keyframe.GetValue()));
    }
}

void ExpectInStep(const ISequenceRef& inFilm, const ITrackItemRef& inPicture)
{
    ITrackItemGroup::Items sound;
    ITrackItemGroupRef(SelectShot(inFilm, inPicture))->GetItemsOfMediaType(kMediaType_Audio, sound);
    for (TickTime time = inPicture->GetStart(); time < inPicture->GetEnd(); time += TickTime(1, kVideoRate)) {
        const TickTime lag =
            GetSourceTime(IClipTrackItemRef(sound.front()), time) - GetSourceTime(IClipTrackItemRef(inPicture), time);
        Expect(std::abs(lag.ToSeconds()) < 0.001, "sound in step with its picture");
    }
}

ITrackItemRef GetTitle(const ISequenceRef& inFilm)
{
    return inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(1)->GetItemAt(kTrackItemType_Clip, 17_s);
}

// On a film as editors have it. Each note says on what picture it stands.
void PlaySpeeds(Document& ioDocument, const ISequenceRef& inFilm)
{
    const IMarkersRef notes = IMarkerOwnerRef(inFilm)->GetMarkers();
    for (TickTime time; time < inFilm->GetEnd(); time += 1_s)
        ioDocument.Do(AddNote{inFilm, time, ORX::MakeString(WhatIsSeen(inFilm, time)), u"Ada"});
    const std::string before = DrawTimeLine(inFilm);
    struct Case {
        TickTime time;
        std::vector<Stretch> stretches;
        std::string shot, lastPicture;
        int noteCount;
    };
    for (const Case& test :
         {Case{4_s, {{2_s, 1}, {2_s, 0}, {2_s, 1}}, "| 4 Street 10 | 10 Harbour 14 |", "Street 6", 28},
          Case{8_s, {{1_s, 1}, {1_s, {}}, {1_s, 2}}, "| 8 Harbour 11 | 11 Old scene 15 |", "Harbour 8", 28},
          Case{24_s, {{2_s, 1}, {1_s, -1}, {1_s, 2}}, "| 24 Street 28 |", "Street 3", 27}}) {
        const ITrackItemRef picture = PictureAt(inFilm, test.time);
        ioDocument.Do(SetSpeeds{inFilm, picture, test.stretches});
        Expect(DrawTimeLine(inFilm).find(test.shot) != std::string::npos, test.shot);
        Expect(WhatIsSeen(inFilm, picture->GetEnd() - TickTime(1, kVideoRate)) == test.lastPicture, test.lastPicture);
        ExpectInStep(inFilm, picture);
        std::vector<IMarkerRef> all;
        notes->GetMarkers(all);
        Expect(int(all.size()) == test.noteCount, "the notes of all pictures that are seen");
        for (const IMarkerRef& note : all)
            Expect(note->GetComments() == ORX::MakeString(WhatIsSeen(inFilm, note->GetTime())),
                   "notes on their pictures");
        ioDocument.Undo(1);
        Expect(DrawTimeLine(inFilm) == before, "the film before the edit");
    }

    // The name of a speaker stands still in the middle, and flies out at its end. The film below stays as it is.
    ioDocument.Do(SetSpeeds{inFilm, GetTitle(inFilm), {{1_s, 1}, {2_s, 0}, {1_s, 1}}});
    Expect(DrawTimeLine(inFilm) == std::regex_replace(before, std::regex("Title 19"), "Title 21"),
           "a longer title alone");
    ioDocument.Undo(1);

    const IMasterClipRef street = FootageOf(PictureAt(inFilm, 4_s));
    const auto expectRefusal = [&](const IActionRef& edit) {
        const std::string film = DrawTimeLine(inFilm);
        bool isRefused = false;
        try {
            ioDocument.Do(edit);
        } catch (const std::runtime_error&) {
            isRefused = true;
        }
        Expect(isRefused && DrawTimeLine(inFilm) == film, "no edit that leaves black, or speech out of step");
        ioDocument.Undo(1);
    };

    // More music follows soon, and leaves the shots after this one no room to close up.
    ioDocument.Place(inFilm, Edit::kOverwrite, ioDocument.TakeSound(street, 0_s, 2_s), 23_s, /*track*/ 1);
    expectRefusal(CreateAction(SetSpeeds{inFilm, PictureAt(inFilm, 16_s), {{2_s, 0}}}));

    // The voice goes on under a frozen picture.
    ioDocument.Do(FreezePicture{inFilm, PictureAt(inFilm, 4_s), 5_s, 7_s});
    expectRefusal(CreateAction(SetSpeedFrom{inFilm, PictureAt(inFilm, 5_s), 6_s, {1_s, 0}}));

    // Somebody speaks on below a silent picture, and is seen again after it.
    const ITrackItemSelectionRef silent = ioDocument.TakePiece(street, 0_s, 1_s).MakeItems(inFilm, /*sound*/ false);
    ioDocument.Place(inFilm, Edit::kOverwrite, silent, 9_s);
    ioDocument.Do(SetSpeeds{inFilm, PictureAt(inFilm, 9_s), {{2_s, 0}}});
    ExpectInStep(inFilm, PictureAt(inFilm, 11_s));
    ioDocument.Undo(2);
}

// A coach freezes the picture at the playhead, plays on slowly, and freezes again. All speeds that were there stay.
void PlayFreezes(Document& ioDocument, const ISequenceRef& inFilm)
{
    const std::string before = DrawTimeLine(inFilm);
    const auto expectPicture = [](const ITrackItemRef& clip, double time, double expected) {
        const TickTime picture = GetSourceTime(IClipTrackItemRef(clip), clip->GetStart() + TickTime(time));
        Expect(std::abs(picture.ToSeconds() - expected) < 0.001,
               std::to_string(expected) + ", not " + std::to_string(picture.ToSeconds()));
    };
    struct Case {
        TickTime time;
        std::vector<std::pair<double, double>> pictures; // and when they are seen
    };
    ioDocument.Do(SetSpeeds{inFilm, PictureAt(inFilm, 8_s), {{2_s, 1}, {1_s, {}}, {1_s, 2}}});
    for (const Case& test : {Case{8_s, {{2, 6}, {2.4, 6.48}, {4.4, 6.48}, {5, 7.5}, {6, 7.9}, {7, 8.3}, {7.5, 9.3}}},
                             Case{16_s, {{2, 2}, {2.4, 2.2}, {4.4, 2.2}, {5, 2.5}, {6, 2.9}}}}) {
        const ITrackItemRef shot = PictureAt(inFilm, test.time);
        const ICompoundActionRef both = CreateCompoundAction();
        both->AddAction(CreateAction(SetSpeedFrom{inFilm, shot, test.time + TickTime(2.4), {2_s, 0}}));
        both->AddAction(CreateAction(SetSpeedFrom{inFilm, shot, test.time + 5_s, {2_s, 0.4}}));
        ioDocument.Do(IActionRef(both));
        for (const auto& [time, picture] : test.pictures) expectPicture(shot, time, picture);
        ExpectInStep(inFilm, shot);
        ioDocument.Undo(1);
    }
    ioDocument.Undo(1);

    // What he says in a pause stays in its place when the pause gets longer.
    const ITrackItemRef paused = PictureAt(inFilm, 4_s);
    const TickTime remark(6.4);
    ioDocument.Do(SetSpeeds{inFilm, paused, {{1_s, 1}, {2_s, 0}, {3_s, 1}}});
    ioDocument.Do(AddNote{inFilm, remark, u"Look at his feet", u"Ada"});
    ioDocument.Do(SetSpeeds{inFilm, paused, {{1_s, 1}, {4_s, 0}, {3_s, 1}}});
    Expect(bool(IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkerAtTime(remark)), "the remark in its place");
    ioDocument.Undo(3);

    // What begins where the shot goes on moves with that.
    for (const auto& [length, end] : {std::pair(4_s, 9_s), {1_s, 6_s}, {2_s, 7_s}}) {
        ioDocument.Do(SetSpeeds{inFilm, paused, {{1_s, 1}, {2_s, 0}, {3_s, 1}}});
        ioDocument.Do(AddNote{inFilm, 7_s, u"The answer", u"Ada"});
        ioDocument.Do(SetSpeeds{inFilm, paused, {{1_s, 1}, {length, 0}, {3_s, 1}}});
        Expect(bool(IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkerAtTime(end)), "the answer behind the pause");
        ioDocument.Undo(3);
    }

    // The answer is spoken and shown over the same shot, and runs on over the next one. It comes when the pause is
    // over. What was said before the pause stays. Later in the shot there is another pause.
    const IMasterClipRef answer = FootageOf(paused);
    for (const auto& [time, length] : {std::pair(4_s, 2_s), {6_s, 3_s}})
        ioDocument.Place(inFilm, Edit::kOverwrite, ioDocument.TakeSound(answer, 0_s, length), time, /*track*/ 1);
    ioDocument.Place(inFilm, Edit::kOverwrite, ioDocument.TakePiece(answer, 0_s, 3_s), 6_s, /*track*/ 1);
    ioDocument.Do(SetSpeedFrom{inFilm, paused, 7_s, {1_s, 0}});
    for (const auto& [length, place] : {std::pair(2_s, "8 Street 11"), {4_s, "10 Street 13"}, {1_s, "7 Street 10"}}) {
        ioDocument.Do(SetSpeeds{inFilm, paused, {{2_s, 1}, {length, 0}, {1_s, 1}, {1_s, 0}, {1_s, 1}}});
        for (const char* before : {"V | ", "A | ", "A | 4 Street 6 | "})
            Expect(DrawTimeLine(inFilm).find(std::string(before) + place) != std::string::npos, place);
    }
    ioDocument.Undo(7);

    ioDocument.Do(SetSpeeds{inFilm, paused, {{2_s, 1}, {2_s, 0}}});
    ioDocument.Do(SetSpeedFrom{inFilm, paused, 7_s, {1_s, 0}});
    Expect(paused->GetDuration() == 5_s, "a longer pause at the end of the shot");
    ioDocument.Undo(2);

    // In a course the voice goes on meanwhile.
    ioDocument.Do(FreezePicture{inFilm, PictureAt(inFilm, 4_s), 5_s, 7_s});
    for (const auto& [time, picture, voice] : {std::tuple(4.5, 3.5, 3.5), {6.5, 4, 5.5}, {7.5, 6.5, 6.5}})
        for (const auto& [mediaType, expected] : {std::pair(kMediaType_Video, picture), {kMediaType_Audio, voice}}) {
            const ITrackItemRef clip = ClipAt(inFilm, mediaType, TickTime(time));
            expectPicture(clip, time - clip->GetStart().ToSeconds(), expected);
        }
    ioDocument.Undo(1);
    Expect(DrawTimeLine(inFilm) == before, "the film before the edits");
}

// The answer begins behind a pause that gets longer and shorter. At 29.97 a second has no whole pictures, and a picture
// no whole samples.
void PlayQuestion(Document& ioDocument, const IMasterClipRef& inFootage)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Quiz", kFrameRate_VideoNTSC));
    const auto getTime = [](int picture) { return TickTime(picture, kFrameRate_VideoNTSC); };
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inFootage, 0_s, 9_s), 0_s);
    const ITrackItemSelectionRef answer = ioDocument.TakeSound(inFootage, 0_s, getTime(31));
    for (const auto& [length, pictures] : {std::pair(2.0, 60), {3.0, 90}, {2.5, 75}, {4.0, 120}}) {
        ioDocument.Do(SetSpeeds{film, PictureAt(film, 0_s), {{getTime(61), 1}, {TickTime(length), 0}, {2_s, 1}}});
        const TickTime end = getTime(61 + pictures);
        if (length == 2) ioDocument.Place(film, Edit::kOverwrite, answer, end, /*track*/ 1);
        Expect(ItemsOf(answer).front()->GetStart() == end, "the answer where the shot goes on");
    }
    // He speaks a little later, and that part of the film moves.
    ioDocument.Do(ISequenceEditorRef(film)->CreateMoveItemsAction(answer, TickTime(0.01), 0, 0, false, false, false,
                                                                  false, kMediaType_Audio));
    for (const int part : {31, 32, 33, 34}) ioDocument.Do(MoveAndCloseUp{film, 0_s, getTime(part), getTime(230)});
}

void PlayAnimation(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ITrackItemRef shot = PictureAt(inFilm, 4_s);
    Animate(ioDocument, shot, ScaleOf(shot), {{0_s, 100}, {1_s, 200}, {4_s, 50}});
    ioDocument.Do(KeepPace{shot, CreateAction(SetSpeeds{inFilm, shot, {{2_s, 2}, {2_s, 0.5}}})});
    ExpectValues(shot, ScaleOf(shot), {{0_s, 100}, {1_s, 200}, {4_s, 50}});
    ioDocument.Undo(1);
    const IActionRef trim = ISequenceEditorRef(inFilm)->CreateTrimAction(
        SelectShot(inFilm, shot), kSequenceTrimType_Head, 2_s, TrimOptions{.ripple = true});
    ioDocument.Do(KeepEnds{{shot}, trim, {}});
    ExpectValues(shot, ScaleOf(shot), {{0_s, 100}, {TickTime(0.5), 200}, {2_s, 50}});
    ioDocument.Undo(1);
}

// The speaker comes closer at a cut.
void PlayZoom(Document& ioDocument, const ISequenceRef& inFilm)
{
    ioDocument.Do(ISequenceEditorRef(inFilm)->CreateRazorTrackAction(kMediaType_Video, 0, 10_s, /*linked sound*/ true,
                                                                     kMediaType_Video));
    const ITrackItemRef before = PictureAt(inFilm, 8_s), after = PictureAt(inFilm, 10_s);
    ioDocument.Do(SetLevel(ScaleOf(after), 130));
    ExpectValues(before, ScaleOf(before), {{0_s, 100}});
    ExpectValues(after, ScaleOf(after), {{0_s, 130}});
    ioDocument.Undo(2);
}

// A name and the bar behind it fly in and out together, also when the user pulls at one of their ends.
void PlayTitles(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ISequenceEditorRef editor(inFilm);
    const ITrackItemSelectionRef bar = TakeStill(ioDocument, AddTitle(ioDocument, ""), 2_s).MakeItems(inFilm);
    ioDocument.Place(inFilm, Edit::kOverwrite, bar, 17_s, /*track*/ 2);
    const std::vector<ITrackItemRef> layers{GetTitle(inFilm), ItemsOf(bar).front()};
    const ITrackItemSelectionRef both = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& layer : layers) {
        both->AddItem(layer);
        Animate(ioDocument, layer, OpacityOf(layer), {{0_s, 0}, {TickTime(0.4), 100}, {1_s, 100}, {2_s, 0}});
    }
    for (const auto& [side, distance] : {std::pair(kSequenceTrimType_Tail, 3_s), {kSequenceTrimType_Head, -3_s}}) {
        ioDocument.Do(
            KeepEnds{layers, editor->CreateTrimAction(both, side, distance, {}), {TickTime(0.4), /*departure*/ 1_s}});
        for (const ITrackItemRef& layer : layers)
            ExpectValues(layer, OpacityOf(layer), {{0_s, 0}, {TickTime(0.4), 100}, {4_s, 100}, {5_s, 0}});
        ioDocument.Undo(1);
    }
}

// Stands for a renderer, and draws "Street 4 at 100 %". What lies above comes last, and a scene in brackets.
std::string Draw(const std::vector<Layer>& inLayers)
{
    std::string picture;
    const auto draw = [&](const DrawnClip& clip) {
        const std::string file = clip.file ? ORX::MakeStdString(clip.file->GetTitle(0)) : "Nothing";
        const std::string title(clip.settings.begin(), clip.settings.end());
        picture += clip.scene ? "(" + Draw(*clip.scene) + ")" : title.empty() ? file : title;
        picture += " " + std::to_string(int(clip.time.ToSeconds()));
        picture += " at " + std::to_string(std::lround(clip.effects.front().Get<float>(0))) + " %";
    };
    for (const Layer& layer : inLayers) {
        if (!picture.empty()) picture += ", ";
        if (layer.clip) draw(*layer.clip);
        if (layer.next) picture += " -> ", draw(*layer.next);
    }
    return picture;
}

void PlayDrawing(Document& ioDocument, const ISequenceRef& inFilm)
{
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    ioDocument.Do(
        ISequenceEditorRef(inFilm)->CreateAddTransitionAction(dissolve, 0, 4_s, /*one-sided*/ false, kMediaType_Video));
    const ITrackRef top(inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(2));
    ioDocument.Do(top->CreateSetMutedAction(true));
    const ITrackGroup::ClipTrackList tracks = inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    for (const auto& [time, picture] : {std::pair(TickTime(3.5), "Interview 5 at 100 % -> Street 2 at 100 %"),
                                        {13_s, "(Harbour 2 at 100 %) 2 at 100 %"},
                                        {TickTime(17.2), "Street 1 at 100 %, Ten years ago 0 at 50 %"},
                                        {30_s, ""}})
        Expect(Draw(ReadLayers(tracks, time)) == picture, picture);
    ioDocument.Undo(2);
}

constexpr VideoEffect::Param kParams[] = {{u"Strength", 0.0f, 0, 100}};
constexpr VideoEffect::Definition kGrade{"Room.Grade", u"Grade", kParams}, kGlow{"Room.Glow", u"Glow", kParams},
    kCorrection{"Room.Correction", u"Correction", kParams};

void PlayLooks(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ITrackItemRef first = PictureAt(inFilm, 0_s);
    ioDocument.Do(AddLook{first, ORX::NewInstance<VideoEffect>(kGrade)});
    const IComponentRef look = FindLook(first).front();
    ioDocument.Do(AddLook{first, ORX::NewInstance<VideoEffect>(kGlow)});
    ioDocument.Do(AddEffect{PictureAt(inFilm, 8_s), ORX::NewInstance<VideoEffect>(kCorrection)});
    const IComponentRef correction = EffectsOf(PictureAt(inFilm, 8_s)).back();
    for (const float strength : {10.0f, 20.0f}) {
        Animate(ioDocument, first, look->GetParam(0), {{0_s, 0}, {1_s, strength}, {3_s, strength}, {4_s, 0}});
        const ICompoundActionRef paste = CreateCompoundAction();
        for (const TickTime& time : {4_s, 8_s, 20_s})
            paste->AddAction(CreateAction(PasteLook{inFilm, first, PictureAt(inFilm, time)}));
        paste->AddAction(CreateAction(PasteLook{inFilm, first, GetTitle(inFilm), Keep::kEnds, {TickTime(0.5), 1_s}}));
        ioDocument.Do(IActionRef(paste));
        for (const TickTime& time : {4_s, 8_s, 20_s}) {
            const ITrackItemRef shot = PictureAt(inFilm, time);
            Expect(FindLook(shot).size() == 2, "one look");
            ExpectValues(shot, FindLook(shot)[0]->GetParam(0), {{0_s, 0}, {1_s, strength}, {4_s, 0}});
        }
        const std::vector<IComponentRef> effects = EffectsOf(PictureAt(inFilm, 8_s));
        Expect(effects.size() == 5 && std::ranges::count(effects, correction) == 1, "a correction beside the look");
        ExpectValues(GetTitle(inFilm), FindLook(GetTitle(inFilm))[0]->GetParam(0), {{1_s, strength}, {2_s, 0}});
    }

    // A new cut of the street begins later. Its grade stays on the pictures.
    const IMasterClipRef street = FootageOf(PictureAt(inFilm, 4_s));
    const IMasterClipRef newScene = ioDocument.AddSequence(u"New cut");
    const ISequenceRef newCut = MasterClipUtils::GetSequence(newScene);
    ioDocument.Place(newCut, Edit::kOverwrite, ioDocument.TakePiece(street, TickTime(3.6), 6_s), 0_s);
    const ITrackItemRef shot = PictureAt(newCut, 0_s), graded = FindGraded(inFilm, shot);
    Expect(graded == PictureAt(inFilm, 4_s), "the graded shot");
    ioDocument.Do(PasteLook{newCut, graded, shot, Keep::kPicture});
    ExpectValues(shot, FindLook(shot)[0]->GetParam(0), {{0_s, 12}, {TickTime(0.4), 20}});

    const ITrackItemRef scene = PictureAt(inFilm, 13_s);
    Expect(!FindGraded(inFilm, scene), "no grade on the scene yet");
    ioDocument.Do(PasteLook{inFilm, first, scene});
    Expect(FindGraded(inFilm, scene) == scene, "the graded scene");
    const ISequenceRef trailer = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Trailer"));
    ioDocument.Place(trailer, Edit::kOverwrite, ioDocument.TakePiece(newScene, 0_s, 2_s), 0_s);
    Expect(!FindGraded(inFilm, PictureAt(trailer, 0_s)), "no grade of another scene");
}

void PlayPresets(Document& ioDocument, const ISequenceRef& inFilm, const UTF16String& inPath,
                 const Document::SourceFactory& inPreviews)
{
    const ITreeRef presets = CreatePresets();
    AddPreset(presets, u"Zoom", PictureAt(inFilm, 4_s), ChainOf(PictureAt(inFilm, 4_s))->GetComponent(1),
              kFilterPresetType_Scale);
    ExpectSuccess(presets->Save(inPath), "a file of presets");

    ITreeRef loaded;
    ExpectSuccess(TreeFactory::LoadTree(inPath, loaded), "the presets");
    const IFilterPresetRef zoom(loaded->FindItem(kMyPresets + u"Zoom")->GetData());
    zoom->PostLoad(ORX::NewInstance<LoadSupport>(ioDocument.GetProject(), inPreviews)); // else it stays offline
    const ITrackItemRef title = GetTitle(inFilm);
    ioDocument.Do(ApplyPreset(zoom, inFilm, title));
    ExpectValues(title, ScaleOf(title), {{0_s, 100}, {TickTime(0.5), 200}, {2_s, 50}});
}

} // namespace

void Animation(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Animation", inPreviews);
    const ISequenceRef film = CutOrdinaryFilm(document, inFolder);
    PlaySpeeds(document, film);
    PlayFreezes(document, film);
    PlayQuestion(document, FootageOf(PictureAt(film, 4_s)));
    PlayAnimation(document, film);
    PlayZoom(document, film);
    PlayTitles(document, film);
    PlayDrawing(document, film);
    PlayLooks(document, film);
    PlayPresets(document, film, inFolder + u"Effects.presets", inPreviews);

    const ITrackItemRef shot = PictureAt(film, 4_s);
    document.Do(MoveLayer{film, 0, 1});
    Expect(DrawTimeLine(film).starts_with("V | 17 Title 19 |\nV | 0 Interview 4 | 4 Street 8 |"), "the title below");
    Expect(ChainOf(shot)->GetComponentCount() == 4 && film->GetLink(shot, true)->GetItemCount() == 2,
           "a shot with its sound and its look");
}
