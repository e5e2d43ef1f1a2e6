#pragma once
#include "ORX/Unknown.h"

namespace BE {

// How the recorded moves of an audio parameter join the curve around them.
struct IAudioComponentParamEditor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioComponentParamEditor, "81ae626c-e6ab-419f-8223-f40862bbd53b")

    // Whether a keyframe keeps the old value just before and just after a recording. By default both do.
    virtual void SetAutomationAnchors(bool inLeadIn, bool inLeadOut) = 0;

    // The next recording that is written, and only that, replaces the curve from the start of the range on.
    virtual void SetExtendToRangeStart(bool inExtends) = 0;
};
using IAudioComponentParamEditorRef = ORX::InterfaceRef<IAudioComponentParamEditor>;

} // namespace BE
