#pragma once
#include "BE/Project/IAudioCompileSettings.h"
#include "BE/Project/ICaptureSettings.h"
#include "BE/Project/IDefaultSequenceSettings.h"
#include "BE/Project/IVideoCompileSettings.h"
#include "kelmediatypes/TimeDisplay.h"

namespace BE {

// What a project fixes for all its sequences and exports. Like all settings it is a plain value without locks, undo or
// messages.
struct IProjectSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectSettings, "51d187f4-4b3e-440d-8866-b9808eb80574")
    // The getters answer the parts themselves; the setters copy values into them.
    virtual IVideoSettingsRef GetVideoSettings() const = 0;
    virtual void SetVideoSettings(const IVideoSettingsRef& inVideoSettings) = 0;
    virtual IVideoCompileSettingsRef GetVideoCompileSettings() const = 0;
    virtual void SetVideoCompileSettings(const IVideoCompileSettingsRef& inVideoCompileSettings) = 0;
    virtual IAudioCompileSettingsRef GetAudioCompileSettings() const = 0;
    virtual void SetAudioCompileSettings(const IAudioCompileSettingsRef& inAudioCompileSettings) = 0;
    virtual IVideoCompileSettingsRef GetVideoProxyCompileSettings() const = 0;
    virtual void SetVideoProxyCompileSettings(const IVideoCompileSettingsRef& inVideoProxyCompileSettings) = 0;
    virtual IAudioCompileSettingsRef GetAudioProxyCompileSettings() const = 0;
    virtual void SetAudioProxyCompileSettings(const IAudioCompileSettingsRef& inAudioProxyCompileSettings) = 0;
    virtual ICaptureSettingsRef GetCaptureSettings() const = 0;
    virtual void SetCaptureSettings(const ICaptureSettingsRef& inCaptureSettings) = 0;

    // This setter shares the object.
    virtual IDefaultSequenceSettingsRef GetDefaultSequenceSettings() const = 0;
    virtual void SetDefaultSequenceSettings(const IDefaultSequenceSettingsRef& inDefaultSequenceSettings) = 0;

    virtual MF::BinaryData GetCompilerPrefsData() const = 0;
    virtual void SetCompilerPrefsData(const MF::BinaryData& inData) = 0;
    virtual MF::BinaryData GetPlaymodulePrefsData() const = 0;
    virtual void SetPlaymodulePrefsData(const MF::BinaryData& inData) = 0;
    virtual kelcore::utility::Guid GetEditingModeID() const = 0;
    virtual void SetEditingModeID(const kelcore::utility::Guid& inID) = 0;
    virtual kelcore::utility::Guid GetPreviewFileFormatID() const = 0;
    virtual void SetPreviewFileFormatID(const kelcore::utility::Guid& inID) = 0;
    virtual kelcore::utility::Guid GetVideoProxyFileFormatID() const = 0;
    virtual void SetVideoProxyFileFormatID(const kelcore::utility::Guid& inID) = 0;
    virtual kelmediatypes::TimeDisplay GetVideoTimeDisplay() const = 0;
    virtual void SetVideoTimeDisplay(kelmediatypes::TimeDisplay inDisplay) = 0;
    virtual kelmediatypes::TimeDisplay GetVideoTimeDisplayInitial() const = 0;
    virtual void SetVideoTimeDisplayInitial(kelmediatypes::TimeDisplay inDisplay) = 0;
    virtual kelmediatypes::TimeDisplay GetAudioTimeDisplay() const = 0;
    virtual void SetAudioTimeDisplay(kelmediatypes::TimeDisplay inDisplay) = 0;
    virtual bool GetShouldScaleMedia() const = 0;
    virtual void SetShouldScaleMedia(bool inValue) = 0;

    // Both follow the tables in the host's folder "Editing Modes". The first finds the editing mode, preview file
    // format and recorder that old codes stand for; the second answers whether the editing mode changed.
    virtual void ConvertLegacyEditingMode(FourCC inCompilerClass, FourCC inFileType, FourCC inSubtype,
                                          ORX::UInt32 inWidth, ORX::UInt32 inHeight) = 0;
    virtual bool ConvertCrossPlatformEditingMode() = 0;

    // In percent of the frame, from 0 to 100.
    virtual void GetActionSafeArea(float& outWidth, float& outHeight) const = 0;
    virtual void SetActionSafeArea(float inWidth, float inHeight) = 0;
    virtual void GetTitleSafeArea(float& outWidth, float& outHeight) const = 0;
    virtual void SetTitleSafeArea(float inWidth, float inHeight) = 0;

    virtual void CopyFrom(const ORX::InterfaceRef<IProjectSettings>& inProjectSettings) = 0;
};
using IProjectSettingsRef = ORX::InterfaceRef<IProjectSettings>;

// Project settings answer this too. The setter copies.
struct IProjectSettingsDeprecated : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectSettingsDeprecated, "daa9320d-a085-44e9-a2b0-f6a749383a4c")
    virtual IAudioSettingsRef GetAudioSettings() const = 0;
    virtual void SetAudioSettings(const IAudioSettingsRef& inAudioSettings) = 0;
};
using IProjectSettingsDeprecatedRef = ORX::InterfaceRef<IProjectSettingsDeprecated>;

} // namespace BE
