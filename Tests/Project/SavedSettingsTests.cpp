// What the user has set is what he finds when he opens the project again, whatever the files of his footage say.
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/IVideoClip.h"
#include "BE/Media/IAudioStream.h"
#include "BE/Media/IVideoStream.h"
#include "BE/Media/Relinking.h"
#include "BE/Sequence/IVideoClipTrackItem.h"
#include "BE/Video/IVideoSegments.h"
#include "Project/ProjectFixture.h"
#include "Support/DocumentTexts.h"

namespace BE::Test {
namespace {

using namespace Deprecated;
using namespace kelmediatypes;

constexpr TickTime Seconds(int inCount) { return TickTime::TicksToTime(inCount * kTicksPerSecond); }

// The project holds footage, and a sequence that plays it.
IMasterClipRef Footage(const IProjectRef& p) { return MasterClipOf(ItemsOf(p->GetRootItem())[0]); }
IClipRef FootagePictures(const IProjectRef& p) { return Footage(p)->GetClip(kMediaType_Video, 0); }
IAudioClipRef FootageSound(const IProjectRef& p) { return IAudioClipRef(Footage(p)->GetClip(kMediaType_Audio, 0)); }
IMediaRef Media(const IProjectRef& p) { return MasterClipUtils::GetDeprecatedMedia(Footage(p), 0); }
Deprecated::IMediaStreamRef PictureStream(const IProjectRef& p) { return Media(p)->GetStream(kMediaType_Video); }
Deprecated::IMediaStreamRef SoundStream(const IProjectRef& p) { return Media(p)->GetStream(kMediaType_Audio); }
IVideoStreamRef Pictures(const IProjectRef& p) { return IVideoStreamRef(PictureStream(p)); }
IAudioStreamRef Sound(const IProjectRef& p) { return IAudioStreamRef(SoundStream(p)); }

ISequenceRef Scene(const IProjectRef& p) { return SequenceOf(ItemsOf(p->GetRootItem())[1]); }
IClipTrackItemRef ItemOf(const IProjectRef& p, const kelcore::utility::Guid& inMediaType)
{
    const IClipTrackRef track = Scene(p)->GetTrackGroup(inMediaType)->GetClipTrack(0);
    return IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, {}));
}
IClipTrackItemRef Item(const IProjectRef& p) { return ItemOf(p, kMediaType_Video); }
IVideoClipTrackItemRef VideoItem(const IProjectRef& p) { return IVideoClipTrackItemRef(Item(p)); }
IChildClipRef ChildClip(const IProjectRef& p) { return Item(p)->GetChildClip(); }
IClipRef Cut(const IProjectRef& p) { return ChildClip(p)->GetClip(); }
IVideoClipRef VideoCut(const IProjectRef& p) { return IVideoClipRef(Cut(p)); }
IAudioClipRef SoundCut(const IProjectRef& p)
{
    return IAudioClipRef(ItemOf(p, kMediaType_Audio)->GetChildClip()->GetClip());
}

// In place of getters that do not answer the value alone.
std::string MarksOf(IMasterClip& inFootage)
{
    std::string text;
    for (const auto& type : {kMediaType_Video, kMediaType_Audio}) {
        const IClipRef clip = inFootage.GetClip(type, 0);
        text += (clip->IsInPointSet() ? std::to_string(clip->GetInPoint().ToSeconds()) : "") + "-" +
                (clip->IsOutPointSet() ? std::to_string(clip->GetOutPoint().ToSeconds()) : "") + " ";
    }
    return text;
}
std::vector<ORX::UInt64> ChannelsOf(IMasterClip& inFootage)
{
    ClipChannelGroups groups;
    inFootage.GetAudioClipChannelGroups(groups);
    std::vector<ORX::UInt64> channels;
    for (const ClipChannelVector& group : groups)
        for (const ClipChannel& channel : group.mChannels) channels.push_back(channel.mSourceChannelIndex);
    return channels;
}
ORX::UInt64 FirstChannelOf(IAudioClip& inClip)
{
    IContentRef content;
    ORX::UInt64 channel = 0;
    inClip.GetSecondaryContent(content, 0, channel);
    return channel;
}
ORX::ParamRect FrameRectOf(IVideoClipTrackItem& i)
{
    return IVideoSegmentsRef(IVideoClipTrackItemRef(&i))->GetFrameRect();
}
PixelAspectRatio RatioOf(IVideoClipTrackItem& i)
{
    return IVideoSegmentsRef(IVideoClipTrackItemRef(&i))->GetPixelAspectRatio();
}

struct Setting {
    template <class Find, class Get, class Create, class... Values>
    Setting(Find inFind, Get inGet, Create inCreate, const Values&... inValues)
        : get([=](const IProjectRef& p) { return testing::PrintToString(std::invoke(inGet, *inFind(p))); }),
          createAction([=](const IProjectRef& p) { return std::invoke(inCreate, *inFind(p), inValues...); })
    {}
    std::function<std::string(const IProjectRef&)> get;
    std::function<IActionRef(const IProjectRef&)> createAction;
};

const ClipChannelGroups kSwapped{{{{0, 1}, {0, 0}}, MF::kAudioChannelType_Stereo}};

// Each edit changes what its getter answers. Most need what a load, or a file that comes online, could bring instead.
const Setting kSettings[] = {
    {Media, &IMedia::GetStart, &IMedia::CreateSetStartAction, Seconds(3)},
    {Media, &IMedia::GetImporterPrefs, &IMedia::CreateSetImporterPrefsAction, MF::BinaryData{1, 2}},
    {Sound, &IAudioStream::GetSpeed,
     [](IAudioStream& s) {
         return Deprecated::IMediaStreamRef(IAudioStreamRef(&s))
             ->CreateOverrideFrameRateAction(true, kFrameRate_Audio96000);
     }},
    {Sound, &IAudioStream::GetChannelType, &IAudioStream::CreateSetChannelTypeAction, MF::kAudioChannelType_51},
    {PictureStream, &Deprecated::IMediaStream::GetDuration, &Deprecated::IMediaStream::CreateOverrideFrameRateAction,
     true, kFrameRate_Film24},
    {Pictures, &IVideoStream::GetPixelAspectRatio, &IVideoStream::CreateOverridePixelAspectRatioAction, true,
     PixelAspectRatio{2, 1}},
    {Pictures, &IVideoStream::GetFieldType, &IVideoStream::CreateOverrideFieldTypeAction, true, FieldType(1)},
    {Pictures, &IVideoStream::GetAlphaType, &IVideoStream::CreateOverrideAlphaTypeAction, true, 2},
    {Pictures, &IVideoStream::GetAlphaMatteColor, &IVideoStream::CreateOverrideAlphaMatteColorAction, true,
     ORX::ParamColor{7}},
    {Pictures, &IVideoStream::GetIgnoreAlpha, &IVideoStream::CreateSetIgnoreAlphaAction, true},
    {Pictures, &IVideoStream::GetInvertAlpha, &IVideoStream::CreateSetInvertAlphaAction, true},

    {Footage, &IMasterClip::GetName, &IMasterClip::CreateSetNameAction, kelcore::UTF16String(u"Harbour")},
    {Footage, MarksOf, &IMasterClip::CreateSetOutPointAction, kMediaType_Any, Seconds(6)},
    {Footage, MarksOf, &IMasterClip::CreateSetInPointAction, kMediaType_Any, Seconds(8)},
    {FootagePictures, &IClip::IsInPointSet, &IClip::CreateSetOutPointAction, Seconds(8)},
    {Footage, ChannelsOf, &IMasterClip::CreateSetAudioClipChannelGroupsAction, kSwapped},
    {Footage, &IMasterClip::HasBoundaries, &IMasterClip::CreateSetBoundariesAction, Seconds(1), Seconds(9)},
    {FootagePictures, &IClip::GetPlaybackSpeed, &IClip::CreateSetPlaybackSpeedAction, 2},
    {FootagePictures, &IClip::GetPlayBackwards, &IClip::CreateSetPlayBackwardsAction, true},
    {FootageSound, &IAudioClip::GetGain, &IAudioClip::CreateSetGainAction, 0.5f},

    {ChildClip, &IChildClip::GetName, &IChildClip::CreateSetNameAction, kelcore::UTF16String(u"Boat")},
    {Cut, &IClip::GetMaintainAudioPitch, &IClip::CreateSetMaintainAudioPitchAction, true},
    {SoundCut, &IAudioClip::GetGain, &IAudioClip::CreateSetGainAction, 0.5f},
    {SoundCut, FirstChannelOf,
     [](IAudioClip& c) {
         return c.CreateAssignSecondaryContentAction(IClipRef(IAudioClipRef(&c))->GetContent(), 0, 0);
     }},
    {VideoCut, &IVideoClip::GetPosterFrame, &IVideoClip::CreateSetPosterFrameAction, Seconds(1)},
    {VideoCut, &IVideoClip::GetFrameHold, &IVideoClip::CreateSetFrameHoldAction, 1},
    {VideoCut, &IVideoClip::GetHoldFilters, &IVideoClip::CreateSetHoldFiltersAction, true},
    {VideoCut, &IVideoClip::GetDeinterlaceOnHold, &IVideoClip::CreateSetDeinterlaceOnHoldAction, true},
    {VideoCut, &IVideoClip::GetReverseFieldDominance, &IVideoClip::CreateSetReverseFieldDominanceAction, true},
    {VideoCut, &IVideoClip::GetFieldProcessing, &IVideoClip::CreateSetFieldProcessingAction, 2},
    {VideoCut, &IVideoClip::GetFrameBlend, &IVideoClip::CreateSetFrameBlendAction, true},
    {VideoCut, &IVideoClip::GetScaleToFrameSize, &IVideoClip::CreateSetScaleToFrameSizeAction, true},

    {Item, &IClipTrackItem::IsMuted, &IClipTrackItem::CreateSetMutedAction, true},
    {Item, [](IClipTrackItem& i) { return i.GetChildClip()->GetClip()->GetPlaybackSpeed(); },
     &IClipTrackItem::CreateSetPlaybackSpeedAction, 0.5},
    {VideoItem, FrameRectOf, &IVideoClipTrackItem::CreateSetFrameRectAction, ORX::ParamRect{0, 0, 64, 48}},
    {VideoItem, RatioOf, &IVideoClipTrackItem::CreateSetPixelAspectRatioAction, kPixelAspectRatio_Unknown},
    {Scene, &ISequence::GetName, &ISequence::CreateSetNameAction, kelcore::UTF16String(u"Scene")},
};

struct SavedSettings : ProjectFixture {
    SavedSettings()
    {
        const IMediaRef media =
            MakeMedia({.video = VideoFormat{.frameRect = {0, 0, 320, 240}, .ratio = {3, 2}}, .logging = Logging{}});
        const IProjectItemRef footage = Add(ProjectItemFactory::CreateClipProjectItem(
            MasterClipFactory::CreateMasterClip({media}, kTimeDisplay_25Timecode)));
        const IProjectItemRef scene = Add(NewSequence());
        const ISequenceEditorRef editor(SequenceOf(scene));
        Do(editor->CreateAppendClipTrackAction(TrackFactory::CreateAudioClipTrack(
            MF::kAudioChannelType_Stereo, kFrameRate_Audio48000, mHost.sourceFactory)));
        const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection(
            MasterClipOf(footage), kFrameRate_VideoPAL, mHost.sourceFactory, false);
        Do(editor->CreateAddItemsActionWithoutTargets(clips, {}, 0, 0, false, false, false, MF::kMediaType_Video));
    }

    void Do(const IActionRef& inAction)
    {
        Executor()->ExecuteAction(inAction);
        DeliverAll();
    }

    // As the user finds it when all footage has been looked for.
    IProjectRef Open(const std::string& inText, Road inRoad)
    {
        WriteWholeFile(mOtherPath, ForRoad(inText, inRoad));
        IProjectRef project;
        EXPECT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mOtherPath, nullptr, project)));
        mHost.PostLoad(project);
        EXPECT_TRUE(AwaitRelink(Media(project)));
        DeliverAll();
        return project;
    }
};

TEST_F(SavedSettings, AreThereWhenTheProjectIsOpenedAgain)
{
    for (const Setting& setting : kSettings) {
        SCOPED_TRACE(&setting - kSettings);
        const std::string before = Saved(), old = setting.get(mProject);
        Do(setting.createAction(mProject));
        EXPECT_NE(setting.get(mProject), old);
        Executor()->Undo();
        EXPECT_EQ(Saved(), before);
        Executor()->Redo();
    }
    const auto check = [&](const IProjectRef& opened) {
        for (const Setting& setting : kSettings)
            EXPECT_EQ(setting.get(opened), setting.get(mProject)) << &setting - kSettings;
    };
    for (const Road road : kBothRoads) {
        mHost.host.provider->script = [](kelcore::UTF16String&) { return kResult_MediaFileNotFound; };
        IProjectRef withoutFootage = Open(Saved(), road);
        check(withoutFootage);
        const std::string savedAgain = TextOf(withoutFootage);
        CloseProject(withoutFootage);

        mHost.host.provider->script = nullptr;
        IProjectRef whole = Open(savedAgain, road);
        check(whole);
        CloseProject(whole);
    }
}

} // namespace
} // namespace BE::Test
