#pragma once
#include "AR/AudioBuffer.h"
#include "AR/AudioGenerator.h"
#include "AR/AudioRenderContext.h"
#include "BE/Audio/IAudioRenderable.h"

// Pulls the sound of a range, block by block. Once it is made, it plays on any thread and needs no lock.
class Player {
public:
    using Time = kelmediatypes::TickTime;

    enum class Mode {
        kLive,  // follows the controls, and records their moves
        kExport // leaves them alone
    };

    Player(const BE::IAudioRenderableRef& inSound, const Time& inStart, const Time& inEnd, Mode inMode);
    ~Player();

    Time GetPosition() const { return mPosition; }
    const AR::AudioBuffer* PlayBlock(); // null at the end

    // Plays what is left into a WAVE file.
    ORX::Result WriteWave(const kelcore::UTF16String& inPath);

private:
    Time mPosition;
    const Time mEnd;
    AR::IAudioRenderContextRef mContext;
    AR::IAudioGeneratorRef mGenerator;
    AR::AudioBuffer mBlock;
};
