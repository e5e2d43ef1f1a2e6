#pragma once
#include <optional>

#include "BE/Content/IContent.h"
#include "BE/Media/IAudioStream.h"
#include "BE/Media/IMedia.h"
#include "BE/Media/IVideoStream.h"
#include "Media/MediaStreamOld.h"

// What clips and master clips ask about the things that they play.
namespace BE {

struct ISequence;

// How long a source without an end says it is, and how far into it a child clip begins.
inline constexpr kelmediatypes::TickTime kInfiniteMediaDuration = kMaxStoredMediaDuration;
inline constexpr kelmediatypes::TickTime kStillChildClipOffset{3600.0};

// Empty for a content that is empty or plays something else.
Deprecated::IMediaRef GetMediaOf(const IContentRef& inContent);
ORX::InterfaceRef<ISequence> GetSequenceOf(const IContentRef& inContent);
ORX::ORXUnknownRef GetSourceOf(const IContentRef& inContent); // a media, the stream of an importer or a sequence

// Where the piece of its source begins that it plays.
kelmediatypes::TickTime GetStartOfPiece(const IContent& inContent);

// Whether it is the same at all times, so that a clip of it can have any length.
bool IsStillContent(const IContentRef& inContent);

Deprecated::IVideoStreamRef GetVideoStream(const Deprecated::IMediaRef& inMedia);
Deprecated::IAudioStreamRef GetAudioStream(const Deprecated::IMediaRef& inMedia);
IContentRef CreateVideoContent(const Deprecated::IMediaRef& inMedia);
IContentRef CreateAudioContent(const Deprecated::IMediaRef& inMedia);

kelmediatypes::TickTime GetDefaultStillDuration(const kelmediatypes::FrameRate& inFrameRate);

// For the logging record.
ORX::UInt32 GetCaptureMode(bool inHasVideo, bool inHasAudio);
std::optional<bool> IsDropFrame(const Deprecated::IMediaRef& inMedia); // when its file says so

} // namespace BE
