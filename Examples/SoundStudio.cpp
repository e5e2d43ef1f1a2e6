#include "SoundStudio.h"

#include <fstream>

#include "BE/Audio/IAudioInputBuffer.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/AutomationMode.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Core/SerializeableValue.h"
#include "Crossfade.h"
#include "MF/Control.h"
#include "ORX/Files.h"
#include "Player.h"
#include "Recipes/Clips.h"
#include "Recipes/Expect.h"
#include "Recipes/Mixer.h"
#include "Recipes/RippleWithAll.h"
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

// Stands for the driver of the audio device, which may have a thread of its own. What is said to a picture comes in
// later, by the whole way from the engine to the loudspeaker, and from the microphone to here.
class Microphone {
public:
    static constexpr TickTime kLatency{960, kAudioRate};

    explicit Microphone(const Take& inVoice) : mVoice(inVoice)
    {
        mRing->Init(kChannelCount, kBlocks * kBlockLength);
        mInput->SetBuffer(mRing, kAudioRate, kBlockLength);
    }

    // First the samples, and then the call that hands them over: the thread that renders may take them at once.
    void Bring(const TickTime& inTime)
    {
        const TickTime spoken = inTime - kLatency;
        for (ORX::UInt32 channel = 0; channel < kChannelCount; ++channel) {
            float* const samples = mRing->GetChannel(channel) + mNextBlock * kBlockLength;
            for (ORX::UInt32 i = 0; i < kBlockLength; ++i)
                samples[i] = mVoice.GetSample((spoken + TickTime(i, kAudioRate)).ToSeconds(), channel);
        }
        mInput->Advance(spoken);
        mNextBlock = (mNextBlock + 1) % kBlocks;
    }

private:
    static constexpr ORX::UInt32 kBlocks = 100; // a second, in which the other thread may stand still

    const Take& mVoice;
    const std::shared_ptr<AR::AudioBuffer> mRing = std::make_shared<AR::AudioBuffer>();
    const IAudioInputBufferRef mInput = CreateAudioInputBufferRef();
    ORX::UInt32 mNextBlock = 0;
};

// The actor sees the film from a second before the range, and speaks.
void Record(Microphone& ioMicrophone, Player& ioPlayer, const TickTime& inStart, const TickTime& inEnd)
{
    ioPlayer.JumpTo(std::max(inStart - 1_s, kTime_Zero));
    TickTime time = ioPlayer.GetPosition();
    // At the end nothing plays any more, but the last syllable is still on its way.
    for (; time < inEnd + Microphone::kLatency; time.AddFrames(kBlockLength, kAudioRate)) {
        ioMicrophone.Bring(time);
        ioPlayer.PlayBlock();
    }
}

// The voice comes into a bin and onto its track, as one step of undo. Only then is the user told of an error. It can
// come from a clip that was not heard, and the voice is good.
void RecordVoice(Document& ioDocument, const ISequenceRef& inFilm, const IAudioTrackRef& inTrack,
                 const TickTime& inStart, const TickTime& inEnd)
{
    Expect(inTrack->GetChannelType() == kStereo, "a stereo track"); // this room reads no mono files
    ioDocument.UseOwnFolders();
    // The microphone leads to the actor's headphones, so the engine must not play it as well. It looks at this when the
    // player is made.
    IPropertiesRef(GetBackend())
        ->SetValue(kPrefsAudioAutoMuteVoiceover, SerializeableValue(true), /*persistent*/ false);
    inTrack->SetRecordEnabled(true);
    Microphone microphone(kHarbour); // before the player, which looks for its rate
    Player player(MixOf(inFilm), inStart, inEnd, Player::Mode::kRecord);
    Record(microphone, player, inStart, inEnd);
    const std::vector<AR::IAudioRecordRef> records = player.CompleteRecords();
    inTrack->SetRecordEnabled(false);

    const ICompoundActionRef edit = CreateCompoundAction();
    for (const AR::IAudioRecordRef& record : records) {
        const IMasterClipRef voice =
            MasterClipFactory::CreateMasterClip({Document::MakeMedia(record->GetFilePath())}, kTimeDisplay_25Timecode);
        edit->AddAction(AddToBin(ioDocument.GetProject(), ProjectItemFactory::CreateClipProjectItem(voice),
                                 ioDocument.GetProject()->GetRootItem()));
        edit->AddAction(CreateAction(Place{inFilm, Edit::kOverwrite, ioDocument.TakeSound(voice), inStart, /*track*/ 0,
                                           int(record->GetTrackIndex())}));
    }
    if (!edit->IsEmpty()) ioDocument.Do(IActionRef(edit)); // a full disk may have taken nothing
    ExpectSuccess(player.GetError(), "room for the whole voice on the disk, and all other sound");
}

Samples Listen(const ISequenceRef& inFilm, const UTF16String& inPath)
{
    Player player(MixOf(inFilm), kTime_Zero, inFilm->GetEnd(), Player::Mode::kExport);
    ExpectSuccess(player.WriteWave(inPath), "the mix in a file");
    return ReadWave(inPath);
}

} // namespace

void SoundStudio(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Studio", inPreviews);
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Reel"));
    const ISequenceEditorRef editor(film);
    const IAudioTrackRef voices(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    const IMasterClipRef interview = document.Import(inFolder + kInterview.fileName, document.AddBin(u"Voices"));
    document.Place(film, Edit::kOverwrite, document.TakeSound(interview), 0_s);
    PlayBackwards(document, film);
    document.Undo(1);

    const auto expect = [&](std::initializer_list<Passage> passages) {
        const Samples mix = Listen(film, inFolder + u"Reel.wav");
        for (const Passage& passage : passages) ExpectToHear(mix, passage);
    };
    RideFader(document, film, voices);
    expect({{0, 1.9, &kInterview, 0}, {2.1, 3.9, &kInterview, 2.1, 0.5f}, {4.1, 10, &kInterview, 4.1}});
    document.Do(RippleWithAll{film, editor->CreateExtractAction(3_s, 5_s), 5_s});
    expect({{2.1, 2.9, &kInterview, 2.1, 0.5f}, {3, 8, &kInterview, 5}});
    const TickTime cut(5.01); // between two pictures
    RecordVoice(document, film, voices, cut, 7_s);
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
