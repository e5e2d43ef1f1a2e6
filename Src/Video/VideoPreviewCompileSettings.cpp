/*
 * Keeps the video format used for compiling previews, stores it under named keys and turns it into
 * general compile settings on request. All state sits in one PreviewFormat, filled either by a
 * factory function, with the constructor checking frame size, frame rate and field type, or by
 * Serialize. Later changes go through actions: a CreateSet method packs a member pointer with the
 * new value, and Commit checks that value and hands the transaction one step that assigns it and
 * one that puts the old value back.
 */
#include "Video/VideoPreviewCompileSettings.h"

#include "BE/Project/IProjectSettings.h"
#include "MF/PixelAspect.h"
#include "ORX/ClassFactory.h"
#include "kelcore/Contract.h"

namespace BE {

namespace {

// What a new value must be. Files and new objects may hold anything, so undo asks nothing of the old one.
template <class Value> void Check(const Value&) {}
// Wins over the template for frame sizes, because overload resolution prefers a plain function
// when both match equally well. Both pairs of edges must ascend: left 0 with right 1920 passes,
// left 0 with right 0 is refused.
void Check(const ORX::ParamRect& inFrameSize)
{
    KEL_REQUIRE_AS(inFrameSize.right > inFrameSize.left && inFrameSize.bottom > inFrameSize.top,
                   "inFrameSize.Width() > 0 && inFrameSize.Height() > 0");
}
void Check(const kelmediatypes::FrameRate& inFrameRate) { KEL_REQUIRE(inFrameRate != kelmediatypes::kFrameRate_Zero); }
void Check(const kelmediatypes::FieldType& inFieldType)
{
    KEL_REQUIRE(inFieldType != kelmediatypes::kFieldType_Invalid);
}

} // namespace

// The checks read mFormat because inFormat has already been moved from. The default constructor
// runs none of them.
VideoPreviewCompileSettings::VideoPreviewCompileSettings(PreviewFormat inFormat) : mFormat(std::move(inFormat))
{
    Check(mFormat.frameSize);
    Check(mFormat.frameRate);
    Check(mFormat.fieldType);
}

// Each name is the key of its value in stored data, so renaming one cuts the value off from data
// already written.
void VideoPreviewCompileSettings::Serialize(Archive& ar)
{
    ar.Value("VideoPreviewSettings_FrameSize", mFormat.frameSize);
    ar.Value("VideoPreviewSettings_FrameRate", mFormat.frameRate);
    ar.Value("VideoPreviewSettings_PixelAspectRatio", mFormat.pixelAspectRatio);
    ar.Value("VideoPreviewSettings_FieldType", mFormat.fieldType);
    ar.Value("VideoPreviewSettings_BitDepth", mFormat.depth);
    ar.Value("VideoPreviewSettings_UseMaxBitDepth", mFormat.useMaxBitDepth);
    ar.Value("VideoPreviewSettings_VideoCompilerClassID", mFormat.videoCompilerClassID);
    ar.Value("VideoPreviewSettings_VideoFileType", mFormat.videoFileType);
    ar.Value("VideoPreviewSettings_Compressor", mFormat.compressor);
    ar.Value("VideoPreviewSettings_VideoCompilerPrefs", mFormat.videoCompilerPrefsData);
    ar.Value("VideoPreviewSettings_VideoCodecPrefs", mFormat.videoCodecPrefsData);
    // Has to come after the ratio has been read, since it replaces it. A ratio from version 1 is
    // corrected, one from version 2 stays as stored.
    if (ar.Version() < 2) mFormat.pixelAspectRatio = MF::CorrectedPixelAspectRatio(mFormat.pixelAspectRatio);
}

// Compiler preferences and codes go to the settings object itself, while frame, field and codec
// values go to the video settings inside it.
ICompileSettingsRef VideoPreviewCompileSettings::CreateCompileSettings() const
{
    const ICompileSettingsRef settings(ORX::CreateClassInstanceRef(kCompileSettingsClassID));
    settings->SetCompilerPrefsData(mFormat.videoCompilerPrefsData);
    settings->SetCompilerClassIDFourCC(mFormat.videoCompilerClassID);
    // The file type is passed on twice: here as the code of the compiler and further down as the
    // type of the video file.
    settings->SetCompilerFourCC(mFormat.videoFileType);
    settings->SetExportAudio(false);
    settings->SetAddToProjectWhenFinished(false);

    const IVideoCompileSettingsRef video = settings->GetVideoCompileSettings();
    video->GetVideoSettings()->SetFrameSize(mFormat.frameSize);
    video->GetVideoSettings()->SetFrameRate(mFormat.frameRate);
    video->GetVideoSettings()->SetPixelAspectRatio(mFormat.pixelAspectRatio);
    video->SetCodecPrivateData(mFormat.videoCodecPrefsData);
    video->SetVideoFieldType(mFormat.fieldType);
    video->SetVideoFileTypeFourCC(mFormat.videoFileType);
    video->SetCompressor(mFormat.compressor);
    return settings;
}

// One template serves every field, as the member pointer tells which one to assign. The action
// holds a reference to the settings because it may be committed long after it was created.
template <class Value>
struct VideoPreviewCompileSettings::SetValueAction {
    ORX::InterfaceRef<VideoPreviewCompileSettings> mSettings;
    Value PreviewFormat::* mField;
    Value mNewValue;

    void Commit(ITransaction& transaction) const
    {
        Check(mNewValue);
        // The step captures copies of the reference, the member pointer and the value instead of
        // the action, so it does not depend on how long the action lives.
        const auto assigning = [this](const Value& value) {
            return [settings = mSettings, field = mField, value] { settings->mFormat.*field = value; };
        };
        // The old value is read at commit, not when the action was created. If depth was 8 at
        // creation and is 10 now, undo puts back 10.
        transaction.AddUndoable(assigning(mNewValue), assigning(mSettings->mFormat.*mField));
    }
};

// Value is deduced from both the field and the argument, so a pair of different types does not
// compile.
template <class Value>
IActionRef VideoPreviewCompileSettings::CreateSetAction(Value PreviewFormat::* inField, const Value& inValue)
{
    return CreateAction(SetValueAction<Value>{this, inField, inValue});
}

// An empty or negative width is refused before there is an action. Commit checks width and height
// together.
IActionRef VideoPreviewCompileSettings::CreateSetFrameSizeAction(const ORX::ParamRect& inNewFrameSize)
{
    KEL_REQUIRE_AS(inNewFrameSize.right > inNewFrameSize.left, "inNewFrameSize.Width() > 0");
    return CreateSetAction(&PreviewFormat::frameSize, inNewFrameSize);
}

IActionRef VideoPreviewCompileSettings::CreateSetFrameRateAction(const kelmediatypes::FrameRate& inNewFrameRate)
{
    KEL_REQUIRE(inNewFrameRate != kelmediatypes::kFrameRate_Zero);
    return CreateSetAction(&PreviewFormat::frameRate, inNewFrameRate);
}

IActionRef VideoPreviewCompileSettings::CreateSetPixelAspectRatioAction(const kelmediatypes::PixelAspectRatio& inRatio)
{
    return CreateSetAction(&PreviewFormat::pixelAspectRatio, inRatio);
}

// Nothing is checked at this point. An action for kFieldType_Invalid can be created, but its
// Commit refuses it.
IActionRef VideoPreviewCompileSettings::CreateSetFieldTypeAction(kelmediatypes::FieldType inFieldType)
{
    return CreateSetAction(&PreviewFormat::fieldType, inFieldType);
}

IActionRef VideoPreviewCompileSettings::CreateSetDepthAction(ORX::UInt32 inValue)
{
    return CreateSetAction(&PreviewFormat::depth, inValue);
}

IActionRef VideoPreviewCompileSettings::CreateSetUseMaxBitDepthAction(bool inValue)
{
    return CreateSetAction(&PreviewFormat::useMaxBitDepth, inValue);
}

IActionRef VideoPreviewCompileSettings::CreateSetVideoCompilerClassIDAction(FourCC inCode)
{
    return CreateSetAction(&PreviewFormat::videoCompilerClassID, inCode);
}

IActionRef VideoPreviewCompileSettings::CreateSetVideoFileTypeAction(FourCC inCode)
{
    return CreateSetAction(&PreviewFormat::videoFileType, inCode);
}

IActionRef VideoPreviewCompileSettings::CreateSetCompressorAction(FourCC inCode)
{
    return CreateSetAction(&PreviewFormat::compressor, inCode);
}

IActionRef VideoPreviewCompileSettings::CreateSetVideoCompilerPrefsDataAction(const MF::BinaryData& inData)
{
    return CreateSetAction(&PreviewFormat::videoCompilerPrefsData, inData);
}

IActionRef VideoPreviewCompileSettings::CreateSetVideoCodecPrefsDataAction(const MF::BinaryData& inData)
{
    return CreateSetAction(&PreviewFormat::videoCodecPrefsData, inData);
}

// PreviewFormat is filled by position, so the order here must match its fields. The three FourCC
// values in a row share one type, and the compiler would not notice if two were swapped.
IVideoPreviewCompileSettingsRef CreateVideoPreviewCompileSettings(
    const ORX::ParamRect& inFrameSize, const kelmediatypes::FrameRate& inFrameRate,
    const kelmediatypes::PixelAspectRatio& inPixelAspectRatio, kelmediatypes::FieldType inFieldType,
    ORX::UInt32 inDepth, bool inUseMaxBitDepth, FourCC inVideoCompilerClassID, FourCC inVideoFileType,
    FourCC inCompressor, const MF::BinaryData& inVideoCompilerPrefsData, const MF::BinaryData& inVideoCodecPrefsData)
{
    return ORX::NewInstance<VideoPreviewCompileSettings>(PreviewFormat{
        inFrameSize, inFrameRate, inPixelAspectRatio, inFieldType, inDepth, inUseMaxBitDepth, inVideoCompilerClassID,
        inVideoFileType, inCompressor, inVideoCompilerPrefsData, inVideoCodecPrefsData});
}

// Gathers the values from the project settings and the two objects they hand out, then goes
// through the other factory, so the constructor's checks apply to them as well.
IVideoPreviewCompileSettingsRef CreateVideoPreviewCompileSettings(const IProjectSettingsRef& inLegacyProjectSettings)
{
    KEL_REQUIRE(inLegacyProjectSettings != NULL);
    const IVideoSettingsRef video = inLegacyProjectSettings->GetVideoSettings();
    const IVideoCompileSettingsRef compile = inLegacyProjectSettings->GetVideoCompileSettings();
    return CreateVideoPreviewCompileSettings(
        video->GetFrameSize(), video->GetFrameRate(), video->GetPixelAspectRatio(), compile->GetVideoFieldType(),
        compile->GetDepth(), video->GetMaximumBitDepth(), compile->GetVideoCompilerClassIDFourCC(),
        compile->GetVideoFileTypeFourCC(), compile->GetCompressor(), inLegacyProjectSettings->GetCompilerPrefsData(),
        compile->GetCodecPrivateData());
}

} // namespace BE
