/*
 * Declares the audio side of a media file as one object that can be stored in a project, placed as
 * content and rendered. Frame rate and delay are not kept here but asked of the renderable that
 * GetSource returns. Both SilentRenderable and MediaContent bring a GetName, and the using lines
 * keep the overloads of both callable.
 */
#pragma once
#include "Audio/CachedDigest.h"
#include "Audio/SilentRenderable.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Media/IAudioStream.h"
#include "Content/MediaContent.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// Declared ahead because the class's own factories return the reference type.
class AudioMediaContent;
using AudioMediaContentRef = ORX::InterfaceRef<AudioMediaContent>;

// The sound of a file.
class AudioMediaContent final : public SilentRenderable, public MediaContent, public Stored<AudioMediaContent> {
    ORX_BROKERED_OBJECT(AudioMediaContent, SilentRenderable, StoredObject, MediaContent, AudioMediaContent)
    ORX_INTERFACE_ID(AudioMediaContent, "6010d16c-9469-43a4-b185-dfafb7fe6bd1")
    static constexpr StoredClass kClass{kAudioMediaContentClassID, "AudioMediaSource", 2};

    // Listening starts with construction, before a factory has set any media or stream.
    AudioMediaContent() { ListenToProxyPool(); }
    static AudioMediaContentRef Create(const Deprecated::IMediaRef& inMedia,
                                       const Deprecated::IAudioStreamRef& inStream);
    static AudioMediaContentRef CreateFromMediaStream(const IMediaStreamRef& inMediaStream);

    // The conversion asks the stream for its audio interface, so the result is also empty when the
    // stream has none.
    Deprecated::IAudioStreamRef GetStream() const { return Deprecated::IAudioStreamRef(mStream); } // may be empty
    ORX::Result CreateAudioRenderer(const AR::IAudioRenderContextRef& inContext,
                                    const kelmediatypes::FrameRate& inTargetRate, AR::IAudioGeneratorRef& outGenerator);

    kelcore::utility::Guid GetMediaType() const override { return kMediaType_Audio; }
    IContentRef Clone(bool inQuiet) const override;
    double GetSpeedRatio(const kelmediatypes::FrameRate& inTargetRate) const override;
    // This name is separate from the stored one in kClass, "AudioMediaSource"; changing one does
    // not change the other.
    void Serialize(Archive& ar) override { SerializeWithDuration(ar, "AudioMediaContent"); }

    using MediaContent::GetName;
    using SilentRenderable::GetName;
    MF::AudioChannelType GetChannelType() const override;
    // Needs a source: the result of GetSource is used directly, here and in GetDelay.
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { GetSource()->GetFrameRate(outRate); }
    ORX::UInt32 GetDelay() const override { return GetSource()->GetDelay(); }
    ORX::UInt32 CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                     CountedSequences& ioCounted) override;
    void RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                               const IRenderProgressRef& inProgress) override;
    ORX::UInt64 GetPreviewFilesSize(NestedSequences& ioSequences) override;
    ORX::Result CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder) override;
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

private:
    IAudioRenderableRef GetSource() const;
    // Private here, so it is reached through the base class that declares it.
    void ForgetRenderHashes() override;
    Deprecated::IMediaStreamRef CreateMissingStream() const override;
    kelcore::UTF16String DescribeMissingStream() const override;

    // Source and proxy have a digest each, so one can be kept or dropped without the other.
    CachedDigest mSourceDigest, mProxyDigest;
};

} // namespace BE
