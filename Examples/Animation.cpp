#include "Animation.h"

#include <optional>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IFilterPreset.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/ITree.h"
#include "BE/Core/ITreeEditor.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Core/TreeFactory.h"
#include "BE/Core/TreeItemFactory.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "Expect.h"
#include "Footage.h"
#include "LoadSupport.h"
#include "Mixer.h"
#include "OrdinaryFilm.h"
#include "RippleWithAll.h"
#include "Steps.h"
#include "VideoEffect.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

IClipRef ClipOf(const ITrackItemRef& inItem) { return IClipTrackItemRef(inItem)->GetChildClip()->GetClip(); }

IComponentChainRef ChainOf(const ITrackItemRef& inItem) { return IComponentOwnerRef(inItem)->GetComponentChain(); }

// From the time since the clip began to that of its source. During an edit only a copy knows a new speed curve.
MF::ITimeTransformRef CopyTimes(const ITrackItemRef& inClip)
{
    return IClipTrackItemRef(inClip)->GetChildClip()->Clone()->GetClip()->GetTimeTransform();
}

// A part of a shot: how long it lasts in the film, and how fast it plays. At speed 0 the picture is frozen. One without
// a speed is a ramp from the speed before it to the one after it.
struct Stretch {
    TickTime length;
    std::optional<double> speed;
};

double GetMeanSpeed(const std::vector<Stretch>& inStretches, std::size_t inIndex)
{
    if (inStretches[inIndex].speed) return *inStretches[inIndex].speed;
    Expect(inIndex > 0 && inIndex + 1 < inStretches.size(), "a speed before each ramp, and one after it");
    const auto &before = inStretches[inIndex - 1].speed, &after = inStretches[inIndex + 1].speed;
    Expect(before && after, "a speed between two ramps");
    return (*before + *after) / 2;
}

// The speed curve leads from the native time of a clip to the time of its source. This sets it from one time of the
// clip on. The source plays on behind the stretches, so the clip can still be made longer.
IActionRef SetCurve(const IClipRef& inClip, const TickTime& inStart, const std::vector<Stretch>& inStretches)
{
    const MF::ITimeTransformRef map = inClip->GetTimeTransform();
    TickTime position = map->MapTime(inStart, /*native*/ true), source = map->MapTime(inStart, false);
    const IComponentParamEditorRef curve(inClip->GetTimeRemapping()->GetSpeedParam());
    const ICompoundActionRef edit = CreateCompoundAction();
    edit->AddAction(curve->CreateRemoveKeyframeRangeAction(position, kTime_Max));
    const auto add = [&](ORX::UInt32 mode) {
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(position);
        keyframe.SetValue(source.ToSeconds());
        keyframe.SetTemporalInterpolationMode(mode);
        edit->AddAction(curve->CreateAddKeyframeAction(keyframe));
    };
    const TickTime sourceEnd = inClip->GetContent()->GetDuration();
    for (std::size_t i = 0; i < inStretches.size(); ++i) {
        add(inStretches[i].speed ? MF::kInterpolation_Time : MF::kInterpolation_SpeedRamp);
        position += inStretches[i].length * inClip->GetPlaybackSpeed();
        source += inStretches[i].length * GetMeanSpeed(inStretches, i);
        Expect(source >= 0_s && source <= sourceEnd, "enough footage");
    }
    add(MF::kInterpolation_Time);
    position += sourceEnd - source;
    source = sourceEnd;
    add(MF::kInterpolation_Time);
    return IActionRef(edit);
}

// An edit changes the speed of a shot, and its notes stay on their pictures. A note whose picture is no longer seen
// goes.
struct KeepNotes {
    ISequenceRef mSequence;
    ITrackItemRef mPicture;
    IActionRef mEdit;

    void Commit(ITransaction& transaction) const
    {
        constexpr TickTime kFarAway = 1'000'000_s; // there no ripple deletes them
        const IMarkersRef notes = IMarkerOwnerRef(mSequence)->GetMarkers();
        const MF::ITimeTransformRef before = CopyTimes(mPicture);
        std::vector<IMarkerRef> all;
        notes->GetMarkers(all);
        std::vector<std::pair<IMarkerRef, TickTime>> pictures;
        for (const IMarkerRef& note : all) {
            const TickTime time = note->GetTime() - mPicture->GetStart();
            if (time < 0_s || time >= mPicture->GetDuration()) continue;
            pictures.emplace_back(note, before->MapTime(time, false));
            transaction.AddAction(notes->CreateMoveMarkerAction(note, note->GetTime() + kFarAway));
        }
        const ITrackRef track(mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(mPicture->GetTrackIndex()));
        const TickTime rest = track->GetEnd() - mPicture->GetEnd();
        transaction.AddAction(mEdit);
        Expect(track->GetEnd() - mPicture->GetEnd() == rest, "room on all tracks, or black would stay");

        const MF::ITimeTransformRef after = CopyTimes(mPicture);
        for (const auto& [note, picture] : pictures) {
            TickTime time;
            while (time < mPicture->GetDuration() && after->MapTime(time, false) < picture)
                time += TickTime(1, mSequence->GetVideoFrameRate());
            const TickTime place = FindFreeTime(notes, mPicture->GetStart() + time);
            transaction.AddAction(time < mPicture->GetDuration() ? notes->CreateMoveMarkerAction(note, place)
                                                                 : notes->CreateRemoveMarkerAction(note));
        }
    }
};

// Freezes, ramps and all other speeds of a shot, from its first picture to its last. The rest of the film moves along.
// What is on a locked track stays as it is.
IActionRef SetSpeeds(const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                     const std::vector<Stretch>& inStretches)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef shot = editor->CopyEditableSelection(SelectShot(inSequence, inPicture));
    Expect(bool(ITrackItemGroupRef(shot)->FindItem(inPicture)), "a picture that is not locked");
    TickTime growth = -inPicture->GetDuration();
    for (const Stretch& stretch : inStretches) growth += stretch.length;
    growth.AlignToFrame(inSequence->GetVideoFrameRate());

    const ICompoundActionRef change = CreateCompoundAction();
    ITrackItemGroup::Items items;
    ITrackItemGroupRef(shot)->GetItems(items);
    for (const ITrackItemRef& item : items) {
        Expect(!ClipOf(item)->GetPlayBackwards(), "a shot that plays forwards");
        Expect(item->GetDuration() + growth > 0_s, "sound up to the end"); // that of the next shot may begin early
        change->AddAction(SetCurve(ClipOf(item), inPicture->GetStart() - item->GetStart(), inStretches));
    }
    change->AddAction(editor->CreateTrimAction(shot, kSequenceTrimType_Tail, growth, TrimOptions{.ripple = true}));
    const IActionRef ripple = CreateAction(RippleWithAll{inSequence, IActionRef(change), inPicture->GetEnd()});
    return CreateAction(KeepNotes{inSequence, inPicture, ripple});
}

// Keyframes lie in the time of the source. So an animation plays as fast as its clip, and a trim cuts off a part of it.
// With this an edit changes the clip, and the animation keeps its pace, except in a freeze. Or it stays whole, and
// lasts as long as the clip, like the slow zoom into a photo.
struct KeepAnimation {
    enum class Keep { kPace, kWhole };
    ITrackItemRef mClip;
    IActionRef mEdit;
    Keep mKeep;

    void Commit(ITransaction& transaction) const
    {
        const MF::ITimeTransformRef before = GetTimes();
        transaction.AddAction(mEdit);
        const MF::ITimeTransformRef after = GetTimes();
        for (const IComponentRef& effect : EffectsOf(mClip))
            transaction.AddAction(effect->TransformKeyframes(before, after));
    }

    MF::ITimeTransformRef GetTimes() const
    {
        const MF::ITimeTransformRef times = CopyTimes(mClip);
        if (mKeep == Keep::kPace) return times;
        const TickTime start = times->MapTime(0_s, false), end = times->MapTime(mClip->GetDuration(), false);
        return MF::CreateTimeTransform(start, (end - start).ToSeconds(), kTime_Min, kTime_Max);
    }
};

// A title gets longer or shorter, and its fade-out stays at its end. Less far, if there is no room beside it.
IActionRef TrimTitle(const ISequenceRef& inSequence, const ITrackItemRef& inTitle, const TickTime& inFadeOut,
                     const TickTime& inWish)
{
    const ITrackItemSelectionRef title = SelectShot(inSequence, inTitle);
    const ISequenceEditorRef editor(inSequence);
    const TickTime possible =
        editor->QueryTrim(title, kSequenceTrimType_Tail, inWish, {}, kMediaType_Video, /*feedback*/ nullptr);
    const MF::ITimeTransformRef toSource = ClipOf(inTitle)->GetTimeTransform();
    const TickTime end = inTitle->GetDuration(), fadeOut = toSource->MapTime(end - inFadeOut, false);
    const TickTime shift = toSource->MapTime(end + possible, false) - toSource->MapTime(end, false);
    const ICompoundActionRef trim = CreateCompoundAction();
    trim->AddAction(editor->CreateTrimAction(title, kSequenceTrimType_Tail, possible, {}));
    trim->AddAction(IComponentChainEditorRef(ChainOf(inTitle)) // from a tick earlier on, or a keyframe there can go
                        ->CreateRippleAction(fadeOut - TickTime::TicksToTime(1), shift));
    return IActionRef(trim);
}

// An effect with a value of the room's own, which all copies keep. By that it is found again.
constexpr Key kLook{"Room.Look"};

IComponentRef AddLook(Document& ioDocument, const ITrackItemRef& inClip, const IVideoFilterRef& inPlugin)
{
    const IComponentRef look = ComponentFactory::CreateVideoFilterComponent(inPlugin);
    IPropertiesRef(look)->SetValue(kLook, SerializeableValue(true), /*persistent*/ true);
    ioDocument.Do(IComponentChainEditorRef(ChainOf(inClip))->CreateAppendAction(look));
    return look;
}

// Gives a clip the look of another one. When the user has changed that, do it again: the old copy goes.
struct PasteLook {
    ISequenceRef mSequence;
    ITrackItemRef mFrom, mTo;

    static IComponentRef FindLook(const ITrackItemRef& inClip)
    {
        SerializeableValue<bool> isLook;
        for (const IComponentRef& effect : EffectsOf(inClip))
            if (IPropertiesRef(effect)->GetValue(kLook, isLook)) return effect;
        return nullptr;
    }

    void Commit(ITransaction& transaction) const
    {
        const IComponentRef look = FindLook(mFrom);
        const IComponentChainEditorRef chain(ChainOf(mTo));
        if (const IComponentRef old = FindLook(mTo))
            transaction.AddAction(chain->CreateRemoveAction(ChainOf(mTo)->GetComponentIndex(old)));
        transaction.AddAction(chain->CreatePasteFiltersAction({look}, ClipOf(mFrom)->GetTimeTransform(),
                                                              ClipOf(mTo)->GetTimeTransform(), mSequence, mTo));
    }
};

// Presets are kept in a tree, which has a file of its own. Its root takes nothing but bins.
const UTF16String kMyPresets = u"Presets\\Mine\\";

ITreeRef CreatePresets()
{
    const ITreeRef presets = TreeFactory::CreateTree(u"Presets");
    const ITreeItemRef bin = TreeItemFactory::CreateBinTreeItem(u"Mine", nullptr, /*persistent*/ true, false);
    ExecuteActionWithoutUndoOrNotification(ITreeEditorRef(presets)->CreateAddItemAction(bin, presets->GetRootBin()));
    return presets;
}

void AddPreset(const ITreeRef& ioPresets, const UTF16String& inName, const ITrackItemRef& inClip,
               const IComponentRef& inEffect, ORX::UInt32 inType)
{
    Expect(!ClipOf(inClip)->GetPlayBackwards(), "a clip that plays forwards"); // else the preset has other times
    const IFilterPresetRef preset = FilterPresetFactory::CreatePreset(ClipOf(inClip), inEffect, inType, inName);
    const ITreeItemRef item =
        TreeItemFactory::CreateDataTreeItem(inName, ISerializeableRef(preset), /*persistent*/ true, false);
    ExecuteActionWithoutUndoOrNotification(
        ITreeEditorRef(ioPresets)->CreateAddItemAction(item, ioPresets->FindItem(kMyPresets)));
}

// The animation begins with the clip, ends with it, or lasts as long, as the type of the preset says.
IActionRef ApplyPreset(const IFilterPresetRef& inPreset, const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const auto line = [type = inPreset->GetPresetType()](const TickTime& start, const TickTime& end, double speed) {
        return MF::CreateTimeTransform(type == kFilterPresetType_AnchorToOutPoint ? end : start,
                                       type == kFilterPresetType_Scale ? (end - start).ToSeconds() : speed, kTime_Min,
                                       kTime_Max);
    };
    const MF::ITimeTransformRef toSource = ClipOf(inClip)->GetTimeTransform();
    const TickTime start = toSource->MapTime(0_s, false), end = toSource->MapTime(inClip->GetDuration(), false);
    return IComponentChainEditorRef(ChainOf(inClip))
        ->CreatePasteFiltersAction(
            {inPreset->GetComponent()},
            line(inPreset->GetAnchorInPoint(), inPreset->GetAnchorOutPoint(), inPreset->GetSpeed()),
            line(start, end, (end - start) / inClip->GetDuration()), inSequence, inClip);
}

// A layer goes above or below others, with its links, its dissolves and its effects. No call changes the order of
// tracks, and one that leaves loses its clips. So these wait on a track of their own.
struct MoveLayer {
    ISequenceRef mSequence;
    ORX::UInt64 mFrom, mTo;

    void Commit(ITransaction& transaction) const
    {
        const ISequenceEditorRef editor(mSequence);
        const IClipTrackRef layer = mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(mFrom);
        Expect(!ITrackRef(layer)->IsLocked(), "a layer that is not locked");
        const IClipTrackRef helper = TrackFactory::CreateVideoClipTrack(mSequence->GetVideoFrameRate());
        transaction.AddAction(editor->CreateAppendClipTrackAction(helper));
        MoveClips(transaction, layer, helper);
        transaction.AddAction(editor->CreateRemoveClipTrackAction(kMediaType_Video, mFrom));
        transaction.AddAction(editor->CreateInsertClipTrackAction(layer, mTo));
        MoveClips(transaction, helper, layer);
        transaction.AddAction(editor->CreateRemoveClipTrackAction(kMediaType_Video, ITrackRef(helper)->GetIndex()));
    }

    void MoveClips(ITransaction& transaction, const IClipTrackRef& inFrom, const IClipTrackRef& inTo) const
    {
        IClipTrack::ItemList items;
        inFrom->GetItems(kTrackItemType_Clip, items);
        const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
        for (const ITrackItemRef& item : items)
            if (item->GetType() != kTrackItemType_Empty) clips->AddItem(item);
        if (ITrackItemGroupRef(clips)->GetItemCount() == 0) return;
        const ISequenceEditorRef editor(mSequence);
        const auto distance = ORX::SInt64(ITrackRef(inTo)->GetIndex()) - ORX::SInt64(ITrackRef(inFrom)->GetIndex());
        transaction.AddAction(editor->CreateMoveItemsAction(editor->CopyExpandedSelection(clips), 0_s, distance, 0,
                                                            /*insert*/ false, false, false, false, kMediaType_Video));
    }
};

// From here on the wishes follow each other, with checks.

ITrackItemRef PictureAt(const ISequenceRef& inSequence, const TickTime& inTime)
{
    return ClipAt(inSequence, kMediaType_Video, inTime);
}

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

// On a film as editors have it. Each note says on what picture it stands.
void PlaySpeeds(Document& ioDocument, const ISequenceRef& inFilm)
{
    const IMarkersRef notes = IMarkerOwnerRef(inFilm)->GetMarkers();
    for (TickTime time; time < inFilm->GetEnd(); time += 1_s)
        ioDocument.Do(notes->CreateAddMarkerAction(MarkerFactory::CreateMarker(
            u"Note", time, 0_s, 1.0, inFilm->GetEnd(), ORX::MakeString(WhatIsSeen(inFilm, time)))));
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
        ioDocument.Do(SetSpeeds(inFilm, picture, test.stretches));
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

    // More music follows soon, and leaves the shots after this one no room to close up.
    const IMasterClipRef music = IClipTrackItemRef(PictureAt(inFilm, 4_s))->GetChildClip()->GetMasterClip();
    Place(ioDocument, inFilm, Edit::kOverwrite, ioDocument.TakeSound(music, 0_s, 2_s), 23_s, /*track*/ 1);
    const std::string withMusic = DrawTimeLine(inFilm);
    bool isRefused = false;
    try {
        ioDocument.Do(SetSpeeds(inFilm, PictureAt(inFilm, 16_s), {{2_s, 2}}));
    } catch (const std::runtime_error&) {
        isRefused = true;
    }
    Expect(isRefused && DrawTimeLine(inFilm) == withMusic, "no edit that leaves black");
    ioDocument.Undo(1);
}

ITrackItemRef GetTitle(const ISequenceRef& inFilm)
{
    return inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(1)->GetItemAt(kTrackItemType_Clip, 17_s);
}

void PlayAnimation(Document& ioDocument, const ISequenceRef& inFilm)
{
    using enum KeepAnimation::Keep;
    const ITrackItemRef shot = PictureAt(inFilm, 4_s);
    Animate(ioDocument, shot, ScaleOf(shot), {{0_s, 100}, {1_s, 200}, {4_s, 50}});
    ioDocument.Do(CreateAction(KeepAnimation{shot, SetSpeeds(inFilm, shot, {{2_s, 2}, {2_s, 0.5}}), kPace}));
    ExpectValues(shot, ScaleOf(shot), {{0_s, 100}, {1_s, 200}, {4_s, 50}});
    ioDocument.Undo(1);
    const IActionRef trim = ISequenceEditorRef(inFilm)->CreateTrimAction(
        SelectShot(inFilm, shot), kSequenceTrimType_Head, 2_s, TrimOptions{.ripple = true});
    ioDocument.Do(CreateAction(KeepAnimation{shot, trim, kWhole}));
    ExpectValues(shot, ScaleOf(shot), {{0_s, 100}, {TickTime(0.5), 200}, {2_s, 50}});
    ioDocument.Undo(1);

    const ITrackItemRef title = GetTitle(inFilm);
    Animate(ioDocument, title, OpacityOf(title), {{0_s, 0}, {TickTime(0.4), 100}, {1_s, 100}, {2_s, 0}});
    ioDocument.Do(TrimTitle(inFilm, title, /*fade-out*/ 1_s, 3_s));
    ExpectValues(title, OpacityOf(title), {{0_s, 0}, {TickTime(0.4), 100}, {4_s, 100}, {5_s, 0}});
    ioDocument.Undo(1);
}

constexpr VideoEffect::Param kBlurParams[] = {{u"Radius", 0.0f, 0, 100}};
constexpr VideoEffect::Definition kBlur{"Room.Blur", u"Blur", kBlurParams};

void PlayLooks(Document& ioDocument, const ISequenceRef& inFilm)
{
    const ITrackItemRef first = PictureAt(inFilm, 0_s);
    const IComponentRef look = AddLook(ioDocument, first, ORX::NewInstance<VideoEffect>(kBlur));
    for (const float radius : {10.0f, 20.0f}) {
        Animate(ioDocument, first, look->GetParam(0), {{0_s, 0}, {1_s, radius}});
        const ICompoundActionRef paste = CreateCompoundAction();
        for (const TickTime& time : {4_s, 8_s, 20_s})
            paste->AddAction(CreateAction(PasteLook{inFilm, first, PictureAt(inFilm, time)}));
        ioDocument.Do(IActionRef(paste));
        for (const TickTime& time : {4_s, 8_s, 20_s}) {
            const ITrackItemRef shot = PictureAt(inFilm, time);
            Expect(ChainOf(shot)->GetComponentCount() == 3, "one look beside Opacity and Motion");
            ExpectValues(shot, PasteLook::FindLook(shot)->GetParam(0), {{0_s, 0}, {1_s, radius}});
        }
    }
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
    PlayAnimation(document, film);
    PlayLooks(document, film);
    PlayPresets(document, film, inFolder + u"Effects.presets", inPreviews);

    const ITrackItemRef shot = PictureAt(film, 4_s);
    document.Do(CreateAction(MoveLayer{film, 0, 1}));
    Expect(DrawTimeLine(film).starts_with("V | 17 Title 19 |\nV | 0 Interview 4 | 4 Street 8 |"), "the title below");
    Expect(ChainOf(shot)->GetComponentCount() == 3 && film->GetLink(shot, true)->GetItemCount() == 2,
           "a shot with its sound and its look");
}
