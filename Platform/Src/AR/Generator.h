#pragma once
#include "AR/AudioRendererFactory.h"
#include "FrameReader.h"

namespace AR {

class Generator;
using GeneratorRef = ORX::InterfaceRef<Generator>;
using Generators = std::vector<GeneratorRef>;

// What a generator delivers.
struct Format {
    FrameRate rate;         // zero: whichever is wanted
    UInt32 channels = 0;    // 0: as many as the buffer has
    UInt32 blockFrames = 0; // in which it reads its inputs where it has the choice
};

// The base of our generators: their place on a track, their inputs, and the change to the rate that they are placed at.
//
// Times go down the graph in ticks, and are rounded once, by whoever counts frames in the end.
class Generator : public IAudioGenerator, public IAudioTrackRenderableItem {
    ORX_PART(Generator, IAudioGenerator, IAudioTrackRenderableItem, Generator)
    ORX_INTERFACE_ID(Generator, "c3f1b8e6-6a27-4d95-b04c-19e8d5a27f63")

    // Ours as it is, somebody else's wrapped up. Throws for none.
    static GeneratorRef From(const IAudioGeneratorRef& inGenerator);

    IAudioGeneratorRef CloneGenerator() final { return mCanClone ? Clone() : nullptr; }
    bool IsSilent() override { return false; }
    void Prepare() final;
    void Finish() final;
    void Render(const TickTime& inTime, AudioBuffer& outBuffer) final;

    void Place(const TickTime& inStart, const TickTime& inEnd, const TickTime& inOrigin, const FrameRate& inRate) final;
    TickTime GetStart() final { return mPlace.start; }
    TickTime GetEnd() final { return mPlace.end; }
    TickTime GetOrigin() final { return mPlace.origin; }
    UInt32 GetFrameCount() final;

    const Format& GetFormat() const { return mFormat; }
    virtual const ORX::ORXUnknown* GetOwner() const { return nullptr; }

    // Renders for a track, on which mono sound stands between the first two channels.
    void RenderOnTrack(const TickTime& inTime, AudioBuffer& outBuffer);

    // How long the track has been playing when the next block begins. An item that goes on where another one ended need
    // not make up for more.
    virtual void SetPlayedBefore(const TickTime& /*inDuration*/) {}

    // How long before its start an item wants to be played, unheard.
    virtual TickTime GetLead() const { return {}; }

    // Takes over what another one plays that ends here, before that rests.
    virtual void GoOnFrom(Generator& inBefore);

    // Gives back the memory for playing, with that of the inputs or without. The next block is a seek.
    virtual void Rest();
    void RestAlone();

    // What reads live controls, or is not ours, cannot be cloned.
    bool CanClone() const { return mCanClone; }
    GeneratorRef Clone() const;
    GeneratorRef CloneWith(Generators inInputs) const;
    const Generators& GetInputs() const { return mInputs; }

protected:
    explicit Generator(const Format& inFormat, Generators inInputs = {}, bool inCanClone = true);

    virtual void Generate(const TickTime& inTime, AudioBuffer& outBuffer) = 0; // at the rate of the format
    virtual GeneratorRef CreateCopy(Generators inInputs) const = 0;
    virtual void OnPrepare() {}
    virtual void OnFinish() {}
    virtual void OnRest() {}

    // Where its time begins, seen from the frame 0: that of the track, unless a generator counts its own.
    virtual TickTime GetZero() const { return mPlace.origin; }
    UInt32 GetChannelsFor(const AudioBuffer& inBuffer) const;

    const Format mFormat;
    const Generators mInputs;

private:
    struct Placement {
        TickTime start, end, origin;
        FrameRate rate;
    };

    const bool mCanClone;
    bool mIsPrepared = false;
    Placement mPlace;
    std::unique_ptr<ConvertingReader> mConverter;
};

// The format of a creator's arguments; nothing for a rate or a layout that is none.
std::optional<Format> MakeFormat(const IAudioRenderContextRef& inContext, const FrameRate& inRate,
                                 MF::AudioChannelType inChannelType);

} // namespace AR
