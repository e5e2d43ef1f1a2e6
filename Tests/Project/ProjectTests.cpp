#include <random>

#include "BE/Core/DocumentResults.h"
#include "BE/Core/INotification.h"
#include "BE/Core/IPropertyActions.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Core/Serializeable.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Project/ICompileSettings.h"
#include "BE/Project/ProjectMessages.h"
#include "Core/Node.h"
#include "Core/Preferences.h"
#include "Project/ProjectFixture.h"
#include "Support/TestProgress.h"

namespace BE {
namespace {

using kelcore::UTF16String;
using ORX::ResultSucceeded;

std::string Replaced(std::string inText, std::string_view inOld, std::string_view inNew)
{
    return inText.replace(inText.find(inOld), inOld.size(), inNew);
}

struct Projects : ProjectFixture {
    // A comment pushes the version out of the sight of whoever chooses the reader.
    ORX::Result Load(std::string inText, bool inStreaming, IProjectRef& outProject)
    {
        if (!inStreaming) inText.insert(inText.find('\n') + 1, "<!--" + std::string(1024, ' ') + "-->");
        WriteWholeFile(mOtherPath, inText);
        return GetBackend()->LoadProject(mOtherPath, nullptr, outProject);
    }

    const UTF16String mPath = mFolder / u"film.ktproj", mOtherPath = mFolder / u"other.ktproj";
};

struct Ear final : ORX::IWeakReferenceCapable, ORX::Listener {
    ORX_BROKERED_OBJECT(Ear, ORX::IWeakReferenceCapable)
public:
    void OnMessage(const ORX::Message& inMessage) override
    {
        Note<ProjectNameChangedMessage>(inMessage, "name ");
        Note<ProjectDirtyMessage>(inMessage, "dirty ");
        Note<ProjectSettingsChangedMessage>(inMessage, "settings ");
    }
    template <class Message>
    void Note(const ORX::Message& inMessage, const char* inWord)
    {
        if (const auto* message = ORX::MessageAs<Message>(inMessage))
            heard += message->subject.Get() == proxy ? inWord : "? ";
    }

    const IProject* proxy = nullptr;
    std::string heard;
};

TEST_F(Projects, AreCleanOnlyInTheStateOfTheirFile)
{
    const auto ear = ORX::NewInstance<Ear>();
    ear->proxy = mProject.Get();
    ORX::StationUtils::AddListener(INotificationRef(mProject)->GetStationName(), ear.Get());
    EXPECT_FALSE(mProject->IsDirty());
    Add(NewBin(u"bin"));
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mOtherPath, false, nullptr)));
    EXPECT_TRUE(mProject->IsDirty());

    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    EXPECT_FALSE(mProject->IsDirty());
    EXPECT_EQ(Root()->GetName(), u"film.ktproj");
    DeliverAll();
    EXPECT_EQ(ear->heard, "dirty name dirty ");

    Executor()->Undo();
    EXPECT_TRUE(mProject->IsDirty());
    Executor()->Redo();
    EXPECT_FALSE(mProject->IsDirty());
    ORX::StationUtils::BroadcastMessage(kPreferencesChangedStation, PreferencesScratchDisksChangedMessage());
    EXPECT_TRUE(mProject->IsDirty());
}

TEST_F(Projects, ComeBackOnBothRoadsAndAsClones)
{
    Add(NewFile(u"a\tb"), Add(NewBin(u"<bin>")));
    Add(NewClip());
    mProject->SetWorkspaceDefinition("windows");
    mProject->GetProjectSettings()->SetVideoTimeDisplayInitial(kelmediatypes::kTimeDisplay_Frames); // or a load sets it
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    const std::string first = Saved();

    for (const bool isStreaming : {true, false}) {
        IProjectRef loaded;
        ASSERT_TRUE(ResultSucceeded(Load(first, isStreaming, loaded)));
        loaded->PostLoad(ORX::NewInstance<BE::Test::HostLoadSupport>(), nullptr);
        EXPECT_FALSE(loaded->IsDirty());
        EXPECT_EQ(NamesOf(loaded->GetRootItem()), NamesOf(Root()));
        EXPECT_EQ(loaded->GetObjectCount(), mProject->GetObjectCount());
        EXPECT_EQ(loaded->GetRootItem()->GetPath(), u"\\other.ktproj");
    }

    std::string cloned;
    EXPECT_TRUE(ResultSucceeded(GetBackend()->CloneProject(mProject, nullptr)->SaveToString(nullptr, cloned)));
    EXPECT_EQ(cloned, first);
    EXPECT_FALSE(GetBackend()->CloneProject(mProject, ORX::NewInstance<BE::Test::TestProgress>(1)));
}

TEST_F(Projects, ACancelledSaveChangesNothing)
{
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, false, nullptr)));
    const std::string old = ReadWholeFile(mPath);
    Add(NewClip());
    for (int step = 1;; ++step) {
        const auto progress = ORX::NewInstance<BE::Test::TestProgress>(step);
        const ORX::Result result = mProject->Save(mPath, true, progress);
        ASSERT_EQ(progress->openStages, 0);
        if (ResultSucceeded(result)) break;
        ASSERT_EQ(result, kResult_OperationCanceled);
        ASSERT_EQ(ReadWholeFile(mPath), old);
        ASSERT_TRUE(mProject->IsDirty() && mProject->GetPath() == u"Film");
    }
    EXPECT_EQ(std::ranges::distance(std::filesystem::directory_iterator(ORX::NativePath(mFolder.GetPath()))), 1);
}

TEST_F(Projects, DamagedFilesAreRefusedOrMended)
{
    const auto referenceTo = [](const ORX::ORXUnknownRef& item) {
        return "ObjectURef=\"" + IUniqueSerializeableRef(item)->GetUniqueID().AsUTF8String();
    };
    const IProjectItemRef a = Add(NewBin(u"a")), x = Add(NewFile(u"x"), a);
    const IProjectItemRef y = Add(NewFile(u"y"), Add(NewBin(u"b")));
    const std::string good = Saved();
    const std::pair<std::string, ORX::Result> refused[] = {
        {Replaced(good, "Version=\"23\"", "Version=\"24\""), kResult_ObjectTooNew},
        {Replaced(good, "Version=\"23\"", "Version=\"14\""), kResult_ObjectTooOld},
        {Replaced(good, referenceTo(x), referenceTo(a)), kResult_BadObjectData},
        {Replaced(good, referenceTo(x), referenceTo(Root())), kResult_BadObjectData},
        {Replaced(good, "<RootProjectItem ObjectURef", "<Nothing ObjectURef"), kResult_BadObjectData},
    };
    for (const bool isStreaming : {true, false}) {
        IProjectRef loaded;
        for (const auto& [text, result] : refused) EXPECT_EQ(Load(text, isStreaming, loaded), result);
        EXPECT_FALSE(loaded);

        ASSERT_TRUE(ResultSucceeded(Load(Replaced(good, referenceTo(y), referenceTo(x)), isStreaming, loaded)));
        EXPECT_THAT(NamesOf(loaded->GetRootItem()), testing::AnyOf("a(x) b()", "a() b(x)"));
    }
}

TEST_F(Projects, CutFilesNeverLoadAndSpoiltOnesDoNoHarm)
{
    Add(NewClip(), Add(NewBin(u"bin")));
    const std::string good = Saved();
    IProjectRef loaded;
    for (std::size_t size = good.rfind('>'); size > 60; size -= size + 500 > good.size() ? 1 : 53)
        ASSERT_FALSE(ResultSucceeded(Load(good.substr(0, size), true, loaded))) << size;
    EXPECT_FALSE(loaded);

    std::mt19937 random(3);
    for (int i = 0; i < 200; ++i) {
        std::string spoilt = good;
        spoilt[spoilt.find("Ref=\"", random() % spoilt.rfind("Ref=\"")) + 5] = char('1' + random() % 9);
        if (i % 4 < 2) spoilt[60 + random() % (spoilt.size() - 60)] = char(random());
        EXPECT_NO_THROW(Load(spoilt, i % 2, loaded));
    }
}

TEST_F(Projects, UndoOfNewSettingsBringsBackThePreviewFormat)
{
    const ICompileSettingsRef preview = mProject->GetCompileSettings(kCompileSettingsType_VideoPreview);
    preview->SetCompilerFourCC(MakeFourCC("HOST"));
    mProject->SetCompileSettings(kCompileSettingsType_VideoPreview, preview);
    const std::string before = Saved();

    const IProjectSettingsRef settings = mProject->CopyProjectSettings();
    settings->GetVideoCompileSettings()->SetVideoFileTypeFourCC(MakeFourCC("NEW!"));
    Executor()->ExecuteAction(mProject->CreateSetProjectSettingsAction(settings));
    EXPECT_EQ(mProject->GetCompileSettings(kCompileSettingsType_VideoPreview)->GetCompilerFourCC(), MakeFourCC("NEW!"));
    Executor()->Undo();
    EXPECT_EQ(Saved(), before);
}

TEST_F(Projects, CarryTheirScratchDisksThroughThePreferences)
{
    const IPropertiesRef preferences(GetBackend());
    SerializeableValue<UTF16String> folder(u"/fast");
    preferences->SetValue(kPrefsScratchDisksFirstVideoPreviewFolder, folder, true);
    ASSERT_TRUE(ResultSucceeded(mProject->Save(mPath, true, nullptr)));
    preferences->RemoveProperty(kPrefsScratchDisksFirstVideoPreviewFolder);

    IProjectRef loaded;
    ASSERT_TRUE(ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, loaded)));
    EXPECT_TRUE(preferences->GetValue(kPrefsScratchDisksFirstVideoPreviewFolder, folder));
    EXPECT_EQ(folder.GetValue(), u"/fast");
}

TEST_F(Projects, EndWithTheirProxy)
{
    const IProjectItemRef kept = Add(NewFile(u"kept"));
    std::vector<ORX::WeakReference> mortals;
    for (const bool isDeleted : {false, true}) {
        const IProjectItemRef clip = Add(NewClip());
        const INodeRef masterClip(IClipProjectItemRef(clip)->GetMasterClip());
        masterClip->GetNodeID();
        mortals.push_back(ORX::IWeakReferenceCapableRef(masterClip)->GetWeakReference());
        if (isDeleted) Delete({clip});
    }
    mortals.push_back(dynamic_cast<ORX::IWeakReferenceCapable&>(*INodePrivateRef(kept)->GetRoot()).GetWeakReference());
    Executor()->ExecuteAction(mProject->CreateSetProjectSettingsAction(mProject->CopyProjectSettings()));
    Executor()->ExecuteAction(IPropertyActionsRef(mProject)->CreateSetPropertyAction(Key("a"), SerializeableValue(1)));

    Close();
    for (const ORX::WeakReference& each : mortals) EXPECT_FALSE(ORX::LockedWeakReference(each));
    EXPECT_FALSE(kept->GetParent() || INodePrivateRef(kept)->GetRoot());
}

} // namespace
} // namespace BE
