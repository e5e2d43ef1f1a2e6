#include "Player.h"

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/IAudioFileWriter.h"
#include "BE/Core/BackendLock.h"
#include "Expect.h"
#include "Sound.h"

constexpr ORX::UInt32 kBlockFrames = 480;

Player::Player(const BE::IAudioRenderableRef& inSound, const Time& inStart, const Time& inEnd, Mode inMode)
    : mPosition(inStart), mEnd(inEnd)
{
    const bool isLive = inMode == Mode::kLive;
    AR::AudioRendererFactory::CreateAudioRenderContext(
        kBlockFrames, /*realtime speed*/ isLive, /*recording*/ false, inStart, inEnd, /*blocks ahead*/ 0,
        /*render ahead*/ {}, /*prefetch*/ {}, /*name*/ {}, /*isolated*/ !isLive, /*ignores unfinished conform*/ false,
        /*cloning disabled*/ false, /*automation read-only*/ !isLive, mContext);
    {
        const ORX::CriticalSectionLock lock(BE::GetBackendLock());
        ExpectSuccess(inSound->CreateRenderer(mContext, mGenerator), "a renderer");
        mContext->FinishBuild();
    }
    AR::IAudioTrackRenderableItemRef(mGenerator)->Place(inStart, inEnd, kelmediatypes::kTime_Zero, kAudioRate);
    mBlock.Init(kChannelCount, kBlockFrames);
    mGenerator->Prepare();
}

Player::~Player() { mGenerator->Finish(); }

const AR::AudioBuffer* Player::PlayBlock()
{
    const ORX::SInt64 frames = std::min<ORX::SInt64>((mEnd - mPosition).ToFrame64(kAudioRate), kBlockFrames);
    if (frames <= 0) return nullptr;
    mBlock.SetFrameCount(ORX::UInt32(frames));
    mGenerator->Render(mPosition, mBlock);
    mPosition.AddFrames(frames, kAudioRate);
    return &mBlock;
}

ORX::Result Player::WriteWave(const kelcore::UTF16String& inPath)
{
    const BE::IAudioFileWriterRef file = BE::AudioFileFactory::CreateAudioFileWriter(inPath, kChannelCount, kAudioRate);
    if (!file) return ORX::kResult_Failure;
    while (const AR::AudioBuffer* block = PlayBlock())
        if (!file->Write(*block)) break;
    file->Close();

    // A source that could not be read was silent, and has said so only here.
    const ORX::Result played = mContext->GetError();
    return ORX::ResultSucceeded(played) ? file->GetStatus() : played;
}
