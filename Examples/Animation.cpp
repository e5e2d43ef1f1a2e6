#include "Animation.h"

#include <cmath>
#include <regex>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Dissolve.h"
#include "Effects.h"
#include "Expect.h"
#include "Looks.h"
#include "Markers.h"
#include "MoveAndCloseUp.h"
#include "OrdinaryFilm.h"
#include "Pictures.h"
#include "SourceTime.h"
#include "SpeedCurve.h"
#include "Steps.h"
#include "TurnRound.h"
#include "VideoEffect.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

void ExpectValues(const ITrackItemRef& inClip, const IComponentParamRef& inParam,
                  const std::vector<std::pair<TickTime, float>>& inValues)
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

    for (const TickTime& time : {4_s, 8_s}) {
        const ITrackItemRef picture = PictureAt(inFilm, time);
        const TickTime end = GetSourceTime(IClipTrackItemRef(picture), picture->GetEnd());
        ioDocument.Do(TurnRound{inFilm, picture});
        Expect(GetSourceTime(IClipTrackItemRef(picture), time) == end - TickTime::TicksToTime(1), "the last picture");
        ExpectInStep(inFilm, picture);
        ioDocument.Undo(1);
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

void PlayDrawing(Document& ioDocument, const ISequenceRef& inFilm)
{
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    ioDocument.Do(
        ISequenceEditorRef(inFilm)->CreateAddTransitionAction(dissolve, 0, 4_s, /*one-sided*/ false, kMediaType_Video));
    const ITrackItemRef title = GetTitle(inFilm);
    ioDocument.Do(Animate(title, EffectsOf(title)[0]->GetParam(0), {{0_s, 0}, {1_s, 100}})); // its opacity
    const ITrackGroup::ClipTrackList tracks = inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    for (const auto& [time, picture] : {std::pair(TickTime(3.5), "Interview 5 at 100 % -> Street 2 at 100 %"),
                                        {13_s, "(Harbour 2 at 100 %) 2 at 100 %"},
                                        {TickTime(17.5), "Street 1 at 100 %, Ten years ago 0 at 50 %"},
                                        {30_s, ""}})
        Expect(Draw(ReadLayers(tracks, time)) == picture, picture);
    ioDocument.Do(ITrackRef(tracks[1])->CreateSetMutedAction(true));
    Expect(Draw(ReadLayers(tracks, 17_s)) == "Street 1 at 100 %", "no title on a muted track");
    ioDocument.Undo(3);
}

constexpr VideoEffect::Param kParams[] = {{u"Strength", 0.0f, 0, 100}};
constexpr VideoEffect::Definition kGrade{"Room.Grade", u"Grade", kParams}, kGlow{"Room.Glow", u"Glow", kParams},
    kCorrection{"Room.Correction", u"Correction", kParams};

// The user gives the look of the first shot to another one, which also has a correction of its own. Then he changes it,
// and does the same again.
void PlayLooks(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ITrackItemRef first = PictureAt(inFilm, 0_s), other = PictureAt(inFilm, 20_s);
    ioDocument.Do(AddLook(first, ORX::NewInstance<VideoEffect>(kGrade)));
    ioDocument.Do(AddLook(first, ORX::NewInstance<VideoEffect>(kGlow)));
    const IComponentRef correction =
        ComponentFactory::CreateVideoFilterComponent(ORX::NewInstance<VideoEffect>(kCorrection));
    ioDocument.Do(IComponentChainEditorRef(ChainOf(other))->CreateAppendAction(correction));
    for (const float strength : {10.0f, 20.0f}) {
        ioDocument.Do(Animate(first, FindLook(first)[0]->GetParam(0), {{0_s, 0}, {1_s, strength}}));
        ioDocument.Do(PasteLook{inFilm, first, other});
        ExpectValues(other, FindLook(other)[0]->GetParam(0), {{0_s, 0}, {1_s, strength}});
        const std::vector<IComponentRef> effects = EffectsOf(other);
        Expect(effects.size() == 5 && effects.back() == correction, "one look, and the correction beside it");
    }
}

// The zoom of a shot comes to a title, and lasts as long as that.
void PlayPreset(Document& ioDocument, const ISequenceRef& inFilm)
{
    const auto scaleOf = [](const ITrackItemRef& clip) { return EffectsOf(clip)[1]->GetParam(1); };
    const ITrackItemRef shot = PictureAt(inFilm, 4_s), title = GetTitle(inFilm);
    ioDocument.Do(Animate(shot, scaleOf(shot), {{0_s, 100}, {1_s, 200}, {4_s, 50}}));
    const IFilterPresetRef zoom =
        FilterPresetFactory::CreatePreset(ClipOf(shot), EffectsOf(shot)[1], kFilterPresetType_Scale, u"Zoom");
    ioDocument.Do(ApplyPreset(zoom, inFilm, title));
    ExpectValues(title, scaleOf(title), {{0_s, 100}, {TickTime(0.5), 200}, {2_s, 50}});
}

} // namespace

void Animation(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Animation", inPreviews);
    const ISequenceRef film = CutOrdinaryFilm(document, inFolder);
    PlaySpeeds(document, film);
    PlayFreezes(document, film);
    PlayQuestion(document, FootageOf(PictureAt(film, 4_s)));
    PlayDrawing(document, film);
    PlayLooks(document, film);
    PlayPreset(document, film);
}
