#pragma once
#include <map>
#include <set>

#include "BE/Content/ISequenceContent.h"
#include "BE/Host/Progress.h"
#include "MF/Types.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace AR {
struct IAudioGenerator;
struct IAudioRenderContext;
using IAudioGeneratorRef = ORX::InterfaceRef<IAudioGenerator>;
using IAudioRenderContextRef = ORX::InterfaceRef<IAudioRenderContext>;
} // namespace AR

namespace BE {

class AudioHashAccumulator;

// The sequences that are nested somewhere below a renderable, each with the contents that play it.
using NestedSequences = std::map<const ISequence*, std::set<ORX::InterfaceRef<ISequenceContent>>>;

// Keeps the previews of a sequence that is nested several times from being counted again.
struct CountedPreviews {
    bool mix = false, cameras = false;
    std::set<ORX::UInt32> modes = {}; // in which those of its tracks and clips have been
};
using CountedSequences = std::map<const ISequence*, CountedPreviews>;

enum PreviewMode : ORX::UInt32 {
    // What an export plays from files: all clips with another playback speed or sample rate, locked tracks, cameras and
    // nested sequences. A clip whose file is missing is silent there, so the host renders them all before it exports,
    // and asks the render context for errors. Tracks and nested sequences play live as long as they have no file.
    // Speed curves always do, unless the clip keeps its pitch.
    kPreviewMode_All = 0,
    // What playback does: clips that run backwards or keep their pitch at another speed, and the nested sequences that
    // are too much work to play live.
    kPreviewMode_Costly = 1,
    kPreviewMode_WithinCostly = 2 // the same, as counted inside such a sequence
};

// Whatever can be heard: it makes a renderer of its sound.
struct IAudioRenderable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioRenderable, "e2520795-ed7e-45f4-b5a7-ab94c457e375")

    virtual MF::AudioChannelType GetChannelType() const = 0;
    virtual void GetFrameRate(kelmediatypes::FrameRate& outRate) const = 0;
    virtual ORX::UInt32 GetDelay() const = 0;                // of its effects, in samples
    virtual void GetName(kelcore::UTF16String& outName) = 0; // names its preview; changes when the sound does

    // Previews. Hand what you gather to one of the other four; the last two use it up. A folder ends with a separator.
    virtual void GatherSequenceReferences(NestedSequences& ioSequences) = 0;
    virtual ORX::UInt32 CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                             CountedSequences& ioCounted) = 0;
    virtual void RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                       const IRenderProgressRef& inProgress) = 0;
    virtual ORX::UInt64 GetPreviewFilesSize(NestedSequences& ioSequences) = 0;
    virtual ORX::Result CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder) = 0;

    virtual ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                       AR::IAudioGeneratorRef& outGenerator) = 0;
    // Appends bytes that stand for the sound. With inForce nothing is taken from a cache.
    virtual void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) = 0;
};
using IAudioRenderableRef = ORX::InterfaceRef<IAudioRenderable>;

} // namespace BE
