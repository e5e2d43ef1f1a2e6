#pragma once
#include "BE/Project/FourCC.h"
#include "MF/Types.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// How media is recorded. The codes and the block of preferences are the record module's own.
struct ICaptureSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ICaptureSettings, "927d8d7f-0d0b-465f-99c7-93067b530463")
    virtual kelcore::UTF16String GetRecordModuleDisplayName() const = 0;
    virtual void SetRecordModuleDisplayName(const kelcore::UTF16String& inText) = 0;
    virtual kelcore::UTF16String GetSupportedFileExtension() const = 0;
    virtual void SetSupportedFileExtension(const kelcore::UTF16String& inText) = 0;
    virtual kelcore::utility::Guid GetRecorderID() const = 0;
    virtual void SetRecorderID(const kelcore::utility::Guid& inID) = 0;
    virtual kelmediatypes::FrameRate GetVideoFrameRate() const = 0;
    virtual void SetVideoFrameRate(const kelmediatypes::FrameRate& inRate) = 0;
    virtual ORX::ParamRect GetVideoFrameSize() const = 0;
    virtual void SetVideoFrameSize(const ORX::ParamRect& inRect) = 0;
    virtual FourCC GetVideoCompressorFourCC() const = 0;
    virtual void SetVideoCompressorFourCC(FourCC inCode) = 0;
    virtual kelcore::UTF16String GetVideoCompressorDisplayName() const = 0;
    virtual void SetVideoCompressorDisplayName(const kelcore::UTF16String& inText) = 0;
    virtual FourCC GetAudioCompressorFourCC() const = 0;
    virtual void SetAudioCompressorFourCC(FourCC inCode) = 0;
    virtual kelcore::UTF16String GetAudioCompressorDisplayName() const = 0;
    virtual void SetAudioCompressorDisplayName(const kelcore::UTF16String& inText) = 0;
    virtual kelmediatypes::FrameRate GetAudioFrameRate() const = 0;
    virtual void SetAudioFrameRate(const kelmediatypes::FrameRate& inRate) = 0;
    virtual ORX::SInt32 GetAudioSampleType() const = 0;
    virtual void SetAudioSampleType(ORX::SInt32 inValue) = 0;
    virtual ORX::SInt32 GetAudioChannelType() const = 0;
    virtual void SetAudioChannelType(ORX::SInt32 inValue) = 0;
    virtual MF::BinaryData GetCapturePrefs0() const = 0;
    virtual void SetCapturePrefs0(const MF::BinaryData& inData) = 0;
    virtual bool GetAbortCaptureOnDroppedFrames() const = 0;
    virtual void SetAbortCaptureOnDroppedFrames(bool inValue) = 0;

    virtual void CopyFrom(const ORX::InterfaceRef<ICaptureSettings>& inCaptureSettings) = 0;
    virtual ORX::InterfaceRef<ICaptureSettings> Clone() const = 0;
};
using ICaptureSettingsRef = ORX::InterfaceRef<ICaptureSettings>;

} // namespace BE
