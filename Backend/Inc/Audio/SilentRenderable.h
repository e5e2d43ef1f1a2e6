#pragma once
#include "BE/Audio/IAudioRenderable.h"

namespace BE {

// The answers of a renderable that has nothing to tell: no delay, name, previews or hash. A class overrides what it
// has.
class SilentRenderable : public IAudioRenderable {
    ORX_PART(SilentRenderable, IAudioRenderable)
public:
    ORX::UInt32 GetDelay() const override { return 0; }
    void GetName(kelcore::UTF16String& outName) override { outName.clear(); }

    void GatherSequenceReferences(NestedSequences&) override {}
    ORX::UInt32 CountPendingPreviews(PreviewMode, const NestedSequences&, CountedSequences&) override { return 0; }
    void RenderPendingPreviews(PreviewMode, const NestedSequences&, const IRenderProgressRef&) override {}
    ORX::UInt64 GetPreviewFilesSize(NestedSequences&) override { return 0; }
    ORX::Result CopyPreviewFiles(NestedSequences&, const kelcore::UTF16String&) override { return 0; }

    void AppendToRenderHash(AudioHashAccumulator&, bool) override {}
};

} // namespace BE
