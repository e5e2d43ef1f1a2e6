#pragma once
#include "MF/Types.h"
#include "ORX/Unknown.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

// Describes a kind of sequence, in a file of its own. Made by kSequencePresetClassID; it has no undo.
struct ISequencePreset : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISequencePreset, "9993f0b6-641a-4811-be6d-d2070a4bf723")
    using String = kelcore::UTF16String;

    virtual ORX::Result SaveToFile(const String& inFilePath) = 0;

    // Name and description are those of the current language; the other languages keep theirs.
    virtual void
    SetValues(const String& inName, const String& inDescription, const kelcore::utility::Guid& inEditingMode,
              const ORX::ParamRect& inVideoFrameSize, const kelmediatypes::FrameRate& inVideoFrameRate,
              const kelmediatypes::PixelAspectRatio& inPixelAspectRatio, kelmediatypes::FieldType inFieldType,
              bool inUseMaxBitDepth, bool inUseMaxRenderQuality, const kelmediatypes::FrameRate& inAudioFrameRate,
              MF::AudioChannelType inChannelType, ORX::UInt32 inVideoTimeDisplay, ORX::UInt32 inAudioTimeDisplay,
              const String& inPreviewPresetFileName, ORX::UInt32 inPreviewPresetVideoCodec, ORX::UInt32 inVideoTracks,
              ORX::UInt32 inMonoTracks, ORX::UInt32 inStereoTracks, ORX::UInt32 inFiveOneTracks,
              ORX::UInt32 inMonoSubmixTracks, ORX::UInt32 inStereoSubmixTracks, ORX::UInt32 inFiveOneSubmixTracks,
              const ORX::ParamRect& inPreviewVideoFrameSize) = 0;

    // In the current language, or else in English, or else in the first one.
    virtual String GetName() const = 0;
    virtual String GetDescription() const = 0;
    virtual void SetName(const String& inLanguage, const String& inName) = 0;
    virtual void SetDescription(const String& inLanguage, const String& inDescription) = 0;

    virtual kelcore::utility::Guid GetEditingModeGUID() const = 0;
    virtual ORX::ParamRect GetVideoFrameSize() const = 0;
    virtual kelmediatypes::FrameRate GetVideoFrameRate() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetVideoPixelAspectRatio() const = 0;
    virtual kelmediatypes::FieldType GetVideoFieldType() const = 0;
    virtual bool GetVideoUseMaxBitDepth() const = 0;
    virtual bool GetVideoUseMaxRenderQuality() const = 0;
    virtual kelmediatypes::FrameRate GetAudioFrameRate() const = 0;
    virtual MF::AudioChannelType GetAudioChannelType() const = 0;
    virtual ORX::UInt32 GetAudioTimeDisplay() const = 0;
    virtual ORX::UInt32 GetVideoTimeDisplay() const = 0;
    virtual String GetPreviewPresetFileName() const = 0;
    virtual ORX::UInt32 GetPreviewPresetVideoCodec() const = 0;

    // The tracks that the host is to give a new sequence.
    virtual ORX::UInt32 GetInitialNumberOfVideoTracks() const = 0;
    virtual ORX::UInt32 GetInitialNumberOfMonoTracks() const = 0;
    virtual ORX::UInt32 GetInitialNumberOfStereoTracks() const = 0;
    virtual ORX::UInt32 GetInitialNumberOfFiveOneTracks() const = 0;
    virtual ORX::UInt32 GetInitialNumberOfMonoSubmixTracks() const = 0;
    virtual ORX::UInt32 GetInitialNumberOfStereoSubmixTracks() const = 0;
    virtual ORX::UInt32 GetInitialNumberOfFiveOneSubmixTracks() const = 0;

    virtual ORX::ParamRect GetPreviewVideoFrameSize() const = 0;
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using ISequencePresetRef = ORX::InterfaceRef<ISequencePreset>;

} // namespace BE
