#pragma once
#include "BE/Project/ICompileSettings.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Project/Settings/AudioCompileSettings.h"
#include "Project/Settings/VideoCompileSettings.h"

namespace BE {

class CompileSettings final : public ICompileSettings, public Stored<CompileSettings> {
    ORX_OBJECT(CompileSettings, ICompileSettings, StoredObject)
public:
    static constexpr StoredClass kClass{kCompileSettingsClassID, "CompileSettings", 4};
    void Serialize(Archive& ar) override;

    FourCC GetCompilerClassIDFourCC() const override { return mCompilerClassIDFourCC; }
    void SetCompilerClassIDFourCC(FourCC inCode) override { mCompilerClassIDFourCC = inCode; }
    FourCC GetCompilerFourCC() const override { return mCompilerFourCC; }
    void SetCompilerFourCC(FourCC inCode) override { mCompilerFourCC = inCode; }
    MF::BinaryData GetCompilerPrefsData() const override { return mCompilerPrefsData; }
    void SetCompilerPrefsData(const MF::BinaryData& inData) override { mCompilerPrefsData = inData; }
    bool GetExportVideo() const override { return mExportVideo; }
    void SetExportVideo(bool inValue) override { mExportVideo = inValue; }
    bool GetExportAudio() const override { return mExportAudio; }
    void SetExportAudio(bool inValue) override { mExportAudio = inValue; }
    bool GetAddToProjectWhenFinished() const override { return mAddToProjectWhenFinished; }
    void SetAddToProjectWhenFinished(bool inValue) override { mAddToProjectWhenFinished = inValue; }
    bool GetBeepWhenFinished() const override { return mBeepWhenFinished; }
    void SetBeepWhenFinished(bool inValue) override { mBeepWhenFinished = inValue; }
    bool GetExportWorkAreaOnly() const override { return mExportWorkAreaOnly; }
    void SetExportWorkAreaOnly(bool inValue) override { mExportWorkAreaOnly = inValue; }
    bool GetEmbedProjectLink() const override { return mEmbedProjectLink; }
    void SetEmbedProjectLink(bool inValue) override { mEmbedProjectLink = inValue; }
    IVideoCompileSettingsRef GetVideoCompileSettings() const override { return mVideoCompileSettings; }
    void SetVideoCompileSettings(const IVideoCompileSettingsRef& inVideoCompileSettings) override;
    IAudioCompileSettingsRef GetAudioCompileSettings() const override { return mAudioCompileSettings; }
    void SetAudioCompileSettings(const IAudioCompileSettingsRef& inAudioCompileSettings) override;

    void CopyFrom(const ICompileSettingsRef& inCompileSettings) override;

private:
    FourCC mCompilerClassIDFourCC = 0;
    FourCC mCompilerFourCC = 0;
    MF::BinaryData mCompilerPrefsData;
    bool mExportVideo = true;
    bool mExportAudio = true;
    bool mAddToProjectWhenFinished = true;
    bool mBeepWhenFinished = false;
    bool mExportWorkAreaOnly = false;
    bool mEmbedProjectLink = false;
    IVideoCompileSettingsRef mVideoCompileSettings = ORX::NewInstance<VideoCompileSettings>();
    IAudioCompileSettingsRef mAudioCompileSettings = ORX::NewInstance<AudioCompileSettings>();
};

} // namespace BE
