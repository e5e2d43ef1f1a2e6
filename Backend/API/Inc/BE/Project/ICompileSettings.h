#pragma once
#include "BE/Project/IAudioCompileSettings.h"
#include "BE/Project/IVideoCompileSettings.h"

namespace BE {

// What a project keeps compile settings for.
enum CompileSettingsType : ORX::SInt32 {
    kCompileSettingsType_None = 0,
    kCompileSettingsType_Movie = 1,
    kCompileSettingsType_Still = 2,
    kCompileSettingsType_AudioOnly = 3,
    kCompileSettingsType_Custom = 4,
    kCompileSettingsType_VideoPreview = 5,
    kCompileSettingsType_VideoProxy = 6,
    kCompileSettingsType_AudioProxy = 7,
};

// One export: which compiler writes which type of file, what it holds, and what happens when it is finished.
struct ICompileSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ICompileSettings, "6802c7fb-d17d-49ba-8201-6b6bf846ecbc")
    virtual FourCC GetCompilerClassIDFourCC() const = 0;
    virtual void SetCompilerClassIDFourCC(FourCC inCode) = 0;
    virtual FourCC GetCompilerFourCC() const = 0;
    virtual void SetCompilerFourCC(FourCC inCode) = 0;
    virtual MF::BinaryData GetCompilerPrefsData() const = 0;
    virtual void SetCompilerPrefsData(const MF::BinaryData& inData) = 0;
    virtual bool GetExportVideo() const = 0;
    virtual void SetExportVideo(bool inValue) = 0;
    virtual bool GetExportAudio() const = 0;
    virtual void SetExportAudio(bool inValue) = 0;
    virtual bool GetAddToProjectWhenFinished() const = 0;
    virtual void SetAddToProjectWhenFinished(bool inValue) = 0;
    virtual bool GetBeepWhenFinished() const = 0;
    virtual void SetBeepWhenFinished(bool inValue) = 0;
    virtual bool GetExportWorkAreaOnly() const = 0; // the range itself is the host's to keep
    virtual void SetExportWorkAreaOnly(bool inValue) = 0;
    virtual bool GetEmbedProjectLink() const = 0;
    virtual void SetEmbedProjectLink(bool inValue) = 0;

    // The getters answer the parts themselves; the setters copy values into them.
    virtual IVideoCompileSettingsRef GetVideoCompileSettings() const = 0;
    virtual void SetVideoCompileSettings(const IVideoCompileSettingsRef& inVideoCompileSettings) = 0;
    virtual IAudioCompileSettingsRef GetAudioCompileSettings() const = 0;
    virtual void SetAudioCompileSettings(const IAudioCompileSettingsRef& inAudioCompileSettings) = 0;

    virtual void CopyFrom(const ORX::InterfaceRef<ICompileSettings>& inCompileSettings) = 0;
};
using ICompileSettingsRef = ORX::InterfaceRef<ICompileSettings>;

} // namespace BE
