#include "Scenes.h"

#include <cmath>
#include <regex>

#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Marker/IMarkers.h"
#include "Dissolve.h"
#include "NewClips.h"
#include "OrdinaryFilm.h"
#include "Recipes/Clips.h"
#include "Recipes/Companions.h"
#include "Recipes/Effects.h"
#include "Recipes/Expect.h"
#include "Recipes/Looks.h"
#include "Recipes/RippleTrim.h"
#include "Recipes/SourceTimes.h"
#include "Recipes/SpeedCurve.h"
#include "Recipes/Trims.h"
#include "Renderer.h"
#include "Steps.h"
#include "VideoEffect.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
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
        ioDocument.Do(AddNote(inFilm, time, ORX::MakeString(WhatIsSeen(inFilm, time))));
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
    ioDocument.Do(AddNote(inFilm, 12_s, u"Look at his feet"));
    ioDocument.Do(SetSpeedFrom{inFilm, shot, 11_s, {1_s, 0}});
    Expect(bool(IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkerAtTime(12_s)), "the remark in its place");
    ioDocument.Undo(5);

    ioDocument.Do(SetSpeedFrom{inFilm, shot, 10_s, {4_s, 2}});
    Expect(shot->GetDuration() == 3_s, "no pictures that he has trimmed away");
    ioDocument.Undo(1);

    // What points at the first picture of a freeze begins with it.
    ioDocument.Do(AddNote(inFilm, TickTime(9.4), u"The goal"));
    ioDocument.Do(SetSpeedFrom{inFilm, shot, TickTime(9.4), {2_s, 0}});
    Expect(bool(IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkerAtTime(TickTime(9.4))),
           "the goal where it stands still");
    ioDocument.Undo(2);

    ioDocument.Do(SetSpeedFrom{inFilm, shot, 10_s, {1_s, -1}});
    Expect(shot->GetDuration() == 6_s, "all of the shot behind what has played backwards");
    ioDocument.Undo(1);

    // A name that is in no group and a move of the fader stay on their pictures, behind the freeze.
    ioDocument.Place(inFilm, Edit::kOverwrite, TakePiece(inFilm, MakeTitle("Jo"), 0_s, 1_s), 11_s, 1);
    const IComponentParamRef fader =
        IAudioTrackRef(inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0))->GetFader()->GetParam(0);
    MF::Keyframe<float> keyframe;
    keyframe.SetPosition(11_s);
    ioDocument.Do(IComponentParamEditorRef(fader)->CreateAddKeyframeAction(keyframe));
    ioDocument.Do(SetSpeedFrom{inFilm, shot, 10_s, {2_s, 0}});
    Expect(WhatIsSeen(inFilm, 13_s, /*track*/ 1) == "Title 0", "the name on its picture");
    Expect(fader->HasKeyframeAt(13_s), "the move of the fader on its picture");
    Expect(ISequenceEditorRef(inFilm)->QueryTrim(SelectShot(inFilm, shot), kSequenceTrimType_Tail, 1_s,
                                                 {.ripple = true}, kMediaType_Video, /*feedback*/ nullptr) == 1_s,
           "the footage behind the shot");
    ioDocument.Undo(1);

    // So they do when the picture stands still at the end of a ramp.
    ioDocument.Do(SetSpeeds{inFilm, shot, {{1_s, 0.5}, {1_s, {}}, {2_s, 2}}});
    ioDocument.Do(SetSpeedFrom{inFilm, shot, 10_s, {2_s, 0}});
    Expect(fader->HasKeyframeAt(13_s), "the move of the fader behind a ramp");
    ioDocument.Undo(4);
}

// The street is heard before it is seen, the harbour also behind its pictures, and the old film under a photo. There
// the words stay as they are when the shot gets another speed. The interview would lose its last ones: the street
// begins.
void PlayWords(Document& ioDocument, const ISequenceRef& inFilm)
{
    const auto getWord = [&](const TickTime& time) {
        return GetSourceTime(IClipTrackItemRef(ClipAt(inFilm, kMediaType_Audio, time)), time);
    };
    ioDocument.Place(inFilm, Edit::kOverwrite, TakeStill(inFilm, ioDocument.Add(MakeTitle("1950")), 1_s), 26_s);
    for (const auto& [start, time] :
         {std::pair(4_s, TickTime(3.5)), {8_s, TickTime(12.5)}, {24_s, TickTime(26.5)}, {0_s, TickTime(0.0)}}) {
        const ITrackItemRef shot = PictureAt(inFilm, start);
        const TickTime length = shot->GetDuration(), word = getWord(time);
        const auto play = [&](double speed) { ioDocument.Do(SetSpeeds{inFilm, shot, {{length / speed, speed}}}); };
        if (start == 0_s) {
            ExpectRefusal(ioDocument, [&] { play(2); });
            Expect(getWord(time) == word, "the words of before");
            continue;
        }
        for (const double speed : {0.5, 2.0}) {
            play(speed);
            const TickTime now = time < start ? time : time + shot->GetDuration() - length;
            Expect(std::abs((getWord(now) - word).ToSeconds()) < 0.001, "the same word over another picture");
            ExpectInStep(inFilm, shot);
            play(1);
            Expect(ClipOf(shot)->GetTimeRemapping()->IsIdentity(), "a shot as it was shot");
            ioDocument.Undo(2);
        }
    }
    ioDocument.Undo(1);
}

// A slow shot stays slow, and a frozen one frozen, wherever the user slips it or pulls out its edges.
void PlayTrims(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ITrackItemRef shot = PictureAt(inFilm, 4_s);
    for (const double speed : {0.5, 0.0}) {
        ioDocument.Do(SetSpeeds{inFilm, shot, {{8_s, speed}}});
        for (const IActionRef& edit : {Slip(inFilm, SelectShot(inFilm, shot), 1_s),
                                       CreateAction(RippleTrim{inFilm, shot, kSequenceTrimType_Head, -1_s}),
                                       CreateAction(RippleTrim{inFilm, shot, kSequenceTrimType_Tail, 1_s})}) {
            ioDocument.Do(edit);
            const std::vector<Stretch> speeds = GetSpeeds(shot, kTime_Zero, shot->GetDuration());
            Expect(speeds.size() == 1 && std::abs(*speeds[0].speed - speed) < 0.001, "the speed of the shot");
            ExpectInStep(inFilm, shot);
            ioDocument.Undo(1);
        }
        ioDocument.Undo(1);
    }
}

void PlayDrawing(Document& ioDocument, const ISequenceRef& inFilm)
{
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    ioDocument.Do(
        ISequenceEditorRef(inFilm)->CreateAddTransitionAction(dissolve, 0, 4_s, /*one-sided*/ false, kMediaType_Video));
    const ITrackItemRef title = GetTitle(inFilm);
    ioDocument.Do(Animate(title, OpacityOf(title), {{0_s, 0}, {1_s, 100}}));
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
        for (const ITrackItemRef& selected : {first, other}) ioDocument.Do(PasteLook{inFilm, first, selected});
        ExpectValues(other, FindLook(other)[0]->GetParam(0), {{0_s, 0}, {1_s, strength}});
        const std::vector<IComponentRef> effects = EffectsOf(other);
        Expect(effects.size() == 5 && effects.back() == correction, "one look, and the correction beside it");
    }
}

// The camera seems to move over a photo.
void PlayPan(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ITrackItemRef photo = PictureAt(inFilm, 0_s);
    const IComponentParamRef position = EffectsOf(photo)[1]->GetParam(0);
    ioDocument.Do(Animate<Point>(photo, position, {{0_s, {0.25, 0.5}}, {4_s, {0.75, 0.5}}}));
    MF::PointKeyframe middle;
    position->GetValueAtTime(ClipOf(photo)->GetTimeTransform()->MapTime(2_s, false), nullptr, &middle);
    Expect(std::abs(middle.GetValue().x - 0.5) < 0.001, "the middle of the photo");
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

void Animation(Folder inFolder, Previews inPreviews)
{
    Document document = Document::Create(u"Animation", inPreviews);
    const ISequenceRef film = CutOrdinaryFilm(document, inFolder);
    PlaySpeeds(document, film);
    PlayFreezes(document, film);
    PlayWords(document, film);
    PlayTrims(document, film);
    PlayDrawing(document, film);
    PlayLooks(document, film);
    PlayPreset(document, film);
    PlayPan(document, film);
}
