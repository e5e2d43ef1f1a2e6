#pragma once
#include <vector>

#include "AR/AudioBuffer.h"
#include "MF/Control.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace AR {

// One instance of an audio effect of the host. Its parameters run from 0.0 to 1.0.
struct IAudioFilter : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioFilter, "e3fb1cd4-609e-4d99-ac3d-67bb9a8cd4eb")
    virtual kelcore::UTF16String GetDisplayName() = 0;
    virtual ORX::ImmutableString GetMatchName() = 0;
    virtual bool QueryFilter(ORX::UInt32 inQuery) = 0;

    virtual ORX::UInt32 GetPresetCount() = 0;
    virtual void SelectPreset(ORX::UInt32 inIndex, bool inFlag) = 0;
    virtual void GetPresetName(kelcore::UTF16String& outName, ORX::UInt32 inIndex) = 0;

    virtual ORX::UInt32 GetParamCount() = 0; // a project knows them by their places, so new ones come last
    virtual float GetParamValue(ORX::UInt32 inIndex) = 0;
    virtual kelcore::UTF16String GetParamName(ORX::UInt32 inIndex) = 0;
    virtual kelcore::UTF16String GetParamUnits(ORX::UInt32 inIndex) = 0;

    virtual void GetOpaqueData(MF::BinaryData& outData) = 0; // the state that projects keep; see IVideoFilter
    virtual void SetOpaqueData(const MF::BinaryData& inData) = 0;

    virtual ORX::UInt32 GetDelay() = 0;                  // in samples; when it changes, make a new renderer
    virtual ORX::InterfaceRef<IAudioFilter> Clone() = 0; // independent, in the same state
    virtual void SetParamControls(const std::vector<MF::IControlRef>& inControls) = 0; // one for each parameter
    virtual void Detach() = 0;                                                         // lets go of the controls
    // True for an effect that keeps anything between buffers, such as a delay: an export then plays a clone, which may
    // be made while this one plays.
    virtual bool NeedsIsolatedInstance() = 0;

    // Each parameter has one value for the whole buffer. In an export the buffers are short while a value moves.
    virtual void Process(const kelmediatypes::TickTime& inTime, AudioBuffer& ioBuffer,
                         const std::vector<float>& inParamValues) = 0;
    virtual void ResetProcessing() = 0; // after a seek
};
using IAudioFilterRef = ORX::InterfaceRef<IAudioFilter>;

// Holds the value of one parameter, starting with what the effect has.
class AudioFilterControl : public MF::ParamValue<float> {
public:
    AudioFilterControl(const IAudioFilterRef& inFilter, ORX::UInt32 inIndex)
        : ParamValue(inFilter->GetParamValue(inIndex))
    {}
};

} // namespace AR
