/*
 * Records the host's input into an audio file while a sequence plays, and lets it be heard.
 * CreateRenderer opens a writer and gives it to a new Take; from then on the blocks that reach
 * Render tell the TakeWriter where in the file the captured cycles belong. CatchUp takes in input
 * between blocks, and Complete writes the rest and closes the file. Errors in writing are not
 * returned by these calls but noted in the render context.
 */
#include "Audio/InputAudioGenerator.h"

#include <limits>

#include "AR/AudioGenerator.h"
#include "AR/AudioRenderContext.h"
#include "Audio/AudioChannelType.h"
#include "Audio/TakeWriter.h"
#include "BE/Audio/IAudioFileWriter.h"
#include "BE/Core/PreferenceKeys.h"
#include "Core/PreferenceAccess.h"

using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;
using ORX::SInt64;
using ORX::UInt32;

namespace BE {

// Writes the input into a file at the input's rate. It is heard only when the track has that rate too.
class InputAudioGenerator::Take final : public AR::IAudioGenerator,
                                        public AR::IAudioTrackRenderableItem,
                                        public AR::IAudioRecord,
                                        public AR::IAudioLateRecord,
                                        public AR::IAudioRecordCompletion {
    ORX_OBJECT(Take, AR::IAudioGenerator, AR::IAudioTrackRenderableItem, AR::IAudioRecord, AR::IAudioLateRecord,
               AR::IAudioRecordCompletion)
public:
    Take(InputAudioGenerator& inSource, const AR::IAudioRenderContextRef& inContext,
         const IAudioFileWriterRef& inWriter, const FrameRate& inFileRate)
        : mSource(&inSource), mContext(inContext), mWriter(inWriter),
          mFile(inSource.mInput, inSource.mFirstChannel, AudioChannelTypeToChannelCount(inSource.mChannelType),
                inWriter, inFileRate),
          mIsHeard(inFileRate == inSource.mFrameRate && !ReadPreference(kPrefsAudioAutoMuteVoiceover, false)),
          mTrackIndex(inSource.mTrackIndex)
    {}

    AR::IAudioGeneratorRef CloneGenerator() override { return {}; }
    // Holds for a muted take as well, since its blocks still have to reach Render for the
    // recording to follow them.
    bool IsSilent() override { return false; }
    void Prepare() override {}
    void Finish() override {}

    void Render(const TickTime& inTime, AR::AudioBuffer& outBuffer) override
    {
        // This records as well as fills the block, so it runs for a muted take too, and only the
        // sound is cleared afterwards. At 48000 frames a second, a block of 1024 ends about 21.3
        // ms after its start.
        mFile.Follow(inTime, inTime + TickTime(outBuffer.GetFrameCount(), mSource->mFrameRate), outBuffer);
        NoteStatus();
        if (!mIsHeard) outBuffer.Zero();
    }

    void Place(const TickTime& inStart, const TickTime& inEnd, const TickTime& inOrigin,
               const FrameRate& inRate) override
    {
        mStart = TickTime(inStart).AlignToFrame(inRate);
        mEnd = TickTime(inEnd).AlignToFrame(inRate);
        mOrigin = TickTime(inOrigin).AlignToFrame(inRate);
        const SInt64 frames = mEnd.ToFrame64(inRate) - mStart.ToFrame64(inRate);
        // An end before the start gives 0 frames, and a length beyond 32 bits stays at the
        // greatest count instead of wrapping.
        mFrameCount = UInt32(std::clamp<SInt64>(frames, 0, std::numeric_limits<UInt32>::max()));
        mFile.SetRangeEnd(mEnd);
    }
    TickTime GetStart() override { return mStart; }
    TickTime GetEnd() override { return mEnd; }
    TickTime GetOrigin() override { return mOrigin; }
    UInt32 GetFrameCount() override { return mFrameCount; }

    kelcore::UTF16String GetFilePath() override { return mWriter->GetPath(); }
    ORX::UInt64 GetTrackIndex() override { return mTrackIndex; }

    void CatchUp() override
    {
        mFile.CatchUp();
        NoteStatus();
    }

    void Complete(std::vector<AR::IAudioRecordRef>& ioRecords) override
    {
        // A second call would finish and close the file again, and could list the take twice.
        if (std::exchange(mIsComplete, true)) return;
        // The rest has to be written before the writer closes. TakeFile gives up its own reference
        // here, while mWriter stays for Close, the status and the path.
        mFile.Finish();
        if (mWriter->Close() != 0) ioRecords.emplace_back(this);
        NoteStatus();
    }

private:
    void NoteStatus() const
    {
        if (const ORX::Result status = mWriter->GetStatus(); !ORX::ResultSucceeded(status)) mContext->NoteError(status);
        // The writer's status does not cover input that was lost before it got there, so that is
        // noted separately.
        if (mFile.HasLoss()) mContext->NoteError(ORX::kResult_Failure);
    }

    const InputAudioGeneratorRef mSource;
    const AR::IAudioRenderContextRef mContext;
    const IAudioFileWriterRef mWriter;
    TakeWriter mFile;
    // Samples go into the block without a change of rate, so at another rate they would play at
    // the wrong speed.
    const bool mIsHeard;
    const ORX::UInt64 mTrackIndex;

    TickTime mStart, mEnd, mOrigin;
    UInt32 mFrameCount = 0;
    bool mIsComplete = false;
};

InputAudioGenerator::InputAudioGenerator(std::shared_ptr<AudioInput> inInput, UInt32 inFirstChannel,
                                         MF::AudioChannelType inChannelType, const FrameRate& inRate)
    : mInput(std::move(inInput)), mFirstChannel(inFirstChannel), mChannelType(inChannelType), mFrameRate(inRate)
{}

ORX::Result InputAudioGenerator::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                                AR::IAudioGeneratorRef& outGenerator)
{
    const AudioInput::Cycle cycle = mInput->GetCycle();
    // With an input at 44100 and a track at 48000, the file is written at 44100 and is not heard.
    // Without a buffer the track's rate is used, and input that comes later at another rate counts
    // as lost.
    const FrameRate rate = cycle.buffer ? cycle.rate : mFrameRate;
    const IAudioFileWriterRef writer =
        AudioFileFactory::CreateAudioFileWriter({}, AudioChannelTypeToChannelCount(mChannelType), rate);
    if (!writer) return ORX::kResult_Failure;
    outGenerator = ORX::NewInstance<Take>(*this, inContext, writer, rate);
    return ORX::kResult_Success;
}

} // namespace BE
