/*
 * Fills one new project with many kinds of object: settings, offline and present footage, nested
 * sequences, effects, transitions, markers, a disc, previews and sound mixes. A builder does the
 * work in a fixed order, because later steps take the clips and sequences that earlier ones made.
 * Many changes are actions that run through the project's executor and are checked for success;
 * others are plain setters. Files that the objects point to are written to the host's folder. The
 * host's own method is the way in, and it empties the undo stack once the project stands.
 */
#include "BE/Backend.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Clip/IVideoClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Core/Serializeable.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/DVD/IDVDChapterPoints.h"
#include "BE/Marker/DVDMarkerFactory.h"
#include "BE/Marker/IDVDMarkers.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Media/IAudioStream.h"
#include "BE/Project/ICaptureSettings.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Project/ICompileSettings.h"
#include "BE/Project/IDefaultSequenceSettings.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Project/ProjectItemFactory.h"
#include "BE/Sequence/ISequenceEditor.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Component/Component.h"
#include "ORX/ClassFactory.h"
#include "Support/AudioEffects.h"
#include "Support/FakeDiscHost.h"
#include "Support/ProjectHost.h"
#include "Support/TestSequence.h"
#include "Support/TestTransition.h"
#include "Support/VideoEffects.h"

namespace BE::Test {

namespace {

using namespace kelmediatypes;

// All that markup is touchy about.
const UTF16String kAwkward = u" a\tb\r\n&<>\"' ]]> \u00e9\U0001F3AC ";

// Serves for one project: the project is made together with the builder, so a second Build would
// pile the same content onto the first. The host is held by reference and has to outlive the
// builder.
class RichProjectBuilder {
public:
    explicit RichProjectBuilder(ProjectHost& ioHost) : mHost(ioHost) {}

    IProjectRef Build()
    {
        // Comes before the footage, since AddFootage clones the project's capture settings into
        // the take.
        ChangeSettings();
        AddProperties(mProject);
        // The awkward text serves as part of a path here, so it also passes through a file item.
        AddProperties(AddToProject(mProject, ProjectItemFactory::CreateFileProjectItem(u"C:\\Notes\\" + kAwkward)));

        // The scene is a master clip around a sequence that is still empty, so it can be laid like
        // any footage. The declarators run from left to right, so the take enters the project
        // first.
        const IMasterClipRef take = AddFootage(), scene = AddSequence(NewSequence());
        const ISequenceRef film = NewSequence();
        AddSequence(film);
        // The scene gets its content before film takes it in, as Lay looks for items inside what
        // it has laid.
        Lay(MasterClipUtils::GetSequence(scene), take, 0);
        // The take is marked from 2 to 6 and so is 4 long: film holds it from 0 to 4 and from 4 to
        // 8, and the scene follows at 8. The clips meet at 4, which is the cut that AddTransitions
        // is given.
        const Pair first = Lay(film, take, 0), second = Lay(film, take, 4), nested = Lay(film, scene, 8);
        const ITrackItemSelectionRef group = TrackItemSelectionFactory::CreateSelection();
        // Only the two video items are put in the selection, the take at 4 and the scene at 8. The
        // first take stays out, so film has clips inside and outside a group.
        group->AddItems({second.video, nested.video});
        Do(ISequenceEditorRef(film)->CreateGroupAction(group));

        // AddEffects lays the stock effects itself before its own, so the second clip is the one
        // with stock effects alone.
        AddEffects(IClipTrackItemRef(first.video));
        AddStockEffects(IClipTrackItemRef(second.video));
        ChangeClips(first, second);
        AddTransitions(film, TickTime(4.0));
        AddMarkers(film);
        AddDisc(film);
        AddPreview(film);
        AddProperties(film);
        AddMixes();
        return mProject;
    }

private:
    // The two track items that one call of Lay puts down at the same start.
    struct Pair {
        ITrackItemRef video, audio;
    };

    // Runs an action on the project and checks its result, so a step that fails shows up where it
    // happens and not later as a project with something absent.
    void Do(const IActionRef& inAction) const
    {
        KEL_ENSURE(ORX::ResultSucceeded(IExecutorRef(mProject)->ExecuteAction(inAction)));
    }

    void ChangeSettings() const
    {
        // The values are changed on a copy, and the project gets them all in the one action at the
        // end.
        const IProjectSettingsRef settings = mProject->CopyProjectSettings();
        // The zero comes first, so code that took these bytes for text would keep none of them.
        settings->SetCompilerPrefsData({0, 1, 255});
        // 12.5 has an exact binary form and 0.1 has none, so the second comes back unchanged only
        // if enough digits are written.
        settings->SetTitleSafeArea(12.5f, 0.1f);
        settings->GetVideoSettings()->SetFrameRate(kFrameRate_Film24);
        settings->GetVideoProxyCompileSettings()->SetQuality(3);
        settings->GetDefaultSequenceSettings()->SetTotalVideoTracks(7);
        Do(mProject->CreateSetProjectSettingsAction(settings));

        // From here on there are no actions: the settings are fetched, changed and set again under
        // the same type, and the workspace is set directly, so Do checks none of it.
        const ICompileSettingsRef movie = mProject->GetCompileSettings(kCompileSettingsType_Movie);
        movie->SetCompilerFourCC(MakeFourCC("FILM"));
        mProject->SetCompileSettings(kCompileSettingsType_Movie, movie);
        mProject->SetWorkspaceName("Editing");
        mProject->SetWorkspaceDefinition(ORX::MakeStdString(kAwkward));
    }

    // Of every kind, and under the names that the loader has a use of its own for.
    static void AddProperties(const ORX::ORXUnknownRef& inObject)
    {
        // The inner map uses the same two names one level down with the kinds changed: its
        // "Version" is binary where the outer one is a number, and its "Properties" is text where
        // the outer one is an object. A reader that mixed up the levels would meet the wrong kind.
        const IPropertiesRef inner(ORX::CreateClassInstanceRef(kPropertyMapClassID));
        inner->SetValue(Key("Properties"), SerializeableValue(kAwkward), true);
        inner->SetBinary(Key("Version"), {0, 1, 2}, true);
        const IPropertiesRef properties(inObject);
        properties->SetValue(Key("Version"), SerializeableValue(0.1), true);
        properties->SetValue(Key("Text"), SerializeableValue(kAwkward), true);
        properties->SetBinary(Key("Bytes"), MF::BinaryData(100, 7), true);
        properties->SetObject(Key("Properties"), inner, true);
        // Objects that are no nodes are passed over. The ID itself is dropped; just the asking
        // matters here.
        if (const INodeRef node{inObject}) node->GetNodeID();
    }

    // Makes two master clips in one bin, one on media without a file and one on media with a file,
    // and returns the second, which is the take that the sequences use.
    IMasterClipRef AddFootage() const
    {
        const IProjectItemRef bin = AddToProject(mProject, ProjectItemFactory::CreateBinProjectItem(kAwkward));
        // Wraps media in a master clip and files it in the bin. The clip is returned because the
        // take needs more changes after it has joined the project.
        const auto add = [&](const Deprecated::IMediaRef& media) {
            const IMasterClipRef masterClip = MasterClipFactory::CreateMasterClip({media}, kTimeDisplay_25Timecode);
            AddToProject(mProject, ProjectItemFactory::CreateClipProjectItem(masterClip), bin);
            return masterClip;
        };
        // No file is written for this path, in contrast to the take below. The media joins the
        // project first, so the start, frame rate and channel type are changed on media that a
        // clip already uses.
        const Deprecated::IMediaRef lost = MakeOfflineMedia({.path = u"/lost/take.avi"}, kMediaOffline_UserRequest);
        add(lost);
        Do(lost->CreateSetStartAction(TickTime(5.0)));
        const Deprecated::IMediaStreamRef sound = lost->GetStream(kMediaType_Audio);
        Do(sound->CreateOverrideFrameRateAction(true, kFrameRate_Audio44100));
        Do(Deprecated::IAudioStreamRef(sound)->CreateSetChannelTypeAction(MF::kAudioChannelType_51));

        // A file really lies at this path, though its content is a plain word and no movie, so
        // nothing may depend on decoding it.
        const UTF16String path = mHost.folder / u"take.avi";
        WriteWholeFile(path, "pictures");
        const Deprecated::IMediaRef media =
            MakeMedia({.path = path, .logging = Logging{.tapeName = u"Tape 1", .usesAlternateStart = true}});
        const IMasterClipRef take = add(media);
        // The logging info is filled in first and then handed to the clip by an action, which
        // keeps the five changes in one step.
        const IClipLoggingInfoRef logged = take->GetLoggingInfo();
        logged->SetLogNote(kAwkward);
        logged->SetDescription(u"Harbour");
        logged->SetScene(u"7");
        logged->SetShotTake(u"3");
        logged->SetDateShot(ORX::Date{946598400});
        Do(take->CreateSetLoggingInfoAction(logged));
        // A clone, so the take and the project do not share one settings object, where a change to
        // either would show in both.
        Do(take->CreateSetCaptureSettingsAction(mProject->GetProjectSettings()->GetCaptureSettings()->Clone()));
        // In at 2 and out at 6 leave 4 of the media. Build places its clips by this length, so new
        // points here call for new starts and a new cut there.
        Do(take->CreateSetInPointAction(kMediaType_Any, TickTime(2.0)));
        Do(take->CreateSetOutPointAction(kMediaType_Any, TickTime(6.0)));
        // The bin, the media and the clip have different types; the list names their common one so
        // that a single loop can serve them.
        for (const ORX::ORXUnknownRef& each : std::vector<ORX::ORXUnknownRef>{bin, media, take}) AddProperties(each);
        return take;
    }

    // Gives a sequence one video track and one stereo sound track. Lay and AddTransitions work on
    // track 0 of both kinds and count on these being there.
    ISequenceRef NewSequence() const
    {
        const ISequenceRef sequence = MakeSequence(mHost.sourceFactory);
        const ISequenceEditorRef editor(sequence);
        Do(editor->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL)));
        Do(editor->CreateAppendClipTrackAction(
            TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory)));
        return sequence;
    }

    // Puts a sequence into the project and returns the master clip that stands for it, which is
    // what allows it to be nested in another sequence.
    IMasterClipRef AddSequence(const ISequenceRef& inSequence) const
    {
        return IClipProjectItemRef(AddSequenceToProject(mProject, inSequence, mHost.sourceFactory))->GetMasterClip();
    }

    // Adds footage to the first video and sound tracks and returns the two items that came of it.
    // The footage has to be longer than 1, or the search below looks past its end.
    Pair Lay(const ISequenceRef& inSequence, const IMasterClipRef& inFootage, double inStart) const
    {
        const ITrackItemSelectionRef clips =
            TrackItemSelectionFactory::CreateSelection(inFootage, kFrameRate_VideoPAL, mHost.sourceFactory, false);
        Do(ISequenceEditorRef(inSequence)
               ->CreateAddItemsActionWithoutTargets(clips, TickTime(inStart), 0, 0, false, false, false,
                                                    kMediaType_Video));
        // The action does not hand back the items it made, so they are looked up on the tracks at
        // a time well inside them: footage laid at 4 is found by asking for the clip at 5.
        const auto find = [&](const kelcore::utility::Guid& mediaType) {
            const IClipTrackRef track = inSequence->GetTrackGroup(mediaType)->GetClipTrack(0);
            return track->GetItemAt(kTrackItemType_Clip, TickTime(inStart + 1));
        };
        return {find(kMediaType_Video), find(kMediaType_Audio)};
    }

    // Gives a parameter one keyframe for each value, the first at 2 and the others 1 apart, so
    // three values stand at 2, 3 and 4. The keyframe type has to be the one that the parameter
    // holds.
    template <class Keyframe>
    void Animate(const IComponentParamRef& inParam, std::initializer_list<typename Keyframe::ValueType> inValues) const
    {
        const IComponentParamEditorRef editor(inParam);
        // The parameter has to vary over time before it can take keyframes.
        Do(editor->CreateSetTimeVaryingAction(true));
        Keyframe keyframe;
        keyframe.SetPosition(TickTime(2.0));
        for (const auto& value : inValues) {
            keyframe.SetValue(value);
            Do(editor->CreateAddKeyframeAction(keyframe));
            keyframe.SetPosition(keyframe.GetPosition() + TickTime(1.0));
        }
    }

    // Adds the stock effects, animates one of them and appends a filter of the tests' own to the
    // same chain.
    void AddEffects(const IClipTrackItemRef& inItem) const
    {
        AddStockEffects(inItem);
        const IComponentChainRef chain = IComponentOwnerRef(inItem)->GetComponentChain();
        // The index counts on AddStockEffects having filled the chain; a change in the order of
        // the stock effects would send the animation to another component.
        const IComponentRef motion = chain->GetComponent(1);
        // One third has no exact binary form and -4 is negative, so both precision and sign have
        // to be kept.
        Animate<MF::PointKeyframe>(motion->GetParam(0), {{0.1, 0.2}, {1.0 / 3, -4}});
        Animate<MF::Keyframe<float>>(motion->GetParam(1), {50, 0.125f});

        const TestFilterRef filter(MakeFilterOfAllTypes());
        // The data and the dependency are put on the filter before a component wraps it. The zero
        // in the middle shows whether the bytes are counted or read up to the first zero.
        filter->privateData = {3, 0, 4};
        filter->SetDependency(u"Font", mHost.folder.GetPath());
        const IComponentRef effect = ComponentFactory::CreateVideoFilterComponent(filter);
        Do(IComponentChainEditorRef(chain)->CreateAppendAction(effect));
        Do(effect->CreateSetBypassAction(true));
        // Parameter 0 takes keyframes whose values are bytes, and parameter 1 carries properties
        // instead, so the two cases do not mix.
        Animate<MF::ArbKeyframe>(effect->GetParam(0), {{1}, {200}});
        AddProperties(effect->GetParam(1));
    }

    // Spreads the clip changes over two pairs: the first gets a name, changing speed, a marker and
    // volume, the second the frame hold, reversed sound and a muted picture. Frame blending is off
    // in the one and on in the other, so both values occur.
    void ChangeClips(const Pair& inFirst, const Pair& inSecond) const
    {
        // Goes from the track item through its child clip to the clip itself. The name below is
        // set on the child clip, the other changes on the clip.
        const auto clipOf = [](const ITrackItemRef& item) {
            return IClipTrackItemRef(item)->GetChildClip()->GetClip();
        };
        const IClipRef picture = clipOf(inFirst.video);
        Do(IClipTrackItemRef(inFirst.video)->GetChildClip()->CreateSetNameAction(kAwkward));
        Do(IVideoClipRef(picture)->CreateSetFrameBlendAction(false));
        // Animate places these speeds at 2, 3 and 4.
        Animate<MF::Keyframe<double>>(picture->GetTimeRemapping()->GetSpeedParam(), {2.0, 3.5, 4.0});
        Do(IMarkerOwnerRef(picture)->GetMarkers()->CreateAddMarkerAction(
            MarkerFactory::CreateMarker(u"Look", TickTime(3.0), TickTime(0.5), 1, kTime_Max, kAwkward)));

        Do(IAudioClipRef(clipOf(inFirst.audio))->CreateSetGainAction(0.3f));
        const IComponentRef volume = mHost.AddEffect(inFirst.audio, ORX::NewInstance<VolumeFilter>("Volume"));
        ComponentRef(volume)->AssignDisplayName(volume->GetDisplayName()); // or the first load would
        // These positions are frames, unlike the times in Animate: at 48 kHz, 4800 of them are a
        // tenth of a second.
        mHost.Set(volume->GetParam(1), {{0, 0.1f}, {4800, 0.9f}});
        Do(clipOf(inSecond.audio)->CreateSetPlayBackwardsAction(true));
        Do(clipOf(inSecond.audio)->CreateSetMaintainAudioPitchAction(true));
        Do(clipOf(inSecond.audio)->CreateSetPlaybackSpeedAction(1.25));

        const IVideoClipRef still(clipOf(inSecond.video));
        Do(still->CreateSetPosterFrameAction(TickTime(1.0)));
        Do(still->CreateSetFrameHoldAction(1));
        Do(still->CreateSetHoldFiltersAction(true));
        Do(still->CreateSetDeinterlaceOnHoldAction(true));
        Do(still->CreateSetReverseFieldDominanceAction(true));
        Do(still->CreateSetFieldProcessingAction(2));
        Do(still->CreateSetFrameBlendAction(true));
        Do(still->CreateSetScaleToFrameSizeAction(true));
        Do(IClipTrackItemRef(inSecond.video)->CreateSetMutedAction(true));
    }

    // Adds one picture and one sound transition at the same cut, which has to be a time where two
    // clips meet.
    void AddTransitions(const ISequenceRef& inSequence, const TickTime& inCut) const
    {
        // Only the picture transition gets this look; the sound one is made without it.
        TrackItemFactory::OfflineVideoTransitionData look;
        look.borderWidth = 2.5f;
        look.direction = {1, 4};
        for (const ITransitionTrackItemRef& transition :
             {TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<TestTransition>(), look, TickTime(1.0),
                                                          0.4f),
              TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<TestTransition>("Fade", kMediaType_Audio),
                                                          TickTime(1.0), 0.5f)})
            Do(ISequenceEditorRef(inSequence)
                   ->CreateAddTransitionAction(transition, 0, inCut, false, kMediaType_Video));
    }

    // Puts an ordinary marker list and a disc marker list on the sequence, since the two are kept
    // apart.
    void AddMarkers(const ISequenceRef& inSequence) const
    {
        const IMarkerRef cue = MarkerFactory::CreateLumoCueMarker(TickTime(1.0), u"Cue");
        Do(IMarkerOwnerRef(inSequence)->GetMarkers()->CreateAddMarkerAction(cue));
        // The data is changed after the marker has joined the list. Its two entries share one
        // name, so code that filed them by name would be left with one.
        Do(ILumoCueMarkerRef(cue)->CreateSetCueMarkerDataAction(
            MarkerFactory::CreateLumoCueMarkerData(true, {{u"Version", kAwkward}, {u"Version", u"2"}})));
        // The number of the type is also used as the time, which keeps the two markers from
        // falling on the same spot.
        for (const UInt32 type : {DVDMarkerTypes::kDVDMarkerType_MainMenu, DVDMarkerTypes::kDVDMarkerType_StopPoint})
            Do(IDVDMarkerOwnerRef(inSequence)
                   ->GetDVDMarkers()
                   ->CreateAddDVDMarkerAction(DVDMarkerFactory::CreateDVDMarker(kAwkward, TickTime(double(type)), 1,
                                                                                kTime_Max, TickTime(0.2), type, true)));
    }

    // Two menus that lead to each other, and to a chapter.
    void AddDisc(const ISequenceRef& inSequence) const
    {
        // The tree is put together in full on its own and reaches the sequence through the single
        // action at the end.
        const IDVDLayoutTreeRef disc = DVDFactory::CreateDVDLayoutTree();
        const auto info = std::make_shared<DVDTemplateInfo>();
        // The assignment inside the call stores the path in the info and passes it on, so the file
        // is written just where the info points.
        WriteWholeFile(info->mainMenuPath = mHost.folder / u"a_s_mm.zfd", "");
        WriteWholeFile(info->subMenuPath = mHost.folder / u"a_s_sm.zfd", "");
        info->autoPlay = true;
        disc->SetDVDTemplateInfo(info);

        const IDVDChapterPointRef chapter = DVDFactory::CreateDVDChapterPoint();
        chapter->SetText(kAwkward);
        chapter->SetTime(TickTime(1.0));
        // The tree is given a list of chapter points before the chapter is added to it.
        disc->SetChapterPoints(DVDFactory::CreateDVDChapterPoints());
        disc->GetChapterPoints()->AddChapterPoint(chapter);

        // The main menu has a document and a moving background, the sub menu a type and a still
        // frame, so different fields are filled in.
        const IDVDMenuRef main = AddMenu(disc, {.document = info->mainMenuPath, .motionDuration = TickTime(2.0)});
        const IDVDMenuRef sub = AddMenu(disc, {.type = kDVDMenuType_Sub, .usesStillFrame = true});
        // The -1 lets one edge of the item lie outside the menu.
        DataOf(AddItem(main, DVDFactory::CreateDVDTextItem(), {-1, 2, 3, 4})).SetText(kAwkward);
        AddItem(main, DVDFactory::CreateDVDImageItem(), {5, 6, 7, 8});
        // Both menus and the chapter have to exist by now, as a link holds its target. One button
        // is made for each link, so the main menu gets one and the sub menu two, and the menus
        // form a circle.
        const std::pair<IDVDMenuRef, ORX::ORXUnknownRef> links[] = {{main, sub}, {sub, main}, {sub, chapter}};
        for (const auto& [menu, target] : links)
            DataOf(AddItem(menu, DVDFactory::CreateDVDButton()))
                .SetLink({kLinkType_Default, kLinkSubType_Default, IDVDLinkableItemRef(target)});
        Do(ISequenceEditorRef(inSequence)->CreateAddDVDLayoutTreeAction(disc));
    }

    // Gives film a picture preview from 0 to 1 whose media has no sound, and then previews of its
    // sound.
    void AddPreview(const ISequenceRef& inSequence) const
    {
        const UTF16String path = mHost.folder / u"pictures.preview";
        WriteWholeFile(path, "pictures");
        IVideoTrackGroupRef(inSequence->GetTrackGroup(kMediaType_Video))
            ->AddPreviewMedia(kTime_Zero, TickTime(1.0), MakeMedia({.path = path, .audio = kNone}));
        mHost.Hear(inSequence, 0, 1); // which renders the previews of its sound
    }

    // Each layout of a track sends to each layout of a submix, so that there is a panner of every kind.
    void AddMixes() const
    {
        MixPlan plan;
        // Each pass adds a track and a submix of the same layout. The sends name submixes 0, 1 and
        // 2, although the last is not in the plan until the third pass; that works because nothing
        // is built before the plan is complete. Three tracks with three sends make nine pairs of
        // layouts.
        for (const auto layout : {MF::kAudioChannelType_Mono, MF::kAudioChannelType_Stereo, MF::kAudioChannelType_51}) {
            plan.tracks.push_back({.layout = layout,
                                   .volume = {{0, 0.5f}, {480, 0.25f}},
                                   .sends = {{0, true, 0.5f}, {1, false, 0.25f}, {2, false, 1}}});
            plan.submixes.push_back({.layout = layout, .isMuted = true});
        }
        plan.master.layout = MF::kAudioChannelType_16;
        const ISequenceRef mix = mHost.Build(plan);
        // Build leaves the sequence in the host's document. It is taken out there before the
        // project takes it in, so it does not have two parents.
        mHost.document->Remove(INodePrivateRef(mix));
        AddSequence(mix);
    }

    ProjectHost& mHost;
    const IProjectRef mProject = MakeProject(u"Rich"); // closing another project of its name would delete its previews
};

} // namespace

// The builder is gone after this statement; the returned reference keeps the project.
IProjectRef ProjectHost::MakeRichProject()
{
    const IProjectRef project = RichProjectBuilder(*this).Build();
    // Drops what the building left on the undo stack, so a test starts with an empty history and
    // cannot undo its way into a half-built project.
    document->ClearUndoStack();
    return project;
}

} // namespace BE::Test
