/*
 * Builds a short film with a scene nested in it, checks which gaps FindGaps reports after various
 * edits, then exports the film and reads the written files back. The trial edits are undone one by
 * one, so each starts from the same film and the export gets it whole. Expected times follow from
 * the nesting: film 3 s shows scene 1 s, which is harbour 3 s, so moving any placed piece changes
 * the numbers in both halves.
 */
#include "Scenes.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "Export.h"
#include "NewClips.h"
#include "ORX/Files.h"
#include "OrdinaryFilm.h"
#include "Recipes/Clips.h"
#include "Recipes/Effects.h"
#include "Recipes/Expect.h"
#include "Recipes/Gaps.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

// The index counts from zero. Reading just past a final newline gives an empty string, but so does
// a file that cannot be opened.
std::string ReadLine(const UTF16String& inPath, int inIndex)
{
    std::ifstream file(ORX::NativePath(inPath));
    std::string line;
    for (int i = 0; i <= inIndex; ++i) std::getline(file, line);
    return line;
}

// After each of these edits there is one gap more.
void FindEachGap(Document& ioDocument, const ISequenceRef& inFilm, const ISequenceRef& inScene,
                 const std::vector<Gap>& inAccepted)
{
    // Missing and doubtful gaps are pooled and the accepted ones dropped, so an edit that raises a
    // second, unexpected gap fails too. Undo(1) takes back one action, so each trial must be a
    // single action.
    const auto expect = [&](const IActionRef& edit, const Gap& expected) {
        ioDocument.Do(edit);
        const Gaps gaps = FindGaps(inFilm);
        std::vector<Gap> all = gaps.missing;
        all.insert(all.end(), gaps.doubtful.begin(), gaps.doubtful.end());
        std::erase_if(all, [&](const Gap& gap) { return std::ranges::count(inAccepted, gap) > 0; });
        Expect(all == std::vector{expected}, "word of this alone: " + ORX::MakeStdString(expected.what));
        ioDocument.Undo(1);
    };
    const ITrackItemRef shot = PictureAt(inFilm, 0_s), scene = PictureAt(inFilm, 3_s);
    const IMediaContentRef harbour(ClipOf(PictureAt(inScene, 0_s))->GetContent());
    expect(harbour->GetMedia()->CreateSetOfflineAction(kMediaOffline_UserRequest), {u"Harbour", 3_s, 5_s});
    // The scene shrinks from 4 s to 2 s while the film still uses its seconds 1 to 3; the last of
    // these falls at film 4 s to 5 s.
    expect(ISequenceEditorRef(inScene)->CreateExtractAction(2_s, 4_s), {u"Scene goes on beyond its footage", 4_s, 5_s});
    // A hole of a single picture, the last one before the scene, must be noticed.
    const TickTime cut = 3_s - TickTime(1, kVideoRate);
    expect(ISequenceEditorRef(inFilm)->CreateLiftAction(cut, 3_s), {u"Black, or a title on black", cut, 3_s});
    expect(EffectsOf(shot)[1]->CreateSetBypassAction(true), {u"Motion is switched off on Street", 0_s, 3_s});
    expect(IClipTrackItemRef(ClipAt(inFilm, kMediaType_Audio, 0_s))->CreateSetMutedAction(true),
           {u"Sound of Street", 0_s, 3_s});

    const ISequenceContentRef cameras(ClipOf(scene)->GetContent());
    // Both changes go into one action so that the single undo reverts them together.
    const ICompoundActionRef showSecondCamera = CreateCompoundAction(); // which was not running
    showSecondCamera->AddAction(cameras->CreateSetIsMulticamAction(true));
    showSecondCamera->AddAction(cameras->CreateSelectTrackIndexAction(1));
    expect(IActionRef(showSecondCamera), {u"Black, or a title on black", 3_s, 5_s});
}

} // namespace

void Delivery(Folder inFolder, Previews inPreviews)
{
    Document document = Document::Create(u"Export", inPreviews);
    const auto [interview, street, harbour] = ImportShots(document, inFolder);
    const IMasterClipRef sceneClip = document.AddSequence(u"Scene");
    const ISequenceRef scene = MasterClipUtils::GetSequence(sceneClip);
    document.Place(scene, Edit::kOverwrite, TakePiece(scene, harbour, 2_s, 6_s), 0_s);
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Film"));
    document.Place(film, Edit::kOverwrite, TakePiece(film, street, 1_s, 4_s), 0_s);
    document.Place(film, Edit::kOverwrite, TakePiece(film, sceneClip, 1_s, 3_s), 3_s);

    // The voice of another language, which runs on after the last picture.
    document.Place(film, Edit::kOverwrite, TakeSound(film, harbour, 0_s, 4_s), 3_s, /*track*/ 1);
    Expect(FindGaps(film).doubtful == std::vector<Gap>{{u"Sound after the last picture", 5_s, 7_s}}, "word of its end");
    // The mute brings a gap of its own, accepted below, and must also end the doubt about 5 s to 7
    // s, which is not on the accepted list.
    document.Do(ITrackRef(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1))->CreateSetMutedAction(true));
    const std::vector<Gap> accepted{{u"Sound track 2 of Film is muted"}};
    FindEachGap(document, film, scene, accepted);
    // The counterpart to the trials: a sound film must raise no false alarm.
    const Gaps ordinary = FindGaps(CutOrdinaryFilm(document, inFolder));
    Expect(ordinary.missing.empty() && ordinary.doubtful.empty(), "no word of what is as it should be");

    const auto start = [&] { return StartExport(document.GetProject(), film, inFolder + u"Delivery", accepted); };
    const std::string unfinished = ORX::NativePath(inFolder + u"Delivery.unfinished"); // another export writes there
    // The folder's mere presence must make the export refuse; it has to be gone before the real
    // start.
    std::filesystem::create_directory(unfinished);
    ExpectRefusal(document, start);
    std::filesystem::remove(unfinished);
    std::future<void> whole = start();
    // Empties the film's picture range while the export may still be running, so the checks below
    // pass only if the export kept the film as it was at the start.
    document.Do(ISequenceEditorRef(film)->CreateLiftAction(0_s, 5_s));
    // Waits for the files to be complete and rethrows an exception stored by the export.
    whole.get();
    const UTF16String pictures = inFolder + u"Delivery/Pictures.txt";
    // At 25 pictures a second, index 50 is film 2 s, hence Street 1 + 2 = 3. Index 100 is film 4
    // s, hence scene 2 s and Harbour 2 + 2 = 4.
    Expect(ReadLine(pictures, 50) == "Street 3 at 100 %" &&
               ReadLine(pictures, 100) == "(Harbour 4 at 100 %) 2 at 100 %",
           "the pictures before the edit");
    Expect(ReadLine(pictures, 125).empty(), "25 pictures a second");
    const Samples sound = ReadWave(inFolder + u"Delivery/Sound.wav");
    // From 3 s the sound must be Harbour from its second 3, as in the scene; the muted track would
    // give it from 0.
    for (const Passage& passage : {Passage{0, 3, &kStreet, 1}, {3, 5, &kHarbour, 3}}) ExpectToHear(sound, passage);
}
