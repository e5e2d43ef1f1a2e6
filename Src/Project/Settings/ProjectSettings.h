/*
 * Holds the settings of one project in a single stored object: eight parts that are objects in
 * their own right, kept by reference, and a number of plain values held directly. A caller that
 * asks for a part gets the project's own one and works on it in place, while the plain values are
 * replaced through their setters. The member initializers give a new object a full set of parts
 * and values, so it can be used before anything is read into it or set.
 */
#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProjectSettings.h"
#include "Core/Stored.h"
#include "Project/Settings/AudioCompileSettings.h"
#include "Project/Settings/CaptureSettings.h"
#include "Project/Settings/DefaultSequenceSettings.h"
#include "Project/Settings/VideoCompileSettings.h"

namespace BE {

// One object answers both interfaces, so a call through either of them sees the same state.
class ProjectSettings final : public IProjectSettings,
                              public IProjectSettingsDeprecated,
                              public Stored<ProjectSettings> {
    ORX_OBJECT(ProjectSettings, IProjectSettings, IProjectSettingsDeprecated, StoredObject)
public:
    // The number is the version of the stored form. When Serialize changes what it stores, raise
    // it, so that reading can tell older data apart by the version of the archive.
    static constexpr StoredClass kClass{kProjectSettingsClassID, "ProjectSettings", 17};
    void Serialize(Archive& ar) override;

    // Returns the held reference and not a copy of the settings, so a change made through it is a
    // change to the project.
    IVideoSettingsRef GetVideoSettings() const override { return mVideoSettings; }
    void SetVideoSettings(const IVideoSettingsRef& inVideoSettings) override;
    IAudioSettingsRef GetAudioSettings() const override { return mAudioSettings; }
    void SetAudioSettings(const IAudioSettingsRef& inAudioSettings) override;
    IVideoCompileSettingsRef GetVideoCompileSettings() const override { return mVideoCompileSettings; }
    void SetVideoCompileSettings(const IVideoCompileSettingsRef& inVideoCompileSettings) override;
    IAudioCompileSettingsRef GetAudioCompileSettings() const override { return mAudioCompileSettings; }
    void SetAudioCompileSettings(const IAudioCompileSettingsRef& inAudioCompileSettings) override;
    // The proxy settings have the same types as the main compile settings but start as separate
    // objects, so a change to one pair does not show in the other.
    IVideoCompileSettingsRef GetVideoProxyCompileSettings() const override { return mVideoProxyCompileSettings; }
    void SetVideoProxyCompileSettings(const IVideoCompileSettingsRef& inVideoProxyCompileSettings) override;
    IAudioCompileSettingsRef GetAudioProxyCompileSettings() const override { return mAudioProxyCompileSettings; }
    void SetAudioProxyCompileSettings(const IAudioCompileSettingsRef& inAudioProxyCompileSettings) override;
    ICaptureSettingsRef GetCaptureSettings() const override { return mCaptureSettings; }
    void SetCaptureSettings(const ICaptureSettingsRef& inCaptureSettings) override;
    IDefaultSequenceSettingsRef GetDefaultSequenceSettings() const override { return mDefaultSequenceSettings; }
    void SetDefaultSequenceSettings(const IDefaultSequenceSettingsRef& inDefaultSequenceSettings) override;

    MF::BinaryData GetCompilerPrefsData() const override { return mCompilerPrefsData; }
    void SetCompilerPrefsData(const MF::BinaryData& inData) override { mCompilerPrefsData = inData; }
    MF::BinaryData GetPlaymodulePrefsData() const override { return mPlaymodulePrefsData; }
    void SetPlaymodulePrefsData(const MF::BinaryData& inData) override { mPlaymodulePrefsData = inData; }
    kelcore::utility::Guid GetEditingModeID() const override { return mEditingModeID; }
    void SetEditingModeID(const kelcore::utility::Guid& inID) override { mEditingModeID = inID; }
    kelcore::utility::Guid GetPreviewFileFormatID() const override { return mPreviewFileFormatID; }
    void SetPreviewFileFormatID(const kelcore::utility::Guid& inID) override { mPreviewFileFormatID = inID; }
    kelcore::utility::Guid GetVideoProxyFileFormatID() const override { return mVideoProxyFileFormatID; }
    void SetVideoProxyFileFormatID(const kelcore::utility::Guid& inID) override { mVideoProxyFileFormatID = inID; }
    kelmediatypes::TimeDisplay GetVideoTimeDisplay() const override { return mVideoTimeDisplay; }
    void SetVideoTimeDisplay(kelmediatypes::TimeDisplay inDisplay) override { mVideoTimeDisplay = inDisplay; }
    // Independent of the current display: setting either leaves the other as it is. In a new
    // object this one is kTimeDisplay_None, while the current one is already a drop timecode.
    kelmediatypes::TimeDisplay GetVideoTimeDisplayInitial() const override { return mVideoTimeDisplayInitial; }
    void SetVideoTimeDisplayInitial(kelmediatypes::TimeDisplay inDisplay) override
    {
        mVideoTimeDisplayInitial = inDisplay;
    }
    kelmediatypes::TimeDisplay GetAudioTimeDisplay() const override { return mAudioTimeDisplay; }
    void SetAudioTimeDisplay(kelmediatypes::TimeDisplay inDisplay) override { mAudioTimeDisplay = inDisplay; }
    bool GetShouldScaleMedia() const override { return mShouldScaleMedia; }
    void SetShouldScaleMedia(bool inValue) override { mShouldScaleMedia = inValue; }

    void ConvertLegacyEditingMode(FourCC inCompilerClass, FourCC inFileType, FourCC inSubtype, ORX::UInt32 inWidth,
                                  ORX::UInt32 inHeight) override;
    bool ConvertCrossPlatformEditingMode() override;

    // Both results come back through the arguments. The action and title areas are separate
    // values, so setting one does not move the other.
    void GetActionSafeArea(float& outWidth, float& outHeight) const override { mActionSafe.Get(outWidth, outHeight); }
    void SetActionSafeArea(float inWidth, float inHeight) override { mActionSafe.Set(inWidth, inHeight); }
    void GetTitleSafeArea(float& outWidth, float& outHeight) const override { mTitleSafe.Get(outWidth, outHeight); }
    void SetTitleSafeArea(float inWidth, float inHeight) override { mTitleSafe.Set(inWidth, inHeight); }

    void CopyFrom(const IProjectSettingsRef& inProjectSettings) override;

private:
    // mVideoProxyFileFormatID starts with this, so a project that was told nothing else still
    // names a proxy format.
    static constexpr kelcore::utility::Guid kDefaultProxyFileFormatID{"f350219d-2118-4224-bd36-ace557562976"};

    // An aggregate, so that the members can be set up with braces in the order of the fields: {10,
    // 10} gives width 10 and height 10. Swapping the fields would swap the meaning of such braces.
    struct SafeArea {
        float width, height;
        void Get(float& outWidth, float& outHeight) const;
        void Set(float inWidth, float inHeight);
    };

    void ReadLegacyEditingMode(Archive& ar);
    // Gets no archive, unlike ReadLegacyEditingMode, so what it needs from a file must be in the
    // members before it is called.
    void SetUpLegacyProxies();

    // Every part is created along with the project, so the getters have something to return from
    // the start. The members are typed by interface; only these initializers name the concrete
    // classes.
    IVideoSettingsRef mVideoSettings = ORX::NewInstance<VideoSettings>();
    IAudioSettingsRef mAudioSettings = ORX::NewInstance<AudioSettings>();
    IVideoCompileSettingsRef mVideoCompileSettings = ORX::NewInstance<VideoCompileSettings>();
    IAudioCompileSettingsRef mAudioCompileSettings = ORX::NewInstance<AudioCompileSettings>();
    // Starts with the same defaults as mVideoCompileSettings, such as depth 24 and quality 100,
    // but diverges as soon as either is changed.
    IVideoCompileSettingsRef mVideoProxyCompileSettings = ORX::NewInstance<VideoCompileSettings>();
    IAudioCompileSettingsRef mAudioProxyCompileSettings = ORX::NewInstance<AudioCompileSettings>();
    ICaptureSettingsRef mCaptureSettings = ORX::NewInstance<CaptureSettings>();
    IDefaultSequenceSettingsRef mDefaultSequenceSettings = ORX::NewInstance<DefaultSequenceSettings>();
    // The accessors pass these bytes through without looking inside.
    MF::BinaryData mCompilerPrefsData;
    MF::BinaryData mPlaymodulePrefsData;
    kelcore::utility::Guid mEditingModeID;
    kelcore::utility::Guid mPreviewFileFormatID;
    kelcore::utility::Guid mVideoProxyFileFormatID = kDefaultProxyFileFormatID;
    // Goes with the NTSC frame rate that a new VideoSettings starts with.
    kelmediatypes::TimeDisplay mVideoTimeDisplay = kelmediatypes::kTimeDisplay_2997DropTimecode;
    kelmediatypes::TimeDisplay mVideoTimeDisplayInitial = kelmediatypes::kTimeDisplay_None;
    kelmediatypes::TimeDisplay mAudioTimeDisplay = kelmediatypes::kTimeDisplay_AudioSamplesTimecode;
    bool mShouldScaleMedia = false;
    SafeArea mActionSafe{10, 10}, mTitleSafe{20, 20};
};

} // namespace BE
