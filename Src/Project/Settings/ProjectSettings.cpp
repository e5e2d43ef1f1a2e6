#include "Project/Settings/ProjectSettings.h"

#include "Project/Settings/EditingModeConverters.h"
#include "Project/Settings/OwnPart.h"
#include "kelcore/Contract.h"

namespace BE {

void ProjectSettings::Serialize(Archive& ar)
{
    if (ar.Version() < 13) throw exIncomingObjectVersionTooOld("ProjectSettingsImpl", ar.Version());
    SerializeOwnPart(ar, "VideoSettings", mVideoSettings);
    SerializeOwnPart(ar, "AudioSettings", mAudioSettings);
    SerializeOwnPart(ar, "VideoCompileSettings", mVideoCompileSettings);
    SerializeOwnPart(ar, "AudioCompileSettings", mAudioCompileSettings);
    if (ar.Version() >= 17) {
        SerializeOwnPart(ar, "VideoProxyCompileSettings", mVideoProxyCompileSettings);
        SerializeOwnPart(ar, "AudioProxyCompileSettings", mAudioProxyCompileSettings);
    }
    SerializeOwnPart(ar, "CaptureSettings", mCaptureSettings);
    SerializeOwnPart(ar, "DefaultSequenceSettings", mDefaultSequenceSettings);

    if (ar.Version() >= 15) {
        ar.Value("EditingModeID", mEditingModeID);
        ar.Value("PreviewFileFormatID", mPreviewFileFormatID);
    } else {
        ReadLegacyEditingMode(ar);
    }
    if (ar.Version() >= 17)
        ar.Value("VideoProxyFileFormatID", mVideoProxyFileFormatID);
    else
        SetUpLegacyProxies();

    ar.Value("VideoTimeDisplay", mVideoTimeDisplay);
    ar.Value("VideoTimeDisplayInitial", mVideoTimeDisplayInitial);
    ar.Value("AudioTimeDisplay", mAudioTimeDisplay);
    if (ar.IsReading() && mVideoTimeDisplayInitial == kelmediatypes::kTimeDisplay_None)
        mVideoTimeDisplayInitial = mVideoTimeDisplay;
    ar.Value("CompilerPrefsData", mCompilerPrefsData);
    ar.Value("PlaymodulePrefsData", mPlaymodulePrefsData);

    if (ar.Version() < 14) return;
    ar.Value("ActionSafeWidth", mActionSafe.width);
    ar.Value("ActionSafeHeight", mActionSafe.height);
    ar.Value("TitleSafeWidth", mTitleSafe.width);
    ar.Value("TitleSafeHeight", mTitleSafe.height);
    ar.Value("ShouldScaleMedia", mShouldScaleMedia);
}

void ProjectSettings::ReadLegacyEditingMode(Archive& ar)
{
    FourCC compilerClass = 0;
    ar.Value("EditingModeFourCC", compilerClass);
    mVideoCompileSettings->SetVideoCompilerClassIDFourCC(compilerClass);
    const ORX::ParamRect frame = mVideoSettings->GetFrameSize();
    ConvertLegacyEditingMode(compilerClass, mVideoCompileSettings->GetVideoFileTypeFourCC(),
                             mVideoCompileSettings->GetCompressor(), ORX::UInt32(frame.right) - ORX::UInt32(frame.left),
                             ORX::UInt32(frame.bottom) - ORX::UInt32(frame.top));
}

void ProjectSettings::SetUpLegacyProxies()
{
    mVideoProxyFileFormatID = kDefaultProxyFileFormatID;
    mVideoProxyCompileSettings->SetVideoFileTypeFourCC(MakeFourCC("MPEG"));
    mVideoProxyCompileSettings->SetVideoCompilerClassIDFourCC(MakeFourCC("MPGI"));
    mVideoProxyCompileSettings->SetCompressor(MakeFourCC("MPIN"));
}

void ProjectSettings::ConvertLegacyEditingMode(FourCC inCompilerClass, FourCC inFileType, FourCC inSubtype,
                                               ORX::UInt32 inWidth, ORX::UInt32 inHeight)
{
    kelcore::utility::Guid recorderID;
    mEditingModeID = FindLegacyEditingModeConverter({inCompilerClass, inFileType, inSubtype, inWidth, inHeight},
                                                    mPreviewFileFormatID, recorderID);
    mCaptureSettings->SetRecorderID(recorderID);
}

bool ProjectSettings::ConvertCrossPlatformEditingMode()
{
    const kelcore::utility::Guid oldID = mEditingModeID;
    mEditingModeID = FindCrossPlatformEditingMode(oldID, mPreviewFileFormatID);
    return mEditingModeID != oldID;
}

void ProjectSettings::SetVideoSettings(const IVideoSettingsRef& inVideoSettings)
{
    KEL_REQUIRE(inVideoSettings != NULL);
    mVideoSettings->CopyFrom(inVideoSettings);
}

void ProjectSettings::SetAudioSettings(const IAudioSettingsRef& inAudioSettings)
{
    KEL_REQUIRE(inAudioSettings != NULL);
    mAudioSettings->CopyFrom(inAudioSettings);
}

void ProjectSettings::SetVideoCompileSettings(const IVideoCompileSettingsRef& inVideoCompileSettings)
{
    KEL_REQUIRE(inVideoCompileSettings != NULL);
    mVideoCompileSettings->CopyFrom(inVideoCompileSettings);
}

void ProjectSettings::SetAudioCompileSettings(const IAudioCompileSettingsRef& inAudioCompileSettings)
{
    KEL_REQUIRE(inAudioCompileSettings != NULL);
    mAudioCompileSettings->CopyFrom(inAudioCompileSettings);
}

void ProjectSettings::SetVideoProxyCompileSettings(const IVideoCompileSettingsRef& inVideoProxyCompileSettings)
{
    KEL_REQUIRE(inVideoProxyCompileSettings != NULL);
    mVideoProxyCompileSettings->CopyFrom(inVideoProxyCompileSettings);
}

void ProjectSettings::SetAudioProxyCompileSettings(const IAudioCompileSettingsRef& inAudioProxyCompileSettings)
{
    KEL_REQUIRE(inAudioProxyCompileSettings != NULL);
    mAudioProxyCompileSettings->CopyFrom(inAudioProxyCompileSettings);
}

void ProjectSettings::SetCaptureSettings(const ICaptureSettingsRef& inCaptureSettings)
{
    KEL_REQUIRE(inCaptureSettings != NULL);
    mCaptureSettings->CopyFrom(inCaptureSettings);
}

void ProjectSettings::SetDefaultSequenceSettings(const IDefaultSequenceSettingsRef& inDefaultSequenceSettings)
{
    KEL_REQUIRE(inDefaultSequenceSettings != NULL);
    mDefaultSequenceSettings = inDefaultSequenceSettings;
}

void ProjectSettings::SafeArea::Get(float& outWidth, float& outHeight) const
{
    outWidth = width;
    outHeight = height;
}

void ProjectSettings::SafeArea::Set(float inWidth, float inHeight)
{
    KEL_REQUIRE(inWidth >= 0.0F && inWidth <= 100.0F);
    KEL_REQUIRE(inHeight >= 0.0F && inHeight <= 100.0F);
    *this = {inWidth, inHeight};
}

void ProjectSettings::CopyFrom(const IProjectSettingsRef& inProjectSettings)
{
    KEL_REQUIRE(inProjectSettings != NULL);
    mAudioSettings->CopyFrom(IProjectSettingsDeprecatedRef(inProjectSettings)->GetAudioSettings());
    mVideoSettings->CopyFrom(inProjectSettings->GetVideoSettings());
    mVideoCompileSettings->CopyFrom(inProjectSettings->GetVideoCompileSettings());
    mAudioCompileSettings->CopyFrom(inProjectSettings->GetAudioCompileSettings());
    mVideoProxyCompileSettings->CopyFrom(inProjectSettings->GetVideoProxyCompileSettings());
    mAudioProxyCompileSettings->CopyFrom(inProjectSettings->GetAudioProxyCompileSettings());
    mCaptureSettings->CopyFrom(inProjectSettings->GetCaptureSettings());
    mDefaultSequenceSettings->CopyFrom(inProjectSettings->GetDefaultSequenceSettings());
    mCompilerPrefsData = inProjectSettings->GetCompilerPrefsData();
    mPlaymodulePrefsData = inProjectSettings->GetPlaymodulePrefsData();
    mEditingModeID = inProjectSettings->GetEditingModeID();
    mPreviewFileFormatID = inProjectSettings->GetPreviewFileFormatID();
    mVideoProxyFileFormatID = inProjectSettings->GetVideoProxyFileFormatID();
    mVideoTimeDisplay = inProjectSettings->GetVideoTimeDisplay();
    mVideoTimeDisplayInitial = inProjectSettings->GetVideoTimeDisplayInitial();
    mAudioTimeDisplay = inProjectSettings->GetAudioTimeDisplay();
    mShouldScaleMedia = inProjectSettings->GetShouldScaleMedia();
    inProjectSettings->GetActionSafeArea(mActionSafe.width, mActionSafe.height);
    inProjectSettings->GetTitleSafeArea(mTitleSafe.width, mTitleSafe.height);
}

} // namespace BE
