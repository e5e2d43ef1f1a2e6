/*
 * Presents the sound of a media file as a stream whose properties the user may override. Each
 * property getter hands a member of the audio interface to GetInForce in the base, which picks the
 * user's value or the importer's. Create wraps an importer's stream, and Clone goes the same way.
 */
#pragma once
#include "Audio/SilentRenderable.h"
#include "BE/Core/MediaTypes.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Stream/MediaStream.h"

namespace BE {

class AudioMediaStream final : public MediaStream,
                               public ImporterHost::IAudioMediaSourceProperties,
                               public SilentRenderable,
                               public Stored<AudioMediaStream> {
    ORX_OBJECT(AudioMediaStream, IAudioMediaSourceProperties, SilentRenderable, MediaStream, StoredObject,
               AudioMediaStream)
    ORX_INTERFACE_ID(AudioMediaStream, "4c609a37-ec78-44cc-b4df-12759db0c870")
    static constexpr StoredClass kClass{kAudioMediaStreamClassID, "AudioMediaStream", 1};
    using Audio = IAudioMediaSourceProperties;

    AudioMediaStream();
    static IMediaStreamRef Create(const ImporterHost::IMediaStreamRef& inStream);

    kelcore::utility::Guid GetType() const override { return kMediaType_Audio; }
    // Only the importer's stream is passed on, so the copy refers to the same one but has an ID of
    // its own.
    IMediaStreamRef Clone() const override { return Create(mImporterStream); }
    void Serialize(Archive& ar) override;

    // GetInForce uses the overridden values through the audio interface without a test, so they
    // must be an object that has it.
    Property<ORX::UInt32> GetSampleFormat() override { return GetInForce(&Audio::GetSampleFormat); }
    Property<ORX::UInt64> GetChannelCount() override { return GetInForce(&Audio::GetChannelCount); }
    Property<std::vector<ORX::UInt32>> GetChannelLayout() override { return GetInForce(&Audio::GetChannelLayout); }
    Property<ORX::UInt32> GetCodec() override { return GetInForce(&Audio::GetCodec); }

    using MediaStream::GetFrameRate;
    // Without the using line above, this overload would hide the getter of MediaStream that takes
    // no argument.
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override;
    MF::AudioChannelType GetChannelType() const override;
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;
};

} // namespace BE
