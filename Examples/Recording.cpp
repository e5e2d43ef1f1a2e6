#include "Recording.h"

#include "BE/Audio/IAudioInputBuffer.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Core/SerializeableValue.h"
#include "NewClips.h"
#include "Player.h"
#include "Recipes/Expect.h"
#include "Recipes/Mixer.h"
#include "Sound.h"

using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

// Stands for the driver of the audio device, which may have a thread of its own. What is said to a picture comes in
// later, by the whole way from the engine to the loudspeaker, and from the microphone to here.
class AudioDevice {
public:
    static constexpr TickTime kLatency{960, kAudioRate};

    explicit AudioDevice(const Microphone& inMicrophone) : mMicrophone(inMicrophone)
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
                samples[i] = mMicrophone(spoken + TickTime(i, kAudioRate), channel);
        }
        mInput->Advance(spoken);
        mNextBlock = (mNextBlock + 1) % kBlocks;
    }

private:
    static constexpr ORX::UInt32 kBlocks = 100; // a second, in which the other thread may stand still

    const Microphone& mMicrophone;
    const std::shared_ptr<AR::AudioBuffer> mRing = std::make_shared<AR::AudioBuffer>();
    const IAudioInputBufferRef mInput = CreateAudioInputBufferRef();
    ORX::UInt32 mNextBlock = 0;
};

void Record(AudioDevice& ioDevice, Player& ioPlayer, const TickTime& inStart, const TickTime& inEnd)
{
    ioPlayer.JumpTo(std::max(inStart - TickTime(1.0), kTime_Zero));
    TickTime time = ioPlayer.GetPosition();
    // At the end nothing plays any more, but the last syllable is still on its way.
    for (; time < inEnd + AudioDevice::kLatency; time.AddFrames(kBlockLength, kAudioRate)) {
        ioDevice.Bring(time);
        ioPlayer.PlayBlock();
    }
}

} // namespace

void RecordVoice(Document& ioDocument, const ISequenceRef& inFilm, const IAudioTrackRef& inTrack,
                 const TickTime& inStart, const TickTime& inEnd, const Microphone& inMicrophone)
{
    Expect(inTrack->GetChannelType() == kStereo, "a stereo track"); // this room reads no mono files
    ioDocument.UseOwnFolders();
    // The microphone leads to the actor's headphones, so the engine must not play it as well. It looks at this when the
    // player is made.
    IPropertiesRef(GetBackend())
        ->SetValue(kPrefsAudioAutoMuteVoiceover, SerializeableValue(true), /*persistent*/ false);
    inTrack->SetRecordEnabled(true);
    AudioDevice device(inMicrophone); // before the player, which looks for its rate
    Player player(MixOf(inFilm), inStart, inEnd, Player::Mode::kRecord);
    Record(device, player, inStart, inEnd);
    const std::vector<AR::IAudioRecordRef> records = player.CompleteRecords();
    inTrack->SetRecordEnabled(false);

    const ICompoundActionRef edit = CreateCompoundAction();
    for (const AR::IAudioRecordRef& record : records) {
        const IMasterClipRef voice = MakeMasterClip(MakeMedia(record->GetFilePath()));
        edit->AddAction(AddToBin(ioDocument.GetProject(), ProjectItemFactory::CreateClipProjectItem(voice)));
        edit->AddAction(CreateAction(Place{inFilm, Edit::kOverwrite, TakeSound(inFilm, voice), inStart, /*track*/ 0,
                                           int(record->GetTrackIndex())}));
    }
    if (!edit->IsEmpty()) ioDocument.Do(IActionRef(edit)); // a full disk may have taken nothing
    // The error can come from a clip that was not heard, and the voice is good.
    ExpectSuccess(player.GetError(), "room for the whole voice on the disk, and all other sound");
}
