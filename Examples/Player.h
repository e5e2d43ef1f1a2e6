#pragma once
#include <vector>

#include "AR/AudioBuffer.h"
#include "AR/AudioGenerator.h"
#include "AR/AudioRenderContext.h"
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Host/Progress.h"

// Pulls the sound of a range, block by block, in two channels. Once it is made, it plays on any thread and needs no
// lock.
class Player {
public:
    using Time = kelmediatypes::TickTime;

    enum class Mode {
        kLive,   // follows the controls, and records their moves
        kRecord, // the same, and the armed tracks record the range
        kExport  // leaves the controls alone
    };

    // At another speed the sound is higher or lower, and no moves of the controls are recorded.
    Player(const BE::IAudioRenderableRef& inSound, const Time& inStart, const Time& inEnd, Mode inMode,
           double inSpeed = 1);
    ~Player();
    Player(const Player&) = delete;

    Time GetPosition() const { return mPosition; }
    void JumpTo(const Time& inPosition) { mPosition = inPosition; } // also before the range
    const AR::AudioBuffer* PlayBlock();                             // null at the end
    const AR::AudioBuffer* PlayBlockBackwards();                    // the one before the position; null at zero

    // Takes over the controls, as the first block does otherwise. To follow on another player, call it on the thread
    // that plays, between two blocks, and then end the other one.
    void Prepare();

    // What was silent because a file could not be read, and a full disk while recording.
    ORX::Result GetError() const { return mContext->GetError(); }

    // Ends a recording. The files are complete then.
    std::vector<AR::IAudioRecordRef> CompleteRecords();

    // Plays what is left into a WAVE file. The progress may be empty.
    ORX::Result WriteWave(const kelcore::UTF16String& inPath, const BE::IRenderProgressRef& inProgress = nullptr);

private:
    const AR::AudioBuffer* Render(ORX::SInt64 inSamples);

    Time mPosition;
    const Time mEnd;
    const kelmediatypes::FrameRate mRate; // in the time of the film
    AR::IAudioRenderContextRef mContext;
    AR::IAudioGeneratorRef mGenerator;
    AR::AudioBuffer mBlock;
    bool mIsPrepared = false;
};
