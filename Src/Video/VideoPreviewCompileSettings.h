/*
 * Declares the stored object that describes how previews are compiled, together with the plain
 * struct holding its values. The getters return copies out of that struct, and the CreateSet
 * methods return actions that change one field of it when committed. Serialize reads and writes
 * the same struct, and CreateCompileSettings translates it for the compiler.
 */
#pragma once
#include "BE/Video/IVideoPreviewCompileSettings.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// An aggregate that the factory function fills by position: a field that is added or moved here
// needs the same change there. The defaults are those of an object that has not been loaded yet,
// and its invalid field type would not pass the checks for new values.
struct PreviewFormat {
    ORX::ParamRect frameSize;
    kelmediatypes::FrameRate frameRate;
    kelmediatypes::PixelAspectRatio pixelAspectRatio = kelmediatypes::kPixelAspectRatio_Any;
    kelmediatypes::FieldType fieldType = kelmediatypes::kFieldType_Invalid;
    ORX::UInt32 depth = 0;
    bool useMaxBitDepth = false;
    FourCC videoCompilerClassID = 0;
    FourCC videoFileType = 0;
    FourCC compressor = 0;
    MF::BinaryData videoCompilerPrefsData;
    MF::BinaryData videoCodecPrefsData;
};

class VideoPreviewCompileSettings final : public IVideoPreviewCompileSettings,
                                          public Stored<VideoPreviewCompileSettings> {
    ORX_OBJECT(VideoPreviewCompileSettings, IVideoPreviewCompileSettings, StoredObject)
public:
    // The last number is the version of the stored layout. Serialize compares against it to
    // correct pixel aspect ratios from before version 2, so a change of layout needs a higher
    // number and a matching branch there.
    static constexpr StoredClass kClass{kVideoPreviewCompileSettingsClassID, "VideoPreviewCompileSettings", 2};
    void Serialize(Archive& ar) override;

    // Leaves the format at its defaults without checking it, so that Serialize can fill it
    // afterwards.
    VideoPreviewCompileSettings() = default;
    explicit VideoPreviewCompileSettings(PreviewFormat inFormat);

    ICompileSettingsRef CreateCompileSettings() const override;

    ORX::ParamRect GetFrameSize() const override { return mFormat.frameSize; }
    kelmediatypes::FrameRate GetFrameRate() const override { return mFormat.frameRate; }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const override { return mFormat.pixelAspectRatio; }
    kelmediatypes::FieldType GetFieldType() const override { return mFormat.fieldType; }
    ORX::UInt32 GetDepth() const override { return mFormat.depth; }
    bool GetUseMaxBitDepth() const override { return mFormat.useMaxBitDepth; }
    FourCC GetVideoCompilerClassID() const override { return mFormat.videoCompilerClassID; }
    FourCC GetVideoFileType() const override { return mFormat.videoFileType; }
    FourCC GetCompressor() const override { return mFormat.compressor; }
    MF::BinaryData GetVideoCompilerPrefsData() const override { return mFormat.videoCompilerPrefsData; }
    MF::BinaryData GetVideoCodecPrefsData() const override { return mFormat.videoCodecPrefsData; }

    // Calling one of these changes nothing yet; the field is assigned through the transaction that
    // the action is committed to.
    IActionRef CreateSetFrameSizeAction(const ORX::ParamRect& inNewFrameSize) override;
    IActionRef CreateSetFrameRateAction(const kelmediatypes::FrameRate& inNewFrameRate) override;
    IActionRef CreateSetPixelAspectRatioAction(const kelmediatypes::PixelAspectRatio& inRatio) override;
    IActionRef CreateSetFieldTypeAction(kelmediatypes::FieldType inFieldType) override;
    IActionRef CreateSetDepthAction(ORX::UInt32 inValue) override;
    IActionRef CreateSetUseMaxBitDepthAction(bool inValue) override;
    IActionRef CreateSetVideoCompilerClassIDAction(FourCC inCode) override;
    IActionRef CreateSetVideoFileTypeAction(FourCC inCode) override;
    IActionRef CreateSetCompressorAction(FourCC inCode) override;
    IActionRef CreateSetVideoCompilerPrefsDataAction(const MF::BinaryData& inData) override;
    IActionRef CreateSetVideoCodecPrefsDataAction(const MF::BinaryData& inData) override;

private:
    // Defined in the source file, which is enough because only the methods there use it. Being
    // nested gives it access to mFormat.
    template <class Value> struct SetValueAction;
    template <class Value> IActionRef CreateSetAction(Value PreviewFormat::* inField, const Value& inValue);

    PreviewFormat mFormat;
};

} // namespace BE
