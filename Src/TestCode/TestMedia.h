#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Media/IMedia.h"

// Media for the self-checks. They stand for files, and touch none.
namespace BE {

// 300 frames of NTSC video and 20 seconds of stereo sound, as far as they are asked for. The path is also the title.
Deprecated::IMediaRef CreateTestMedia(const kelcore::UTF16String& inPath, bool inWithVideo, bool inWithAudio);

Deprecated::IMediaRef CreateTestMediaObject(const kelcore::UTF16String& inPath); // without streams
Deprecated::IMediaStreamRef CreateTestMediaVideoStream(const kelmediatypes::FrameRate& inRate, ORX::SInt64 inFrames);
Deprecated::IMediaStreamRef CreateTestMediaAudioStream(const kelmediatypes::FrameRate& inRate, ORX::SInt64 inSamples);

// Its sound is one group with the layout of the media, whatever the user prefers. Empty when the factory makes none.
IMasterClipRef CreateTestMasterClip(const Deprecated::IMediaRef& inMedia);

} // namespace BE
