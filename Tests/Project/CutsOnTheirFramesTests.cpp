#include <ranges>

#include "BE/Clip/IVideoClip.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "Project/ProjectFixture.h"
#include "Sequence/ClipTrack.h"
#include "Support/AudioEffects.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;
using Deprecated::IMediaRef;
using CurvePoint = MF::Keyframe<double>;

CurvePoint Point(double inSeconds, double inSourceSeconds, ORX::UInt32 inMode = MF::kInterpolation_Time)
{
    CurvePoint point;
    point.SetPosition(TickTime(inSeconds));
    point.SetValue(inSourceSeconds);
    point.SetTemporalInterpolationMode(inMode);
    return point;
}

// A cut of a take, in the seconds of the take. A curve begins and ends at normal speed.
struct Cut {
    double in = 22, out = 26;
    double speed = 1;
    bool isBackwards = false;
    std::vector<CurvePoint> curve = {};
};

constexpr auto kRamp = MF::kInterpolation_SpeedRamp;
const std::vector<Cut> kCuts{{.speed = 2},
                             {.speed = 1.37},
                             {.isBackwards = true},
                             {.speed = 0.5, .isBackwards = true},
                             {.curve = {Point(22, 22, kRamp), Point(24, 25), Point(28, 33)}},
                             {.speed = 2, .curve = {Point(22, 22), Point(26, 30)}},
                             {.isBackwards = true, .curve = {Point(22, 22), Point(26, 30)}},
                             {}};
// These need the take from its start on.
const std::vector<Cut> kCutsOfTheWhole{{.curve = {Point(18, 18, kRamp), Point(28, 33), Point(30, 37)}},
                                       {.in = 11, .out = 15, .curve = {Point(0, 0), Point(11, 22)}}};

// A film of one track for pictures and one for sound.
struct CutsOnTheirFrames : ProjectFixture {
    using Types = std::initializer_list<kelcore::utility::Guid>;

    void Do(const IActionRef& inAction) const
    {
        ASSERT_TRUE(ORX::ResultSucceeded(Executor()->ExecuteAction(inAction)));
    }

    IMasterClipRef AddSequence()
    {
        const ISequenceRef sequence = MakeSequence(mHost.sourceFactory);
        const IProjectItemRef item = AddSequenceToProject(mProject, sequence, mHost.sourceFactory);
        const ISequenceEditorRef editor(sequence);
        Do(editor->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL)));
        Do(editor->CreateAppendClipTrackAction(
            TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory)));
        return MasterClipOf(item);
    }
    void BeginFilm()
    {
        mOpened = nullptr;
        Close();
        mProject = MakeProject();
        Executor()->GetUndoStack()->SetMaxUndoDepth(1000);
        mFilm = MasterClipUtils::GetSequence(AddSequence());
    }
    IMasterClipRef BeginFilmOfSubclip() // from second 10 to 50 of a minute
    {
        BeginFilm();
        const IMasterClipRef piece =
            Import(MakePiece(0, 60))->CloneTakesWithRange(TickTime(10.0), TickTime(50.0), true, true);
        Add(ProjectItemFactory::CreateClipProjectItem(piece));
        for (const Cut& cut : kCuts) Lay(piece, cut);
        return piece;
    }

    // A file with a piece of the take. The timecode of each frame and the value of each sample are those of the take.
    static IMediaRef MakePiece(double inFirst, double inLast) { return MakeMedia(Piece(inFirst, inLast)); }
    static MediaFile Piece(double inFirst, double inLast)
    {
        const auto sound = [ramp = Ramp(), first = ORX::SInt64(inFirst * 48000)](
                               ORX::SInt64 frame, ORX::UInt32 channel) { return ramp(frame + first, channel); };
        return {.duration = TickTime(inLast - inFirst),
                .audio = AudioFormat{.sound = sound},
                .logging = Logging{.start = TickTime(inFirst)}};
    }
    IMasterClipRef Import(const IMediaRef& inMedia)
    {
        const IMasterClipRef master = MasterClipFactory::CreateMasterClip({inMedia}, kTimeDisplay_25Timecode);
        Add(ProjectItemFactory::CreateClipProjectItem(master));
        return master;
    }
    static TickTime StartOf(const IClipRef& inClip)
    {
        const IMediaContentRef content(inClip->GetContent());
        return content ? content->GetSourceStart() : kTime_Zero;
    }

    static IMediaRef MediaOf(const IMasterClipRef& inMaster)
    {
        return IMediaContentRef(inMaster->GetClip(kMediaType_Video, 0)->GetContent())->GetMedia();
    }
    void Link(const IMasterClipRef& inMaster, const MediaFile& inFile) const
    {
        Do(MediaOf(inMaster)->CreateSetMediaInfoAction(MakeMediaInfo(inFile), {}));
    }
    static void Grow(const IMediaRef& inMedia, double inSeconds)
    {
        const TestMediaInfoRef info = InfoOf(inMedia);
        info->file.duration += TickTime(inSeconds);
        info->Announce(Deprecated::MediaInfoChangedMessage());
        DeliverAll();
    }

    // At the end of the film, with effects whose value is the second of the take.
    void Lay(const IMasterClipRef& inMaster, const Cut& inCut)
    {
        mCountBeforeLastCut = Executor()->GetUndoCount();
        const TickTime first = StartOf(inMaster->GetClip(kMediaType_Video, 0)), end = mFilm->GetEnd();
        for (const IChildClipRef& child :
             {inMaster->CreateVideoChildClip(0), inMaster->CreateAudioChildClip(0, kStudioRate)}) {
            const IClipRef clip = child->GetClip();
            if (!inCut.curve.empty()) Bend(*clip, inCut.curve, first);
            Do(clip->CreateSetPlaybackSpeedAction(inCut.speed));
            Do(clip->CreateSetInPointAction((TickTime(inCut.in) - first) / inCut.speed));
            Do(clip->CreateSetOutPointAction((TickTime(inCut.out) - first) / inCut.speed));
            if (inCut.isBackwards) Do(clip->CreateSetPlayBackwardsAction(true));
            const TickTime second = clip->GetInPoint() + TickTime(1.0);
            Do(IMarkerOwnerRef(clip)->GetMarkers()->CreateAddMarkerAction(
                MarkerFactory::CreateMarker(u"here", second, {}, 1, {}, {})));
            if (const IVideoClipRef video{clip}) Do(video->CreateSetPosterFrameAction(second));

            const ITrackItemRef item(
                TrackItemFactory::CreateClipTrackItem(child, kFrameRate_VideoPAL, mHost.sourceFactory, 0));
            TrackItemRef(item)->Shift(end);
            Do(ClipTrack::CreateAddItemAction(mFilm->GetTrackGroup(clip->GetMediaType())->GetClipTrack(0), item));
            if (clip->GetMediaType() == kMediaType_Video)
                AddStockEffects(IClipTrackItemRef(item));
            else
                mHost.AddEffect(item, ORX::NewInstance<VolumeFilter>("Volume"));
            const IComponentParamEditorRef value(ValueOf(item));
            Do(value->CreateSetTimeVaryingAction(true));
            for (const double second : {0, 100}) {
                MF::Keyframe<float> keyframe;
                keyframe.SetPosition(TickTime(second) - first);
                keyframe.SetValue(float(second) / 100);
                Do(value->CreateAddKeyframeAction(keyframe));
            }
        }
    }
    static void Bend(const IClip& inClip, const std::vector<CurvePoint>& inCurve, const TickTime& inFirst)
    {
        const auto curve = std::make_shared<MF::KeyframeVector<CurvePoint>>();
        std::vector<CurvePoint>& points = curve->mKeyframes;
        if (inCurve.front().GetPosition() > inFirst) points.push_back(Point(0, 0));
        for (CurvePoint point : inCurve) {
            point.SetPosition(point.GetPosition() - inFirst);
            point.SetValue(point.GetValue() - inFirst.ToSeconds());
            points.push_back(point);
        }
        IComponentParamPrivateRef(inClip.GetTimeRemapping()->GetSpeedParam())->ReplaceKeyframes(curve);
        inClip.GetTimeRemapping()->ExtendToTime(inClip.GetContent()->GetDuration());
    }
    static IComponentParamRef ValueOf(const ITrackItemRef& inItem)
    {
        const IComponentRef effect = IComponentOwnerRef(inItem)->GetComponentChain()->GetComponent(0);
        return effect->GetParam(inItem->GetMediaType() == kMediaType_Video ? 0 : 1);
    }

    using FootageChange = std::function<void(const IMasterClipRef& inMaster, const IMediaRef& inFile)>;

    static TickTime OffsetTo(const IMasterClipRef& inMaster, const IMediaRef& inFile)
    {
        return StartOf(inMaster->GetClip(kMediaType_Video, 0)) - inFile->GetStart();
    }
    static void ReplaceMedia(const IMasterClipRef& inMaster, const IMediaRef& inFile)
    {
        inMaster->ReplaceMedia({inFile}, kTimeDisplay_25Timecode, kFrameRate_VideoPAL, kFrameRate_Audio48000, true);
    }
    static void RelinkSources(const IMasterClipRef& inMaster, const IMediaRef& inFile)
    {
        inMaster->RelinkClipSources(
            {{inMaster->GetClip(kMediaType_Video, 0), inFile}, {inMaster->GetClip(kMediaType_Audio, 0), inFile}},
            OffsetTo(inMaster, inFile), inFile->GetDuration(), true, true);
    }

    void MoveToAnotherMaster(const IMasterClipRef& inMaster, const IMediaRef& inFile)
    {
        const TickTime offset = OffsetTo(inMaster, inFile);
        const IMasterClipRef other = Import(inFile);
        for (const IClipTrackItemRef& item : ItemsOf(mFilm)) {
            IClipTrackItem::StreamMap streams;
            EXPECT_EQ(item->ReplaceMasterClip(other, offset, inFile->GetDuration(), true, streams), 0);
        }
    }

    static std::vector<IClipTrackItemRef> ItemsOf(const ISequenceRef& inFilm)
    {
        std::vector<IClipTrackItemRef> items;
        for (const auto& type : Types{kMediaType_Video, kMediaType_Audio}) {
            IClipTrack::ItemList all;
            inFilm->GetTrackGroup(type)->GetClipTrack(0)->GetItems(kTrackItemType_Clip, all);
            for (const ITrackItemRef& item : all)
                if (item->GetType() == kTrackItemType_Clip) items.emplace_back(item);
        }
        return items;
    }

    static std::vector<IClipTrackItemRef> Copy(std::vector<IClipTrackItemRef> inItems)
    {
        for (IClipTrackItemRef& item : inItems) item = IClipTrackItemRef(ITrackItemRef(item)->Clone());
        return inItems;
    }

    // What plays at each frame of each cut: the second of the take, the value of the effect, and the camera. Before
    // that comes where its marker and its poster frame lie.
    using Frames = std::vector<std::array<double, 3>>;
    static std::vector<Frames> Watch(const ISequenceRef& inFilm) { return Watch(ItemsOf(inFilm)); }
    static std::vector<Frames> Watch(const std::vector<IClipTrackItemRef>& inItems)
    {
        std::vector<Frames> cuts;
        for (const IClipTrackItemRef& item : inItems) {
            const IClipRef clip = item->GetChildClip()->GetClip();
            const ISequenceContentRef scene(clip->GetContent());
            const double camera = scene && scene->IsMulticam() ? scene->GetSelectedTrackIndex() : -1;
            Frames& frames = cuts.emplace_back();
            const auto place = [&](const TickTime& inTime) { return (inTime - clip->GetInPoint()).ToSeconds(); };
            const IVideoClipRef video(clip);
            frames.push_back({place(IMarkerOwnerRef(clip)->GetMarkers()->FindMarkerByName(u"here")->GetTime()),
                              video && !clip->GetPlayBackwards() ? place(video->GetPosterFrame()) : 0, camera});
            const TickTime length = ITrackItemRef(item)->GetDuration();
            for (TickTime time; time < length; time += TickTime(1, kFrameRate_VideoPAL)) {
                const TickTime source = clip->GetTimeTransform()->MapTime(time, false);
                MF::Keyframe<float> value;
                ValueOf(ITrackItemRef(item))->GetValueAtTime(source, nullptr, &value);
                frames.push_back({(StartOf(clip) + source).ToSeconds(), value.GetValue(), camera});
            }
        }
        return cuts;
    }
    Samples Hear(const ISequenceRef& inFilm) { return mHost.Hear(inFilm, 0, 48000 * 40); }

    static void ExpectSameFilm(const ISequenceRef& inFilm, const std::vector<Frames>& inOldCuts, const char* inWhen)
    {
        ExpectSameCuts(Watch(inFilm), inOldCuts, inWhen);
    }
    static void ExpectSameCuts(const std::vector<Frames>& inCuts, const std::vector<Frames>& inOldCuts,
                               const char* inWhen)
    {
        ASSERT_EQ(inCuts.size(), inOldCuts.size());
        for (std::size_t cut = 0; cut < inCuts.size(); ++cut) {
            ASSERT_EQ(inCuts[cut].size(), inOldCuts[cut].size());
            const auto differs = [](const auto& inOne, const auto& inOther) {
                return std::abs(inOne[0] - inOther[0]) > 1e-6 || std::abs(inOne[1] - inOther[1]) > 1e-5 ||
                       inOne[2] != inOther[2];
            };
            for (std::size_t i = 0; i < inCuts[cut].size(); ++i)
                if (const auto &is = inCuts[cut][i], &was = inOldCuts[cut][i]; differs(is, was)) {
                    ADD_FAILURE() << inWhen << ", frame " << i << " of cut " << cut << " shows " << is[0] << " s for "
                                  << was[0] << " s, with " << is[1] << " for " << was[1] << " and camera " << is[2]
                                  << " for " << was[2];
                    break;
                }
        }
    }

    ISequenceRef Reopen()
    {
        EXPECT_TRUE(ORX::ResultSucceeded(mProject->Save(mPath, true, nullptr)));
        EXPECT_TRUE(ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, mOpened)));
        for (const IMediaRef& media : std::vector(mHost.PostLoad(mOpened)->missingMedia))
            EXPECT_TRUE(AwaitRelink(media));
        DeliverAll();
        std::vector<ISequenceRef> sequences;
        mOpened->GetSequences(sequences);
        const auto found = std::ranges::find(sequences, mFilm->GetUniqueID(), &ISequence::GetUniqueID);
        return found == sequences.end() ? nullptr : *found;
    }

    // Each cut loses its head and gets a keyframe, one turns round, and one goes.
    void EditAll()
    {
        const std::vector<IClipTrackItemRef> items = ItemsOf(mFilm);
        for (const IClipTrackItemRef& item : items) {
            const TickTime start = ITrackItemRef(item)->GetStart();
            Do(BE::ClipTrackItem::CreateTrimStartAction(item, start + TickTime(0.4)));
            MF::Keyframe<float> keyframe;
            keyframe.SetPosition(item->GetChildClip()->GetClip()->GetTimeTransform()->MapTime(TickTime(1.0), false));
            Do(IComponentParamEditorRef(ValueOf(ITrackItemRef(item)))->CreateAddKeyframeAction(keyframe));
        }
        Do(items[1]->GetChildClip()->GetClip()->CreateSetPlayBackwardsAction(true));
        Do(ClipTrack::CreateRemoveItemAction(mFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0),
                                             ITrackItemRef(items[2])));
    }

    // An edit that gives the cuts another source takes nothing from the film, nor from its history.
    void ExpectNoChange(const std::function<void()>& inEdit)
    {
        const std::vector<Frames> oldCuts = Watch(mFilm);
        const ORX::UInt32 oldCount = Executor()->GetUndoCount();
        EditAll();
        const std::vector<Frames> cuts = Watch(mFilm);
        const MF::IRenderableCutlistProviderRef pictures(mFilm->GetTrackGroup(kMediaType_Video));
        pictures->GetRenderableCutlist(true);
        const std::vector<IClipTrackItemRef> clipboard = Copy(ItemsOf(mFilm));
        inEdit();
        ExpectSameFilm(mFilm, cuts, "at once");
        ExpectSameCuts(Watch(clipboard), cuts, "on the clipboard");
        EXPECT_EQ(pictures->GetRenderableCutlist(true)->GetID(),
                  TestCutlistFactory::BuildFromNothing(pictures)->GetID());

        const ORX::UInt32 count = Executor()->GetUndoCount();
        while (Executor()->GetUndoCount() > oldCount) Executor()->Undo();
        ExpectSameFilm(mFilm, oldCuts, "undone");
        while (Executor()->GetUndoCount() > mCountBeforeLastCut) Executor()->Undo();
        Executor()->Redo(count - mCountBeforeLastCut);
        ExpectSameFilm(mFilm, cuts, "done again");
        ExpectSameCuts(Watch(clipboard), cuts, "still on the clipboard");
        ExpectSameFilm(Reopen(), cuts, "opened again");
    }

    ISequenceRef mFilm;
    IProjectRef mOpened;
    ORX::UInt32 mCountBeforeLastCut = 0; // of entries of the history
};

TEST_F(CutsOnTheirFrames, WhenOlderEditsOfTheirMasterClipAreUndone)
{
    for (const auto change : {ReplaceMedia, RelinkSources}) {
        BeginFilm();
        const IMasterClipRef master = Import(MakePiece(20, 50));
        for (const Cut& cut : kCuts) Lay(master, cut);
        Do(master->CreateSetInPointAction(kMediaType_Any, TickTime(3.0)));
        const std::vector<Frames> whole = Watch(mFilm);
        Do(master->CreateSetBoundariesAction(TickTime(1.0), TickTime(28.0)));
        const std::vector<Frames> piece = Watch(mFilm);
        change(master, MakePiece(0, 60));
        ExpectSameFilm(mFilm, piece, "at once");
        const auto inPoint = [&] {
            return std::pair(master->IsInPointSet(kMediaType_Any), master->GetMinInPoint(kMediaType_Any));
        };
        const auto newInPoint = inPoint();
        Executor()->Undo();
        ExpectSameFilm(mFilm, whole, "undone");
        Executor()->Undo();
        Executor()->Redo(2);
        ExpectSameFilm(mFilm, piece, "done again");
        EXPECT_EQ(inPoint(), newInPoint);
    }
}

TEST_F(CutsOnTheirFrames, WhenTheyGetAnotherFileOfTheSameTake)
{
    const auto moveOver = std::bind_front(&CutsOnTheirFrames::MoveToAnotherMaster, this);
    const struct {
        const char* what;
        FootageChange edit;
        double first, last, newFirst, newLast;
        bool isPiece = false; // by its boundaries
    } edits[] = {{"an excerpt is replaced by the take", ReplaceMedia, 20, 50, 0, 60},
                 {"the take by a longer one", ReplaceMedia, 0, 60, 0, 90},
                 {"a piece of it by the take", ReplaceMedia, 20, 50, 0, 60, true},
                 {"a piece of it by an excerpt", ReplaceMedia, 20, 35, 19.9, 40, true},
                 {"the cuts go to a trimmed file", moveOver, 0, 60, 20, 35},
                 {"to a longer file", moveOver, 20, 50, 0, 60},
                 {"to a piece of their own", moveOver, 20, 50, 20, 35, true},
                 {"relinked without the tail", RelinkSources, 0, 60, 0, 35},
                 {"relinked without head and tail", RelinkSources, 0, 60, 19.97, 35},
                 {"relinked to the take", RelinkSources, 20, 50, 0, 60},
                 {"a piece relinked to a file of its own", RelinkSources, 20, 35, 20, 35, true}};

    for (const auto& edit : edits) {
        SCOPED_TRACE(edit.what);
        BeginFilm();
        const double fileStart = edit.isPiece ? 5 : edit.first;
        IMasterClipRef master = Import(MakePiece(fileStart, edit.isPiece ? 55 : edit.last));
        if (edit.isPiece) {
            master = master->CloneTakesWithRange(TickTime(edit.first - fileStart), TickTime(edit.last - fileStart),
                                                 true, true);
            Add(ProjectItemFactory::CreateClipProjectItem(master));
        }
        if (edit.first == 0)
            for (const Cut& cut : kCutsOfTheWhole) Lay(master, cut);
        for (const Cut& cut : kCuts) Lay(master, cut);
        ExpectNoChange([&] { edit.edit(master, MakePiece(edit.newFirst, edit.newLast)); });
    }
}

// Edits lie before, between and behind the changes, which have no undo of their own.
TEST_F(CutsOnTheirFrames, WhereverTheHistoryLeadsAfterTwoChangesOfTheirFootage)
{
    const FootageChange changes[] = {ReplaceMedia, RelinkSources,
                                     std::bind_front(&CutsOnTheirFrames::MoveToAnotherMaster, this)};
    for (int pair = 0; pair < 9; ++pair) {
        SCOPED_TRACE(pair);
        BeginFilm();
        std::map<ORX::UInt32, std::vector<Frames>> films; // by the length of the history
        const auto edit = [&](const IMasterClipRef& inMaster) {
            Lay(inMaster, {});
            films[Executor()->GetUndoCount()] = Watch(mFilm);
            Lay(inMaster, {.isBackwards = true});
            films[Executor()->GetUndoCount()] = Watch(mFilm);
            Do(ISequenceEditorRef(mFilm)->CreateRazorAction(mFilm->GetEnd() - TickTime(1.0), kMediaType_Any));
            films[Executor()->GetUndoCount()] = Watch(mFilm);
        };
        const auto masterOfLastCut = [&] { return ItemsOf(mFilm).back()->GetChildClip()->GetMasterClip(); };
        edit(Import(MakePiece(20, 50)));
        changes[pair % 3](masterOfLastCut(), MakePiece(15, 60));
        edit(masterOfLastCut());
        changes[pair / 3](masterOfLastCut(), MakePiece(5, 70));
        edit(masterOfLastCut());

        const ORX::UInt32 count = Executor()->GetUndoCount();
        for (const auto& [length, film] : films | std::views::reverse) {
            while (Executor()->GetUndoCount() > length) Executor()->Undo();
            ExpectSameFilm(mFilm, film, "undone");
        }
        for (const auto& [length, film] : films) {
            Executor()->Redo(length - Executor()->GetUndoCount());
            ExpectSameFilm(mFilm, film, "done again");
        }
        EXPECT_EQ(Executor()->GetUndoCount(), count);
        ExpectSameFilm(Reopen(), films[count], "opened again");
    }
}

TEST_F(CutsOnTheirFrames, WhenTheirSubclipGetsOtherEnds)
{
    const IMasterClipRef piece = BeginFilmOfSubclip();
    const std::vector<Frames> film = Watch(mFilm);
    Do(piece->CreateSetBoundariesAction(TickTime(5.0), TickTime(40.0)));
    ExpectSameFilm(mFilm, film, "at once");
    ReplaceMedia(piece, MakePiece(0, 70));
    Executor()->Undo();
    ExpectSameFilm(mFilm, film, "undone");
    Executor()->Redo();
    Do(piece->CreateSetBoundariesAction(kTime_Invalid, kTime_Invalid));
    ExpectSameFilm(mFilm, film, "with the whole");
    ExpectSameFilm(Reopen(), film, "opened again");
}

TEST_F(CutsOnTheirFrames, WhenTheHistoryLeapsOverOtherEndsOfTheirSubclip)
{
    const IMasterClipRef piece = BeginFilmOfSubclip();
    const ORX::UInt32 oldCount = Executor()->GetUndoCount();
    Do(piece->CreateSetBoundariesAction(TickTime(5.0), TickTime(55.0)));
    for (const IClipTrackItemRef& item : ItemsOf(mFilm)) {
        const IClipRef clip = item->GetChildClip()->GetClip();
        const double second = clip->GetInPoint().ToSeconds() + 1;
        Do(IComponentParamEditorRef(clip->GetTimeRemapping()->GetSpeedParam())
               ->CreateAddKeyframeAction(Point(second, second + 1)));
        Do(clip->CreateSetPlayBackwardsAction(!clip->GetPlayBackwards()));
        Do(ISequenceEditorRef(mFilm)->CreateRazorAction(ITrackItemRef(item)->GetStart() + TickTime(0.4),
                                                        kMediaType_Any));
    }
    const std::vector<Frames> film = Watch(mFilm);
    const ORX::UInt32 editCount = Executor()->GetUndoCount() - oldCount;
    Executor()->Undo(editCount);
    Executor()->Redo(editCount);
    ExpectSameFilm(mFilm, film, "done again");
}

TEST_F(CutsOnTheirFrames, WhenTheirFileWasALongerOneForAWhile)
{
    BeginFilm();
    const IMasterClipRef master = Import(MakePiece(10, 50));
    for (const Cut& cut : kCuts) Lay(master, cut);
    const std::vector<Frames> film = Watch(mFilm);
    for (const double last : {70, 50}) {
        Link(master, Piece(10, last));
        ExpectSameFilm(mFilm, film, "linked");
    }
    ReplaceMedia(master, MakePiece(5, 55));
    ExpectSameFilm(mFilm, film, "replaced");
    Executor()->Undo(2);
    Executor()->Redo(2);
    ExpectSameFilm(Reopen(), film, "opened again");
}

TEST_F(CutsOnTheirFrames, AsTheyBeginWhenTheirFootagePlaysAtAnotherRate)
{
    const IMasterClipRef piece = BeginFilmOfSubclip();
    const std::vector<Frames> film = Watch(mFilm);
    const Deprecated::IMediaStreamRef pictures = MediaOf(piece)->GetStream(kMediaType_Video);
    for (const FrameRate& rate : {kFrameRate_VideoPAL_HD, kFrameRate_Film24}) {
        Do(pictures->CreateOverrideFrameRateAction(true, rate));
        const std::vector<Frames> faster = Watch(mFilm);
        for (std::size_t cut = 0; cut < film.size(); ++cut) {
            const auto &before = film[cut][1], &after = faster[cut][1];
            EXPECT_NEAR(after[0] * rate.GetValue(), before[0] * 25, 0.01) << "cut " << cut;
            EXPECT_NEAR(after[1], before[1], 1e-5) << "cut " << cut;
        }
        ExpectSameFilm(Reopen(), faster, "opened again");
    }
    Executor()->Undo(2);
    ExpectSameFilm(mFilm, film, "undone");
}

// The starts of both files are told at the rate of the file.
TEST_F(CutsOnTheirFrames, WhenFootageThatPlaysAtAnotherRateGetsHandles)
{
    struct Speeds {
        double pictures, sound;
    };
    const auto makePiece = [](double inFirst, double inLast, const Speeds& inSpeeds) {
        const IMediaRef media = MakePiece(inFirst, inLast);
        for (const auto& [type, speed] :
             {std::pair(kMediaType_Video, inSpeeds.pictures), std::pair(kMediaType_Audio, inSpeeds.sound)}) {
            const Deprecated::IMediaStreamRef stream = media->GetStream(type);
            const FrameRate rate(stream->GetOriginalFrameRate().GetValue() * speed);
            ExecuteActionWithoutUndoOrNotification(stream->CreateOverrideFrameRateAction(true, rate));
        }
        return media;
    };
    for (const Speeds& speeds : {Speeds{2, 2}, Speeds{2, 1}, Speeds{1, 2}})
        for (const double last : {50, 60}) {
            BeginFilm();
            const IMasterClipRef master = Import(makePiece(20, 50, speeds));
            for (const Cut& cut : kCuts) Lay(master, cut);
            std::vector<Frames> film = Watch(mFilm);
            ReplaceMedia(master, makePiece(10, last, speeds));
            for (std::size_t cut = 0; cut < film.size(); ++cut) {
                const double speed = cut < kCuts.size() ? speeds.pictures : speeds.sound;
                for (auto& frame : film[cut] | std::views::drop(1)) frame[0] += 10 / speed - 10; // ten seconds of head
            }
            ExpectSameFilm(mFilm, film, "replaced");
        }
}

TEST_F(CutsOnTheirFrames, WhenThoseThatRunBackwardsBehindTheEndOfTheirFileAreEdited)
{
    BeginFilm();
    const IMasterClipRef master = Import(MakePiece(0, 60));
    Lay(master, {.isBackwards = true});
    ReplaceMedia(master, MakePiece(0, 24));
    const std::vector<Frames> film = Watch(mFilm);
    Do(ISequenceEditorRef(mFilm)->CreateRazorAction(TickTime(1.0), kMediaType_Any));
    const std::vector<Frames> pieces = Watch(mFilm);
    ASSERT_EQ(pieces.size(), 2 * film.size());
    for (std::size_t i = 0; i < film.size(); ++i) {
        EXPECT_NEAR(pieces[2 * i][1][0], film[i][1][0], 1e-6);
        EXPECT_NEAR(pieces[2 * i + 1][1][0], film[i][26][0], 1e-6);
    }
    ExpectSameFilm(Reopen(), pieces, "opened again");
}

TEST_F(CutsOnTheirFrames, WhenEditsAreUndoneThatAreOlderThanTheGrowthOfTheirFile)
{
    const std::function<IActionRef(const IMediaRef&)> edits[] = {
        [](const auto& media) { return media->CreateSetMediaInfoAction(MakeMediaInfo(Piece(0, 50)), {}); },
        [](const auto& media) {
            return media->GetStream(kMediaType_Video)->CreateOverrideFrameRateAction(true, kFrameRate_VideoPAL_HD);
        }};
    for (const auto& edit : edits) {
        BeginFilm();
        const IMasterClipRef master = Import(MakePiece(0, 40));
        const auto grow = [&](double inSeconds) {
            const std::vector<Frames> film = Watch(mFilm);
            Grow(MediaOf(master), inSeconds);
            ExpectSameFilm(mFilm, film, "grown");
        };
        for (const Cut& cut : kCuts) Lay(master, cut);
        const std::vector<Frames> before = Watch(mFilm);
        Do(edit(MediaOf(master)));
        const std::vector<Frames> after = Watch(mFilm);
        grow(10);
        Executor()->Undo();
        ExpectSameFilm(mFilm, before, "undone");
        grow(5);
        Executor()->Redo();
        ExpectSameFilm(mFilm, after, "done again");

        const ORX::UInt32 count = Executor()->GetUndoCount();
        for (const IClipTrackItemRef& item : ItemsOf(mFilm))
            Do(BE::ClipTrackItem::CreateTrimStartAction(item, ITrackItemRef(item)->GetStart() + TickTime(0.4)));
        grow(10);
        Executor()->Undo(Executor()->GetUndoCount() - count);
        ExpectSameFilm(mFilm, after, "not trimmed");
    }
}

TEST_F(CutsOnTheirFrames, OnTheClipboardWhenAnEditIsUndoneThatIsOlderThanTheirFile)
{
    BeginFilm();
    const IMasterClipRef master = Import(MakePiece(0, 40));
    for (const Cut& cut : kCuts) Lay(master, cut);
    Link(master, Piece(0, 50));
    ReplaceMedia(master, MakePiece(0, 60));
    const std::vector<IClipTrackItemRef> clipboard = Copy(ItemsOf(mFilm));
    const std::vector<Frames> cuts = Watch(clipboard);
    Executor()->Undo();
    ExpectSameCuts(Watch(clipboard), cuts, "undone");
    Executor()->Redo();
    ExpectSameCuts(Watch(clipboard), cuts, "done again");
}

// The first cut begins behind the end of its file. Its trim leaves what the file holds, so the second version draws in
// its speed curve.
TEST_F(CutsOnTheirFrames, WhenAnEditBetweenTwoVersionsOfOneLengthIsUndone)
{
    BeginFilm();
    const IMasterClipRef master = Import(MakePiece(0, 60));
    Lay(master, {.isBackwards = true, .curve = {Point(22, 22), Point(26, 30)}});
    Lay(master, {.in = 10, .out = 14, .isBackwards = true, .curve = {Point(10, 10), Point(14, 18)}});
    ReplaceMedia(master, MakePiece(0, 24));
    const std::vector<Frames> whole = Watch(mFilm);
    const ORX::UInt32 count = Executor()->GetUndoCount();
    for (const IClipTrackItemRef& item : ItemsOf(mFilm))
        Do(BE::ClipTrackItem::CreateTrimStartAction(item, ITrackItemRef(item)->GetStart() + TickTime(3.4)));
    const std::vector<Frames> trimmed = Watch(mFilm);

    ReplaceMedia(master, MakePiece(0, 24));
    ExpectSameFilm(mFilm, trimmed, "replaced");
    Grow(MediaOf(master), 36);
    ExpectSameFilm(mFilm, trimmed, "grown");
    const ORX::UInt32 trims = Executor()->GetUndoCount() - count;
    Executor()->Undo(trims);
    ExpectSameFilm(mFilm, whole, "undone");
    Executor()->Redo(trims);
    ExpectSameFilm(mFilm, trimmed, "done again");
}

TEST_F(CutsOnTheirFrames, WhenALinkIsUndoneThatIsOlderThanAVersionOfOneLength)
{
    BeginFilm();
    const IMasterClipRef master = Import(MakePiece(0, 40));
    for (const Cut& cut : kCuts) Lay(master, cut);
    const std::vector<Frames> film = Watch(mFilm);
    Link(master, Piece(0, 50));
    ReplaceMedia(master, MakePiece(0, 50));
    Executor()->Undo();
    ExpectSameFilm(mFilm, film, "undone");
    ExpectSameFilm(Reopen(), film, "opened again");
}

TEST_F(CutsOnTheirFrames, WhenTheyWereSlowedDownAfterTheirFileGrewBehindAVersionOfOneLength)
{
    BeginFilm();
    const IMasterClipRef master = Import(MakePiece(0, 30));
    Lay(master, {});
    const ORX::UInt32 oldCount = mCountBeforeLastCut;
    for (int i = 0; i < 2; ++i) ReplaceMedia(master, MakePiece(0, 33));
    Grow(MediaOf(master), 4);
    const IComponentParamRef curve = ItemsOf(mFilm)[0]->GetChildClip()->GetClip()->GetTimeRemapping()->GetSpeedParam();
    CurvePoint end;
    curve->GetKeyframeAtTime(TickTime(37.0), end);
    Do(IComponentParamEditorRef(curve)->CreateMoveKeyframeAction(end, TickTime(74.0), 0));
    const std::vector<Frames> film = Watch(mFilm);
    const ORX::UInt32 count = Executor()->GetUndoCount() - oldCount;
    Executor()->Undo(count);
    Executor()->Redo(count);
    ExpectSameFilm(mFilm, film, "done again");
}

// Seconds are coarser than ticks within the twelve hours of a still.
TEST_F(CutsOnTheirFrames, WhichAreTheFirstOnesOfPicturesThatReplaceAStill)
{
    BeginFilm();
    const IMasterClipRef master =
        Import(MakeMedia({.duration = TickTime(43200.0), .video = VideoFormat{.isStill = true}, .audio = kNone}));
    const ITrackItemRef item(TrackItemFactory::CreateClipTrackItem(master->CreateVideoChildClip(0), kFrameRate_VideoPAL,
                                                                   mHost.sourceFactory, 0));
    Do(ClipTrack::CreateAddItemAction(mFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0), item));
    ReplaceMedia(master, MakeMedia({.duration = TickTime(2.8), .audio = kNone}));
    const IClipRef cut = IClipTrackItemRef(item)->GetChildClip()->GetClip();
    EXPECT_TRUE(cut->GetTimeRemapping()->IsIdentity());
    EXPECT_EQ(cut->GetTimeTransform()->MapTime(kTime_Zero, false), kTime_Zero);
}

// Older edits go on where the cuts were, and never see what they play by then.
TEST_F(CutsOnTheirFrames, WhenALinkIsUndoneThatIsOlderThanWhatTheyPlay)
{
    const auto replaceInTurns = [](const IMasterClipRef& inMaster, const IMediaRef& inFile) {
        MediaFile sound = Piece(0, 60);
        sound.video = kNone;
        ReplaceMedia(inMaster, MakeMedia(sound));
        ReplaceMedia(inMaster, inFile);
    };
    const FootageChange changes[] = {replaceInTurns, std::bind_front(&CutsOnTheirFrames::MoveToAnotherMaster, this)};
    for (const double length : {60, 50}) // the second is that of the linked file
        for (const FootageChange& change : changes) {
            BeginFilm();
            const IMasterClipRef master = Import(MakePiece(0, 40));
            for (const Cut& cut : kCuts) Lay(master, cut);
            const std::vector<Frames> film = Watch(mFilm);
            const ORX::UInt32 oldCount = Executor()->GetUndoCount();
            Link(master, Piece(0, 50));
            ExpectSameFilm(mFilm, film, "linked");
            change(master, MakePiece(0, length));
            ExpectSameFilm(mFilm, film, "at once");
            const ORX::UInt32 count = Executor()->GetUndoCount() - oldCount; // another master clip is an edit, too
            Executor()->Undo(count);
            ExpectSameFilm(mFilm, film, "undone");
            Executor()->Redo(count);
            ExpectSameFilm(mFilm, film, "done again");
        }
}

TEST_F(CutsOnTheirFrames, AndOnTheirCamerasWhenTheyGetACopyOfTheirScene)
{
    using Master = const IMasterClipRef&;
    const std::function<void(Master, Master)> edits[] = {
        [](Master inScene, Master inCopy) {
            const ISequenceRef copy = MasterClipUtils::GetSequence(inCopy);
            inScene->RelinkClipSources(
                {{inScene->GetClip(kMediaType_Video, 0), copy}, {inScene->GetClip(kMediaType_Audio, 0), copy}},
                kTime_Zero, copy->GetEnd(), true, true);
        },
        [this](Master, Master inCopy) {
            for (const IClipTrackItemRef& item : ItemsOf(mFilm)) {
                IClipTrackItem::StreamMap streams;
                EXPECT_EQ(item->ReplaceMasterClip(inCopy, kTime_Zero, kTime_Zero, false, streams), 0);
            }
        }};
    for (const auto& edit : edits) {
        BeginFilm();
        const ISequenceRef film = mFilm;
        const IMasterClipRef scene = AddSequence();
        mFilm = MasterClipUtils::GetSequence(scene);
        Lay(Import(MakePiece(0, 60)), {.in = 0, .out = 60});
        mFilm = film;
        for (const Cut& cut : kCuts) Lay(scene, cut);
        for (ORX::SInt32 camera = 0; const IClipTrackItemRef& item : ItemsOf(film)) {
            const ISequenceContentRef content(item->GetChildClip()->GetClip()->GetContent());
            Do(content->CreateSetIsMulticamAction(true));
            Do(content->CreateSelectTrackIndexAction(++camera));
        }

        const IMasterClipRef copy = scene->Clone();
        Add(ProjectItemFactory::CreateClipProjectItem(copy));
        ExpectNoChange([&] { edit(scene, copy); });
        for (const IClipTrackItemRef& item : ItemsOf(film))
            EXPECT_EQ(ISequenceContentRef(item->GetChildClip()->GetClip()->GetContent())->GetSequence(),
                      MasterClipUtils::GetSequence(copy));
    }
}

} // namespace
} // namespace BE::Test
