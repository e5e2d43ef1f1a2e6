/*
 * Makes a preview source usable as a renderable of its own. Counting, rendering, measuring and
 * copying all turn on whether the source is complete, while playing hands it to a stream renderer
 * at its own rate. The source has to offer AR::IAudioSource as well, since channel type and rate
 * are read through that.
 */
#include "Audio/SourceAudioGenerator.h"

#include "AR/AudioRendererFactory.h"
#include "Audio/AudioPreview.h"
#include "Audio/StackAudioRenderContextDescender.h"
#include "ORX/Files.h"

namespace BE {

IAudioRenderableRef SourceAudioGenerator::Create(const IAudioPreviewSourceRef& inSource,
                                                 const ORX::ORXUnknownRef& inOwner)
{
    // The other methods use the source without looking for null.
    KEL_REQUIRE(inSource != NULL);
    return ORX::NewInstance<SourceAudioGenerator>(inSource, inOwner);
}

SourceAudioGenerator::SourceAudioGenerator(const IAudioPreviewSourceRef& inSource, const ORX::ORXUnknownRef& inOwner)
    : mSource(inSource), mOwner(inOwner)
{}

MF::AudioChannelType SourceAudioGenerator::GetChannelType() const
{
    return AR::IAudioSourceRef(mSource)->GetChannelType();
}

void SourceAudioGenerator::GetFrameRate(kelmediatypes::FrameRate& outRate) const
{
    outRate = AR::IAudioSourceRef(mSource)->GetFrameRate();
}

ORX::UInt32 SourceAudioGenerator::CountPendingPreviews(PreviewMode, const NestedSequences&, CountedSequences&)
{
    // The same condition as in RenderPendingPreviews, so 1 is counted just when that has something
    // to render.
    return IsComplete(mSource) ? 0 : 1;
}

void SourceAudioGenerator::RenderPendingPreviews(PreviewMode, const NestedSequences&,
                                                 const IRenderProgressRef& inProgress)
{
    if (!IsComplete(mSource)) mSource->Render(inProgress, {});
}

ORX::UInt64 SourceAudioGenerator::GetPreviewFilesSize(NestedSequences&)
{
    return IsComplete(mSource) ? mSource->GetFileSize() : 0;
}

ORX::Result SourceAudioGenerator::CopyPreviewFiles(NestedSequences&, const kelcore::UTF16String& inFolder)
{
    // Having nothing complete to copy counts as success. The folder has to end in its separator,
    // since the file's name is simply appended.
    if (!IsComplete(mSource)) return 0;
    return mSource->CopyTo({}, inFolder + ORX::PathUtils::GetFullFilePart(mSource->GetFilePath()));
}

ORX::Result SourceAudioGenerator::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                                 AR::IAudioGeneratorRef& outGenerator)
{
    // Named so that it lives until the function returns; a temporary would be gone before the
    // renderer is made.
    const StackAudioRenderContextDescender descender(inContext);
    const AR::IAudioSourceRef sound(mSource);
    return AR::AudioRendererFactory::CreateAudioStreamRenderer(inContext, sound->GetFrameRate(), sound,
                                                               AR::kAllChannels, 1.0, mOwner, outGenerator);
}

} // namespace BE
