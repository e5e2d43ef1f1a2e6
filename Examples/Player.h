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

    Player(const BE::IAudioRenderableRef& inSound, const Time& inStart, const Time& inEnd, Mode inMode);
    ~Player();
    Player(const Player&) = delete;

    Time GetPosition() const { return mPosition; }
    void JumpTo(const Time& inPosition) { mPosition = inPosition; } // also before the range
    const AR::AudioBuffer* PlayBlock();                             // null at the end

    // What was silent because a file could not be read, and a full disk while recording.
    ORX::Result GetError() const { return mContext->GetError(); }

    // Ends a recording. The files are complete then.
    std::vector<AR::IAudioRecordRef> CompleteRecords();

    // Plays what is left into a WAVE file. The progress may be empty.
    ORX::Result WriteWave(const kelcore::UTF16String& inPath, const BE::IRenderProgressRef& inProgress = nullptr);

private:
    Time mPosition;
    const Time mEnd;
    AR::IAudioRenderContextRef mContext;
    AR::IAudioGeneratorRef mGenerator;
    AR::AudioBuffer mBlock;
    bool mIsPrepared = false;
};
