#include "Project/Settings/CompileSettings.h"

#include "Project/Settings/OwnPart.h"
#include "kelcore/Contract.h"

namespace BE {

void CompileSettings::Serialize(Archive& ar)
{
    if (ar.Version() < 2 || ar.Version() > kClass.version) return;
    ar.Value("CompilerClassIDFourCC", mCompilerClassIDFourCC);
    ar.Value("CompilerFourCC", mCompilerFourCC);
    ar.Value("CompilerPrefsData", mCompilerPrefsData);
    ar.Value("ExportVideo", mExportVideo);
    ar.Value("ExportAudio", mExportAudio);
    ar.Value("AddToProjectWhenFinished", mAddToProjectWhenFinished);
    ar.Value("BeepWhenFinished", mBeepWhenFinished);
    ar.Value("ExportWorkAreaOnly", mExportWorkAreaOnly);
    ar.Value("EmbedProjectLink", mEmbedProjectLink);
    SerializeOwnPart(ar, "VideoCompileSettings", mVideoCompileSettings);
    SerializeOwnPart(ar, "AudioCompileSettings", mAudioCompileSettings);
}

void CompileSettings::SetVideoCompileSettings(const IVideoCompileSettingsRef& inVideoCompileSettings)
{
    KEL_REQUIRE(inVideoCompileSettings != NULL);
    mVideoCompileSettings->CopyFrom(inVideoCompileSettings);
}

void CompileSettings::SetAudioCompileSettings(const IAudioCompileSettingsRef& inAudioCompileSettings)
{
    KEL_REQUIRE(inAudioCompileSettings != NULL);
    mAudioCompileSettings->CopyFrom(inAudioCompileSettings);
}

void CompileSettings::CopyFrom(const ICompileSettingsRef& inCompileSettings)
{
    mCompilerClassIDFourCC = inCompileSettings->GetCompilerClassIDFourCC();
    mCompilerFourCC = inCompileSettings->GetCompilerFourCC();
    mCompilerPrefsData = inCompileSettings->GetCompilerPrefsData();
    mExportVideo = inCompileSettings->GetExportVideo();
    mExportAudio = inCompileSettings->GetExportAudio();
    mAddToProjectWhenFinished = inCompileSettings->GetAddToProjectWhenFinished();
    mBeepWhenFinished = inCompileSettings->GetBeepWhenFinished();
    mExportWorkAreaOnly = inCompileSettings->GetExportWorkAreaOnly();
    mEmbedProjectLink = inCompileSettings->GetEmbedProjectLink();
    mVideoCompileSettings->CopyFrom(inCompileSettings->GetVideoCompileSettings());
    mAudioCompileSettings->CopyFrom(inCompileSettings->GetAudioCompileSettings());
}

} // namespace BE
