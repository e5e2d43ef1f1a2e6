#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Media/IAudioStream.h"
#include "BE/Project/ICaptureSettings.h"
#include "Clip/ChildClip.h"
#include "Clip/ClipTest.h"
#include "Clip/MasterClipRecords.h"
#include "Core/CompoundAction.h"
#include "MF/PixelAspect.h"
#include "Support/DocumentTexts.h"

namespace BE::Test {
namespace {

struct MasterClips : ClipTest {
    const Deprecated::IMediaRef mMedia = MakeMedia();
    const MasterClipRef mMaster = Import({mMedia});
    const IContentRef mSound = AudioOf(mMaster)->GetContent();
};

const ClipChannelVector kStereo{{{0, 0}, {0, 1}}, kAudioChannelType_Stereo};
const ClipChannelVector kRightOnLeft{{{0, 1}, {}}, kAudioChannelType_Stereo};

TEST_F(MasterClips, SpanTheRangesOfTheirClips)
{
    Do(mMaster->CreateSetInPointAction(kMediaType_Any, 3_s));
    Do(mMaster->CreateSetInPointAction(kMediaType_Audio, 2_s));
    Do(mMaster->CreateSetOutPointAction(kMediaType_Video, 7_s));
    EXPECT_EQ(mMaster->GetDuration(kMediaType_Video), 4_s);
    EXPECT_EQ(mMaster->GetDuration(kMediaType_Any), 8_s);
    EXPECT_FALSE(mMaster->IsOutPointSet(kMediaType_Audio));
    Do(mMaster->CreateClearInPointAction(kMediaType_Any));
    Do(mMaster->CreateClearOutPointAction(kMediaType_Any));
    EXPECT_FALSE(mMaster->IsInPointSet(kMediaType_Any) || mMaster->IsOutPointSet(kMediaType_Any));
    EXPECT_FALSE(mMaster->ContainsMedia(kMediaType_Any));
    EXPECT_EQ(mMaster->CreateAudioChildClip(1, kFrameRate_Audio48000), nullptr);
}

TEST_F(MasterClips, TakeAnEditedCopyOfWhatWasLogged)
{
    const auto title = mMaster->GetName();
    EXPECT_EQ(Count<MasterClipNameChangedMessage>([&] { Do(mMaster->CreateSetNameAction(u"")); }), 1);
    const IClipLoggingInfoRef log = mMaster->GetLoggingInfo();
    EXPECT_EQ(log->GetClipName(), u"");
    EXPECT_EQ(mMaster->CreateVideoChildClip(0)->Clone()->GetName(), u"");

    const ICompoundActionRef rename(mMaster->CreateSetNameAction(u"Take 7")); // a host may add to it
    rename->AddAction(mMaster->CreateSetInPointAction(kMediaType_Any, 3_s));
    Do(IActionRef(rename));
    mDocument->Undo();
    EXPECT_TRUE(mMaster->GetName().empty() && !mMaster->IsInPointSet(kMediaType_Any));

    log->SetScene(u"7");
    EXPECT_EQ(mMaster->GetLoggingInfo()->GetScene(), u"");
    EXPECT_EQ(Count<MasterClipLoggingInfoChangedMessage>([&] { Do(mMaster->CreateSetLoggingInfoAction(log)); }), 1);
    log->SetScene(u"8"); // for the next clip
    EXPECT_EQ(mMaster->GetLoggingInfo()->GetScene(), u"7");
    Do(ComposeActions({mMaster->CreateSetLoggingInfoAction(log), mMaster->CreateSetNameAction(u"Take 8")}));
    EXPECT_EQ(mMaster->GetLoggingInfo()->GetClipName(), u"Take 8");
    mDocument->Undo(3);
    EXPECT_EQ(mMaster->GetName(), title);
    EXPECT_EQ(mMaster->GetLoggingInfo()->GetClipName(), title);

    const ICaptureSettingsRef settings(ORX::CreateClassInstanceRef(kCaptureSettingsClassID));
    Do(mMaster->CreateSetCaptureSettingsAction(settings));
    EXPECT_TRUE(mMaster->GetCaptureSettings() && mMaster->GetCaptureSettings() != settings);
    Do(mMaster->CreateSetCaptureSettingsAction(nullptr));
    EXPECT_FALSE(mMaster->GetCaptureSettings());
    mDocument->Undo(2);
    EXPECT_FALSE(mMaster->GetCaptureSettings());
    CheckSetAction(*mMaster->CreateVideoChildClip(0), &IChildClip::CreateSetNameAction, &IChildClip::GetName,
                   kelcore::UTF16String(u"cut"));
}

TEST_F(MasterClips, KnowTheirChildClipsWhileTheyLive)
{
    IChildClipRef child = mMaster->CreateVideoChildClip(0);
    const ClipRef clip(child->GetClip());
    EXPECT_TRUE(mMaster->IsChildClipInUse(clip));
    EXPECT_FALSE(mMaster->HasChildClipsInUse(kMediaType_Any));
    clip->SetInUse(true);
    Use(child->Clone());
    Use(child->CloneWithoutMasterClip());
    Use(mMaster->CreateVideoChildClipWithoutMasterClip(0));
    mMaster->AddChildClipID(clip);
    EXPECT_EQ(mMaster->CountChildClipsInUse(kMediaType_Video), 3u);
    EXPECT_FALSE(mMaster->HasChildClipsInUse(kMediaType_Audio));
    child = nullptr;
    EXPECT_EQ(mMaster->CountChildClipsInUse(kMediaType_Any), 2u);
    mMaster->ClearChildClipIDs();
    EXPECT_FALSE(mMaster->IsChildClipInUse(clip));
}

TEST(ChildClipIDLists, KeepTheirOrder)
{
    const auto a = kelcore::utility::Guid::CreateUnique(), b = a.CreateUnique(), c = a.CreateUnique();
    ChildClipIDList list;
    for (const auto& id : {a, b, a, b, a}) list.Append(id);
    list.RemoveFirst(a);
    list.RemoveFirst(c);
    list.ReplaceFirst(b, c);
    EXPECT_EQ(list.GetAll(), (std::vector{c, a, b, a}));
}

TEST_F(MasterClips, TakeAttachedNodesIntoTheDocument)
{
    const auto node = ORX::NewInstance<TestNode>();
    const std::size_t owned = mMaster->GetSubtreeNodeCount(true);
    mMaster->AttachNode(node);
    EXPECT_EQ(node->GetRoot(), mDocument.Get());
    EXPECT_EQ(mMaster->GetSubtreeNodeCount(true), owned);
    mMaster->DetachNode(node);
    EXPECT_EQ(node->GetRoot(), nullptr);
}

TEST_F(MasterClips, HandNewChannelGroupsToTheirChildClips)
{
    const AudioClipRef cut = UseSound(mMaster);
    const std::vector<ChannelSource> plain = ChannelsOf(cut);
    EXPECT_TRUE(mMaster->HasDefaultChannelMapping());
    EXPECT_EQ(
        Count<ChildClipChangedMessage>([&] { Do(mMaster->CreateSetAudioClipChannelGroupsAction({kRightOnLeft})); }), 1);
    EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{mSound, 1}, {}}));
    EXPECT_FALSE(mMaster->HasDefaultChannelMapping());
    EXPECT_EQ(Count<MasterClipClipChangedMessage>([&] { mDocument->Undo(); }), 1);
    EXPECT_EQ(ChannelsOf(cut), plain);
}

TEST_F(MasterClips, RefuseChannelGroupsAsAWhole)
{
    Do(mMaster->CreateSetAudioClipChannelGroupsAction({kStereo, kStereo}));
    const AudioClipRef first = UseSound(mMaster, 0), second = UseSound(mMaster, 1);
    const ClipChannelVector ofNoClip{{{0, 0}, {5, 0}}, kAudioChannelType_Stereo};
    EXPECT_THROW(Do(mMaster->CreateSetAudioClipChannelGroupsAction({kRightOnLeft})), kelcore::config::Error);
    EXPECT_THROW(Do(mMaster->CreateSetAudioClipChannelGroupsAction({kRightOnLeft, ofNoClip})),
                 ORX::NullInterfaceException);
    EXPECT_EQ(ChannelsOf(first), ChannelsOf(AudioOf(mMaster)));
    EXPECT_EQ(ChannelsOf(second), ChannelsOf(AudioOf(mMaster)));
    EXPECT_EQ(mMaster->GetChannelGroups(), (ClipChannelGroups{kStereo, kStereo}));
}

TEST_F(MasterClips, FindTheGroupOfAChildClipThatHasNone)
{
    mMaster->SetAudioClipChannelGroups({kStereo, kRightOnLeft});
    const AudioClipRef cut = UseSound(mMaster, 4), other = UseSound(mMaster, 4);
    other->ChangeChannels({{mSound, 1}, {}});
    Do(mMaster->CreateSetAudioClipChannelGroupsAction({kRightOnLeft, kStereo}));
    EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{mSound, 1}, {}}));
    EXPECT_EQ(ChannelsOf(other), (std::vector<ChannelSource>{{mSound, 0}, {mSound, 1}}));
}

// As where the preference is one that this version does not know.
TEST_F(MasterClips, GetChannelGroupsThoughTheyHaveNone)
{
    mMaster->SetChannelGroups({});
    const AudioClipRef first = UseSound(mMaster, 0), second = UseSound(mMaster, 1);
    Do(mMaster->CreateSetAudioClipChannelGroupsAction({kStereo, kRightOnLeft}));
    EXPECT_EQ(ChannelsOf(first), (std::vector<ChannelSource>{{mSound, 0}, {mSound, 1}}));
    EXPECT_EQ(ChannelsOf(second), (std::vector<ChannelSource>{{mSound, 1}, {}}));
    mDocument->Undo();
    EXPECT_EQ(mMaster->GetChannelGroups(), ClipChannelGroups());
}

TEST_F(MasterClips, KeepAllSixteenChannels)
{
    const MasterClipRef wide = Import({MakeSound(kAudioChannelType_16)});
    const ClipChannelGroups groups = wide->GetChannelGroups();
    ASSERT_EQ(groups.size(), 16u);
    Do(wide->CreateSetInPointAction(kMediaType_Any, 1_s));
    EXPECT_EQ(wide->GetChannelGroups(), groups);
}

TEST_F(MasterClips, FollowTheStreamsOfTheirFile)
{
    const AudioClipRef cut = UseSound(mMaster);
    const auto change = [&](MediaFile inFile) {
        inFile.path = mMedia->GetFilePath();
        Do(mMedia->CreateSetMediaInfoAction(MakeMediaInfo(inFile), kFrameRate_Audio48000));
    };
    change({.audio = AudioFormat{.channelType = kAudioChannelType_Mono}});
    EXPECT_EQ(AudioOf(mMaster)->GetChannelCount(), 1u);
    EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{mSound, 0}, {}}));
    change({});
    EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{mSound, 0}, {mSound, 1}}));
    EXPECT_EQ(mMaster->GetChannelGroups(), ClipChannelGroups{kStereo});

    change({.audio = AudioFormat{.channelType = kAudioChannelType_Mono}, .audioStreamCount = 3});
    EXPECT_EQ(MasterClipUtils::GetDeprecatedMedia(mMaster, 3)->GetStreamNumber(), 2u);
    EXPECT_EQ(mMaster->GetChannelGroups(), (ClipChannelGroups{{{{0, 0}, {1, 0}}, kAudioChannelType_Stereo},
                                                              {{{2, 0}, {}}, kAudioChannelType_Stereo}}));
    EXPECT_EQ(cut->GetChannelSource(1).content, AudioOf(mMaster, 1)->GetContent());
}

TEST_F(MasterClips, OfOneCutOrTwoFilesKeepToTheirStreams)
{
    const MasterClipRef master = Import({MakeMedia({.audioStreamCount = 3})});
    const auto touch = [&](const MasterClipRef& inMaster) {
        Do(inMaster->CreateSetInPointAction(kMediaType_Any, 1_s));
        return inMaster->GetClipCount(kMediaType_Audio);
    };
    EXPECT_EQ(touch(master), 3u);
    const IChildClipRef second = master->CreateAudioChildClip(1, kFrameRate_Audio48000),
                        firstAndThird = master->CreateAudioChildClip(0, kFrameRate_Audio48000);
    AudioClipRef(firstAndThird->GetClip())->AssignSecondaryContent(AudioOf(master, 2)->GetContent(), 0, 1);
    for (const auto& [cut, count] : {std::pair(second, 1u), std::pair(firstAndThird, 2u)}) {
        const MasterClipRef ofCut(MasterClipFactory::CreateMasterClip(nullptr, cut));
        mDocument->Add(INodePrivateRef(ofCut));
        EXPECT_EQ(touch(ofCut), count);
    }
    const Deprecated::IMediaRef camera = MakeMedia({.audioStreamCount = 4}), recorder = MakeSound(kAudioChannelType_51);
    EXPECT_EQ(touch(Import({camera, recorder})), 2u);
}

TEST_F(MasterClips, GetNoClipsForANonsensicalCountOfStreams)
{
    InfoOf(mMedia)->file.audioStreamCount = ORX::UInt32(-1);
    InfoOf(mMedia)->Announce(Deprecated::MediaInfoChangedMessage());
    EXPECT_EQ(mMaster->GetClipCount(kMediaType_Audio), 1u);
}

TEST_F(MasterClips, FindNewStreamsOnceTheirImporterAnswers)
{
    const TestMediaInfoRef info = InfoOf(mMedia);
    info->file.audioStreamCount = 3;
    for (int calls = 0; calls < 60; ++calls) {
        info->callsUntilFailure = calls;
        EXPECT_NO_THROW(info->Announce(Deprecated::MediaInfoChangedMessage())) << "after " << calls;
    }
    info->callsUntilFailure = -1;
    info->Announce(Deprecated::MediaInfoChangedMessage());
    EXPECT_EQ(mMaster->GetClipCount(kMediaType_Audio), 3u);
}

TEST_F(MasterClips, GetBackTheirChannelsWhenTheWrongFileIsUnlinked)
{
    const AudioClipRef cut = UseSound(mMaster);
    const auto describe = [&] {
        return std::tuple(ChannelsOf(cut), ChannelsOf(AudioOf(mMaster)), mMaster->GetChannelGroups(),
                          mMaster->GetClipCount(kMediaType_Audio));
    };
    const auto link = [&](ORX::UInt32 inStreamCount) {
        return mMedia->CreateSetMediaInfoAction(
            MakeMediaInfo({.path = mMedia->GetFilePath(),
                           .audio = AudioFormat{.channelType = kAudioChannelType_Mono},
                           .audioStreamCount = inStreamCount}),
            kFrameRate_Audio48000);
    };
    const auto before = describe();
    for (const IActionRef& edit : {link(1), link(3),
                                   Deprecated::IAudioStreamRef(mMedia->GetStream(kMediaType_Audio))
                                       ->CreateSetChannelTypeAction(kAudioChannelType_51),
                                   mMaster->CreateSetAudioClipChannelGroupsAction({kRightOnLeft})}) {
        Do(edit);
        const auto after = describe();
        EXPECT_NE(after, before);
        for (int i = 0; i < 2; ++i) {
            mDocument->Undo();
            EXPECT_EQ(describe(), before);
            mDocument->Redo();
            EXPECT_EQ(describe(), after);
        }
        mDocument->Undo();
    }
}

TEST_F(MasterClips, LeaveTheChannelsThatWereChosenForOneCut)
{
    const AudioClipRef cut = UseSound(mMaster);
    Do(cut->CreateAssignSecondaryContentAction(mSound, 0, 1));
    const std::vector<ChannelSource> chosen = ChannelsOf(cut);
    InfoOf(mMedia)->Announce(Deprecated::MediaInfoChangedMessage());
    EXPECT_EQ(ChannelsOf(cut), chosen);

    Do(cut->CreateAssignSecondaryContentAction(nullptr, 0, 1));
    const std::vector<ChannelSource> silenced = ChannelsOf(cut);
    Do(mMaster->CreateSetInPointAction(kMediaType_Any, 1_s));
    EXPECT_EQ(ChannelsOf(cut), silenced);
}

// Older versions wrote a lost channel of a group without its clip, and that of a cut without anything.
TEST_F(MasterClips, OfOldFilesFindTheirLostChannelsAgain)
{
    const ClipChannelGroups lost{{{{0, 0}, {kNoSourceClip, 1}}, kAudioChannelType_Stereo}};
    mMaster->SetChannelGroups(lost);
    const AudioClipRef cut = UseSound(mMaster);
    cut->ChangeChannels({{mSound, 0}, {}});
    for (int i = 0; i < 2; ++i) {
        Do(mMaster->CreateSetInPointAction(kMediaType_Any, 1_s));
        EXPECT_EQ(mMaster->GetChannelGroups(), ClipChannelGroups{kStereo});
        EXPECT_EQ(ChannelsOf(cut), ChannelsOf(AudioOf(mMaster)));
        mDocument->Undo();
        EXPECT_EQ(mMaster->GetChannelGroups(), lost); // undo repairs nothing
    }

    Do(mMaster->CreateSetAudioClipChannelGroupsAction(lost)); // silence, when the user says so
    Do(mMaster->CreateSetInPointAction(kMediaType_Any, 1_s));
    EXPECT_EQ(ChannelsOf(cut), (std::vector<ChannelSource>{{mSound, 0}, {}}));
}

TEST_F(MasterClips, TakeTheSamePieceOfAFurtherStream)
{
    const MasterClipRef piece(mMaster->CloneTakesWithRange(2_s, 8_s, false, true));
    mDocument->Add(INodePrivateRef(piece));
    AudioOf(piece)->SetPlaybackSpeed(2.0);
    Do(MasterClipUtils::GetDeprecatedMedia(piece)->CreateSetMediaInfoAction(MakeMediaInfo({.audioStreamCount = 2}),
                                                                            kFrameRate_Audio48000));
    ASSERT_EQ(piece->GetClipCount(kMediaType_Audio), 2u);
    const AudioClipRef further = AudioOf(piece, 1);
    Range boundaries;
    EXPECT_TRUE(further->GetContent()->GetBoundaries(boundaries.first, boundaries.second));
    EXPECT_EQ(boundaries, Range(2_s, 8_s));
    EXPECT_EQ(further->GetDuration(), AudioOf(piece)->GetDuration());
}

TEST_F(MasterClips, TakeOverTheChildClipsOfAnother)
{
    const MasterClipRef other = Import({MakeSound(kAudioChannelType_Stereo), MakeSound(kAudioChannelType_Stereo)});
    const IContentRef first = AudioOf(other, 0)->GetContent(), second = AudioOf(other, 1)->GetContent();
    const IChildClipRef child = mMaster->CreateAudioChildClip(0, kFrameRate_Audio48000), twin = child->Clone();
    const AudioClipRef clip(child->GetClip());

    EXPECT_EQ(child->Retarget(other, {{first, 0}}), kResult_ContentNotMapped);
    EXPECT_THROW(mMaster->CreateVideoChildClip(0)->Retarget(other, {}), kelcore::config::Error);
    EXPECT_TRUE(mMaster->IsChildClipInUse(clip) && child->GetMasterClip() == mMaster && clip->GetContent() == mSound);

    EXPECT_EQ(child->Retarget(other, {{mSound, 1}}), 0);
    EXPECT_TRUE(other->IsChildClipInUse(clip) && !mMaster->IsChildClipInUse(clip) && clip->GetContent() == second);
    EXPECT_EQ(ChannelsOf(clip), ChannelsOf(AudioOf(other, 1)));

    const AudioClipRef halfSilent(Use(twin));
    Do(halfSilent->CreateAssignSecondaryContentAction(nullptr, 0, 1));
    EXPECT_EQ(twin->Retarget(other, {}), 0);
    EXPECT_EQ(ChannelsOf(halfSilent), (std::vector<ChannelSource>{{first, 0}, {}}));
    mDocument->Undo();
    EXPECT_EQ(ChannelsOf(halfSilent), ChannelsOf(AudioOf(other, 0)));
}

TEST_F(MasterClips, ComeBackTheSameOnBothRoads)
{
    const IChildClipRef child = mMaster->CreateAudioChildClip(0, kFrameRate_Audio44100);
    const IChildClipRef orphan = child->CloneWithoutMasterClip();
    Use(child);
    Use(orphan);
    mMaster->SetCaptureSettings(ICaptureSettingsRef(ORX::CreateClassInstanceRef(kCaptureSettingsClassID)));
    Do(mMaster->CreateSetAudioClipChannelGroupsAction({kRightOnLeft, kStereo}));
    for (const bool asStream : {false, true})
        for (const IChildClipRef& original : {child, orphan}) {
            const IChildClipRef copy(ReadBack(original, asStream));
            EXPECT_EQ(Print(*Write(copy)), Print(*Write(original)));
            FinishLoad<IChildClipPrivate>(copy);
            if (original == child)
                EXPECT_EQ(MasterClipRef(copy->GetMasterClip())->GetChannelGroups(), mMaster->GetChannelGroups());
            else
                EXPECT_EQ(copy->GetMasterClip(), nullptr);
        }
}

TEST_F(MasterClips, StillKnowTheirChildClipsAfterAReloadOrAnImport)
{
    for (const ORX::UInt32 mode : {kLoadMode_KeepIDs, kLoadMode_NewAudioIDs}) {
        IChildClipRef old = mMaster->CreateVideoChildClip(0);
        IClipPrivateRef(old->GetClip())->SetInUse(true);
        const IChildClipRef loaded(ReadBack(old));
        FinishLoad<IChildClipPrivate>(loaded, mode);
        const MasterClipRef master(loaded->GetMasterClip());
        EXPECT_EQ(loaded->GetClip()->GetClipID() == old->GetClip()->GetClipID(), mode == kLoadMode_KeepIDs);
        EXPECT_EQ(master->GetUniqueID() == mMaster->GetUniqueID(), mode == kLoadMode_KeepIDs);
        old = nullptr;
        EXPECT_TRUE(IMasterClipRef(ReadBack(master))->IsChildClipInUse(loaded->GetClip()));
    }
}

TEST_F(MasterClips, LeaveTheCutsOfAnotherCopyOfTheirProjectAlone)
{
    const IChildClipRef original = mMaster->CreateAudioChildClip(0, kFrameRate_Audio48000);
    const AudioClipRef cut(Use(original));
    for (const bool asStream : {false, true}) {
        const IChildClipRef copy(ReadBack(original, asStream));
        Do(copy->GetMasterClip()->CreateSetAudioClipChannelGroupsAction({kRightOnLeft}));
        EXPECT_EQ(AudioClipRef(copy->GetClip())->GetChannelSource(1), ChannelSource());
        EXPECT_EQ(ChannelsOf(cut), ChannelsOf(AudioOf(mMaster)));
        IClipPrivateRef(copy->GetClip())->SetInUse(false);
        EXPECT_FALSE(copy->GetMasterClip()->HasChildClipsInUse(kMediaType_Any));
    }

    // While a copy is being read, its clips come before the child clips that say whose cuts they are.
    const IClipRef halfRead(ReadBack(original->GetClip()));
    IClipPrivateRef(cut)->SetInUse(false);
    EXPECT_FALSE(mMaster->HasChildClipsInUse(kMediaType_Any));
}

TEST_F(MasterClips, OfOldFilesGetGroupsAndMediaOfTheirOwn)
{
    const MasterClipRef mono = MakeMasterClip({MakeSound(kAudioChannelType_Mono)});
    const auto monoAsStereo = ORX::NewInstance<Forgery>(AudioClip::kClass, 3, [&](Archive& ar) {
        PutClipPart(ar, 14, AudioOf(mono)->GetContent());
        Put(ar, "MonoAsStereo", true);
    });
    const struct {
        ORX::UInt32 version;
        std::vector<ORX::ORXUnknownRef> childClips;
        ClipChannelVector firstGroup;
    } cases[] = {{1, {AudioOf(mMaster)->Clone()}, {{{0, 0}, {0, 0}}, kAudioChannelType_Stereo}},
                 {3, {AudioOf(mMaster)->Clone(), AudioOf(mono)->Clone()}, {{{0, 0}}, kAudioChannelType_Mono}}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.version);
        const auto subClips = ORX::NewInstance<Forgery>(
            SharedClipVector::kClass, 1, [&](Archive& ar) { PutItems(ar, "Clips", "Clip", each.childClips); });
        const MasterClipRef master(
            ReadBack(ORX::NewInstance<Forgery>(MasterClip::kClass, each.version, [&](Archive& ar) {
                ar.Part("Node", 1);
                PutItems(ar, "Clips", "Clip", {monoAsStereo, mSound, AudioOf(mMaster)});
                each.version == 1 ? PutRef(ar, "SubClips", subClips)
                                  : PutItems(ar, "ChildClips", "Clip", each.childClips);
            })));
        EXPECT_EQ(master->GetChannelGroups(),
                  (ClipChannelGroups{each.firstGroup, {{{1, 0}, {1, 1}}, kAudioChannelType_Stereo}}));
        EXPECT_TRUE(master->IsChildClipInUse(IClipRef(each.childClips.back())));
        EXPECT_EQ(master->GetLoggingInfo()->GetClipName(), u"");

        const Deprecated::IMediaRef stored = MasterClipUtils::GetDeprecatedMedia(master);
        FinishLoad<IMasterClipPrivate>(master);
        EXPECT_EQ(MasterClipUtils::GetDeprecatedMedia(master) == stored, each.version >= 3);
    }
}

TEST_F(MasterClips, OfOldFilesTakeTheLogAndTheRatioOfTheirMediaAlong)
{
    const PixelAspectRatio old{9, 10};
    const IMasterClipRef stored = MakeMasterClip(
        {MakeMedia({.video = VideoFormat{.ratio = old},
                    .logging = Logging{.comment = u"good", .tapeName = u"A1", .alternateTapeName = u"B2"}})});
    const std::string text = WithVersion(WithVersion(ToXML(stored), "MasterClip", 2), "VideoStream", 11);
    const IMasterClipRef loaded(FromXML(WithValue(text, "OfflineReason", std::to_string(kMediaOffline_UserRequest))));
    const auto support = ORX::NewInstance<ClipLoadSupport>();
    support->correctsRatios = true;
    PostProcessContext context;
    IMasterClipPrivateRef(loaded)->PostLoad(support, context);

    const Deprecated::IMediaRef media = MasterClipUtils::GetDeprecatedMedia(loaded);
    EXPECT_EQ(media->GetLogComment() + media->GetTapeName() + media->GetAlternateTapeName(), u"goodB2B2");
    EXPECT_EQ(IVideoClipRef(VideoOf(loaded))->GetPixelAspectRatio(), MF::CorrectedPixelAspectRatio(old));
}

TEST_F(MasterClips, ShareTheirContentsWithTheChildClipsOfOldFiles)
{
    const IChildClipRef child(ReadBack(ORX::NewInstance<Forgery>(ChildClip::kClass, 2, [&](Archive& ar) {
        ar.Part("Node", 1);
        const AudioClipRef clip(AudioOf(mMaster)->Clone());
        clip->ResetSecondaryContents();
        PutRef(ar, "Clip", clip);
        PutRef(ar, "MasterClip", mMaster);
    })));
    FinishLoad<IChildClipPrivate>(child);
    EXPECT_EQ(child->GetClip()->GetContent(), AudioOf(child->GetMasterClip())->GetContent());
    EXPECT_EQ(ChannelsOf(AudioClipRef(child->GetClip())), ChannelsOf(AudioOf(child->GetMasterClip())));
    EXPECT_TRUE(child->GetClip()->IsInUse());
}

TEST_F(MasterClips, WithBrokenGroupsAreNotRead)
{
    const auto groups = ORX::NewInstance<Forgery>(ClipChannelGroupVectorSerializer::kClass, 1, [&](Archive& ar) {
        PutItems(ar, "ClipChannelVectors", "ClipChannelVectorItem", {mSound});
    });
    const auto master = ORX::NewInstance<Forgery>(MasterClip::kClass, 5, [&](Archive& ar) {
        ar.Part("Node", 1);
        PutRef(ar, "AudioClipChannelGroups", groups);
    });
    EXPECT_THROW(ReadBack(master), exIllegalData);
}

} // namespace
} // namespace BE::Test
