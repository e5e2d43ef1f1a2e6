#pragma once
#include <map>

#include "BE/Export.h"
#include "ORX/Unknown.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

namespace Deprecated {
struct ISourceFactory;
}
struct IFilterFactory;
struct ISequence;

// Switches between the cameras of the multicam clips on one video track while the host plays them. It makes no edit,
// and follows none. Play it as an MF::IRenderableCutlistProvider, IVideoSegments and IAudioRenderable.
struct IMulticamEditor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMulticamEditor, "7e2c94b1-d058-46a3-9b7f-40c8e6a15d39")
    using Coverage = std::map<kelmediatypes::TickTime, bool>; // where runs of multicam clips begin (true) and end

    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;
    virtual kelmediatypes::TickTime GetEnd() const = 0;
    virtual ORX::ParamRect GetFrameRect() const = 0;
    virtual kelmediatypes::FieldType GetFieldType() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const = 0;
    virtual void GetCoverage(Coverage& outCoverage) const = 0;

    // A recording begins with the camera, and replaces the switches from its start up to its stop.
    virtual void SetRecording(const kelmediatypes::TickTime& inTime, ORX::UInt64 inCamera, bool inIsRecording) = 0;
    virtual void SetCamera(const kelmediatypes::TickTime& inTime, ORX::UInt64 inCamera) = 0;

    // Lets the multicam clips of the audio track follow from a time on, at once, without undo or message. Restore them
    // before the sequence is edited, rendered or saved; the last release does so too.
    virtual void SetAudioCamera(const kelmediatypes::TickTime& inTime, ORX::UInt64 inCamera) = 0;
    virtual void RestoreAudioCameras() = 0;
};
using IMulticamEditorRef = ORX::InterfaceRef<IMulticamEditor>;

namespace MulticamEditorFactory {

inline constexpr ORX::UInt64 kNoAudioTrack = 0xFFFFFFFF; // the editor plays an empty sequence of its own

// Throws exInvalidTrackIndex. The filter factory is not used.
BE_EXPORT IMulticamEditorRef CreateMulticamEditor(const ORX::InterfaceRef<ISequence>& inSequence,
                                                  const ORX::InterfaceRef<IFilterFactory>& inFilterFactory,
                                                  const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory,
                                                  ORX::UInt64 inVideoTrackIndex, ORX::UInt64 inAudioTrackIndex,
                                                  bool inDoubleWidth);

} // namespace MulticamEditorFactory

} // namespace BE
