#pragma once
#include <vector>

#include "AR/AudioBuffer.h"
#include "ORX/Unknown.h"
#include "kelcore/String.h"
#include "kelmediatypes/TickTime.h"

namespace AR {

// Renders sound in its own time, one thread at a time.
struct IAudioGenerator : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioGenerator, "00b0e726-2c78-42b8-a80f-513eb39edf6a")
    virtual ORX::InterfaceRef<IAudioGenerator> CloneGenerator() = 0; // empty: it cannot be cloned
    virtual bool IsSilent() = 0;                                     // true only when it can never sound
    virtual void Prepare() = 0;                                      // once, before the first block
    virtual void Finish() = 0;                                       // once, after the last block

    // Fills every sample and channel of the buffer. A time other than the end of the last block is a seek: the echo of
    // what lies before it is missing. A mix is not brought into another layout, so give it as many channels as it has.
    virtual void Render(const kelmediatypes::TickTime& inTime, AudioBuffer& outBuffer) = 0;
};
using IAudioGeneratorRef = ORX::InterfaceRef<IAudioGenerator>;

// A generator that has its place on a track. Its own time is the track's time minus the origin.
struct IAudioTrackRenderableItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioTrackRenderableItem, "28c08e67-9028-4ec1-9577-8feb3d894e48")
    // It sounds in the samples from that of the start up to that of the end. The origin is kept to the tick, so that
    // the two halves of a cut item play the same samples as the whole. A mix needs this only to be rendered at another
    // rate than its own.
    virtual void Place(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                       const kelmediatypes::TickTime& inOrigin, const kelmediatypes::FrameRate& inRate) = 0;
    virtual kelmediatypes::TickTime GetStart() = 0;
    virtual kelmediatypes::TickTime GetEnd() = 0;
    virtual kelmediatypes::TickTime GetOrigin() = 0;
    virtual ORX::UInt32 GetFrameCount() = 0; // 0xFFFFFFFF when there are more
};
using IAudioTrackRenderableItemRef = ORX::InterfaceRef<IAudioTrackRenderableItem>;

IAudioTrackRenderableItemRef CreateSilentAudioTrackRenderableItem(const kelmediatypes::TickTime& inStart,
                                                                  const kelmediatypes::TickTime& inEnd,
                                                                  const kelmediatypes::FrameRate& inRate);

// An item whose sound comes from a file that begins before the item does, by an offset that is negative then.
struct IAudioItemOffset : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioItemOffset, "4657e3fb-c454-4165-aecf-7f5c2306ad3e")
    virtual void SetOffset(const kelmediatypes::TickTime& inOffset) = 0;
};
using IAudioItemOffsetRef = ORX::InterfaceRef<IAudioItemOffset>;

// An item that goes on where another one ends, as after a razor cut. Its effects first hear what that one has played,
// or they would start anew in the middle of the sound.
struct IAudioItemRunIn : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioItemRunIn, "e1d5b7a4-60c3-4f28-9b1e-5a7c82d4f039")

    static constexpr kelmediatypes::TickTime kLongest{5.0};

    // As much of it as is to be heard. Playback cannot make up for a long run-in when it gets to the cut, so an item
    // that is little work plays along with the one before.
    virtual void SetRunIn(const kelmediatypes::TickTime& inDuration, bool inIsLittleWork) = 0;
};
using IAudioItemRunInRef = ORX::InterfaceRef<IAudioItemRunIn>;

// The mix of a sequence, which can also play one of its clip tracks alone, as a camera.
struct IAudioCameraMix : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioCameraMix, "f4b0c9d2-7e35-4a16-8c61-2d9e0b5a73f8")
    virtual void PlayOnly(ORX::UInt64 inClipTrackIndex) = 0;

    // Without effects it need not hear what lies before the place where it begins to play.
    virtual void SetHasEffects(bool inHasEffects) = 0;
};
using IAudioCameraMixRef = ORX::InterfaceRef<IAudioCameraMix>;

// A file that was recorded. In a loop it holds all rounds, one after the other. Each is as long as what was played of
// the range.
struct IAudioRecord : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioRecord, "fbecdaa0-7370-4f80-bce7-ffb45d734f5d")
    virtual kelcore::UTF16String GetFilePath() = 0;
    virtual ORX::UInt64 GetTrackIndex() = 0;
};
using IAudioRecordRef = ORX::InterfaceRef<IAudioRecord>;

// A recording whose input may come after the block that it belongs to. Its track calls it once a block, also outside
// the range that is recorded.
struct IAudioLateRecord : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioLateRecord, "0b7f6a35-8d1c-4e92-a64b-f3c95e2d7081")
    virtual void CatchUp() = 0;
};
using IAudioLateRecordRef = ORX::InterfaceRef<IAudioLateRecord>;

// Ends a recording.
struct IAudioRecordCompletion : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioRecordCompletion, "5c804c96-ed0a-43d9-a177-d62f13aa8ea3")
    virtual void Complete(std::vector<IAudioRecordRef>& ioRecords) = 0; // adds the files that were kept
};
using IAudioRecordCompletionRef = ORX::InterfaceRef<IAudioRecordCompletion>;

} // namespace AR
