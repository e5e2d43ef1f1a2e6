#pragma once
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace AR {

// What one render is for. Everything that takes part in it is made with the same context.
struct IAudioRenderContext : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioRenderContext, "9c0854c1-38d5-4662-8aff-ab792e2404bb")

    // Around the making of renderers that belong to a nested one.
    virtual void Descend() = 0;
    virtual void Ascend() = 0;

    virtual ORX::UInt32 GetBlockFrames() = 0; // every block but the last is this long
    virtual bool IsRealtimeSpeed() = 0;
    virtual bool IsRecording() = 0;
    virtual void SetRecording(bool /*inIsRecording*/) {} // off while the renderers of a nested sequence are made
    virtual bool IgnoresUnfinishedConform() = 0;
    virtual kelmediatypes::TickTime GetRecordStart() = 0;
    virtual kelmediatypes::TickTime GetRecordEnd() = 0;
    virtual bool IsIsolated() = 0; // beside playback, whose live controls stay untouched
    virtual kelmediatypes::TickTime GetRenderAhead() = 0;
    virtual ORX::ImmutableString GetName() = 0;
    virtual bool IsCloningDisabled() = 0;
    virtual void SetCloningDisabled(bool inDisabled) = 0;
    virtual void FinishBuild() = 0; // once, when all renderers have been made
    virtual bool IsAutomationReadOnly() = 0;

    // A source that cannot be read is silent and notes why. Whoever writes a file asks at the end; the first error
    // stays.
    virtual void NoteError(ORX::Result inError) = 0;
    virtual ORX::Result GetError() = 0;
};
using IAudioRenderContextRef = ORX::InterfaceRef<IAudioRenderContext>;

} // namespace AR
