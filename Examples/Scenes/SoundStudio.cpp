#include "Scenes.h"

#include <fstream>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/AutomationMode.h"
#include "Crossfade.h"
#include "MF/Control.h"
#include "NewClips.h"
#include "ORX/Files.h"
#include "Player.h"
#include "Recipes/Clips.h"
#include "Recipes/Delete.h"
#include "Recipes/Expect.h"
#include "Recipes/Mixer.h"
#include "Recipes/Place.h"
#include "Recording.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

void PlayUntil(Player& ioPlayer, const TickTime& inTime)
{
    while (ioPlayer.GetPosition() < inTime) ioPlayer.PlayBlock();
}

// The user turns a clip round. What runs backwards is silent until it lies in a file.
void PlayBackwards(Document& ioDocument, const ISequenceRef& inFilm)
{
    ioDocument.Do(ClipOf(ClipAt(inFilm, kMediaType_Audio, 0_s))->CreateSetPlayBackwardsAction(true));
    Expect(RenderPreviews(inFilm, /*progress*/ nullptr, kPreviewMode_Costly) == 1, "one clip to render");
    Player player(MixOf(inFilm), kTime_Zero, inFilm->GetEnd(), Player::Mode::kLive);
    PlayUntil(player, 1_s);
    Expect(!player.PlayBlock()->IsSilent(), "the sound that runs backwards");
}

// From two seconds on the voice is half as loud. At four the user stops.
void RideFader(Document& ioDocument, const ISequenceRef& inFilm, const IAudioTrackRef& inTrack)
{
    inTrack->SetAutomationMode(kAutomationMode_Latch); // no step of undo, or that would bring the mode back
    {
        Player player(MixOf(inFilm), kTime_Zero, inFilm->GetEnd(), Player::Mode::kLive);
        PlayUntil(player, 2_s);
        MF::IControlRef(inTrack->GetFader()->GetParam(0))->SetControlValue(MF::ParamValue<float>(0.5f));
        PlayUntil(player, 4_s);
        ioDocument.Do(KeepRides(inFilm));
    }
    inTrack->SetAutomationMode(kAutomationMode_Read);
}

Samples Listen(const ISequenceRef& inFilm, const UTF16String& inPath)
{
    Player player(MixOf(inFilm), kTime_Zero, inFilm->GetEnd(), Player::Mode::kExport);
    ExpectSuccess(player.WriteWave(inPath), "the mix in a file");
    return ReadWave(inPath);
}

} // namespace

void SoundStudio(Folder inFolder, Previews inPreviews)
{
    Document document = Document::Create(u"Studio", inPreviews);
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Reel"));
    const ISequenceEditorRef editor(film);
    const IAudioTrackRef voices(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    const IMasterClipRef interview = document.Import(inFolder + kInterview.fileName, document.AddBin(u"Voices"));
    document.Place(film, Edit::kOverwrite, TakeSound(film, interview), 0_s);
    PlayBackwards(document, film);
    document.Undo(1);

    const auto expect = [&](std::initializer_list<Passage> passages) {
        const Samples mix = Listen(film, inFolder + u"Reel.wav");
        for (const Passage& passage : passages) ExpectToHear(mix, passage);
    };
    RideFader(document, film, voices);
    expect({{0, 1.9, &kInterview, 0}, {2.1, 3.9, &kInterview, 2.1, 0.5f}, {4.1, 10, &kInterview, 4.1}});
    document.Do(DeleteAndCloseUp{film, 3_s, 5_s, {ITrackRef(voices)}});
    expect({{2.1, 2.9, &kInterview, 2.1, 0.5f}, {3, 8, &kInterview, 5}});
    const IActionRef insert = CreateAction(Place{film, Edit::kInsert, TakeSound(film, interview, 0_s, 1_s), 4_s});
    ExpectRefusal(document, [&] { document.Do(insert); }); // it could be music that is to play on
    document.Do(editor->CreateRazorAction(4_s, kMediaType_Video), insert);
    Expect(film->GetEnd() == 9_s, "a voice that goes on behind the insert");
    document.Undo(1);
    const TickTime cut(5.01); // between two pictures
    RecordVoice(document, film, voices, cut, 7_s, [](const TickTime& time, ORX::UInt32 channel) {
        return kHarbour.GetSample(time.ToSeconds(), channel);
    });
    expect({{3, 5.01, &kInterview, 5}, {5.01, 7, &kHarbour, 5.01}, {7, 8, &kInterview, 9}});

    const auto crossfade = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(), 1_s, 0.5f);
    document.Do(editor->CreateAddTransitionAction(crossfade, 0, cut, /*one-sided*/ false, kMediaType_Audio));
    const Samples mix = Listen(film, inFolder + u"Reel.wav");
    document.Save(inFolder + u"Studio.ktproj");
    const Document copy = Document::Open(inFolder + u"Studio.ktproj", inPreviews);
    Expect(Listen(copy.FindSequence(u"Reel"), inFolder + u"Reel.wav") == mix, "the same sound of the opened project");

    constexpr int kFormatField = 20, kWholeNumbers = 1;
    std::fstream(ORX::NativePath(inFolder + u"Reel.wav"), std::ios::in | std::ios::out | std::ios::binary)
        .seekp(kFormatField)
        .put(kWholeNumbers);
    Expect(ReadWave(inFolder + u"Reel.wav").empty(), "no noise from a file of whole numbers");
}
