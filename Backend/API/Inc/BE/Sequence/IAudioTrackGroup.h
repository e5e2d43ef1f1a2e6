#pragma once
#include <vector>

#include "BE/Audio/IAudioRenderable.h"
#include "BE/Export.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Sequence/IAudioTrack.h"

namespace AR {
struct IAudioGenerator;
struct IAudioRenderContext;
struct IAudioWaveformGenerator;
} // namespace AR

namespace BE {

// What the tracks of sound have besides ITrackGroup: submixes, a master track, and the routing between them. As an
// IAudioRenderable the group is the whole mix.
struct IAudioTrackGroup : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioTrackGroup, "9db03e05-7d0f-400a-93e4-c94fa88cdb21")
    virtual MF::AudioChannelType GetChannelType() const = 0; // of the master track
    virtual AudioTrackType GetMasterSubType() const = 0;
    virtual IAudioTrackRef GetMasterTrack() const = 0;

    virtual ORX::UInt64 GetNumSubMixTracks() const = 0;
    virtual IAudioTrackRef GetSubMixTrack(ORX::UInt64 inIndex) const = 0; // throws exInvalidTrackIndex
    virtual const std::vector<IAudioTrackRef>& GetSubMixTracks() const = 0;
    virtual std::vector<IAudioTrackRef> CopySubMixTracks() const = 0;

    virtual ORX::InterfaceRef<AR::IAudioWaveformGenerator> GetMixWaveformSource() const = 0; // may be empty
    virtual ORX::InterfaceRef<AR::IAudioWaveformGenerator> GetClipTrackWaveformSource(ORX::UInt64 inIndex) const = 0;

    // A new submix feeds the master track, and so does what fed a removed one; sends to that are removed.
    virtual IActionRef CreateAppendSubMixTrackAction(const IAudioTrackRef& inMixTrack) = 0;
    virtual IActionRef CreateInsertSubMixTrackAction(const IAudioTrackRef& inMixTrack, ORX::UInt64 inIndex) = 0;
    virtual IActionRef CreateRemoveSubMixTrackAction(ORX::UInt64 inIndex) = 0;

    // The ID of the next mix track in the order clip tracks, submixes, master track. New tracks do not go there: they
    // feed the master track.
    virtual ORX::UInt32 GetDefaultOutputAssignment(const IAudioTrackRef& inTrack) const = 0;

    // The track gets a new panner if the new output has another layout than the old one, or if there was none. The
    // keyframes of the old panner are lost then. An ID that no mix track has leaves the track without an output. What
    // feeds itself, even through other tracks, is not heard.
    virtual IActionRef CreateAssignAudioTrackAction(const IAudioTrackRef& inTrack, ORX::UInt32 inOutputID) = 0;

    // Makes, replaces or, without a target, removes a send of the track. Empty when nothing would change. A send that
    // leads back to its own track is silent.
    virtual IActionRef CreateAssignSendAction(const IAudioTrackRef& inTrack, ORX::UInt32 inSendIndex,
                                              ORX::UInt32 inTargetID, bool inPreFader) = 0;

    // Kept for the host. Without undo.
    virtual void SetAutomationSafeFlags(ORX::UInt32 inFlags) = 0;
    virtual ORX::UInt32 GetAutomationSafeFlags() const = 0;

    // A soloed clip track silences the other clip tracks. A soloed submix silences the other submixes, and is itself
    // silent if it feeds one of them: solo the clip tracks that lead into it instead. Without undo, but saved: call
    // IProject::SetDirty.
    virtual void SetTrackSolo(const IAudioTrackRef& inTrack, bool inIsSolo) = 0;

    // A camera is one clip track, heard alone through the mix.
    virtual void GetMulticamPreviewSource(IAudioPreviewSourceRef& outSource, ORX::UInt64 inClipTrackIndex) = 0;
    virtual void RenderMulticamPreview(ORX::UInt64 inClipTrackIndex, const IRenderProgressRef& inProgress) = 0;
    virtual ORX::Result CreateMulticamRenderer(const ORX::InterfaceRef<AR::IAudioRenderContext>& inContext,
                                               ORX::UInt64 inClipTrackIndex,
                                               ORX::InterfaceRef<AR::IAudioGenerator>& outGenerator) = 0;

    virtual ORX::SInt32 GetRenderWeight() const = 0; // a measure of the work that playing it takes
};
using IAudioTrackGroupRef = ORX::InterfaceRef<IAudioTrackGroup>;

// The sound that leaves one mix track, rendered from the clip tracks and submixes that there are now. A renderer of the
// submix itself is silent.
BE_EXPORT IAudioRenderableRef CreateMixTrackSourceAudioGenerator(const IAudioTrackGroupRef& inGroup,
                                                                 const IAudioTrackRef& inMixTrack);

} // namespace BE
