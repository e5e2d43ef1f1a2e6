/*
 * Declares the property sets that stand in for an importer's values, one for audio and one for
 * video, over a common base with duration, frame count and frame rate. Each value travels with a
 * flag that tells whether it is set, so readers can fall back when it isn't. MediaStream holds
 * such a set through a reference to the interface and copies it with Clone, without knowing which
 * kind it has.
 */
#pragma once
#include "BE/Stream/ISettableSourceProperties.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// Declared ahead because the reference type below is what Clone returns inside the class itself.
class OverriddenProperties;
using OverriddenPropertiesRef = ORX::InterfaceRef<OverriddenProperties>;

// The values that the user put in place of an importer's. Only those that are set are stored.
class OverriddenProperties : public ImporterHost::IMediaSourceProperties, public ISettableSourceProperties {
    ORX_PART(OverriddenProperties, ImporterHost::IMediaSourceProperties, ISettableSourceProperties,
             OverriddenProperties)
    ORX_INTERFACE_ID(OverriddenProperties, "2a10eba6-b576-4d2d-98c1-beb90395b867")
    template <class T> using Property = ImporterHost::SourceProperty<T>;

    // Lets a holder of the base copy the full object. Each final class makes an instance of its
    // own kind, so the audio or video values aren't lost.
    virtual OverriddenPropertiesRef Clone() const = 0;

    Property<kelmediatypes::TickTime> GetDuration() override { return mCommon.duration; }
    Property<ORX::UInt64> GetFrameCount() override { return mCommon.frameCount; }
    // For audio this is the sample rate: AudioMediaStream falls back to 48000 when it isn't set.
    Property<kelmediatypes::FrameRate> GetFrameRate() override { return mCommon.frameRate; }

    void SetDuration(const kelmediatypes::TickTime& inDuration, bool inIsSet) override;
    void SetFrameCount(ORX::UInt64 inCount, bool inIsSet) override;
    void SetFrameRate(const kelmediatypes::FrameRate& inRate, bool inIsSet) override;

protected:
    // Handles the common values only. The Serialize of each final class calls it before writing or
    // reading its own.
    void SerializePart(Archive& ar);

    // Grouped in a struct so that Clone and Clear can treat the values with a single assignment.
    // The derived classes do both, hence protected.
    struct {
        Property<kelmediatypes::TickTime> duration;
        Property<ORX::UInt64> frameCount;
        Property<kelmediatypes::FrameRate> frameRate;
    } mCommon;
};

// The audio set. MediaStream asks for its audio interface before it lets an override action be
// made for an audio stream.
class OverriddenAudioProperties final : public OverriddenProperties,
                                        public ImporterHost::IAudioMediaSourceProperties,
                                        public ISettableAudioSourceProperties,
                                        public Stored<OverriddenAudioProperties> {
    ORX_OBJECT(OverriddenAudioProperties, ImporterHost::IAudioMediaSourceProperties, ISettableAudioSourceProperties,
               OverriddenProperties, StoredObject, OverriddenAudioProperties)
    ORX_INTERFACE_ID(OverriddenAudioProperties, "3c0f2d6d-dfdd-4bbd-b057-51bde00e4584")
    static constexpr StoredClass kClass{kOverriddenAudioPropertiesClassID, "OverriddenAudioProperties", 1};

    OverriddenPropertiesRef Clone() const override;
    void Serialize(Archive& ar) override;

    // Sample format and codec have no setter here, so they answer an unset property and can't be
    // overridden.
    Property<ORX::UInt32> GetSampleFormat() override { return {}; }
    Property<ORX::UInt64> GetChannelCount() override { return mAudio.channelCount; }
    Property<std::vector<ORX::UInt32>> GetChannelLayout() override { return mAudio.channelLayout; }
    Property<ORX::UInt32> GetCodec() override { return {}; }

    void Clear() override;
    void SetChannelCount(ORX::UInt64 inCount, bool inIsSet) override;
    void SetChannelLayout(std::vector<ORX::UInt32> inLayout, bool inIsSet) override;

private:
    struct {
        // AudioMediaStream derives its channel type from this count and doesn't look at the
        // layout.
        Property<ORX::UInt64> channelCount;
        Property<std::vector<ORX::UInt32>> channelLayout;
    } mAudio;
};

// The video set, built like the audio one. The values are independent of each other: setting the
// frame dimensions doesn't touch the frame aspect or the pixel aspect ratio.
class OverriddenVideoProperties final : public OverriddenProperties,
                                        public ImporterHost::IVideoMediaSourceProperties,
                                        public ISettableVideoSourceProperties,
                                        public Stored<OverriddenVideoProperties> {
    ORX_OBJECT(OverriddenVideoProperties, ImporterHost::IVideoMediaSourceProperties, ISettableVideoSourceProperties,
               OverriddenProperties, StoredObject, OverriddenVideoProperties)
    ORX_INTERFACE_ID(OverriddenVideoProperties, "2eb586bb-7b36-421a-b2c1-3d123c53309d")
    static constexpr StoredClass kClass{kOverriddenVideoPropertiesClassID, "OverriddenVideoProperties", 1};

    OverriddenPropertiesRef Clone() const override;
    void Serialize(Archive& ar) override;

    Property<Size> GetFrameDimensions() override { return mVideo.frameDimensions; }
    Property<Size> GetFrameAspect() override { return mVideo.frameAspect; }
    Property<kelmediatypes::PixelAspectRatio> GetPixelAspectRatio() override { return mVideo.pixelAspectRatio; }
    Property<ORX::SInt32> GetAlpha() override { return mVideo.alpha; }
    Property<ORX::SInt32> GetFields() override { return mVideo.fields; }

    void Clear() override;
    void SetFrameDimensions(const Size& inDimensions, bool inIsSet) override;
    void SetFrameAspect(const Size& inAspect, bool inIsSet) override;
    void SetPixelAspectRatio(const kelmediatypes::PixelAspectRatio& inRatio, bool inIsSet) override;
    void SetAlpha(ORX::SInt32 inAlpha, bool inIsSet) override;
    void SetFields(ORX::SInt32 inFields, bool inIsSet) override;

private:
    struct {
        // Both are pairs of integers, which the archive code turns into points to store them.
        Property<Size> frameDimensions, frameAspect;
        Property<kelmediatypes::PixelAspectRatio> pixelAspectRatio;
        Property<ORX::SInt32> alpha, fields;
    } mVideo;
};

} // namespace BE
