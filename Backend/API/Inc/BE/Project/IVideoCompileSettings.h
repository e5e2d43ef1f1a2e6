/*
 * Describes a video export as one object: a nested picture format plus codes, depths, rates,
 * switches and keyframe rules for the exporter. The nested format is held by reference, while the
 * other values pass through plain getters and setters. Several options are split into a switch and
 * a number with separate setters, so a caller has to set both halves.
 */
#pragma once
#include "BE/Project/FourCC.h"
#include "BE/Project/IVideoSettings.h"
#include "MF/Types.h"

namespace BE {

// How an exporter writes pictures. The codes are the exporter's own.
struct IVideoCompileSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoCompileSettings, "00881372-8e47-49ec-b1d9-a963a86fc15c")
    // Both share the object; CopyFrom takes only its values.
    virtual IVideoSettingsRef GetVideoSettings() const = 0;
    // Because the object is shared, a later change to its frame rate or frame size shows up here
    // without another call. Two compile settings given the same object therefore change together;
    // use CopyFrom to keep them apart.
    virtual void SetVideoSettings(const IVideoSettingsRef& inVideoSettings) = 0;

    virtual FourCC GetVideoCompilerClassIDFourCC() const = 0;
    virtual void SetVideoCompilerClassIDFourCC(FourCC inCode) = 0;
    virtual FourCC GetVideoFileTypeFourCC() const = 0;
    virtual void SetVideoFileTypeFourCC(FourCC inCode) = 0;
    virtual FourCC GetCompressor() const = 0;
    virtual void SetCompressor(FourCC inCode) = 0;
    virtual ORX::UInt32 GetDepth() const = 0;
    virtual void SetDepth(ORX::UInt32 inValue) = 0;
    virtual ORX::SInt32 GetRenderDepth() const = 0;
    // Signed, unlike the depth above, so passing a value from one to the other converts between
    // signed and unsigned.
    virtual void SetRenderDepth(ORX::SInt32 inValue) = 0;
    virtual MF::BinaryData GetCodecPrivateData() const = 0;
    virtual void SetCodecPrivateData(const MF::BinaryData& inData) = 0;
    virtual bool GetAspect43() const = 0;
    virtual void SetAspect43(bool inValue) = 0;
    virtual ORX::UInt32 GetQuality() const = 0;
    virtual void SetQuality(ORX::UInt32 inValue) = 0;
    virtual bool GetUseDataRate() const = 0;
    virtual void SetUseDataRate(bool inValue) = 0;
    virtual ORX::UInt32 GetDataRate() const = 0;
    virtual void SetDataRate(ORX::UInt32 inValue) = 0;
    virtual bool GetForceRecompress() const = 0;
    // Only the switch; the number that goes with it has its own setter below, and no call sets
    // both at once.
    virtual void SetForceRecompress(bool inValue) = 0;
    virtual ORX::UInt32 GetForceRecompressValue() const = 0;
    virtual void SetForceRecompressValue(ORX::UInt32 inValue) = 0;
    virtual bool GetDeinterlace() const = 0;
    virtual void SetDeinterlace(bool inValue) = 0;
    virtual bool GetIgnoreVideoFilters() const = 0;
    virtual void SetIgnoreVideoFilters(bool inValue) = 0;
    virtual bool GetOptimizeStills() const = 0;
    virtual void SetOptimizeStills(bool inValue) = 0;
    virtual bool GetFramesAtMarkers() const = 0;
    virtual void SetFramesAtMarkers(bool inValue) = 0;
    virtual bool GetRealTimePreview() const = 0;
    virtual void SetRealTimePreview(bool inValue) = 0;
    virtual kelmediatypes::FieldType GetVideoFieldType() const = 0;
    virtual void SetVideoFieldType(kelmediatypes::FieldType inVideoFieldType) = 0; // not the invalid one
    virtual bool GetDoKeyframeEveryNFrames() const = 0;
    // Carries no interval: for a keyframe every 15 frames, pass true here and 15 to the setter of
    // the value.
    virtual void SetDoKeyframeEveryNFrames(bool inValue) = 0;
    virtual ORX::UInt32 GetDoKeyframeEveryNFramesValue() const = 0;
    virtual void SetDoKeyframeEveryNFramesValue(ORX::UInt32 inValue) = 0;
    virtual bool GetAddKeyframesAtMarkers() const = 0;
    virtual void SetAddKeyframesAtMarkers(bool inValue) = 0;
    virtual bool GetAddKeyframesAtEdits() const = 0;
    virtual void SetAddKeyframesAtEdits(bool inValue) = 0;
    virtual ORX::SInt32 GetRelativeFrameSize() const = 0;
    virtual void SetRelativeFrameSize(ORX::SInt32 inValue) = 0;

    // Unlike SetVideoSettings, this leaves the two objects with separate picture formats, so later
    // edits to the source's format do not reach this one.
    virtual void CopyFrom(const ORX::InterfaceRef<IVideoCompileSettings>& inVideoCompileSettings) = 0;
};
using IVideoCompileSettingsRef = ORX::InterfaceRef<IVideoCompileSettings>;

} // namespace BE
