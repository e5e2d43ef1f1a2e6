/*
 * Checks how a disc's menus, items and chapter points are found, retired, cloned and copied, and
 * how a whole disc survives being saved and loaded. The first tests build small trees by hand. The
 * later ones share a fixture with a linked disc, turn it into XML, often alter that text to look
 * damaged or older, and load it again. A loaded disc is mostly judged by saving it once more and
 * comparing the two texts, on both roads where the way of reading could matter.
 */
#include <gmock/gmock.h>

#include "BE/Backend.h"
#include "BE/Clip/ClipMessages.h"
#include "BE/Core/INotification.h"
#include "BE/DVD/DVDMessages.h"
#include "BE/DVD/IDVDPrivate.h"
#include "BE/Marker/IDVDMarker.h"
#include "Core/PostProcessContext.h"
#include "DiscTest.h"
#include "Support/TemporaryFolder.h"

namespace BE::Test {
namespace {

using namespace DVDMarkerTypes;
using testing::ElementsAre;
using Discs = DiscTest;

IDVDChapterPointRef AddPoint(const IDVDChapterPointsRef& inPoints, UInt32 inType, double inSeconds)
{
    const IDVDChapterPointRef point = DVDFactory::CreateDVDChapterPoint();
    point->SetType(inType);
    point->SetTime(TickTime(inSeconds));
    inPoints->AddChapterPoint(point);
    return point;
}

TEST_F(Discs, CountMenusByTypeAndKeepACurrentOne)
{
    const IDVDMenuRef first = AddMenu(mTree), sub = AddMenu(mTree, {.type = kDVDMenuType_Sub}), last = AddMenu(mTree);
    // The number counts menus of the asked type only: main menu 1 is the last one added, though it
    // is third in the tree. With kDVDMenuType_Any the same number gives the sub-menu.
    EXPECT_EQ(mTree->GetMenu(1, kDVDMenuType_Main), last);
    EXPECT_EQ(mTree->GetMenu(1, kDVDMenuType_Any), sub);
    EXPECT_TRUE(mTree->SetCurrentMenu(1, kDVDMenuType_Main));
    EXPECT_FALSE(mTree->SetCurrentMenu(1, kDVDMenuType_Sub));
    mTree->RemoveMenu(last);
    EXPECT_EQ(mTree->GetCurrentMenu(), first);
    mTree->SetCurrentMenu(0, kDVDMenuType_Sub);
    mTree->RemoveMenu(sub);
    EXPECT_EQ(mTree->GetCurrentMenu(), first);

    const IRetireClassRef tree(mTree);
    // The tree is not retired yet, so this Unretire must change nothing. If it counted down to -1,
    // the Retire after it would end at 0 instead of 1.
    tree->Unretire();
    tree->Retire();
    EXPECT_EQ(DataOf(first).retiredCount, 1);
}

TEST_F(Discs, FindChapterPointsByTypeAndTime)
{
    const IDVDChapterPointsRef points = DVDFactory::CreateDVDChapterPoints(),
                               other = DVDFactory::CreateDVDChapterPoints();
    const auto scene = AddPoint(points, kDVDMarkerType_Scene, 1), stop = AddPoint(points, kDVDMarkerType_StopPoint, 2),
               strange = AddPoint(points, 7, 3), lastScene = AddPoint(points, kDVDMarkerType_Scene, 4);
    // Both searches leave out the given time itself: after 1.0 the next scene is the one at 4, and
    // before 1.0 there is nothing.
    EXPECT_EQ(points->GetNextChapterPoint(TickTime(1.0), kDVDMarkerType_Scene), lastScene);
    EXPECT_EQ(points->GetNextChapterPoint(TickTime(2.0), kDVDMarkerType_Any), strange);
    EXPECT_EQ(points->GetPreviousChapterPoint(TickTime(3.0), kDVDMarkerType_Any), stop);
    EXPECT_EQ(points->GetPreviousChapterPoint(TickTime(9.0), kDVDMarkerType_Scene), lastScene);
    EXPECT_FALSE(points->GetPreviousChapterPoint(TickTime(1.0), kDVDMarkerType_Any));

    // The type changes while the point is already in the list, so the numbers within a type have
    // to follow: scene 0 is now the point at 4.
    scene->SetType(kDVDMarkerType_MainMenu);
    points->MoveChapterPoint(scene, other);
    EXPECT_EQ(points->GetChapterPoint(0, kDVDMarkerType_Scene), lastScene);
    EXPECT_EQ(other->GetChapterPoint(0, kDVDMarkerType_MainMenu), scene);
}

TEST_F(Discs, FindButtonsThatOverlapEvenOffTheScreen)
{
    const IDVDMenuRef menu = AddMenu(mTree);
    // Reaches from -10 to 10 across. The next four must not count against it: a text, an inactive
    // button, one without data and one that starts at 11.
    const auto a = AddItem(menu, DVDFactory::CreateDVDButton(), {-10, 0, 10, 10});
    AddItem(menu, DVDFactory::CreateDVDTextItem(), {0, 0, 50, 50});
    DataOf(AddItem(menu, DVDFactory::CreateDVDButton(), {0, 0, 50, 50})).state.isActive = false;
    menu->AddItem(IDVDMenuItemRef(DVDFactory::CreateDVDButton())); // without data
    AddItem(menu, DVDFactory::CreateDVDButton(), {11, 0, 20, 5});
    EXPECT_FALSE(mTree->HasOverlappingButtons());

    // b lies inside a, while c meets a only at the corner 10,10, which is enough to overlap. The
    // expected list puts a last, although it was added first.
    const auto b = AddItem(menu, DVDFactory::CreateDVDButton(), {0, 2, 3, 3}),
               c = AddItem(menu, DVDFactory::CreateDVDButton(), {10, 10, 20, 20});
    std::vector<IDVDMenuItemRef> buttons;
    EXPECT_TRUE(menu->GetOverlappingButtons(buttons));
    EXPECT_THAT(buttons, ElementsAre(b, c, a));
}

TEST_F(Discs, TellTheKindOfAButtonByItsLink)
{
    const IDVDMenuRef menu = AddMenu(mTree);
    // Type, subtype and expected kind. The type decides first: subtype 4 gives 6 under type 1 but
    // 2 under type 2. Subtypes 0 and 9 under type 1 both give 4, at items 4 and 7, so item 7 is
    // number 1 of that kind.
    const UInt32 kCases[][3] = {{1, 4, 6}, {1, 5, 5}, {1, 6, 7}, {1, 7, 8}, {1, 0, 4}, {0, 0, 3}, {2, 4, 2}, {1, 9, 4}};
    for (const auto& [type, subType, kind] : kCases) {
        const IDVDMenuItemRef button = AddItem(menu, DVDFactory::CreateDVDButton());
        DataOf(button).SetLink({LinkType(type), LinkSubType(subType), {}});
        EXPECT_EQ(button->GetItemType(), kind);
    }
    EXPECT_EQ(menu->GetItemOfType(4, 1), menu->GetItem(7));
    EXPECT_EQ(menu->GetIndexWithinType(7), 1u);
}

TEST_F(Discs, RetireTheDataOfAButtonTwiceAndOfOtherItemsOnce)
{
    const IDVDMenuRef menu = AddMenu(mTree);
    for (const auto& [item, count] : {std::pair{AddItem(menu, DVDFactory::CreateDVDButton()), 2},
                                      {AddItem(menu, DVDFactory::CreateDVDImageItem()), 1}}) {
        IRetireClassRef(item)->Retire();
        EXPECT_EQ(DataOf(item).retiredCount, count);
        // For the image item the second Unretire has no Retire left to take back, and the count
        // must still end at 0.
        for (int i = 0; i < 2; ++i) IRetireClassRef(item)->Unretire();
        EXPECT_EQ(DataOf(item).retiredCount, 0);
    }
}

TEST_F(Discs, CloneMenusAndCopyWhatTheModeSays)
{
    const IDVDMenuRef menu = AddMenu(mTree);
    for (const ORX::ORXUnknownRef& item :
         {ORX::ORXUnknownRef(DVDFactory::CreateDVDTextItem()), ORX::ORXUnknownRef(DVDFactory::CreateDVDButton())}) {
        const IDVDMenuItemRef source = AddItem(menu, item);
        DataOf(source).state.link = {LinkType(1), LinkSubType(5), nullptr};
        DataOf(source).clonesLink = false;
        for (const UInt32 mode : {0, 1, 2, 3, 4}) {
            // The round before left the new text and bounds in the source. Without this reset the
            // clone would start with them, and every mode would seem to copy both.
            DataOf(source).SetText(u"Old");
            DataOf(source).SetBounds({});
            const IDVDMenuRef clone = menu->Clone();
            EXPECT_EQ(ToXML(clone), ToXML(menu));
            const IDVDMenuItemRef copy = clone->GetItem(menu->GetItemCount() - 1);
            EXPECT_EQ(copy->GetParentMenu(), clone);

            DataOf(source).SetText(u"New");
            DataOf(source).SetBounds({1, 2, 3, 4});
            copy->CopyAttributesFrom(source, mode);
            EXPECT_EQ(DataOf(copy).GetText() == u"New", mode == 0 || mode == 1 || mode == 3);
            EXPECT_EQ(copy->GetBounds() == source->GetBounds(), mode == 2 || mode == 3);
        }
    }
}

TEST_F(Discs, CopyTheBackgroundThatTheUserChose)
{
    const IMasterClipRef stock = MakeClip(), chosen = MakeClip();
    const IDVDMenuRef menu = AddMenu(mTree);
    // Both clips of this menu are its default clip, which does not count as a choice, so neither
    // may be copied.
    menu->CopyBackgroundFrom(AddMenu(mTree, {.defaultClip = stock, .video = {stock}, .audio = {stock}}));
    EXPECT_FALSE(menu->GetBackgroundVideoClip() || menu->HasBackgroundAudioClip());

    const IDVDMenuRef other = AddMenu(mTree, {.video = {chosen, TickTime(1.0), TickTime(2.0), true},
                                              .audio = {stock, TickTime(3.0), TickTime(4.0), false},
                                              .motionDuration = TickTime(5.0)});
    menu->CopyBackgroundFrom(other);
    EXPECT_EQ(ToXML(menu), ToXML(other));
}

// Two menus that link to each other, with all kinds of items and points, from a template outside the application.
struct StoredDiscs : DiscTest {
    StoredDiscs()
    {
        const auto info = std::make_shared<DVDTemplateInfo>();
        info->directoryPath = mApplication + u"DVD Templates\\Theme\\";
        WriteWholeFile(info->mainMenuPath = mFolder / u"a_s_mm.zfd", "");
        WriteWholeFile(info->subMenuPath = mFolder / u"a_s_sm.zfd", "");
        info->autoPlay = true;
        mTree->SetDVDTemplateInfo(info);

        mTree->SetChapterPoints(DVDFactory::CreateDVDChapterPoints());
        // Gives the times 1, 2, 3 and 1. Two scene points share a time, so the second of them
        // cannot be told from the first by type and time alone.
        for (const UInt32 type : {0, 1, 2, 0})
            AddPoint(mTree->GetChapterPoints(), type, type + 1.0)->SetHasMotion(true);

        const IDVDMenuRef main = AddMenu(mTree, {.document = info->mainMenuPath, .motionDuration = TickTime(2.0)});
        const IDVDMenuRef sub = AddMenu(mTree, {.type = kDVDMenuType_Sub, .isSynched = true, .usesStillFrame = true});
        FakeItem& text = DataOf(AddItem(main, DVDFactory::CreateDVDTextItem(), {-1, 2, 3, 4}));
        text.SetText(u"<Holidays>");
        MixFormats(text);
        AddItem(main, DVDFactory::CreateDVDImageItem(), {5, 6, 7, 8});
        // Made after the menus and points, because each link needs its target. In the sub-menu,
        // item 0 links back to the main menu and item 1 to the second scene point.
        const std::pair<IDVDMenuRef, ORX::ORXUnknownRef> links[] = {
            {main, sub}, {sub, main}, {sub, mTree->GetChapterPoints()->GetChapterPoint(1, kDVDMarkerType_Scene)}};
        for (const auto& [menu, target] : links) {
            FakeItem& button = DataOf(AddItem(menu, DVDFactory::CreateDVDButton()));
            button.SetLink({LinkType(1), LinkSubType(6), IDVDLinkableItemRef(target)});
            button.state.layers = {1, 2, 3};
            button.state.layers.imageLayers = {4, 5};
            button.state.order.top = 2;
            MixFormats(button);
        }
    }

    // Reads a disc along the given road and takes it through PostLoad and then PostProcess, with
    // one context for both. Tests alter mLoadSupport beforehand to change the conditions of the
    // load.
    IDVDLayoutTreeRef Load(const std::string& inText, Road inRoad = Road::kValueTree)
    {
        const IDVDLayoutTreeRef tree(FromXML(inText, inRoad));
        PostProcessContext context;
        IDVDPrivateRef(tree)->PostLoad(mLoadSupport, context);
        IDVDPrivateRef(tree)->PostProcess(context);
        return tree;
    }

    const TemporaryFolder mFolder;
    const UTF16String mApplication = ORX::Application::Instance()->GetApplicationDirectory();
    const ORX::InterfaceRef<DiscLoadSupport> mLoadSupport = ORX::NewInstance<DiscLoadSupport>();
};

TEST_F(StoredDiscs, ComeBackWhole)
{
    const std::string text = ToXML(mTree);
    EXPECT_THAT(text, testing::HasSubstr(">DVD Templates\\Theme\\<"));
    for (const Road road : kBothRoads) {
        IDVDLayoutTreeRef tree = Load(text, road);
        EXPECT_EQ(ToXML(tree), text);
        EXPECT_EQ(*tree->GetDVDTemplateInfo(), *mTree->GetDVDTemplateInfo());
        const IDVDMenuItemRef title = tree->GetMenu(0, kDVDMenuType_Main)->GetItem(0);
        EXPECT_EQ(DataOf(title).state.text, DataOf(mTree->GetMenu(0, kDVDMenuType_Main)->GetItem(0)).state.text);
        // The third and fourth letter differ from the rest, which makes 3 runs. Font, size, colour
        // and underline are set for each of them, so 12 calls in all.
        EXPECT_EQ(DataOf(title).formatCalls, 4 * 3); // a call for each run
        EXPECT_EQ(IDVDButtonRef(tree->GetMenu(0, kDVDMenuType_Sub)->GetItem(1))->GetLink().GetLinkedItem(),
                  tree->GetChapterPoints()->GetChapterPoint(1, kDVDMarkerType_Scene));
        EXPECT_EQ(tree->GetChapterPoints()->GetChapterPointCount(kDVDMarkerType_StopPoint), 1u);
        // After this only the title is held. Its parent must be gone, which also shows that two
        // menus linking to each other do not keep themselves alive.
        tree = nullptr;
        EXPECT_FALSE(title->GetParentMenu());
    }
}

TEST_F(StoredDiscs, LoseNothingOnAMachineThatCannotShowThem)
{
    const std::string text = ToXML(mTree);
    const std::function<void()> kLosses[] = {[&] { mLoadSupport->makesItems = false; },
                                             [&] { mLoadSupport->makesMenus = false; },
                                             [&] {
                                                 // The losses build on each other, so both switches
                                                 // go back on here; otherwise the missing file would
                                                 // not be what is tested.
                                                 mLoadSupport->makesMenus = mLoadSupport->makesItems = true;
                                                 ORX::File::Delete(mTree->GetDVDTemplateInfo()->subMenuPath);
                                             }};
    for (const auto& lose : kLosses) {
        lose();
        for (const Road road : kBothRoads) {
            const IDVDLayoutTreeRef tree = Load(text, road);
            // This is an item of the main menu, and it has no data even when only the sub-menu's
            // file is missing. The XML must come out whole all the same.
            EXPECT_FALSE(tree->GetMenu(0, kDVDMenuType_Any)->GetItem(1)->GetInternalData());
            EXPECT_EQ(ToXML(tree), text);
        }
    }
}

TEST_F(StoredDiscs, KeepAFormatBehindAGap)
{
    // Letter 1 has no size, and 99 lies far behind the ten letters of the text. The gap must come
    // back as 0 and must not cut off the size at 2.
    DataOf(mTree->GetMenu(0, kDVDMenuType_Main)->GetItem(0)).state.text.sizes = {{0, 7.0}, {2, 7.0}, {99, 7.0}};
    for (const Road road : kBothRoads) {
        const IDVDLayoutTreeRef tree = Load(ToXML(mTree), road);
        const auto& sizes = DataOf(tree->GetMenu(0, kDVDMenuType_Main)->GetItem(0)).state.text.sizes;
        EXPECT_EQ(std::tuple(sizes.at(0), sizes.at(1), sizes.at(2)), std::tuple(7.0, 0.0, 7.0));
    }
}

TEST_F(StoredDiscs, LoadAndSaveAgainWhenTheFileIsDamaged)
{
    const std::string text = ToXML(mTree);
    // 4000000000 fits 32 bits without a sign but is far more than the entries present. The load
    // must make do with those entries and lose nothing.
    for (const char* count : {"FontMapSize", "UnderlineMapSize", "ImageLayersCount"})
        for (const Road road : kBothRoads) EXPECT_EQ(ToXML(Load(WithValue(text, count, "4000000000"), road)), text);

    for (const char* list : {"DVDMenu", "DVDMenuItem", "ChapterPoint"}) {
        // The group keeps the start of the second entry, and only the number behind it is
        // replaced. The load must get through with the wrong reference, but the disc cannot come
        // out equal.
        const std::string entry = std::string("(<") + list + " Index=\"1\" ObjectRef=)\"\\d+\"";
        EXPECT_NE(ToXML(Load(Rewrite(text, entry, "$1\"999\""), Road::kStream)), text);
        for (const Road road : kBothRoads) EXPECT_NE(ToXML(Load(Rewrite(text, entry, "$1\"1\""), road)), text);
    }
    for (const char* newer : {"DVDTextItem", "DVDButton", "DVDImageItem", "DVDChapterPoint", "DVDMenu"})
        EXPECT_NE(ToXML(Load(WithVersion(text, newer, 6))), text);
}

TEST_F(StoredDiscs, FindTheTemplatesOfOlderApplications)
{
    // A fresh name, since the folder is made below the application's own directory and not in
    // mFolder. For the same reason it has to be deleted at the end.
    const UTF16String theme = kelcore::utility::Guid::CreateUnique().AsString();
    const UTF16String folder = mApplication + u"DVD Templates\\" + theme + u"\\Beach\\";
    ORX::Directory::CreateOnDisk(folder, true);
    for (const char16_t* name : {u"new_s_mm.zfd", u"new_s_sm.zfd", u"new_W_MM.zfd"}) WriteWholeFile(folder + name, "");

    const std::string tail = ORX::MakeStdString(theme) + "\\Beach\\old_w_mm.zfd";
    std::string text =
        WithValue(WithValue(ToXML(mTree), "DVDThemeName", ORX::MakeStdString(theme)), "DVDTemplateName", "Beach");
    // The folder x_s_mm.zfd is there to mislead: the ending that counts is _w_mm.zfd at the end of
    // the path. It leads to new_W_MM.zfd, so the case of the letters does not matter.
    text = WithValue(WithValue(text, "DVDMainMenuPath", "C:\\x_s_mm.zfd\\DVD Templates\\" + tail), "DVDSubMenuBGPath",
                     "x\\bg.avi");
    // Copied, because the loaded tree is gone after this statement.
    const DVDTemplateInfo info = *Load(WithVersion(text, "DVDLayoutTree", 1))->GetDVDTemplateInfo();
    EXPECT_EQ(info.directoryPath, folder);
    EXPECT_EQ(info.mainMenuPath, folder + u"new_W_MM.zfd");
    EXPECT_EQ(info.subMenuPath, folder + u"new_s_sm.zfd");
    EXPECT_EQ(info.subMenuBGPath, u"DVD Templates\\" + theme + u"\\Beach\\bg.avi");

    // Version, stored path and expected document. In the older versions the part up to en_US is
    // replaced, and a file with the same ending is looked up; for Gone, which is not installed,
    // the path is moved all the same. Paths without such a part stay as they are, and version 5
    // just gets the application directory in front.
    const std::tuple<int, std::string, UTF16String> kMenus[] = {
        {2, "C:\\Old\\DVD Templates\\en_US\\" + tail, folder + u"new_W_MM.zfd"},
        {4, "Templates\\en_US\\" + tail, folder + u"new_W_MM.zfd"},
        {4, "Templates\\en_US\\Gone\\a_s_mm.zfd", mApplication + u"DVD Templates\\Gone\\a_s_mm.zfd"},
        {4, "one\\separator", u"one\\separator"},
        {2, "C:\\Elsewhere\\Theme\\a.zfd", u"C:\\Elsewhere\\Theme\\a.zfd"},
        {5, "Some\\a.zfd", mApplication + u"Some\\a.zfd"}};
    for (const auto& [version, stored, found] : kMenus) {
        const auto tree = Load(WithVersion(WithValue(ToXML(mTree), "MenuInfo", stored), "DVDMenu", version));
        EXPECT_EQ(DataOf(tree->GetMenu(0, kDVDMenuType_Any)).state.document, found);
    }
    std::filesystem::remove_all(ORX::NativePath(mApplication + u"DVD Templates\\" + theme));
}

TEST_F(StoredDiscs, OfOlderApplicationsFindTheTemplatesThatAreInstalledAfterASave)
{
    const UTF16String theme = kelcore::utility::Guid::CreateUnique().AsString();
    const std::string name = ORX::MakeStdString(theme);
    std::string text = WithValue(WithValue(ToXML(mTree), "DVDThemeName", name), "DVDTemplateName", "Beach");
    text = WithValue(text, "MenuInfo", "Templates\\en_US\\" + name + "\\Beach\\a_s_mm.zfd");
    // Loaded and saved while the theme is not installed. The saved text must still lead to the
    // template later, so the failed search may not be stored as final.
    const std::string saved = ToXML(Load(WithVersion(WithVersion(text, "DVDLayoutTree", 3), "DVDMenu", 4)));

    const UTF16String folder = mApplication + u"DVD Templates\\" + theme + u"\\Beach\\";
    ORX::Directory::CreateOnDisk(folder, true);
    for (const char16_t* file : {u"a_s_mm.zfd", u"a_s_sm.zfd"}) WriteWholeFile(folder + file, "");
    for (const Road road : kBothRoads)
        EXPECT_EQ(DataOf(Load(saved, road)->GetMenu(0, kDVDMenuType_Any)).state.document, folder + u"a_s_mm.zfd");
    std::filesystem::remove_all(ORX::NativePath(mApplication + u"DVD Templates\\" + theme));
}

struct LayoutListener final : ORX::ORXUnknown, ORX::Listener {
    ORX_BROKERED_OBJECT(LayoutListener, ORX::ORXUnknown)
public:
    void OnMessage(const ORX::Message& inMessage) override
    {
        count += bool(ORX::MessageAs<DVDLayoutTreeChangedMessage>(inMessage));
    }
    int count = 0;
};

TEST_F(StoredDiscs, KeepTheirTrimAndAreDrawnAnewWhenTheBackgroundArrives)
{
    const IDVDMenuRef saved = mTree->GetMenu(0, kDVDMenuType_Main);
    // The clip's file does not exist yet. It is written further down, and that is when the
    // background arrives.
    saved->SetBackgroundVideoClip(MakeClip({.path = mFolder / u"late"}));
    saved->SetBackgroundVideoClipTiming(TickTime(1.0), TickTime(2.0));
    mLoadSupport->loadMode = kLoadMode_NewAudioIDs; // relinks at once
    const IDVDLayoutTreeRef tree = Load(ToXML(mTree));
    FakeMenu& menu = DataOf(tree->GetMenu(0, kDVDMenuType_Main));
    // Only the video timing was set above, yet the audio duration is 2 as well, because the menu
    // is synched.
    EXPECT_EQ(std::tuple(menu.state.video.inPoint, menu.state.audio.duration, menu.state.isSynched),
              std::tuple(TickTime(1.0), TickTime(2.0), true));

    const auto listener = ORX::NewInstance<LayoutListener>();
    ORX::StationUtils::AddListener(kDVDLayoutStation, listener.Get());
    const auto announce = [&] {
        ORX::StationUtils::BroadcastMessage(INotificationRef(menu.state.video.clip)->GetStationName(),
                                            MasterClipClipChangedMessage(menu.state.video.clip));
        return std::pair(menu.refreshCount, listener->count);
    };
    // Nothing happens while the file is missing. Once it is there, the same announcement brings
    // one redraw and one layout message, and a repeat adds nothing.
    EXPECT_EQ(announce(), std::pair(0, 0));
    WriteWholeFile(mFolder / u"late", "");
    EXPECT_EQ(announce(), std::pair(1, 1));
    EXPECT_EQ(announce(), std::pair(1, 1));

    // The message is posted, not delivered at once, so the second redraw is due only after
    // DeliverPosted.
    GetBackend()->GetPreferences()->PostPreferencesMessage(PreferencesDefaultVideoTransitionChangedMessage());
    ORX::Messaging::DeliverPosted();
    EXPECT_EQ(menu.refreshCount, 2);
}

} // namespace
} // namespace BE::Test
