/*
 * Answers questions about what a clip plays by asking its content for the interfaces it supports.
 * A content is taken as a media content, which has a media or an importer's stream, or as a
 * sequence content. A failed conversion gives a null reference, which the lookups pass on as an
 * empty result. The stream and content helpers instead dereference their argument, so they need a
 * real media.
 */
#include "Clip/ClipSources.h"

#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Stream/IMediaStream.h"
#include "Content/AudioMediaContent.h"
#include "Content/VideoMediaContent.h"
#include "Core/PreferenceAccess.h"

namespace BE {

using namespace kelmediatypes;

Deprecated::IMediaRef GetMediaOf(const IContentRef& inContent)
{
    const IMediaContentRef content(inContent);
    return content ? content->GetMedia() : nullptr;
}

ISequenceRef GetSequenceOf(const IContentRef& inContent)
{
    const ISequenceContentRef content(inContent);
    return content ? content->GetSequence() : nullptr;
}

// The media wins over the stream when a content has both. A content that is neither media nor
// sequence gives null.
ORX::ORXUnknownRef GetSourceOf(const IContentRef& inContent)
{
    const IMediaContentRef content(inContent);
    if (!content) return GetSequenceOf(inContent);
    if (const Deprecated::IMediaRef media = content->GetMedia()) return media;
    return content->GetMediaStream();
}

TickTime GetStartOfPiece(const IContent& inContent)
{
    TickTime start, end;
    return inContent.GetBoundaries(start, end) ? start : kTime_Zero;
}

bool IsStillContent(const IContentRef& inContent)
{
    // The tests run from cheap to specific. A content with an end is never still, and an endless
    // one that is not video media always is. For endless video the stored duration may settle it,
    // and otherwise the source is asked.
    if (!inContent->IsInfinite()) return false;
    const IMediaContentRef content(inContent);
    if (!content || inContent->GetMediaType() != kMediaType_Video) return true;
    if (inContent->GetDuration() == kInfiniteMediaDuration) return true;
    if (const Deprecated::IMediaRef media = content->GetMedia()) return GetVideoStream(media)->IsStill();
    const ImporterHost::IMediaSourcePropertiesRef properties = content->GetMediaStream()->GetSourceProperties();
    // An importer's source counts as still only if it states neither a frame rate nor a duration.
    return !properties->GetFrameRate().mIsSet && !properties->GetDuration().mIsSet;
}

Deprecated::IVideoStreamRef GetVideoStream(const Deprecated::IMediaRef& inMedia)
{
    return Deprecated::IVideoStreamRef(inMedia->GetStream(kMediaType_Video));
}

Deprecated::IAudioStreamRef GetAudioStream(const Deprecated::IMediaRef& inMedia)
{
    return Deprecated::IAudioStreamRef(inMedia->GetStream(kMediaType_Audio));
}

IContentRef CreateVideoContent(const Deprecated::IMediaRef& inMedia)
{
    return IContentRef(VideoMediaContent::Create(inMedia, GetVideoStream(inMedia)));
}

IContentRef CreateAudioContent(const Deprecated::IMediaRef& inMedia)
{
    return IContentRef(AudioMediaContent::Create(inMedia, GetAudioStream(inMedia)));
}

TickTime GetDefaultStillDuration(const FrameRate& inFrameRate)
{
    // The preference is a count at the given rate, so its length depends on the rate: 150 lasts 5
    // seconds at 30 frames a second and 6 seconds at 25.
    return {ReadPreference<ORX::UInt32>(kPrefsStillImagesDefaultDuration, 1), inFrameRate};
}

ORX::UInt32 GetCaptureMode(bool inHasVideo, bool inHasAudio)
{
    // With neither video nor audio the result is also kCaptureMode_Video.
    if (!inHasAudio) return kCaptureMode_Video;
    return inHasVideo ? kCaptureMode_AudioAndVideo : kCaptureMode_Audio;
}

std::optional<bool> IsDropFrame(const Deprecated::IMediaRef& inMedia)
{
    const Deprecated::IMediaLoggingInfoRef logging(inMedia->GetMediaInfo());
    // No value means that the media has no logging information, which is different from a definite
    // false.
    return logging ? std::optional(logging->IsDropFrame()) : std::nullopt;
}

} // namespace BE
