/*
 * Puts a DVD with menus on a film and keeps its buttons on their scenes while the film is edited.
 * MakeDisc lays out points, menus and buttons once. Points hold copies of the chapter times, so
 * PrepareDisc has to run after edits and before the disc is used; it moves the points, renames
 * buttons and returns those that have lost their scene. What ties a point to its chapter is the
 * text of the point, which both functions share: an ID stored on the marker, and the name last
 * given to the button. Discs plays this through with edits, undo, and saving and reopening.
 */
#include "Discs.h"

#include <algorithm>
#include <fstream>
#include <map>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/DVD/DVDFactory.h"
#include "BE/Marker/IDVDMarker.h"
#include "BE/Marker/ILumoCueMarker.h"
#include "Clips.h"
#include "Delete.h"
#include "Expect.h"
#include "Markers.h"
#include "MenuData.h"
#include "MoveAndCloseUp.h"
#include "ORX/Files.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kChapterID{"Room.ChapterID"};
constexpr LinkType kOurLink{1}; // with the default one, a button keeps its text when the user types another
// The type for deleted scenes differs from the other two, so an index among points of type kScene
// counts living chapters only.
constexpr ORX::UInt32 kScene = DVDMarkerTypes::kDVDMarkerType_Scene,
                      kFilmStart = DVDMarkerTypes::kDVDMarkerType_MainMenu, kAll = DVDMarkerTypes::kDVDMarkerType_Any,
                      kDeletedScene = 5;
constexpr ORX::UInt32 kScenesOnMenu = 6;

// Markers without cue data are no chapters and drop out. The order of this list matters: chapter i
// here is taken to be point i of type kScene.
std::vector<IMarkerRef> ListChapters(const ISequenceRef& inFilm)
{
    std::vector<IMarkerRef> markers;
    IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkers(markers);
    std::erase_if(markers, [](const IMarkerRef& marker) { return !ILumoCueMarkerRef(marker)->GetCueMarkerData(); });
    return markers;
}

// By this a chapter is known, whatever its name and its time.
UTF16String GetID(const IMarkerRef& inChapter)
{
    SerializeableValue<UTF16String> id;
    // The first call gives the marker its ID, so even a mere look at a chapter may write to it.
    // This goes past document.Do. The ID is persistent because a reopened project has to find the
    // old points by it.
    if (!IPropertiesRef(inChapter)->GetValue(kChapterID, id)) {
        id = SerializeableValue(kelcore::utility::Guid::CreateUnique().AsString());
        IPropertiesRef(inChapter)->SetValue(kChapterID, id, /*persistent*/ true);
    }
    return id.GetValue();
}

// The text of a point is the ID of its chapter, a blank, and the name that its button has got.
UTF16String MakePointText(const IMarkerRef& inChapter) { return GetID(inChapter) + u' ' + inChapter->GetName(); }

// Buttons hold their points weakly, so those of deleted chapters stay in the list. Who asks for scenes does not see
// them.
void PlacePoints(const IDVDChapterPointsRef& ioPoints, const ISequenceRef& inFilm)
{
    // A text without a blank is its own ID: the film start has the empty text and so the empty
    // key.
    const auto getID = [](const UTF16String& text) { return text.substr(0, text.find(u' ')); };
    std::map<UTF16String, IDVDChapterPointRef> points;
    // Index 0 each time, as every pass removes the point it has just read. The map holds the
    // points while they are out of the list; without it the weak links of the buttons would lose
    // them.
    while (const IDVDChapterPointRef point = ioPoints->GetChapterPoint(0, kAll)) {
        points[getID(point->GetText())] = point;
        ioPoints->RemoveChapterPoint(point);
    }
    // Taking the point out of the map means that what remains at the end belongs to no chapter. An
    // old point keeps its old text even if the chapter has a new name, since PrepareDisc still has
    // to compare that text with the button.
    const auto place = [&](const UTF16String& text, const TickTime& time, ORX::UInt32 type) {
        const auto old = points.extract(getID(text));
        const IDVDChapterPointRef point = old ? old.mapped() : DVDFactory::CreateDVDChapterPoint();
        if (!old) point->SetText(text);
        point->SetTime(time);
        point->SetType(type);
        ioPoints->AddChapterPoint(point);
    };
    place(u"", 0_s, kFilmStart);
    for (const IMarkerRef& chapter : ListChapters(inFilm)) place(MakePointText(chapter), chapter->GetTime(), kScene);
    // Loops over a copy, because place takes entries out of the map itself. These points keep
    // their last time and their text, so if an undo brings the chapter back, its ID finds the
    // point again.
    for (const auto& [id, point] : std::map(points)) place(id, point->GetTime(), kDeletedScene);
}

// The disc needs its template info before this is called, as the path is read from there.
IDVDMenuRef AddMenu(const IDVDLayoutTreeRef& ioDisc, DVDMenuType inType)
{
    const IDVDMenuRef menu = DVDFactory::CreateDVDMenu();
    const IDVDMenuDataRef data = ORX::NewInstance<MenuData>(ioDisc->GetDVDTemplateInfo()->mainMenuPath);
    data->Initialize(inType, nullptr, nullptr, nullptr);
    menu->SetInternalData(data);
    ioDisc->AddMenu(menu);
    return menu;
}

// Under the others. The arrow keys of the player go up and down.
void AddButton(const IDVDMenuRef& ioMenu, const UTF16String& inText, const ORX::ORXUnknownRef& inTarget)
{
    const ORX::SInt32 row = ORX::SInt32(ioMenu->GetItemCount());
    const auto data = ORX::NewInstance<ItemData>();
    data->SetText(inText);
    // Rows are 60 apart and 50 high: row 0 spans 40 to 90, row 1 spans 100 to 150.
    data->SetBounds({80, 40 + 60 * row, 640, 90 + 60 * row});
    data->SetOrderInfo({.top = row - 1});
    // The button above was the last one until now and learns its way down here. Its way up is
    // given again, as the order info is set as a whole.
    if (row > 0)
        IDVDButtonDataRef(ioMenu->GetItem(row - 1)->GetInternalData())->SetOrderInfo({.top = row - 2, .down = row});
    const IDVDButtonRef button = DVDFactory::CreateDVDButton();
    button->Initialize(data, ioMenu, {kOurLink, kLinkSubType_Default, IDVDLinkableItemRef(inTarget)});
    ioMenu->AddItem(IDVDMenuItemRef(button));
}

} // namespace

void MakeDisc(Document& ioDocument, const ISequenceRef& inFilm, const UTF16String& inTemplatePath)
{
    const auto design = std::make_shared<DVDTemplateInfo>();
    design->mainMenuPath = design->subMenuPath = inTemplatePath;
    const IDVDChapterPointsRef points = DVDFactory::CreateDVDChapterPoints();
    // Points come before menus, because the buttons below take their targets from this list.
    PlacePoints(points, inFilm);
    const IDVDLayoutTreeRef disc = DVDFactory::CreateDVDLayoutTree();
    disc->SetDVDTemplateInfo(design);
    disc->SetChapterPoints(points);

    IDVDMenuRef menu = AddMenu(disc, kDVDMenuType_Main);
    AddButton(menu, u"Play", points->GetChapterPoint(0, kFilmStart));
    const std::vector<IMarkerRef> chapters = ListChapters(inFilm);
    for (ORX::UInt32 i = 0; i < chapters.size(); ++i) {
        // Seven chapters make two menus: i = 0 hangs the first under the main menu as "Scenes", i
        // = 6 hangs the second under the first as "More scenes". Each "Back" leads one menu up,
        // not to the main one.
        if (i % kScenesOnMenu == 0) {
            const IDVDMenuRef next = AddMenu(disc, kDVDMenuType_Sub);
            AddButton(menu, i == 0 ? u"Scenes" : u"More scenes", next);
            AddButton(next, u"Back", menu);
            menu = next;
        }
        AddButton(menu, chapters[i]->GetName(), points->GetChapterPoint(i, kScene));
    }
    ioDocument.Do(ISequenceEditorRef(inFilm)->CreateAddDVDLayoutTreeAction(disc));
}

std::vector<IDVDButtonRef> PrepareDisc(const ISequenceRef& inFilm)
{
    const IDVDLayoutTreeRef disc = inFilm->GetDVDLayoutTree();
    const IDVDChapterPointsRef points = disc ? disc->GetChapterPoints() : nullptr;
    Expect(points && points->GetChapterPointCount(kFilmStart) == 1, "a disc of MakeDisc"); // others know no chapters
    // Times and types must be fresh before the buttons are looked at, but the texts of old points
    // are still those of the last run.
    PlacePoints(points, inFilm);
    const std::vector<IMarkerRef> chapters = ListChapters(inFilm);
    std::vector<IDVDButtonRef> lost;
    for (ORX::UInt32 i = 0; i < disc->GetMenuCount(kDVDMenuType_Any); ++i) {
        const IDVDMenuRef menu = disc->GetMenu(i, kDVDMenuType_Any);
        Expect(bool(menu->GetInternalData()), "the template of the disc");
        for (ORX::UInt32 k = 0; k < menu->GetItemCount(); ++k)
            if (const IDVDButtonRef button{menu->GetItem(k)}) {
                const IDVDLinkableItemRef target = button->GetLink().GetLinkedItem();
                const IDVDChapterPointRef point(target);
                // No target means that the point itself is gone. A link to another menu has a
                // target but no point, and is not lost.
                if (!target || (point && point->GetType() == kDeletedScene)) lost.push_back(button);
                if (!point || point->GetType() != kScene) continue;
                // PlacePoints has just given each scene point the time of a chapter, so the search
                // finds one.
                const IMarkerRef chapter = *std::ranges::find(chapters, point->GetTime(), &IMarker::GetTime);
                // If "Solo" became "Solos", the point still ends in "Solo"; a button reading
                // "Solo" is renamed, one reading "Anna" is left alone.
                if (point->GetText() == GetID(chapter) + u' ' + button->GetText()) // no text of the user
                    IDVDTextDataRef(menu->GetItem(k)->GetInternalData())->SetText(chapter->GetName());
            }
    }
    // Only after all buttons, since two of them may share a point, and the second would no longer
    // match the old name.
    for (ORX::UInt32 i = 0; i < chapters.size(); ++i)
        points->GetChapterPoint(i, kScene)->SetText(MakePointText(chapters[i]));
    return lost;
}

namespace {

// What the player shows first after each button, as "Solo: Harbour 4 | ".
std::string PressButtons(const ISequenceRef& inFilm)
{
    std::string seen;
    const IDVDLayoutTreeRef disc = inFilm->GetDVDLayoutTree();
    for (ORX::UInt32 i = 0; i < disc->GetMenuCount(kDVDMenuType_Any); ++i)
        for (ORX::UInt32 k = 0; k < disc->GetMenu(i, kDVDMenuType_Any)->GetItemCount(); ++k) {
            const IDVDButtonRef button(disc->GetMenu(i, kDVDMenuType_Any)->GetItem(k));
            // Buttons that lead to menus have no point and are left out, so "Scenes" and "Back"
            // don't appear.
            if (const IDVDChapterPointRef point{button->GetLink().GetLinkedItem()})
                seen += ORX::MakeStdString(button->GetText()) + ": " + WhatIsSeen(inFilm, point->GetTime()) + " | ";
        }
    return seen;
}

void ExpectScenes(const ISequenceRef& inFilm, const std::string& inStart, const std::string& inScenes)
{
    // Runs first, for it also brings the points up to date for PressButtons.
    Expect(PrepareDisc(inFilm).empty(), "a scene for each button");
    const std::string expected = "Play: " + inStart + " | " + inScenes;
    Expect(PressButtons(inFilm) == expected, "these scenes: " + expected + "\nnot " + PressButtons(inFilm));
}

} // namespace

void Discs(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const UTF16String path = inFolder + u"Performance.ktproj", design = inFolder + u"Performance.zfd";
    std::ofstream(ORX::NativePath(design)) << "Names in gold on red.\n";
    // Each take fills 4 s of the film, so Storm at 5 s is second 1 of the street. The edits below
    // leave this text as it is, because chapters travel with their pictures and buttons stay in
    // their places.
    const std::string scenes = "Overture: Interview 0 | Solo: Interview 2 | Duet: Street 0 | Storm: Street 1 | "
                               "Calm: Street 3 | Harbour: Harbour 0 | Finale: Harbour 3 | ";
    {
        Document document = Document::Create(u"Performance", inPreviews);
        const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Performance"));
        TickTime end;
        for (const Take& take : {kInterview, kStreet, kHarbour}) {
            const IMasterClipRef footage =
                document.Import(inFolder + take.fileName, document.GetProject()->GetRootItem());
            document.Place(film, Edit::kOverwrite, document.TakePiece(footage, 0_s, 4_s), end);
            end += 4_s;
        }
        for (const auto& [time, name] : {std::pair(0_s, u"Overture"),
                                         {2_s, u"Solo"},
                                         {4_s, u"Duet"},
                                         {5_s, u"Storm"},
                                         {7_s, u"Calm"},
                                         {8_s, u"Harbour"},
                                         {11_s, u"Finale"}})
            document.Do(AddChapter{film, time, name});
        MakeDisc(document, film, design);
        Expect(film->GetDVDLayoutTree()->GetMenuCount(kDVDMenuType_Sub) == 2, "a second menu for the seventh scene");
        Expect(!film->GetDVDLayoutTree()->HasOverlappingButtons(), "room for each button");
        ExpectScenes(film, "Interview 0", scenes);

        // An opening is placed before the film, and the storm comes after the harbour.
        const IMasterClipRef harbour = FootageOf(PictureAt(film, 9_s));
        // Everything moves back by 2 s, but the film start stays at 0 s, so "Play" now shows the
        // opening.
        document.Place(film, Edit::kInsert, document.TakePiece(harbour, 6_s, 8_s), 0_s);
        document.Do(MoveAndCloseUp{film, 7_s, 9_s, 14_s});
        ExpectScenes(film, "Harbour 6", scenes);
        const IDVDChapterPointsRef points = film->GetDVDLayoutTree()->GetChapterPoints();
        for (ORX::UInt32 i = 1; i < points->GetChapterPointCount(kScene); ++i)
            Expect(points->GetChapterPoint(i - 1, kScene)->GetTime() < points->GetChapterPoint(i, kScene)->GetTime(),
                   "chapter points in the order of their times");
        // Takes back the move only; the opening stays.
        document.Undo(1);
        ExpectScenes(film, "Harbour 6", scenes);

        // The duet is deleted, but not all of the storm.
        document.Do(DeleteAndCloseUp{film, 6_s, 8_s});
        // The cut from 6 to 8 s also covers the chapter of the storm at 7 s. It has to survive, as
        // the storm goes on until 9 s.
        const std::vector<IDVDButtonRef> lost = PrepareDisc(film);
        Expect(lost.size() == 1 && lost.front()->GetText() == u"Duet", "the button of the deleted scene");
        document.Undo(1);
        ExpectScenes(film, "Harbour 6", scenes);

        // Two names were misspelt. The user has written a text of his own on one of the buttons.
        const IDVDMenuRef menu = film->GetDVDLayoutTree()->GetMenu(0, kDVDMenuType_Sub);
        // Item 0 is "Back" and item 1 "Overture".
        const auto textOfSolo = IDVDTextDataRef(menu->GetItem(2)->GetInternalData());
        textOfSolo->SetText(u"Anna");
        const ICompoundActionRef rename = CreateCompoundAction();
        for (const IMarkerRef& chapter : ListChapters(film))
            if (chapter->GetName() == u"Solo" || chapter->GetName() == u"Duet")
                rename->AddAction(chapter->CreateSetNameAction(chapter->GetName() + u"s"));
        document.Do(IActionRef(rename));
        PrepareDisc(film);
        const std::string texts = PressButtons(film);
        for (const char* text : {"| Anna: ", "| Duets: "})
            Expect(texts.find(text) != std::string::npos, "his text, and the new name: " + texts);
        // Undoes the renaming, but not the text "Anna", which was set without an action and is put
        // back by hand.
        document.Undo(1);
        textOfSolo->SetText(u"Solo");
        ExpectScenes(film, "Harbour 6", scenes);
        document.Save(path);
    }
    const Document document = Document::Open(path, inPreviews);
    // Had an ID not been saved, the chapter would get a new one here and its button would count as
    // lost.
    ExpectScenes(document.FindSequence(u"Performance"), "Harbour 6", scenes);
}
