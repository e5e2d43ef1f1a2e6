/*
 * Holds the settings from which a sequence can be set up: texts by language, video and audio
 * formats, preview settings and the initial numbers of tracks. The values come in together through
 * SetValues or are read by Serialize, and go out through getters that return copies, so a caller
 * can't alter the preset through a returned value. Names and descriptions can also be set for one
 * language at a time.
 */
#pragma once
#include <map>

#include "BE/Core/ClassIDs.h"
#include "BE/Sequence/ISequencePreset.h"
#include "Core/Stored.h"

namespace BE {

// A new value needs a field with a default, a line in Serialize, a parameter of SetValues and a
// getter; a value added to the stored form also needs a version check there, as
// VideoUseMaxRenderQuality has.
class SequencePreset final : public ISequencePreset, public Stored<SequencePreset> {
    ORX_OBJECT(SequencePreset, ISequencePreset, SequencePreset, StoredObject)
    ORX_INTERFACE_ID(SequencePreset, "5e73dd7e-4f86-4917-80eb-08ddb2f4a5f3") // its class ID
    static constexpr StoredClass kClass{kSequencePresetClassID, "SequencePreset", 2, 1};
    using Texts = std::map<String, String>; // by language

    void Serialize(Archive& ar) override;
    // Static, since the preset doesn't exist until the file is read; the result arrives in
    // outPreset. Saving is a member, as it writes this object.
    static ORX::Result LoadFromFile(const String& inFilePath, ISequencePresetRef& outPreset);
    ORX::Result SaveToFile(const String& inFilePath) override;

    // Eight ORX::UInt32 arguments stand in a row from inPreviewPresetVideoCodec to
    // inFiveOneSubmixTracks, so two swapped ones still compile. Check the order at each call.
    void SetValues(const String& inName, const String& inDescription, const kelcore::utility::Guid& inEditingMode,
                   const ORX::ParamRect& inVideoFrameSize, const kelmediatypes::FrameRate& inVideoFrameRate,
                   const kelmediatypes::PixelAspectRatio& inPixelAspectRatio, kelmediatypes::FieldType inFieldType,
                   bool inUseMaxBitDepth, bool inUseMaxRenderQuality, const kelmediatypes::FrameRate& inAudioFrameRate,
                   MF::AudioChannelType inChannelType, ORX::UInt32 inVideoTimeDisplay, ORX::UInt32 inAudioTimeDisplay,
                   const String& inPreviewPresetFileName, ORX::UInt32 inPreviewPresetVideoCodec,
                   ORX::UInt32 inVideoTracks, ORX::UInt32 inMonoTracks, ORX::UInt32 inStereoTracks,
                   ORX::UInt32 inFiveOneTracks, ORX::UInt32 inMonoSubmixTracks, ORX::UInt32 inStereoSubmixTracks,
                   ORX::UInt32 inFiveOneSubmixTracks, const ORX::ParamRect& inPreviewVideoFrameSize) override;

    // Falls back to en_US and then to the first language stored, so the result may be in another
    // language than the current one.
    String GetName() const override;
    String GetDescription() const override;
    // Adds the language or replaces its text. An empty name is stored too, but the lookup of the
    // current language and of en_US passes over it.
    void SetName(const String& inLanguage, const String& inName) override { mNames[inLanguage] = inName; }
    void SetDescription(const String& inLanguage, const String& inDescription) override
    {
        mDescriptions[inLanguage] = inDescription;
    }

    kelcore::utility::Guid GetEditingModeGUID() const override { return mEditingMode; }
    ORX::ParamRect GetVideoFrameSize() const override { return mVideoFrameSize; }
    kelmediatypes::FrameRate GetVideoFrameRate() const override { return mVideoFrameRate; }
    kelmediatypes::PixelAspectRatio GetVideoPixelAspectRatio() const override { return mPixelAspectRatio; }
    kelmediatypes::FieldType GetVideoFieldType() const override { return mFieldType; }
    bool GetVideoUseMaxBitDepth() const override { return mUseMaxBitDepth; }
    bool GetVideoUseMaxRenderQuality() const override { return mUseMaxRenderQuality; }
    kelmediatypes::FrameRate GetAudioFrameRate() const override { return mAudioFrameRate; }
    MF::AudioChannelType GetAudioChannelType() const override { return mChannelType; }
    ORX::UInt32 GetVideoTimeDisplay() const override { return mVideoTimeDisplay; }
    ORX::UInt32 GetAudioTimeDisplay() const override { return mAudioTimeDisplay; }
    String GetPreviewPresetFileName() const override { return mPreviewPresetFileName; }
    ORX::UInt32 GetPreviewPresetVideoCodec() const override { return mPreviewPresetVideoCodec; }
    ORX::UInt32 GetInitialNumberOfVideoTracks() const override { return mVideoTracks; }
    ORX::UInt32 GetInitialNumberOfMonoTracks() const override { return mMonoTracks; }
    ORX::UInt32 GetInitialNumberOfStereoTracks() const override { return mStereoTracks; }
    ORX::UInt32 GetInitialNumberOfFiveOneTracks() const override { return mFiveOneTracks; }
    ORX::UInt32 GetInitialNumberOfMonoSubmixTracks() const override { return mMonoSubmixTracks; }
    ORX::UInt32 GetInitialNumberOfStereoSubmixTracks() const override { return mStereoSubmixTracks; }
    ORX::UInt32 GetInitialNumberOfFiveOneSubmixTracks() const override { return mFiveOneSubmixTracks; }
    ORX::ParamRect GetPreviewVideoFrameSize() const override { return mPreviewVideoFrameSize; }
    // The detour through ISequencePresetRef names the interface by which the object is handed out
    // as a general reference.
    ORX::ORXUnknownRef GetSelfReference() override { return ISequencePresetRef(this); }

private:
    // The map keeps its keys sorted, which gives the last fallback of GetName and GetDescription a
    // fixed first entry.
    Texts mNames, mDescriptions;
    kelcore::utility::Guid mEditingMode;
    ORX::ParamRect mVideoFrameSize;
    kelmediatypes::FrameRate mVideoFrameRate;
    kelmediatypes::PixelAspectRatio mPixelAspectRatio;
    // The braces give a defined value to a preset that is created but not yet filled. Serialize
    // resets this field and mChannelType the same way before reading.
    kelmediatypes::FieldType mFieldType{};
    bool mUseMaxBitDepth = false;
    bool mUseMaxRenderQuality = false;
    kelmediatypes::FrameRate mAudioFrameRate;
    MF::AudioChannelType mChannelType{};
    ORX::UInt32 mVideoTimeDisplay = 0;
    ORX::UInt32 mAudioTimeDisplay = 0;
    // Written under a Mac and a Win key, and read back from the Win key; the codec below and
    // mEditingMode are treated alike.
    String mPreviewPresetFileName;
    ORX::UInt32 mPreviewPresetVideoCodec = 0;
    // The seven counts are zero until SetValues or Serialize supplies them.
    ORX::UInt32 mVideoTracks = 0;
    ORX::UInt32 mMonoTracks = 0;
    ORX::UInt32 mStereoTracks = 0;
    ORX::UInt32 mFiveOneTracks = 0;
    ORX::UInt32 mMonoSubmixTracks = 0;
    ORX::UInt32 mStereoSubmixTracks = 0;
    ORX::UInt32 mFiveOneSubmixTracks = 0;
    // Takes the value of mVideoFrameSize first when a preset is read, then its own stored value.
    ORX::ParamRect mPreviewVideoFrameSize;
};

} // namespace BE
