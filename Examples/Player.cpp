#include "Player.h"

#include <algorithm>
#include <span>
#include <utility>

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/IAudioFileWriter.h"
#include "BE/Core/BackendLock.h"
#include "BE/Core/DocumentResults.h"
#include "Expect.h"
#include "Sound.h"

using kelmediatypes::FrameRate;

Player::Player(const BE::IAudioRenderableRef& inSound, const Time& inStart, const Time& inEnd, Mode inMode,
               double inSpeed)
    : mPosition(inStart), mEnd(inEnd),
      mRate(FrameRate::Create(ORX::SInt64(double(kAudioRate.GetTicksPerFrame()) * inSpeed)))
{
    const bool isLive = inMode != Mode::kExport;
    AR::AudioRendererFactory::CreateAudioRenderContext(
        kBlockLength, /*realtime speed*/ isLive, /*recording*/ inMode == Mode::kRecord, inStart, inEnd,
        /*blocks ahead*/ 0, /*render ahead*/ {}, /*prefetch*/ {}, /*name*/ {}, /*isolated*/ !isLive,
        /*ignores unfinished conform*/ false, /*cloning disabled*/ false,
        /*automation read-only*/ !isLive || inSpeed != 1, mContext);
    {
        const ORX::CriticalSectionLock lock(BE::GetBackendLock());
        ExpectSuccess(inSound->CreateRenderer(mContext, mGenerator), "a renderer");
        mContext->FinishBuild();
    }
    // The film may have another rate than the one that we ask for. With half as many samples for each of its seconds,
    // the audio device plays it twice as fast.
    AR::IAudioTrackRenderableItemRef(mGenerator)->Place(inStart, inEnd, kelmediatypes::kTime_Zero, mRate);
    mBlock.Init(kChannelCount, kBlockLength);
}

Player::~Player()
{
    if (mIsPrepared) mGenerator->Finish();
}

void Player::Prepare()
{
    if (!std::exchange(mIsPrepared, true)) mGenerator->Prepare();
}

const AR::AudioBuffer* Player::PlayBlock()
{
    const ORX::SInt64 samples = std::min<ORX::SInt64>((mEnd - mPosition).ToFrame64(mRate), kBlockLength);
    if (!Render(samples)) return nullptr;
    mPosition.AddFrames(samples, mRate);
    return &mBlock;
}

const AR::AudioBuffer* Player::PlayBlockBackwards()
{
    const ORX::SInt64 samples = std::min<ORX::SInt64>(mPosition.ToFrame64(mRate), kBlockLength);
    mPosition.AddFrames(-samples, mRate);
    if (!Render(samples)) return nullptr;
    for (ORX::UInt32 channel = 0; channel < kChannelCount; ++channel)
        std::ranges::reverse(std::span(mBlock.GetChannel(channel), std::size_t(samples)));
    return &mBlock;
}

const AR::AudioBuffer* Player::Render(ORX::SInt64 inSamples)
{
    Prepare();
    if (inSamples <= 0) return nullptr;
    mBlock.SetFrameCount(ORX::UInt32(inSamples));
    mGenerator->Render(mPosition, mBlock);
    return &mBlock;
}

std::vector<AR::IAudioRecordRef> Player::CompleteRecords()
{
    std::vector<AR::IAudioRecordRef> records;
    if (const AR::IAudioRecordCompletionRef recording{mGenerator}) recording->Complete(records);
    return records;
}

ORX::Result Player::WriteWave(const kelcore::UTF16String& inPath, const BE::IRenderProgressRef& inProgress)
{
    const BE::IAudioFileWriterRef file = BE::AudioFileFactory::CreateAudioFileWriter(inPath, kChannelCount, kAudioRate);
    if (!file) return ORX::kResult_Failure;
    while (const AR::AudioBuffer* block = PlayBlock()) {
        if (!file->Write(*block)) break;
        if (inProgress && inProgress->IsCancelled()) return BE::kResult_OperationCanceled;
    }
    file->Close();

    // A source that could not be read was silent, and has said so only here.
    const ORX::Result played = GetError();
    return ORX::ResultSucceeded(played) ? file->GetStatus() : played;
}
