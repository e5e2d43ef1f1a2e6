/*
 * Builds media, streams and master clips in memory from fixed values, so that a case can work
 * without a real file. CreateTestMedia starts from the bare media object and attaches the streams
 * that were asked for. CreateTestMasterClip then turns such media into a clip through the factory
 * and sets the channel groups of its sound.
 */
#include "TestCode/TestMedia.h"

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "Clip/ChannelGroups.h"
#include "Clip/MasterClip.h"
#include "Media/Media.h"

namespace BE {

using namespace kelmediatypes;

namespace {

constexpr ORX::UInt32 kRawCodec = 0x52415720; // "RAW "
constexpr ORX::UInt32 kSampleType = 3;

} // namespace

Deprecated::IMediaRef CreateTestMedia(const kelcore::UTF16String& inPath, bool inWithVideo, bool inWithAudio)
{
    const MediaRef media(CreateTestMediaObject(inPath));
    // 300 frames at the NTSC rate of 30000/1001 last 10.01 seconds, so the picture ends well
    // before the sound, at 960000 / 48000 = 20 seconds.
    if (inWithVideo) media->SetVideoStream(CreateTestMediaVideoStream(kFrameRate_VideoNTSC, 300));
    if (inWithAudio) media->SetAudioStream(CreateTestMediaAudioStream(kFrameRate_Audio48000, 960000));
    return media;
}

Deprecated::IMediaRef CreateTestMediaObject(const kelcore::UTF16String& inPath)
{
    const MediaRef media = Media::CreateInstance();
    media->StoreFilePath(inPath);
    media->StoreTitle(inPath);
    return media;
}

// The length is given in frames of inRate and becomes a time here, so the same count lasts longer
// at a lower rate.
Deprecated::IMediaStreamRef CreateTestMediaVideoStream(const FrameRate& inRate, ORX::SInt64 inFrames)
{
    const VideoStreamRef stream = VideoStream::CreateInstance();
    stream->Initialize({.mFrameRate = inRate,
                        .mDuration = TickTime(inFrames, inRate),
                        .mCodecType = kRawCodec,
                        .mFrameRect = {0, 0, 320, 240},
                        .mPixelAspectRatio = kPixelAspectRatio_Square});
    return stream;
}

Deprecated::IMediaStreamRef CreateTestMediaAudioStream(const FrameRate& inRate, ORX::SInt64 inSamples)
{
    const AudioStreamRef stream = AudioStream::CreateInstance();
    stream->Initialize({inRate, TickTime(inSamples, inRate), MF::kAudioChannelType_Stereo, kSampleType},
                       Deprecated::kAllAudioChannels);
    return stream;
}

IMasterClipRef CreateTestMasterClip(const Deprecated::IMediaRef& inMedia)
{
    const MasterClipRef masterClip(MasterClipFactory::CreateMasterClip({inMedia}, kTimeDisplay_2997DropTimecode));
    // The sound reference stays empty when the factory made no clip or the clip has no audio, and
    // the grouping is then skipped. Otherwise the groups come from the channel type of the clip's
    // own sound.
    if (const IAudioClipRef sound{masterClip ? masterClip->GetClip(kMediaType_Audio, 0) : nullptr})
        masterClip->SetAudioClipChannelGroups(
            BuildChannelGroups(ListSourceChannels({sound->GetChannelType()}), kSourceChannels_AsInFile));
    return masterClip;
}

} // namespace BE
