#include <gtest/gtest.h>
#include <random>

#include "AR/AudioWaveform.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IAudioFilterComponent.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "BE/Sequence/TrackMessages.h"
#include "Component/AudioPanProcessor.h"
#include "Core/PostProcessContext.h"
#include "Sequence/AudioTrackGroup.h"
#include "Sequence/TrackItemGroup.h"
#include "Support/AudioEffects.h"
#include "Support/DocumentTexts.h"
#include "Support/Documents.h"
#include "Support/LoadSupport.h"
#include "Support/Studio.h"

namespace {

using namespace BE;
using namespace BE::Test;
using enum MF::AudioChannelType;
using ORX::UInt32;
using ORX::UInt64;

const TrackPlan kTrack{.clips = {{0, 100}, {100, 200}}},
    kMonoTrack{.layout = kAudioChannelType_Mono, .clips = {{0, 100}}};

class AudioTrackTest : public testing::Test {
protected:
    void Open(const MixPlan& inPlan)
    {
        mSequence = mStudio.Build(inPlan);
        mGroup = AudioTrackGroupRef(MixOf(mSequence));
    }
    AudioClipTrackRef Track(UInt64 inIndex) const { return AudioClipTrackRef(mGroup->GetClipTrack(inIndex)); }
    UInt32 SubmixID(UInt64 inIndex) const { return mGroup->GetSubMixTrack(inIndex)->GetID(); }
    ClipTrackItemRef Clip(UInt64 inTrack, ORX::SInt64 inFrame = 0) const
    {
        return Track(inTrack)->FindClipAt(AtFrame(inFrame));
    }
    void Do(const IActionRef& inAction) const { mStudio.Do(inAction); }

    Studio mStudio;
    ISequenceRef mSequence;
    AudioTrackGroupRef mGroup;
};

// Filters by their slots, sends by their letters, F for the fader and M for the meter.
std::string PrintChain(const AudioTrackImpl& inTrack)
{
    std::vector<IComponentRef> components;
    inTrack.GetComponentChain()->GetComponents(components);
    std::string text;
    for (const IComponentRef& component : components) {
        const IAudioFilterComponentRef filter(component);
        const AudioSendRef send(component);
        text += filter                      ? char('0' + filter->GetFilterIndex())
                : send                      ? char('a' + send->GetSendIndex())
                : IAudioMeterRef(component) ? 'M'
                                            : 'F';
    }
    return text;
}

// Checks that inlets, panners, indices and solo are as the tracks have it, and answers the routing as a text.
std::string CheckRouting(const AudioTrackGroup& inGroup)
{
    std::map<UInt32, std::multiset<const void*>> expected;
    std::map<AudioTrackType, UInt64> counts;
    std::set<AudioTrackType> soloed;
    std::string text;
    for (const AudioTrackImplRef& track : inGroup.GetAllTracks()) {
        EXPECT_EQ(track->GetTrack().GetIndex(), counts[track->GetSubType()]++);
        if (track->IsSolo() && track->GetSubType() != kAudioTrackType_Master) soloed.insert(track->GetSubType());
        expected[track->GetOutputAssignment()].insert(ORX::ORXUnknownRef(track).Get());
        text +=
            std::to_string(track->GetID()) + PrintChain(*track) + '>' + std::to_string(track->GetOutputAssignment());
        if (const AudioMixTrackRef output = inGroup.FindMixTrackByID(track->GetOutputAssignment())) {
            EXPECT_EQ(track->GetPanProcessor()->GetInputChannelType(), track->GetChannelType());
            EXPECT_EQ(track->GetPanProcessor()->GetOutputChannelType(), output->GetChannelType());
        }
        for (const AudioSendRef& send : track->GetSends()) {
            expected[send->GetTargetID()].insert(ORX::ORXUnknownRef(send).Get());
            text += ',' + std::to_string(send->GetTargetID());
        }
        text += ' ';
    }
    for (const AudioTrackImplRef& track : inGroup.GetAllTracks()) {
        EXPECT_EQ(track->IsMutedBySolo(), soloed.contains(track->GetSubType()) && !track->IsSolo());
        const AudioMixTrackRef mix(track);
        if (!mix) continue;
        std::multiset<const void*> sources;
        for (const ORX::ORXUnknownRef& source : mix->GetInlet().GetSources()) sources.insert(source.Get());
        EXPECT_EQ(sources, expected[mix->GetID()]);
        EXPECT_EQ(mix->GetDelay(), 0u); // ends even in a circle
        expected.erase(mix->GetID());
    }
    expected.erase(kAudioTrackID_None);
    EXPECT_TRUE(expected.empty()) << "a track or a send names a track that is not there";
    return text;
}

// The IDs of the panners, and the order in which each mix adds up its sounds. A copy may have others.
std::pair<std::vector<UInt32>, std::vector<AudioTrackInlet::Sources>> ListDetails(const AudioTrackGroup& inGroup)
{
    std::vector<UInt32> panners;
    std::vector<AudioTrackInlet::Sources> sources;
    for (const AudioTrackImplRef& track : inGroup.GetAllTracks()) {
        if (const IComponentRef panner{track->GetPanProcessor()}) panners.push_back(panner->GetID());
        if (const AudioMixTrackRef mix{track}) sources.push_back(mix->GetInlet().GetSources());
    }
    return {panners, sources};
}

TEST_F(AudioTrackTest, AChangeOfAClipReachesAsFarAsItsCrossFades)
{
    Open({.tracks = {{.clips = {{0, 100}, {100, 200}, {200, 300}}, .transitions = {{90, 100, 130}, {180, 200, 220}}}}});
    std::vector<std::pair<kelmediatypes::TickTime, kelmediatypes::TickTime>> heard;
    const TestNodeRef ear = ORX::NewInstance<TestNode>();
    ear->Add(Track(0));
    ear->onChildMessage = [&](const ORX::Message& message) {
        if (const auto* changed = ORX::MessageAs<TrackChangedMessage>(message))
            heard.emplace_back(changed->start, changed->end);
    };
    const auto expected = std::pair(AtFrame(90), AtFrame(220));
    for (const IActionRef& edit :
         {Clip(0, 150)->CreateSetMutedAction(true), Clip(0, 150)->CreateSetMutedAction(false)}) {
        Do(edit);
        EXPECT_EQ(std::exchange(heard, {}), std::vector{expected});
    }
    ear->onChildMessage = nullptr;
}

TEST_F(AudioTrackTest, RoutingStaysWholeThroughRandomEditsUndoCopiesAndFiles)
{
    Open({});
    std::mt19937 random(8);
    const auto pick = [&](UInt64 inCount) { return random() % inCount; };
    const auto pickEdit = [&]() -> IActionRef {
        const AudioTracks tracks = mGroup->GetAllTracks();
        const IAudioTrackRef track = tracks[pick(tracks.size())];
        const UInt32 target = tracks[pick(tracks.size())]->GetID(); // that of a clip track is none
        const UInt64 clipTracks = mGroup->GetClipTrackCount(), submixes = mGroup->GetNumSubMixTracks();
        const auto layout = MF::AudioChannelType(pick(3));
        const bool isClipTrack = track->GetSubType() == kAudioTrackType_Standard;
        switch (pick(8)) {
        case 0:
            return mGroup->CreateInsertClipTrackAction(TrackFactory::CreateAudioClipTrack(layout, kStudioRate, {}),
                                                       pick(clipTracks + 1));
        case 1:
            return mGroup->CreateInsertSubMixTrackAction(TrackFactory::CreateAudioMixTrack(layout, kStudioRate, {}),
                                                         pick(submixes + 1));
        case 2: return clipTracks > 2 ? mGroup->CreateRemoveClipTrackAction(pick(clipTracks)) : nullptr;
        case 3: return submixes > 2 ? mGroup->CreateRemoveSubMixTrackAction(pick(submixes)) : nullptr;
        case 4: return mGroup->CreateAssignAudioTrackAction(track, target);
        case 5:
            return isClipTrack && clipTracks < 4
                       ? mGroup->CreateAppendClipTrackAction(IClipTrackRef(TrackRef(track)->Clone()))
                       : nullptr;
        default: return mGroup->CreateAssignSendAction(track, UInt32(pick(3)), target, pick(2));
        }
    };

    for (int step = 0; step < 250 && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        const AudioTracks tracks = mGroup->GetAllTracks();
        mGroup->SetTrackSolo(tracks[pick(tracks.size())], pick(4) == 0);
        const std::string before = CheckRouting(*mGroup);
        const auto detailsBefore = ListDetails(*mGroup);
        const IActionRef edit = pickEdit();
        if (!edit) continue;
        Do(edit);
        const std::string after = CheckRouting(*mGroup);
        const auto detailsAfter = ListDetails(*mGroup);
        mStudio.document->Undo();
        EXPECT_EQ(CheckRouting(*mGroup), before);
        EXPECT_EQ(ListDetails(*mGroup), detailsBefore);
        mStudio.document->Redo();
        EXPECT_EQ(CheckRouting(*mGroup), after);
        EXPECT_EQ(ListDetails(*mGroup), detailsAfter);
        if (step % 10 != 0) continue;

        EXPECT_EQ(CheckRouting(*AudioTrackGroupRef(mGroup->Clone())), after);
        const auto file = BE::Test::Write(mGroup);
        for (const ORX::ORXUnknownRef& read : {Read(*file), StreamLoader().Read(*file)}) {
            EXPECT_EQ(CheckRouting(*AudioTrackGroupRef(read)), after);
            EXPECT_EQ(Print(*BE::Test::Write(read)), Print(*file));
        }
    }
}

TEST_F(AudioTrackTest, WhatFedARemovedSubmixFeedsTheMaster)
{
    Open({{{.sends = {{0, true, 1}, {1, true, 1}, {0, false, 1}}, .output = 0}}, {{}, {.output = 0}}});
    EXPECT_EQ(CheckRouting(*mGroup), "4abFMc>2,2,3,2 2FM>1 3FM>2 1FM>0 ");
    EXPECT_EQ(mGroup->GetDefaultOutputAssignment(Track(0)), 2u);
    EXPECT_EQ(mGroup->GetDefaultOutputAssignment(mGroup->GetSubMixTrack(0)), 3u);
    EXPECT_EQ(mGroup->GetDefaultOutputAssignment(mGroup->GetSubMixTrack(1)), 1u);
    EXPECT_EQ(mGroup->GetDefaultOutputAssignment(mGroup->GetMasterTrack()), 0u);

    Do(mGroup->CreateRemoveSubMixTrackAction(0));
    EXPECT_EQ(CheckRouting(*mGroup), "4bFM>1,3 3FM>1 1FM>0 ");
    EXPECT_THROW(mGroup->CreateRemoveSubMixTrackAction(1), exInvalidTrackIndex);
}

TEST_F(AudioTrackTest, SixteenChannelsGoOnlyIntoSixteen)
{
    Open({.submixes = {{.layout = kAudioChannelType_16}, {}}, .master = {.layout = kAudioChannelType_16}});
    const std::string routing = CheckRouting(*mGroup);
    EXPECT_THROW(Do(mGroup->CreateAssignAudioTrackAction(mGroup->GetSubMixTrack(0), SubmixID(1))), eUnknownChannelType);
    EXPECT_EQ(CheckRouting(*AudioTrackGroupRef(Read(*BE::Test::Write(mGroup)))), routing);
}

TEST(AudioTrackGroup, ACircleOfOutputsIsFreedWithItsGroup)
{
    const MediaHost host;
    AudioTrackGroupRef group = AudioTrackGroup::Create(kStudioRate, kAudioChannelType_Stereo, {});
    const AudioMixTrackRef master(group->GetMasterTrack());
    ExecuteActionWithoutUndoOrNotification(group->CreateAssignAudioTrackAction(master, master->GetID()));
    ASSERT_TRUE(master->HasSources());
    group = nullptr;
    EXPECT_FALSE(master->HasSources());
}

TEST_F(AudioTrackTest, FiltersAndSendsStandByTheirNumbers)
{
    Open({{{}}, {{}, {}}});
    const AudioClipTrackRef track = Track(0);
    const auto filter = [&](int inSlot, bool inPreFader) {
        return track->CreateSetIntrinsicFilterAction(inSlot, ORX::NewInstance<AudioFilter>("Plain"), inPreFader);
    };
    const auto send = [&](UInt32 inIndex, UInt64 inSubmix, bool inPreFader) {
        return mGroup->CreateAssignSendAction(track, inIndex, SubmixID(inSubmix), inPreFader);
    };
    const auto expect = [&](const IActionRef& inEdit, const char* inChain) {
        Do(inEdit);
        EXPECT_EQ(PrintChain(*track), inChain);
    };
    expect(send(1, 0, true), "bFM");
    expect(send(0, 0, true), "abFM");
    expect(send(2, 0, false), "abFMc");
    expect(filter(3, true), "3abFMc");
    expect(filter(1, false), "3abFM1c");
    expect(track->CreatePlaceFilterAction(3, false), "abFM13c");
    expect(track->CreatePlaceFilterAction(1, true), "1abFM3c");
    expect(track->CreatePlaceSendAction(0, false), "1bFM3ac");
    expect(track->CreatePlaceSendAction(2, true), "1bcFM3a");
    expect(send(2, 1, false), "1bFM3ac"); // behind the place that it leaves
    expect(track->CreateRemoveIntrinsicFilterAction(3), "1bFMac");
    CheckRouting(*mGroup);

    for (const IActionRef& nothing :
         {send(1, 0, false), mGroup->CreateAssignSendAction(track, 4, 0, true), track->CreatePlaceSendAction(2, false),
          track->CreatePlaceFilterAction(1, true), track->CreatePlaceFilterAction(4, true)})
        EXPECT_FALSE(nothing);
}

TEST_F(AudioTrackTest, TheKindOfPanControlFollowsTheLayouts)
{
    const struct {
        MF::AudioChannelType from, to;
        PanKind kind;
        UInt32 dimensions;
    } cases[] = {
        {kAudioChannelType_Mono, kAudioChannelType_Mono, kPanKind_None, 0},
        {kAudioChannelType_Mono, kAudioChannelType_Stereo, kPanKind_Stereo, 1},
        {kAudioChannelType_Stereo, kAudioChannelType_Stereo, kPanKind_Stereo, 1},
        {kAudioChannelType_Stereo, kAudioChannelType_51, kPanKind_Surround, 2},
        {kAudioChannelType_51, kAudioChannelType_Stereo, kPanKind_None, 0},
        {kAudioChannelType_51, kAudioChannelType_16, kPanKind_Direct, 2},
    };
    UInt32 dimensions = 9;
    for (const auto& test : cases) {
        Open({.tracks = {{.layout = test.from}}, .master = {.layout = test.to}});
        EXPECT_EQ(Track(0)->GetPanKind(dimensions), test.kind);
        EXPECT_EQ(dimensions, test.dimensions);
    }
    Track(0)->GetPanProcessor()->SetChannelTypes(kAudioChannelType_None, kAudioChannelType_Mono);
    EXPECT_THROW(Track(0)->GetPanKind(dimensions), eUnknownChannelType);
}

kelcore::UTF16String NameOf(const ORX::ORXUnknownRef& inRenderable)
{
    kelcore::UTF16String name;
    IAudioRenderableRef(inRenderable)->GetName(name);
    return name;
}

// Else the preview of the old sound would go on playing.
TEST_F(AudioTrackTest, EveryAudibleEditRenamesAllThatPlaysIt)
{
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"mute a clip", [&] { Do(Clip(0)->CreateSetMutedAction(true)); }},
        {"gain", [&] { Do(IAudioClipRef(Clip(0)->GetClip())->CreateSetGainAction(0.5f)); }},
        {"clip effect", [&] { mStudio.AddEffect(Clip(0), ORX::NewInstance<VolumeFilter>()); }},
        {"trim", [&] { Do(ClipTrackItem::CreateTrimEndAction(Clip(0), AtFrame(50))); }},
        {"ripple", [&] { Do(Track(0)->CreateRippleAction(AtFrame(100), AtFrame(5), kRipple_FromPosition)); }},
        {"transition", [&] { mStudio.AddTransition(Track(0), {90, 100, 110}); }},
        {"fader", [&] { mStudio.Set(Track(0)->GetFader()->GetParam(0), 0.5f); }},
        {"pan", [&] { mStudio.Set(IComponentRef(Track(0)->GetPanner())->GetParam(0), 0.25f); }},
        {"send", [&] { Do(mGroup->CreateAssignSendAction(Track(0), 0, SubmixID(0), true)); }},
        {"output", [&] { Do(mGroup->CreateAssignAudioTrackAction(Track(0), SubmixID(0))); }},
        {"automation", [&] { Do(Track(0)->CreateSetAutomationModeAction(kAutomationMode_Off)); }},
        {"solo", [&] { mGroup->SetTrackSolo(Track(0), true); }},
        {"mute the track", [&] { Do(Track(0)->CreateSetMutedAction(true)); }},
        {"remove the track", [&] { Do(mGroup->CreateRemoveClipTrackAction(0)); }},
    };
    for (const auto& [edit, make] : edits) {
        Open({{kTrack, kTrack}, {{}}});
        const IAudioTrackRef outer = TrackOf(mStudio.Build({{{}}}), 0);
        mStudio.AddClip(outer, MasterClipFactory::CreateMasterClip(mSequence, nullptr), {0, 200});
        const ORX::ORXUnknownRef players[] = {Track(0), mGroup->GetSubMixTrack(0), mGroup->GetMasterTrack(), mGroup,
                                              outer};
        std::vector<kelcore::UTF16String> names;
        for (const auto& player : players) names.push_back(NameOf(player));
        const auto otherTrack = Track(1);
        const auto otherName = NameOf(otherTrack);
        make();
        for (std::size_t index = 0; index < names.size(); ++index)
            EXPECT_TRUE(NameOf(players[index]) != names[index]) << edit << ", " << index;
        EXPECT_TRUE(NameOf(otherTrack) == otherName) << edit;
    }
}

TEST_F(AudioTrackTest, AClipThatWasEditedOffItsTrackIsHashedAnew)
{
    Open({{kTrack}});
    const ClipTrackItemRef clip = Clip(0);
    const auto name = NameOf(mGroup);
    Do(ClipTrack::CreateRemoveItemAction(Track(0), clip));
    Do(IAudioClipRef(clip->GetClip())->CreateSetGainAction(0.5f));
    Do(ClipTrack::CreateAddItemAction(Track(0), clip));
    EXPECT_TRUE(NameOf(mGroup) != name);
}

TEST_F(AudioTrackTest, WeightGrowsWithClipsAndWithEffectsBeyondTheFirst)
{
    Open({{kTrack, kTrack}});
    EXPECT_EQ(mGroup->GetRenderWeight(), 1);
    Do(Track(0)->CreateRazorAction(AtFrame(50)));
    EXPECT_EQ(mGroup->GetRenderWeight(), 2);
    for (int count = 0; count < 3; ++count) mStudio.AddEffect(Clip(1), ORX::NewInstance<VolumeFilter>());
    EXPECT_EQ(mGroup->GetRenderWeight(), 18);
}

TEST_F(AudioTrackTest, OnlyOneLoadModeGivesNewIdentities)
{
    Open({{kTrack}});
    for (const UInt32 mode : {kLoadMode_KeepIDs, kLoadMode_NewAudioIDs}) {
        const AudioTrackGroupRef loaded(Read(*BE::Test::Write(mGroup)));
        const auto host = ORX::NewInstance<HostLoadSupport>();
        host->loadMode = mode;
        PostProcessContext context;
        loaded->PostLoad(host, context);
        const ClipTrackRef track(loaded->GetClipTrack(0));
        const std::pair<ORX::ORXUnknownRef, ORX::ORXUnknownRef> pairs[] = {
            {loaded, mGroup},
            {loaded->GetMasterTrack(), mGroup->GetMasterTrack()},
            {track, Track(0)},
            {track->FindClipAt({}), Clip(0)}};
        for (const auto& [copy, original] : pairs)
            EXPECT_EQ(NameOf(copy).substr(0, 36) == NameOf(original).substr(0, 36), mode == kLoadMode_KeepIDs);
    }
}

TEST_F(AudioTrackTest, OnlyTheValueTreeReaderWidensMonoClipsOnAStereoTrack)
{
    Open({{{}}});
    mStudio.AddClip(Track(0), mStudio.MakeFootage({.channelType = kAudioChannelType_Mono}), {0, 100});
    const auto file = BE::Test::Write(Track(0));
    const auto layoutOf = [](const ORX::ORXUnknownRef& inTrack) {
        return IAudioRenderableRef(ClipTrackRef(inTrack)->FindClipAt({}))->GetChannelType();
    };
    EXPECT_EQ(layoutOf(Read(*file)), kAudioChannelType_Stereo);
    EXPECT_EQ(layoutOf(StreamLoader().Read(*file)), kAudioChannelType_Mono);
}

TEST_F(AudioTrackTest, OldTracksKeptTheirPannerAmongTheirOwnKeys)
{
    Open({{kMonoTrack}});
    const std::string text = ToXML(Track(0));
    const std::string moved = Rewrite(text, R"((<AudioTrack [\s\S]*?)(<Panner [^>]*>))", "$2$1");
    const AudioTrackImplRef old(FromXML(WithVersion(moved, "AudioClipTrack", 2)));
    ASSERT_TRUE(old);
    EXPECT_EQ(old->GetPanProcessor()->GetPanProcessorType(), AR::kPan_MonoToStereo);
    EXPECT_TRUE(FromXML(WithVersion(text, "AudioTrack", 5)));
    EXPECT_FALSE(FromXML(WithVersion(text, "AudioTrack", 4)));
}

TEST_F(AudioTrackTest, NeedsAMasterTrackAndPannersOfItsLayout)
{
    EXPECT_THROW(Read(*BE::Test::Write(ORX::NewInstance<AudioTrackGroup>())), exIllegalData);
    Open({{kTrack}});
    EXPECT_THROW(Track(0)->GetPanProcessor()->SetChannelTypes(kAudioChannelType_Mono, kAudioChannelType_Stereo),
                 kelcore::config::Error);

    // One that older files have all the same is replaced.
    Track(0)->SetPanner(CreatePanProcessor(kAudioChannelType_Mono, kAudioChannelType_Stereo));
    const auto file = BE::Test::Write(mGroup);
    for (const ORX::ORXUnknownRef& object : {Read(*file), StreamLoader().Read(*file)}) {
        const AudioTrackGroupRef loaded(object);
        PostProcessContext context;
        loaded->PostLoad(ORX::NewInstance<HostLoadSupport>(), context);
        const AudioTrackImplRef track(loaded->GetClipTrack(0));
        EXPECT_EQ(track->GetPanProcessor()->GetInputChannelType(), track->GetChannelType());
    }
}

// Its tracks play into the master track then, which may be a new one, in the layout that it had.
TEST_F(AudioTrackTest, AMixThatHasLostATrackPlaysTheOthers)
{
    Open({.tracks = {{.clips = {{0, 100}}, .output = 0}, {.layout = kAudioChannelType_Mono, .output = 0}},
          .submixes = {{.layout = kAudioChannelType_Mono}},
          .master = {.layout = kAudioChannelType_51}});
    const std::string file = ToXML(mGroup);
    for (const char* lost : {"<MasterTrack [^>]*>", "<SubMixTrack [^>]*>", "<Inlet [^>]*>"})
        for (const Road road : kBothRoads) {
            SCOPED_TRACE(lost);
            const AudioTrackGroupRef loaded(FromXML(Rewrite(file, lost, ""), road));
            ASSERT_TRUE(loaded);
            PostProcessContext context;
            loaded->PostLoad(ORX::NewInstance<HostLoadSupport>(), context);
            CheckRouting(*loaded);
            EXPECT_EQ(loaded->GetChannelType(), kAudioChannelType_51);
        }
}

TEST_F(AudioTrackTest, AnOldMixTrackOutlivesItsPanner)
{
    Open({.tracks = {{.clips = {{0, 100}}, .output = 0}}, .submixes = {{}}});
    const std::string file = Rewrite(ToXML(mGroup), R"((<AudioMixTrack [\s\S]*?)<Panner [^>]*>)", "$1");
    const AudioTrackGroupRef loaded(FromXML(WithVersion(file, "AudioMixTrack", 2)));
    PostProcessContext context;
    loaded->PostLoad(ORX::NewInstance<HostLoadSupport>(), context);
    EXPECT_EQ(CheckRouting(*loaded), CheckRouting(*mGroup));
    EXPECT_EQ(loaded->GetMasterTrack()->GetID(), mGroup->GetMasterTrack()->GetID());
}

TEST_F(AudioTrackTest, AnInletThatNamesItselfInAFileLosesThatSource)
{
    Open({{kTrack}});
    AudioTrackInlet& inlet = AudioMixTrackRef(mGroup->GetMasterTrack())->GetInlet();
    inlet.AddSource(AudioTrackInletRef(&inlet));
    const auto file = BE::Test::Write(mGroup);
    inlet.RemoveSource(AudioTrackInletRef(&inlet));
    CheckRouting(*AudioTrackGroupRef(Read(*file)));
    CheckRouting(*AudioTrackGroupRef(StreamLoader().Read(*file)));
}

TEST_F(AudioTrackTest, AFileSilencesNoTrackForASoloThatIsGone)
{
    Open({{kTrack}});
    Track(0)->SetMutedBySolo(true, false);
    const AudioTrackGroupRef loaded(Read(*BE::Test::Write(mGroup)));
    PostProcessContext context;
    loaded->PostLoad(ORX::NewInstance<HostLoadSupport>(), context);
    CheckRouting(*loaded);
}

TEST_F(AudioTrackTest, ItemsGoToTheNextFreeTrackOfTheirLayout)
{
    Open({{kMonoTrack, kTrack, kMonoTrack, kTrack, kTrack}});
    const auto map = [&](const std::vector<ITrackItemRef>& inItems, ORX::SInt64 inOffset) {
        const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
        selection->AddItems(inItems);
        TrackIndexMap indices;
        mGroup->MapSelectionTracks(selection, mSequence, inOffset, indices);
        std::vector<UInt64> tracks;
        for (const ITrackItemRef& item : inItems) tracks.push_back(indices.at(TrackItemInfo(item)));
        return tracks;
    };
    using Tracks = std::vector<UInt64>;
    EXPECT_EQ(map({Clip(0), Clip(1), Clip(1, 100)}, 0), (Tracks{0, 1, 1}));
    EXPECT_EQ(map({Clip(0), Clip(1)}, 1), (Tracks{2, 3}));
    EXPECT_EQ(map({Clip(0), Clip(2), Clip(4)}, 3), (Tracks{5, 6, 7}));
    EXPECT_EQ(map({Clip(1), Clip(3)}, -2), (Tracks{1, 5})); // the order is kept, though the first fell off the top

    const TrackItemRef fade(TrackItemFactory::CreateDummyTransitionTrackItem(MF::kMediaType_Audio, AtFrame(10), 0));
    fade->SetTrackIndex(1);
    EXPECT_EQ(map({Clip(1), fade}, 1), (Tracks{3, 3}));

    const auto linked = ORX::NewInstance<TrackItemGroup>();
    linked->AddItems({Clip(1), Clip(3)});
    Do(mSequence->CreateLinkItemsAction(linked));
    EXPECT_EQ(map({Clip(3)}, -2), (Tracks{3}));
    Do(Track(3)->CreateSetLockedAction(true));
    EXPECT_EQ(map({Clip(1)}, 1), (Tracks{4}));
}

TEST_F(AudioTrackTest, AddedTracksTakeTheLayoutsOfTheirClipsUpToTheFirstGap)
{
    Open({{kTrack, kMonoTrack, kTrack, {}, kTrack}});
    const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
    selection->AddItems({Clip(0), Clip(1), Clip(2), Clip(4)});

    Open({{{}}});
    Do(mGroup->CreateAutoAddTracksAction(selection));
    EXPECT_EQ(CheckRouting(*mGroup), "2FM>1 3FM>1 4FM>1 1FM>0 ");
    EXPECT_EQ(Track(1)->GetChannelType(), kAudioChannelType_Mono);
    EXPECT_EQ(Track(2)->GetChannelType(), kAudioChannelType_Stereo);
}

TEST_F(AudioTrackTest, WaveformSourcesStayWithTheirTracksAndAreNotKeptAlive)
{
    Open({{{}, {}, {}}});
    ORX::ORXUnknownRef source = ORX::NewInstance<TestAudioSource>(AudioFormat(), AtFrame(1))->GetWaveformSource();
    for (const ORX::SInt64 index : {-1, 2, 3}) mGroup->SetWaveformSource(source, index);
    Do(mGroup->CreateRemoveClipTrackAction(0));
    EXPECT_TRUE(mGroup->GetClipTrackWaveformSource(1) == source);
    EXPECT_TRUE(mGroup->GetMixWaveformSource() == source);
    EXPECT_FALSE(mGroup->GetClipTrackWaveformSource(2));
    source = nullptr;
    EXPECT_FALSE(mGroup->GetMixWaveformSource());
}

} // namespace
