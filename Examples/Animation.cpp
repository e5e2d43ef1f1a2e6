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
        ioDocument.Do(AddNote{inFilm, time, ORX::MakeString(WhatIsSeen(inFilm, time))});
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
}

// A coach freezes the picture at the playhead, plays on slowly, and freezes again. All speeds that were there stay.
void PlayFreezes(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ITrackItemRef shot = PictureAt(inFilm, 8_s);
    ioDocument.Do(SetSpeeds{inFilm, shot, {{2_s, 1}, {1_s, {}}, {1_s, 2}}});
    ioDocument.Do(SetSpeedFrom{inFilm, shot, TickTime(10.4), {2_s, 0}});
    ioDocument.Do(SetSpeedFrom{inFilm, shot, 13_s, {2_s, 0.4}});
    for (const auto& [time, expected] :
         {std::pair(2.0, 6.0), {2.4, 6.48}, {4.4, 6.48}, {5.0, 7.5}, {6.0, 7.9}, {7.0, 8.3}, {7.5, 9.3}}) {
        const TickTime picture = GetSourceTime(IClipTrackItemRef(shot), 8_s + TickTime(time));
        Expect(std::abs(picture.ToSeconds() - expected) < 0.001,
               std::to_string(expected) + ", not " + std::to_string(picture.ToSeconds()));
    }
    ExpectInStep(inFilm, shot);

    // What he says in a pause stays in its place when the pause gets longer.
    ioDocument.Do(AddNote{inFilm, 12_s, u"Look at his feet"});
    ioDocument.Do(SetSpeedFrom{inFilm, shot, 11_s, {1_s, 0}});
    Expect(bool(IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkerAtTime(12_s)), "the remark in its place");
    ioDocument.Undo(5);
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
