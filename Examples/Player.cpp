#include "Player.h"

#include <algorithm>
#include <utility>

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/IAudioFileWriter.h"
#include "BE/Core/BackendLock.h"
#include "BE/Core/DocumentResults.h"
#include "Recipes/Expect.h"
#include "Sound.h"

using namespace Recipes;

Player::Player(const BE::IAudioRenderableRef& inSound, const Time& inStart, const Time& inEnd, Mode inMode)
    : mPosition(inStart), mEnd(inEnd)
{
    const bool isLive = inMode != Mode::kExport;
    AR::AudioRendererFactory::CreateAudioRenderContext(
        kBlockLength, /*realtime speed*/ isLive, /*recording*/ inMode == Mode::kRecord, inStart, inEnd,
        /*blocks ahead*/ 0, /*render ahead*/ {}, /*prefetch*/ {}, /*name*/ {}, /*isolated*/ !isLive,
        /*ignores unfinished conform*/ false, /*cloning disabled*/ false, /*automation read-only*/ !isLive, mContext);
    {
        const ORX::CriticalSectionLock lock(BE::GetBackendLock());
        ExpectSuccess(inSound->CreateRenderer(mContext, mGenerator), "a renderer");
        mContext->FinishBuild();
    }
    // The film may have another rate than the one that we ask for.
    AR::IAudioTrackRenderableItemRef(mGenerator)->Place(inStart, inEnd, kelmediatypes::kTime_Zero, kAudioRate);
    mBlock.Init(kChannelCount, kBlockLength);
}

Player::~Player()
{
    if (mIsPrepared) mGenerator->Finish();
}

const AR::AudioBuffer* Player::PlayBlock()
{
    if (!std::exchange(mIsPrepared, true)) mGenerator->Prepare();
    const ORX::SInt64 samples = std::min<ORX::SInt64>((mEnd - mPosition).ToFrame64(kAudioRate), kBlockLength);
    if (samples <= 0) return nullptr;
    mBlock.SetFrameCount(ORX::UInt32(samples));
    mGenerator->Render(mPosition, mBlock);
    mPosition.AddFrames(samples, kAudioRate);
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
