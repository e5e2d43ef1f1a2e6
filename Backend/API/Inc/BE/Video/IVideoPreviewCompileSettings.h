#pragma once
#include "BE/Core/Action.h"
#include "BE/Export.h"
#include "BE/Project/ICompileSettings.h"

namespace BE {

struct IProjectSettings;

// The format in which previews are rendered. Its edits send no messages. They refuse an empty frame, the zero rate and
// the invalid field type.
struct IVideoPreviewCompileSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoPreviewCompileSettings, "5742fb56-d7de-4d50-8391-58e42faea2ef")
    virtual ICompileSettingsRef CreateCompileSettings() const = 0; // of an export in this format

    virtual IActionRef CreateSetFrameSizeAction(const ORX::ParamRect& inNewFrameSize) = 0;
    virtual ORX::ParamRect GetFrameSize() const = 0;
    virtual IActionRef CreateSetFrameRateAction(const kelmediatypes::FrameRate& inNewFrameRate) = 0;
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;
    virtual IActionRef CreateSetPixelAspectRatioAction(const kelmediatypes::PixelAspectRatio& inRatio) = 0;
    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const = 0;
    virtual IActionRef CreateSetFieldTypeAction(kelmediatypes::FieldType inFieldType) = 0;
    virtual kelmediatypes::FieldType GetFieldType() const = 0;
    virtual IActionRef CreateSetDepthAction(ORX::UInt32 inValue) = 0;
    virtual ORX::UInt32 GetDepth() const = 0;
    virtual IActionRef CreateSetUseMaxBitDepthAction(bool inValue) = 0;
    virtual bool GetUseMaxBitDepth() const = 0;
    virtual IActionRef CreateSetVideoCompilerClassIDAction(FourCC inCode) = 0;
    virtual FourCC GetVideoCompilerClassID() const = 0;
    virtual IActionRef CreateSetVideoFileTypeAction(FourCC inCode) = 0;
    virtual FourCC GetVideoFileType() const = 0;
    virtual IActionRef CreateSetCompressorAction(FourCC inCode) = 0;
    virtual FourCC GetCompressor() const = 0;
    virtual IActionRef CreateSetVideoCompilerPrefsDataAction(const MF::BinaryData& inData) = 0;
    virtual MF::BinaryData GetVideoCompilerPrefsData() const = 0;
    virtual IActionRef CreateSetVideoCodecPrefsDataAction(const MF::BinaryData& inData) = 0;
    virtual MF::BinaryData GetVideoCodecPrefsData() const = 0;
};
using IVideoPreviewCompileSettingsRef = ORX::InterfaceRef<IVideoPreviewCompileSettings>;

BE_EXPORT IVideoPreviewCompileSettingsRef CreateVideoPreviewCompileSettings(
    const ORX::ParamRect& inFrameSize, const kelmediatypes::FrameRate& inFrameRate,
    const kelmediatypes::PixelAspectRatio& inPixelAspectRatio, kelmediatypes::FieldType inFieldType,
    ORX::UInt32 inDepth, bool inUseMaxBitDepth, FourCC inVideoCompilerClassID, FourCC inVideoFileType,
    FourCC inCompressor, const MF::BinaryData& inVideoCompilerPrefsData, const MF::BinaryData& inVideoCodecPrefsData);
BE_EXPORT IVideoPreviewCompileSettingsRef
CreateVideoPreviewCompileSettings(const ORX::InterfaceRef<IProjectSettings>& inLegacyProjectSettings);

} // namespace BE
