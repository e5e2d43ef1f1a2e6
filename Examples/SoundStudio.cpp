#include "SoundStudio.h"

#include <filesystem>

#include "BE/Audio/IAudioInputBuffer.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/AutomationMode.h"
#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IComponentChain.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Core/SerializeableValue.h"
#include "ChangeInWindow.h"
#include "Clips.h"
#include "Crossfade.h"
#include "CutSound.h"
#include "Expect.h"
#include "Export.h"
#include "Gaps.h"
#include "Limiter.h"
#include "MF/Control.h"
#include "Mixer.h"
#include "ORX/Files.h"
#include "Pictures.h"
#include "PlaceSound.h"
#include "Player.h"
#include "QuietMusic.h"
#include "RippleWithAll.h"
#include "SoundPreviews.h"
#include "Steps.h"
#include "Submixes.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr TickTime kLongestEcho(2.0);

// A hand drags a fader or a pan, and hears it at once. When it lets go, the old value has to come back first: an undo
// leads to the value that the action finds.
void Drag(Document& ioDocument, const IComponentParamRef& inControl, const std::vector<float>& inWay)
{
    const IComponentParamEditorRef editor(inControl);
    MF::ParamValue<float> before;
    MF::IControlRef(inControl)->GetControlValue(before);
    for (const float value : inWay) editor->SetCurrentValue(MF::ParamValue<float>(value));
    editor->SetCurrentValue(before);
    ioDocument.Do(SetLevel(inControl, inWay.back()));
}

void PlayUntil(Player& ioPlayer, const TickTime& inTime)
{
    while (ioPlayer.GetPosition() < inTime) ioPlayer.PlayBlock();
}

// The user turns a clip round. What runs backwards is silent until it lies in a file.
void PlayBackwards(Document& ioDocument, const ISequenceRef& inFilm)
{
    const IClipTrackItemRef clip(ClipAt(inFilm, kMediaType_Audio, 0_s));
    ioDocument.Do(clip->GetChildClip()->GetClip()->CreateSetPlayBackwardsAction(true));
    Expect(RenderPreviews(inFilm, /*progress*/ nullptr, kPreviewMode_Costly) == 1, "one clip to render");
    Player player(MixOf(inFilm), kTime_Zero, inFilm->GetEnd(), Player::Mode::kLive);
    PlayUntil(player, 1_s);
    Expect(!player.PlayBlock()->IsSilent(), "the sound that runs backwards");
}

// The user has edited while the film plays. The new player takes over before the old one ends, so the ride of a fader
// goes on.
void HearTheEdit(std::unique_ptr<Player>& ioPlayer, const ISequenceRef& inFilm)
{
    auto next = std::make_unique<Player>(MixOf(inFilm), kTime_Zero, inFilm->GetEnd(), Player::Mode::kLive);

    // A real program does this on the thread that plays, between two blocks.
    next->JumpTo(ioPlayer->GetPosition());
    next->Prepare();
    ioPlayer = std::move(next);
}

// The playhead jumps, or a loop begins again. Else a latch would write over what is there.
void JumpTo(Player& ioPlayer, const ISequenceRef& inFilm, const TickTime& inTime)
{
    for (const IAudioTrackRef& track : TracksOf(inFilm))
        for (const IComponentParamRef& control : ControlsOf(track))
            IComponentParamEditorRef(control)->FlushAutomation(kTime_Zero, inFilm->GetEnd());
    ioPlayer.JumpTo(inTime);
}

// The user looks for a word: forwards twice as fast, and back again. The loop that he then marks begins anew when the
// player comes to its end.
void LookForWord(const ISequenceRef& inFilm)
{
    Player player(MixOf(inFilm), 1_s, inFilm->GetEnd(), Player::Mode::kLive, /*speed*/ 2);
    PlayUntil(player, 3_s);
    const auto expect = [&](const AR::AudioBuffer* block, ORX::UInt32 sample, double second) {
        Expect(std::abs(block->GetChannel(0)[sample] - kInterview.GetSample(second, 0)) < 0.01, "the sound of a time");
    };
    expect(player.PlayBlock(), 240, 3.01);
    expect(player.PlayBlockBackwards(), 239, 3.01);
    Expect(player.GetPosition() == 3_s, "the way back");

    Player loop(MixOf(inFilm), 2_s, TickTime(2.505), Player::Mode::kLive);
    for (int round = 0; round < 2; ++round) {
        JumpTo(loop, inFilm, 2_s);
        expect(loop.PlayBlock(), 0, 2);
        while (loop.PlayBlock());
        Expect(loop.GetPosition() == TickTime(2.505), "the whole loop");
    }
}

// From two seconds on the voice is half as loud. At three the user cuts something, and at four he jumps to the end. A
// save would lack the ride so far, so it is kept before, and goes on.
void RideFader(Document& ioDocument, const ISequenceRef& inFilm, const IAudioTrackRef& inTrack)
{
    inTrack->SetAutomationMode(kAutomationMode_Latch); // no step of undo, or that would bring the mode back
    auto player = std::make_unique<Player>(MixOf(inFilm), kTime_Zero, inFilm->GetEnd(), Player::Mode::kLive);
    PlayUntil(*player, 2_s);
    MF::IControlRef(inTrack->GetFader()->GetParam(0))->SetControlValue(MF::ParamValue<float>(0.5f));
    PlayUntil(*player, 3_s);
    ioDocument.Do(KeepRides(inFilm));
    Expect(inTrack->GetFader()->GetParam(0)->HasKeyframeAt(2_s), "the ride in the next save");
    ioDocument.Do(CutSound(inFilm, 9_s));
    HearTheEdit(player, inFilm);
    PlayUntil(*player, 4_s);
    JumpTo(*player, inFilm, 8_s);
    PlayUntil(*player, 9_s);
    ioDocument.Do(KeepRides(inFilm));
    inTrack->SetAutomationMode(kAutomationMode_Read);
}

// The user adds a plug-in, and sets it in its own window.
void Limit(Document& ioDocument, const IAudioTrackRef& inTrack)
{
    const auto limiter = ORX::NewInstance<Limiter>();
    const IComponentRef effect = ComponentFactory::CreateAudioFilterComponent(limiter, kStereo, kAudioRate);
    const IComponentChainRef chain = IComponentOwnerRef(inTrack)->GetComponentChain();
    ioDocument.Do(IComponentChainEditorRef(chain)->CreateInsertAction(effect, 0));

    MF::BinaryData before, after;
    limiter->GetOpaqueData(before);
    limiter->SetCeiling(0.1f); // the user turns the knob in its window
    limiter->GetOpaqueData(after);
    ioDocument.Do(ChangeInWindow{effect, limiter, before, after});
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

// Sound that the engine has written comes into a bin and onto a track.
ITrackItemRef AddFile(const ICompoundActionRef& ioEdit, Document& ioDocument, const ISequenceRef& inFilm,
                      const UTF16String& inPath, const TickTime& inTime, ORX::UInt64 inTrack)
{
    const IMasterClipRef file =
        MasterClipFactory::CreateMasterClip({Document::MakeMedia(inPath)}, kTimeDisplay_25Timecode);
    const ITrackItemSelectionRef sound = ioDocument.TakeSound(file);
    ioEdit->AddAction(AddToBin(ioDocument.GetProject(), ProjectItemFactory::CreateClipProjectItem(file),
                               ioDocument.GetProject()->GetRootItem()));
    ioEdit->AddAction(CreateAction(PlaceSound{inFilm, sound, inTime, inTrack}));
    return ItemsOf(sound).front();
}

// A clip with its gain and effects becomes a file, which plays in its place on a free track. The clip itself stays,
// muted: to go back, the user deletes the new one, and switches the old one on. They are a group, and move together.
// Fades are not in the file.
void RenderClip(Document& ioDocument, const ISequenceRef& inFilm, const ITrackItemRef& inClip, ORX::UInt64 inFreeTrack,
                const UTF16String& inPath)
{
    IClipTrack::ItemList inTheWay;
    inFilm->GetTrackGroup(kMediaType_Audio)
        ->GetClipTrack(inFreeTrack)
        ->GetItemsInRange(kTrackItemType_Clip, inClip->GetStart(), inClip->GetEnd(), inTheWay);
    Expect(std::ranges::none_of(inTheWay, [](const auto& item) { return bool(IClipTrackItemRef(item)); }), "room");
    RenderPreviews(inFilm); // or a clip that runs backwards is silent
    Player player(IAudioRenderableRef(inClip), kTime_Zero, inClip->GetDuration(), Player::Mode::kExport);
    ExpectSuccess(player.WriteWave(inPath), "a clip in a file");

    const ICompoundActionRef edit = CreateCompoundAction();
    const ITrackItemSelectionRef both = SelectClip(inFilm, inClip);
    both->AddItem(AddFile(edit, ioDocument, inFilm, inPath, inClip->GetStart(), inFreeTrack));
    edit->AddAction(IClipTrackItemRef(inClip)->CreateSetMutedAction(true));
    edit->AddAction(ISequenceEditorRef(inFilm)->CreateGroupAction(both));
    ioDocument.Do(IActionRef(edit));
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
    for (const AR::IAudioRecordRef& record : records)
        AddFile(edit, ioDocument, inFilm, record->GetFilePath(), inStart, record->GetTrackIndex());
    if (!edit->IsEmpty()) ioDocument.Do(IActionRef(edit)); // a full disk may have taken nothing
    ExpectSuccess(player.GetError(), "room for the whole voice on the disk, and all other sound");
}

// There is no undo for it, but the project saves it.
void SetSolo(const Document& inDocument, const ISequenceRef& inFilm, const IAudioTrackRef& inTrack, bool inIsSolo)
{
    MixerOf(inFilm)->SetTrackSolo(inTrack, inIsSolo);
    inDocument.GetProject()->SetDirty();
}

// The whole mix, and a stem of each submix that feeds the master track. What feeds another submix is in the stem of
// that one. All go on until the echo of the last word is over.
void Export(const Document& inDocument, const ISequenceRef& inFilm, const UTF16String& inFolder)
{
    PrepareExport(inDocument, inFilm);
    const auto write = [&](const IAudioRenderableRef& sound, const UTF16String& name) {
        Player player(sound, kTime_Zero, inFilm->GetEnd() + kLongestEcho, Player::Mode::kExport);
        ExpectSuccess(player.WriteWave(inFolder + name), "all of the sound in a file");
    };
    write(MixOf(inFilm), u"Reel.wav");
    int number = 0;
    for (const IAudioTrackRef& submix : MixerOf(inFilm)->CopySubMixTracks())
        if (submix->GetOutputAssignment() == MixerOf(inFilm)->GetMasterTrack()->GetID())
            write(CreateMixTrackSourceAudioGenerator(MixerOf(inFilm), submix),
                  u"Reel, stem " + ORX::MakeString(std::to_string(++number)) + u".wav");
}

void ExpectExport(const Document& inDocument, const ISequenceRef& inFilm, const UTF16String& inFolder,
                  std::initializer_list<Passage> inPassages)
{
    Export(inDocument, inFilm, inFolder);
    const Samples mix = ReadWave(inFolder + u"Reel.wav");
    for (const Passage& passage : inPassages) ExpectToHear(mix, passage);
}

IAudioTrackRef AddSubmix(Document& ioDocument, const ISequenceRef& inFilm, const IAudioTrackRef& inSource,
                         const Document::SourceFactory& inPreviews)
{
    const IAudioTrackRef submix = TrackFactory::CreateAudioMixTrack(kStereo, kAudioRate, inPreviews);
    ioDocument.Do(MixerOf(inFilm)->CreateAppendSubMixTrackAction(submix));
    if (inSource) ioDocument.Do(MixerOf(inFilm)->CreateAssignAudioTrackAction(inSource, submix->GetID()));
    return submix;
}

// The dialogue has a submix, which its echo feeds, too. So both are in its stem.
void Mix(Document& ioDocument, const ISequenceRef& inFilm, const IAudioTrackRef& inTrack, const UTF16String& inFolder,
         const Document::SourceFactory& inPreviews)
{
    const IAudioTrackRef dialogue = AddSubmix(ioDocument, inFilm, inTrack, inPreviews);
    const IAudioTrackRef echo = AddSubmix(ioDocument, inFilm, nullptr, inPreviews);
    ioDocument.Do(MixerOf(inFilm)->CreateAssignAudioTrackAction(echo, dialogue->GetID()));
    ioDocument.Do(SendToSubmix{inFilm, inTrack, echo});
    Drag(ioDocument, echo->GetFader()->GetParam(0), {0.9f, 0.7f, 0.4f});
    ExpectExport(ioDocument, inFilm, inFolder, {{0, 10, &kInterview, 0, 1.4f}});
    ExpectToHear(ReadWave(inFolder + u"Reel, stem 1.wav"), {0, 10, &kInterview, 0, 1.4f});
    Expect(!std::filesystem::exists(ORX::NativePath(inFolder + u"Reel, stem 2.wav")), "the echo in no other stem");
    ioDocument.Undo(1);
    ExpectExport(ioDocument, inFilm, inFolder, {{0, 10, &kInterview, 0, 2}});
    ioDocument.Undo(1);
}

// Somebody speaks over music, and says it later. Then his clip is replaced by a file of it.
void SpeakOverMusic(Document& ioDocument, const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Trailer"));
    const IProjectItemRef bin = ioDocument.AddBin(u"Trailer");
    for (int i = 0; i < 2; ++i)
        ioDocument.Do(ISequenceEditorRef(film)->CreateAppendClipTrackAction(
            TrackFactory::CreateAudioClipTrack(kStereo, kAudioRate, inPreviews)));
    const auto trackAt = [&](int index) {
        return IAudioTrackRef(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(index));
    };
    const IAudioTrackRef music = AddSubmix(ioDocument, film, trackAt(1), inPreviews);
    AddSubmix(ioDocument, film, trackAt(0), inPreviews);
    const auto take = [&](const Take& sound, const TickTime& end) {
        return ioDocument.TakeSound(ioDocument.Import(inFolder + sound.fileName, bin), 0_s, end);
    };
    ioDocument.Do(PlaceSound{film, take(kHarbour, 9_s), 0_s, 1});

    const auto edit = [&](const IActionRef& action) { ioDocument.Do(EditWithQuietMusic{action, film, {0}, music}); };
    edit(CreateAction(PlaceSound{film, take(kInterview, 1_s), 0_s, 0}));
    edit(CreateAction(PlaceSound{film, take(kInterview, 2_s), 1_s, 0}));
    const ITrackItemRef speech = ClipAt(film, kMediaType_Audio, 1_s);
    edit(ISequenceEditorRef(film)->CreateMoveItemsAction(SelectOne(speech), 3_s, 0, 0, false, false, false, false,
                                                         kMediaType_Audio));
    Export(ioDocument, film, inFolder);
    const Samples mix = ReadWave(inFolder + u"Reel.wav"), musicStem = ReadWave(inFolder + u"Reel, stem 1.wav"),
                  speechStem = ReadWave(inFolder + u"Reel, stem 2.wav");
    for (const Passage& passage : {Passage{0, 1, &kHarbour, 0, 0.25f},
                                   {1.6, 3.4, &kHarbour, 1.6},
                                   {4.1, 5.9, &kHarbour, 4.1, 0.25f},
                                   {6.6, 9, &kHarbour, 6.6}})
        ExpectToHear(musicStem, passage);
    for (std::size_t i = 0; i < mix.size(); ++i)
        Expect(std::abs(mix[i] - musicStem[i] - speechStem[i]) < 1e-5, "stems that add up to the mix");

    const auto hear = [&] {
        const UTF16String path = inFolder + u"Trailer.wav";
        ExpectSuccess(Player(MixOf(film), 0_s, 9_s, Player::Mode::kExport).WriteWave(path), "the mix in a file");
        return ReadWave(path);
    };
    ioDocument.Do(IAudioClipRef(ClipOf(speech))->CreateSetGainAction(0.5f));
    const Samples before = hear();
    RenderClip(ioDocument, film, speech, 2, inFolder + u"Cleaned.wav");
    Expect(hear() == before, "the same sound from a file");
    Expect(ItemsOf(SelectClip(film, speech)).size() == 2, "clips that move together");
    const auto cleaned = film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(2)->GetItemAt(kTrackItemType_Clip, 4_s);
    ioDocument.Do(IAudioClipRef(ClipOf(cleaned))->CreateSetGainAction(0));
    Expect(hear() != before, "the file alone");
    ioDocument.Undo(3);

    edit(ITrackRef(trackAt(0))->CreateSetMutedAction(true));
    ExpectToHear(hear(), {0, 9, &kHarbour, 0});
    ioDocument.Undo(1);
    for (const TickTime& time : {0_s, 4_s})
        edit(ISequenceEditorRef(film)->CreateRemoveItemsAction(SelectOne(ClipAt(film, kMediaType_Audio, time)), false));
    ExpectToHear(hear(), {0, 9, &kHarbour, 0});
}

Samples HearAlone(const ISequenceRef& inFilm, ORX::UInt64 inTrack, const UTF16String& inPath)
{
    const IAudioTrackRef track(inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(inTrack));
    MixerOf(inFilm)->SetTrackSolo(track, true);
    ExpectSuccess(Player(MixOf(inFilm), kTime_Zero, inFilm->GetEnd(), Player::Mode::kExport).WriteWave(inPath),
                  "one track in a file");
    MixerOf(inFilm)->SetTrackSolo(track, false);
    return ReadWave(inPath);
}

// Two people talk, and music lies under them. Nothing is to be seen, so all cuts are exact to the sample.
void CutPlay(Document& ioDocument, const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const ISequenceRef play = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Play"));
    const IProjectItemRef bin = ioDocument.AddBin(u"Play");
    const Take takes[] = {kInterview, kStreet, kHarbour};
    for (ORX::UInt64 track = 0; track < std::size(takes); ++track) {
        if (track > 0)
            ioDocument.Do(ISequenceEditorRef(play)->CreateAppendClipTrackAction(
                TrackFactory::CreateAudioClipTrack(kStereo, kAudioRate, inPreviews)));
        const IMasterClipRef sound = ioDocument.Import(inFolder + takes[track].fileName, bin);
        ioDocument.Do(PlaceSound{play, ioDocument.TakeSound(sound, 0_s, 6_s), 0_s, track});
        ioDocument.Do(PlaceSound{play, ioDocument.TakeSound(sound, 0_s, 2_s), 8_s, track});
    }

    const TickTime start(96'001, kAudioRate), end(110'003, kAudioRate);
    const double breath = (end - start).ToSeconds();
    const auto expectShifts = [&](const std::vector<std::pair<double, double>>& shifts) {
        for (ORX::UInt64 track = 0; track < std::size(takes); ++track) {
            const Samples heard = HearAlone(play, track, inFolder + u"Alone.wav");
            const auto& [speech, later] = shifts[track];
            for (const Passage& passage : {Passage{0, 1.9, &takes[track], 0},
                                           {2.1, 5.6, &takes[track], 2.1 + speech},
                                           {6, 7.7},
                                           {8, 9.6, &takes[track], later}})
                ExpectToHear(heard, passage);
        }
    };
    ioDocument.Do(CutFromPlay{play, {true, true, false}, start, end});
    expectShifts({{breath, breath}, {breath, breath}, {0, breath}});
    ioDocument.Undo(1);
    ioDocument.Do(CutFromSpeech{play, 0, start, end});
    expectShifts({{breath, 0}, {0, 0}, {0, 0}});
    ioDocument.Undo(1);
    ioDocument.Place(play, Edit::kOverwrite, ioDocument.TakePiece(AddTitle(ioDocument, "A play"), 0_s, 10_s), 0_s);
    ioDocument.Do(CutFromSpeech{play, 0, start, end});
    expectShifts({{breath, 0}, {0, 0}, {0, 0}});
}

// The microphone was on the left alone. Its voice is to be heard on both sides: in one clip, or in all of the footage.
void PutOnBothSides(Document& ioDocument, const UTF16String& inFolder)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Left"));
    const IMasterClipRef footage = ioDocument.Import(inFolder + kStreet.fileName, ioDocument.AddBin(u"Left"));
    ioDocument.Do(PlaceSound{film, ioDocument.TakeSound(footage), 0_s});
    const IClipRef clip = ClipOf(ClipAt(film, kMediaType_Audio, 0_s));
    const ClipChannelGroups leftOnBothSides{{{{0, 0}, {0, 0}}, kStereo}};
    for (const IActionRef& put :
         {IAudioClipRef(clip)->CreateAssignSecondaryContentAction(clip->GetContent(), /*left*/ 0, /*for right*/ 1),
          footage->CreateSetAudioClipChannelGroupsAction(leftOnBothSides)}) {
        ioDocument.Do(put);
        const Samples heard = HearAlone(film, 0, inFolder + u"Alone.wav");
        for (std::size_t i = 0; i < heard.size(); ++i) {
            const float left = kStreet.GetSample(double(i / kChannelCount) / kAudioRate.GetValue(), 0);
            Expect(std::abs(heard[i] - 0.7071f * left) < 1e-4, "the left side on both, and as loud as before");
        }
        ioDocument.Undo(1);
    }
}

} // namespace

void SoundStudio(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Studio", inPreviews);
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Reel"));
    const IAudioTrackRef voices(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    const IMasterClipRef interview = document.Import(inFolder + kInterview.fileName, document.AddBin(u"Voices"));
    document.Do(PlaceSound{film, document.TakeSound(interview), 0_s});
    PlayBackwards(document, film);
    document.Undo(1);
    LookForWord(film);
    Mix(document, film, voices, inFolder, inPreviews);

    RideFader(document, film, voices);
    ExpectExport(document, film, inFolder,
                 {{0, 1.9, &kInterview, 0}, {2.1, 3.9, &kInterview, 2.1, 0.5f}, {4.1, 10, &kInterview, 4.1}});
    const IActionRef takeOut = ISequenceEditorRef(film)->CreateExtractAction(3_s, 5_s);
    document.Do(RippleWithAll{film, takeOut, 5_s});
    ExpectExport(document, film, inFolder, {{2.1, 2.9, &kInterview, 2.1, 0.5f}, {3, 8, &kInterview, 5}});
    RecordVoice(document, film, voices, 5_s, 7_s);
    ExpectExport(document, film, inFolder, {{3, 5, &kInterview, 5}, {5, 7, &kHarbour, 5}, {7, 8, &kInterview, 9}});

    document.Do(AddCrossfade(film, 5_s, 1_s));
    document.Do(AddCrossfade(film, 5_s, 1_s, 0, 250)); // another shape is another crossfade, and takes its place
    Limit(document, voices);
    Export(document, film, inFolder);
    const Samples mix = ReadWave(inFolder + u"Reel.wav");
    Expect(std::ranges::max(mix) == 0.1f, "a limited voice");
    SetSolo(document, film, voices, true);
    Expect(FindGaps(film).silenced.size() == 1, "word of a solo before the export");
    SetSolo(document, film, voices, false);

    CutPlay(document, inFolder, inPreviews);
    SpeakOverMusic(document, inFolder, inPreviews);
    PutOnBothSides(document, inFolder);

    document.Save(inFolder + u"Studio.ktproj");
    const Document copy = Document::Open(inFolder + u"Studio.ktproj", inPreviews);
    Expect(copy.GetMissing().empty(), "all of the project");
    Export(copy, copy.FindSequence(u"Reel"), inFolder);
    Expect(ReadWave(inFolder + u"Reel.wav") == mix, "the same sound of the opened project");
}
