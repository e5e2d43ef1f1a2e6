// When a save answers success, the file opens and holds all that the project holds; otherwise the old file stays.
#include <future>

#include "AR/AudioProcessor.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IAudioComponentParamPrivate.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/DocumentResults.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/SerializeableValue.h"
#include "Clip/ClipSources.h"
#include "Component/VideoFilterComponent.h"
#include "Project/ProjectFixture.h"
#include "Support/AudioEffects.h"
#include "Support/DocumentTexts.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using ORX::ResultSucceeded;

struct SavedWork : ProjectFixture {
    static IClipTrackItemRef ClipAt(const ISequenceRef& inSequence, double inTime = 0)
    {
        const IClipTrackRef track = inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0);
        return IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, kelmediatypes::TickTime(inTime)));
    }
    static IClipTrackItemRef ClipAt(const IProjectItemRef& inSequence, double inTime = 0)
    {
        return ClipAt(SequenceOf(inSequence), inTime);
    }
    static ISequenceRef NestedAt(const IProjectItemRef& inSequence, double inTime = 0)
    {
        return GetSequenceOf(ClipAt(inSequence, inTime)->GetChildClip()->GetClip()->GetContent());
    }

    IProjectRef Open(const std::string& inText, Road inRoad = Road::kStream)
    {
        WriteWholeFile(mOtherPath, ForRoad(inText, inRoad));
        IProjectRef project;
        EXPECT_TRUE(ResultSucceeded(GetBackend()->LoadProject(mOtherPath, nullptr, project)));
        mHost.PostLoad(project);
        return project;
    }
};

// A copy of a project has the IDs of the project. From it comes the scene as it was yesterday.
TEST_F(SavedWork, KeepsWhatComesFromACopyOfTheProject)
{
    const IProjectItemRef film = Add(NewSequence()), scene = Add(NewSequence());
    Lay(Add(NewClip()), scene, 0);
    const IProjectRef yesterday = Open(Saved());
    Lay(Add(NewClip()), scene, 10);
    Lay(scene, film, 0);
    Lay(ItemsOf(yesterday->GetRootItem())[1], film, 20);
    ASSERT_EQ(NestedAt(film, 0)->GetEnd().ToSeconds(), 20);
    ASSERT_EQ(NestedAt(film, 20)->GetEnd().ToSeconds(), 10);

    for (const Road road : kBothRoads) {
        const IProjectRef loaded = Open(Saved(), road);
        const IProjectItemRef loadedFilm = ItemsOf(loaded->GetRootItem())[0];
        EXPECT_EQ(NestedAt(loadedFilm, 0)->GetEnd().ToSeconds(), 20);
        EXPECT_EQ(NestedAt(loadedFilm, 20)->GetEnd().ToSeconds(), 10);
    }
}

// A scene that comes inside another one brings along its number of the project that it was made in.
TEST_F(SavedWork, GivesNumbersToTheSequencesOfTheBinsFirst)
{
    IProjectRef other = MakeProject(u"Other");
    AddToProject(other, NewSequence());
    const IProjectItemRef scene = AddToProject(other, NewSequence());
    const IProjectItemRef film = Add(NewSequence()), own = Add(NewSequence());
    ASSERT_EQ(SequenceOf(own)->GetID(), SequenceOf(scene)->GetID());
    for (const IProjectItemRef& each : {own, scene}) {
        Lay(NewClip(), each, 0);
        AddStockEffects(ClipAt(each));
        const IComponentChainRef effects = IComponentOwnerRef(ClipAt(each))->GetComponentChain();
        VideoFilterComponentRef(effects->GetComponent(1))->SetSequence(SequenceOf(each), false);
    }
    Lay(scene, film, 0);

    const IProjectRef loaded = Open(Saved());
    const auto items = ItemsOf(loaded->GetRootItem());
    const ISequenceRef loadedScene = NestedAt(items[0]);
    EXPECT_EQ(loaded->FindSequence(SequenceOf(own)->GetID()), SequenceOf(items[1]));
    EXPECT_EQ(loaded->FindSequence(loadedScene->GetID()), loadedScene);
    for (const ISequenceRef& sequence : {SequenceOf(items[1]), loadedScene}) {
        const IComponentChainRef effects = IComponentOwnerRef(ClipAt(sequence))->GetComponentChain();
        const VideoFilterComponentRef effect(effects->GetComponent(0));
        EXPECT_EQ(effect->GetSequence(), sequence);
    }
    CloseProject(other);
}

TEST_F(SavedWork, RefusesASequenceInItself)
{
    const IProjectItemRef inner = Add(NewSequence()), outer = Add(NewSequence()), shot = Add(NewClip());
    Lay(shot, inner, 0);
    Lay(inner, outer, 0);
    const std::string before = Saved();
    const auto makeChild = [](const IProjectItemRef& item) { return MasterClipOf(item)->CreateVideoChildClip(0); };
    for (const IProjectItemRef& each : {inner, outer}) {
        EXPECT_ANY_THROW(Lay(each, inner, 10));
        EXPECT_ANY_THROW(Executor()->ExecuteAction(ClipAt(inner)->CreateSetChildClipAction(makeChild(each))));
        IClipTrackItem::StreamMap streams;
        EXPECT_ANY_THROW(ClipAt(inner)->ReplaceMasterClip(MasterClipOf(each), {}, {}, false, streams));
        const IContentRef scene = MasterClipOf(each)->GetClip(kMediaType_Audio, 0)->GetContent();
        const IAudioClipRef sound(MasterClipOf(shot)->GetClip(kMediaType_Audio, 0));
        EXPECT_ANY_THROW(Executor()->ExecuteAction(sound->CreateAssignSecondaryContentAction(scene, 0, 0)));
    }
    EXPECT_EQ(Saved(), before);

    // However it came in, it must not reach the file.
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    const std::string good = ReadWholeFile(mPath);
    ClipAt(inner)->SetChildClip(makeChild(outer));
    EXPECT_FALSE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    EXPECT_TRUE(ReadWholeFile(mPath) == good);
    ClipAt(inner)->SetChildClip(makeChild(Add(NewClip()))); // or neither would ever end
}

// A save would answer success, and the file would not open, or lack a clip.
TEST_F(SavedWork, IsNoFileThatCannotBeReadWhole)
{
    const IProjectItemRef scene = Add(NewSequence()), clip = Add(NewClip());
    for (const double start : {0, 10, 20}) Lay(clip, scene, start);
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    const std::string good = ReadWholeFile(mPath);
    const ITrackItemRef first(ClipAt(scene));
    for (const double start : {10, 15}) { // where the next one starts, and behind its own end
        EXPECT_ANY_THROW(Executor()->ExecuteAction(first->CreateSetStartAction(kelmediatypes::TickTime(start))));
    }

    using kelmediatypes::kTime_Invalid, kelmediatypes::TickTime;
    for (const auto& [start, end] : {std::pair(TickTime(), kTime_Invalid),
                                     {kTime_Invalid, TickTime()},
                                     {TickTime(-1.0), TickTime(2.0)},
                                     {TickTime(2.0), TickTime(1.0)}})
        EXPECT_ANY_THROW(Executor()->ExecuteAction(MasterClipOf(clip)->CreateSetBoundariesAction(start, end)));
    EXPECT_ANY_THROW(IPropertiesRef(clip)->SetValue({}, SerializeableValue(1), true));
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    EXPECT_TRUE(ReadWholeFile(mPath) == good);

    const IProjectItemRef otherScene = Add(NewSequence());
    Lay(clip, otherScene, 0);
    const ITrackItemSelectionRef strangers = TrackItemSelectionFactory::CreateSelection();
    strangers->AddItems({first, ITrackItemRef(ClipAt(otherScene))});
    EXPECT_ANY_THROW(SequenceOf(scene)->CreateLinkItemsAction(ITrackItemGroupRef(strangers)));
    EXPECT_ANY_THROW(SequenceOf(scene)->CreateGroupItemsAction(ITrackItemGroupRef(strangers)));

    const IComponentChainEditorRef effects(IComponentOwnerRef(first)->GetComponentChain());
    const IComponentRef effect = IntrinsicEffects::CreateOpacity();
    Executor()->ExecuteAction(effects->CreateAppendAction(effect));
    EXPECT_ANY_THROW(Executor()->ExecuteAction(effects->CreateAppendAction(effect)));

    const IComponentRef volume =
        mHost.AddEffect(MixOf(SequenceOf(scene))->GetMasterTrack(), ORX::NewInstance<VolumeFilter>());
    const IComponentParamRef bypass = volume->GetParam(0), gain = volume->GetParam(1);
    EXPECT_ANY_THROW(effect->SetParams({effect->GetParam(0), nullptr}));
    using Params = std::vector<IComponentParamRef>;
    for (const Params& odd : {Params(), {bypass}, {gain, bypass}, {bypass, effect->GetParam(0)}})
        EXPECT_ANY_THROW(volume->SetParams(odd));
}

// These three have no undo, so the history cannot tell of them.
TEST_F(SavedWork, IsOutOfDateOnceFootageWasReplaced)
{
    using namespace kelmediatypes;
    const IProjectItemRef scene = Add(NewSequence()), binned = Add(NewClip()), loose = NewClip();
    for (const IProjectItemRef& item : {binned, loose}) {
        Lay(item, scene, 0);
        const IMasterClipRef master = MasterClipOf(item);
        const auto replaceMedia = [&] {
            master->ReplaceMedia({MakeMedia()}, kTimeDisplay_25Timecode, kFrameRate_VideoPAL, kFrameRate_Audio48000,
                                 false);
        };
        const auto relink = [&] {
            ClipSourceMap sources;
            for (ORX::UInt32 i = 0; i < master->GetClipCount(kMediaType_Any); ++i)
                sources[master->GetClip(kMediaType_Any, i)] = MakeMedia();
            master->RelinkClipSources(sources, {}, TickTime(10.0), true, true);
        };
        const auto replaceMasterClip = [&] {
            IClipTrackItem::StreamMap streams;
            ClipAt(scene)->ReplaceMasterClip(MasterClipOf(NewClip()), {}, {}, false, streams);
        };
        for (const std::function<void()>& replace :
             {std::function<void()>(replaceMedia), {relink}, {replaceMasterClip}}) {
            ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
            ASSERT_FALSE(mProject->IsDirty());
            replace();
            EXPECT_TRUE(mProject->IsDirty());
        }
    }
}

// Nor have moves of the mixer, of whatever it consists.
TEST_F(SavedWork, IsOutOfDateOnceAControlWasMoved)
{
    const MixPlan plan{.tracks = {{.clips = {{.start = 0, .end = 4800, .volume = 1.0f}}, .sends = {{0, true, 0.5f}}}},
                       .submixes = {{.volume = 1.0f}}};
    const ISequenceRef film = mHost.Build(plan);
    mHost.document->Remove(INodePrivateRef(film));
    Add(ProjectItemFactory::CreateClipProjectItem(MasterClipFactory::CreateMasterClip(film, nullptr)));
    const auto isSaved = [&] {
        DeliverAll();
        return !mProject->IsDirty();
    };
    const auto save = [&] { ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)) && isSaved()); };
    save();
    mHost.Hear(film, 0, 4800, {.isIsolated = false});
    EXPECT_TRUE(isSaved());

    NodeSet nodes;
    INodePrivateRef(film)->CollectSubtree(false, nodes);
    std::set<std::string> names;
    for (const INodePrivateRef& node : nodes) {
        const AR::IRenderableAudioComponentParamRef param(node);
        if (!param) continue;
        const IComponentParamRef shown(node);
        const MF::IControlRef control(node);
        SCOPED_TRACE(*names.insert(ORX::MakeStdString(shown->GetName())).first);
        float value = 0;
        const auto move = [&] {
            value = value == 0.25f ? 0.0f : 0.25f;
            if (shown->GetType() == MF::ParamType<bool>::kCode)
                control->SetControlValue(MF::ParamValue<bool>(value > 0));
            else
                control->SetControlValue(MF::ParamValue<float>(value));
        };
        const ORX::ObjectPtr<MF::KeyframeBase> keyframe = shown->GetStartKeyframe();
        const auto play = [&] { param->GetRenderKeyframe({}, nullptr, keyframe.get()); };

        save();
        control->CommitControlValue();
        EXPECT_TRUE(isSaved()); // it was only touched
        move();
        control->CommitControlValue();
        EXPECT_TRUE(mProject->IsDirty());
        save();
        move();
        std::async(std::launch::async, [&] { control->CommitControlValue(); }).get();
        EXPECT_FALSE(isSaved());
        save();

        param->PrepareRender(512, kStudioRate, false);
        play();
        move();
        play();
        control->CommitControlValue();
        EXPECT_TRUE(mProject->IsDirty());
        save();
        param->EndRender();
        EXPECT_TRUE(isSaved());

        IComponentParamPrivateRef(node)->AddKeyframe(*keyframe, false);
        for (const ORX::UInt32 mode : {kAutomationMode_Read, kAutomationMode_Off}) {
            IAudioComponentParamPrivateRef(node)->SetAutomationMode(mode);
            move();
            control->CommitControlValue();
            EXPECT_EQ(isSaved(), mode == kAutomationMode_Read); // which hears the keyframe alone
        }
    }
    EXPECT_GE(names.size(), 4u);
}

// As Hosting/Projects.md tells it. The project that was loaded for it is gone before the save.
TEST_F(SavedWork, HoldsWhatWasImported)
{
    const IProjectItemRef scene = Add(NewSequence());
    Lay(Add(NewClip()), scene, 0);
    WriteWholeFile(mOtherPath, Saved());
    IProjectRef source;
    ASSERT_TRUE(ResultSucceeded(GetBackend()->LoadProject(mOtherPath, nullptr, source)));
    const auto support = ORX::NewInstance<HostLoadSupport>();
    support->loadMode = kLoadMode_NewAudioIDs;
    support->sourceFactory = mHost.sourceFactory;
    source->PostLoad(support, nullptr);
    const auto imported = ItemsOf(source->GetRootItem());
    IExecutorRef(source)->ExecuteAction(source->CreateDeleteProjectItemsAction(Select(imported), false));
    for (const IProjectItemRef& item : imported) Add(item);
    CloseProject(source);

    const IProjectRef loaded = Open(Saved());
    const auto items = ItemsOf(loaded->GetRootItem());
    ASSERT_EQ(items.size(), 4u);
    for (const std::size_t i : {0, 2}) {
        EXPECT_EQ(SequenceOf(items[i])->GetEnd().ToSeconds(), 10);
        EXPECT_EQ(loaded->FindSequence(SequenceOf(items[i])->GetID()), SequenceOf(items[i]));
    }
}

// Each costs itself alone, with a line in the log.
TEST_F(SavedWork, OpensWithoutItsDamagedParts)
{
    const IProjectItemRef scene = Add(NewSequence()), clip = Add(NewClip());
    for (const double start : {0, 10, 20}) Lay(clip, scene, start);
    AddStockEffects(ClipAt(scene));
    const std::string good = Saved(), item = "(<VideoClipTrackItem ObjectID[^]*?";
    const std::string clipID = IUniqueSerializeableRef(MasterClipOf(clip))->GetUniqueID().AsUTF8String();
    const std::string chain = "<VideoComponentChain ObjectID=\"";
    const std::string picturesChain = std::to_string(std::stoi(good.substr(good.find(chain) + chain.size())));
    const struct {
        const char* what;
        std::string text;
        double clips = 2;
    } cases[] = {
        {"nothing", good, 3},
        {"zeros behind the end", good + std::string(5000, '\0'), 3},
        {"clips that end before they start", Rewrite(good, item + "<End>)[0-9]+", "$1-1"), 0},
        {"a lost reference in a list",
         Rewrite(good, "<TrackItem Index=\"1\" ObjectRef=\"[0-9]+\"", "<TrackItem Index=\"1\" ObjectRef=\"99999\"")},
        {"an item of a bin without its clip",
         Rewrite(good, "(<ClipProjectItem [^>]*>\\s*<MasterClip ObjectURef=)\"" + clipID,
                 "$1\"00000000-0000-0000-0000-000000000001"),
         3},
        {"half a boundary", WithValue(good, "StartBoundary", "0"), 3},
        {"a sound track with the effects of a clip",
         Rewrite(good, "(<AudioMixTrack ObjectID[^]*?<Components ObjectRef=)\"[0-9]+\"", "$1\"" + picturesChain + '"'),
         3},
        {"sound without its rate", Rewrite(good, "(<AudioTrackGroup ObjectID[^]*?<FrameRate>)[0-9]+", "$1-1"), 3},
        {"tracks without their rate", Rewrite(good, "(<AudioMixTrack ObjectID[^]*?<FrameRate>)[0-9]+", "$1-1"), 3},
        {"effects without their rate", Rewrite(good, "(<AudioComponentChain ObjectID[^]*?<FrameRate>)[0-9]+", "$1-1"),
         3},
        {"clips without their cuts", Rewrite(good, item + "<SubClip ObjectRef=)\"[0-9]+\"", "$1\"99999\""), 0},
    };
    for (const auto& [what, text, clips] : cases)
        for (const Road road : kBothRoads) {
            SCOPED_TRACE(std::string(what) + (road == Road::kStream ? ", streamed" : ", parsed"));
            const IProjectRef loaded = Open(text, road);
            const ISequenceRef sequence = SequenceOf(ItemsOf(loaded->GetRootItem())[0]);
            const IClipTrackRef track = sequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0);
            IClipTrack::ItemList items;
            track->GetItems(kTrackItemType_Clip, items);
            EXPECT_EQ(std::ranges::count(items, kTrackItemType_Clip, &ITrackItem::GetType), clips);
            mHost.Hear(sequence->CreateCopy(), 0, 10);
            TextOf(loaded);
        }
}

// The next save would lose them for good. A host that fails costs nothing.
TEST_F(SavedWork, TellsThatItOpensWithoutItsDamagedParts)
{
    const IProjectItemRef scene = Add(NewSequence()), clip = Add(NewClip());
    Lay(clip, scene, 0);
    AddStockEffects(ClipAt(scene));
    const std::string good = Saved();
    const auto load = [&](const std::string& text, Road road) {
        WriteWholeFile(mOtherPath, ForRoad(text, road));
        IProjectRef loaded;
        return GetBackend()->LoadProject(mOtherPath, nullptr, loaded);
    };
    const std::pair<const char*, const char*> damages[] = {
        {"(<VideoClipTrackItem ObjectID[^]*?<End>)[0-9]+", "$1-1"},
        {"(<VideoClipTrack [^>]*ClassID=\").{4}", "$1ffff"},
        {"(<TrackItem Index=\"0\" )ObjectRef=\"[0-9]+", "$1ObjectRef=\"99999"},
    };
    for (const Road road : kBothRoads) {
        SCOPED_TRACE(road == Road::kStream ? "streamed" : "parsed");
        for (const auto& [before, after] : damages)
            EXPECT_EQ(load(Rewrite(good, before, after), road), kResult_OpenWithoutDamagedParts) << before;
        EXPECT_EQ(load(good, road), 0);
        const HostFailure failure;
        EXPECT_EQ(load(good, road), 0);
    }
    for (const char* const damagedItem : {"<TrackItem Index=\"0\" Objec-Ref", "<TrackIte- Index=\"0\" ObjectRef"})
        EXPECT_EQ(load(Rewrite(good, "<TrackItem Index=\"0\" ObjectRef", damagedItem), Road::kStream),
                  kResult_OpenWithoutDamagedParts);
}

TEST_F(SavedWork, IsNoHalfOfAnEdit)
{
    struct SavingProgress final : IProgress {
        ORX_OBJECT(SavingProgress, IProgress)
    public:
        explicit SavingProgress(std::function<void()> inSave) : save(std::move(inSave)) {}
        void Begin(ORX::UInt64, ORX::UInt64) override {}
        bool Step(ORX::UInt64) override
        {
            if (save) std::exchange(save, nullptr)();
            return false;
        }
        void End() override {}
        std::function<void()> save;
    };
    const ICompoundActionRef edit = CreateCompoundAction();
    for (const IProjectItemRef& item : {NewClip(), NewClip()})
        edit->AddAction(mProject->CreateAddProjectItemsAction(Select({item}), Root()));
    edit->SetProgress(ORX::NewInstance<SavingProgress>([&] { mProject->Save(mPath, true, nullptr); }));
    Executor()->ExecuteAction(IActionRef(edit));
    Executor()->Undo();
    EXPECT_TRUE(mProject->IsDirty());
}

// What they told last is saved again.
TEST_F(SavedWork, OutlivesHostsAndPluginsThatFail)
{
    const IProjectRef project = mHost.MakeRichProject();
    const std::string before = TextOf(project);
    const HostFailure failure;
    EXPECT_TRUE(TextOf(project) == before);
    for (const Road road : kBothRoads) EXPECT_TRUE(TextOf(Open(before, road)) == before);
}

struct HostObject final : StoredObject {
    ORX_OBJECT(HostObject, StoredObject)
public:
    explicit HostObject(const char* inKey) : key(ORX::ImmutableString::CreateDynamic(std::string_view(inKey))) {}
    void Serialize(Archive& ar) override
    {
        ar.Ref("Footage", footage);
        ar.Value(key, value);
    }
    const StoredClass& GetStoredClass() const override
    {
        static constexpr StoredClass kClass{kBinProjectItemClassID, "HostObject", 1};
        return kClass;
    }
    ORX::ORXUnknownRef footage;
    const ORX::ImmutableString key;
    kelcore::UTF16String value;
};

// It may also refer to what is in the project, although no load can bring that back.
TEST_F(SavedWork, OfAHostMayHaveAnyKeys)
{
    const IProjectItemRef clip = Add(NewClip());
    for (const char* const key : {"CameraA", "Kamera_\u00c4.1", "Camera A", "a/b", "2nd", "a&b", "<a>", "_.a"}) {
        SCOPED_TRACE(key);
        const auto object = ORX::NewInstance<HostObject>(key);
        object->footage = MasterClipOf(clip);
        object->value = u"kept";
        IPropertiesRef(Root())->SetObject(Key("Host"), ORX::ORXUnknownRef(object), true);
        for (const Road road : kBothRoads) {
            object->value.clear();
            ORX::ORXUnknownRef read(object);
            const IProjectRef loaded = Open(Saved(), road);
            EXPECT_TRUE(IPropertiesRef(loaded->GetRootItem())->GetObject(Key("Host"), read));
            EXPECT_EQ(object->value, u"kept");
        }
    }
}

} // namespace
} // namespace BE::Test
