#pragma once
#include "Audio/SilentRenderable.h"
#include "BE/Host/AudioPreview.h"

namespace BE {

// Plays a preview in place of what it was rendered from.
class SourceAudioGenerator final : public SilentRenderable {
    ORX_OBJECT(SourceAudioGenerator, SilentRenderable)
public:
    // A mix knows what plays for one of its tracks by the owner.
    static IAudioRenderableRef Create(const IAudioPreviewSourceRef& inSource, const ORX::ORXUnknownRef& inOwner = {});
    SourceAudioGenerator(const IAudioPreviewSourceRef& inSource, const ORX::ORXUnknownRef& inOwner);

    MF::AudioChannelType GetChannelType() const override;
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override;
    ORX::UInt32 CountPendingPreviews(PreviewMode, const NestedSequences&, CountedSequences&) override;
    void RenderPendingPreviews(PreviewMode, const NestedSequences&, const IRenderProgressRef& inProgress) override;
    ORX::UInt64 GetPreviewFilesSize(NestedSequences&) override;
    ORX::Result CopyPreviewFiles(NestedSequences&, const kelcore::UTF16String& inFolder) override;
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;

private:
    const IAudioPreviewSourceRef mSource;
    const ORX::ORXUnknownRef mOwner;
};

} // namespace BE
