/*
 * Builds a new sequence and gives it one video and one audio track group from the start. The
 * overload that takes a sequence reads that one's video and audio formats and forwards them to the
 * first overload, so both end in the same construction. The model serves for its formats; its
 * tracks and items aren't copied.
 */
#include "BE/Sequence/SequenceFactory.h"

#include "BE/Video/IVideoPreviewCompileSettings.h"
#include "Sequence/Sequence.h"
#include "Sequence/TrackGroup.h"

namespace BE {

ISequenceRef
SequenceFactory::CreateSequence(const kelcore::UTF16String& inName, const kelmediatypes::FrameRate& inVideoFrameRate,
                                const ORX::ParamRect& inFrameRect,
                                const kelmediatypes::PixelAspectRatio& inPixelAspectRatio,
                                kelmediatypes::FieldType inFieldType, const kelmediatypes::FrameRate& inAudioFrameRate,
                                MF::AudioChannelType inChannelType, const TrackGroup::SourceFactoryRef& inSourceFactory,
                                const IVideoPreviewCompileSettingsRef& /*inPreviewSettings*/, bool inIsRoot)
{
    const SequenceRef sequence = Sequence::Create(inName, inIsRoot);
    // The source factory goes to the audio group below; the video group is made without one.
    sequence->AddTrackGroup(CreateVideoTrackGroup(inVideoFrameRate, inFrameRect, inPixelAspectRatio, inFieldType));
    sequence->AddTrackGroup(CreateAudioTrackGroup(inAudioFrameRate, inChannelType, inSourceFactory));
    return sequence;
}

ISequenceRef SequenceFactory::CreateSequence(const kelcore::UTF16String& inName, const ISequenceRef& inSequence,
                                             const TrackGroup::SourceFactoryRef& inSourceFactory, bool inIsRoot)
{
    KEL_REQUIRE(inSequence != NULL);
    // The nullptr fills the place of the preview settings, a parameter the other overload leaves
    // unnamed and doesn't read.
    return CreateSequence(inName, inSequence->GetVideoFrameRate(), inSequence->GetVideoFrameRect(),
                          inSequence->GetVideoPixelAspectRatio(), inSequence->GetVideoFieldType(),
                          inSequence->GetAudioFrameRate(), inSequence->GetAudioChannelType(), inSourceFactory, nullptr,
                          inIsRoot);
}

} // namespace BE
