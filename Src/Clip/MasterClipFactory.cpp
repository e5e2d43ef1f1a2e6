#include "BE/Clip/MasterClipFactory.h"

#include <algorithm>

#include "BE/Content/IMediaContent.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackGroup.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "BE/Stream/IMediaStream.h"
#include "Clip/AudioClip.h"
#include "Clip/ClipLoggingInfo.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Clip/SoundSources.h"
#include "Clip/VideoClip.h"
#include "Content/AudioMediaContent.h"
#include "Content/AudioSequenceContent.h"
#include "Content/VideoMediaContent.h"
#include "Content/VideoSequenceContent.h"
#include "Core/PreferenceAccess.h"
#include "Media/MediaRates.h"

namespace BE {

using namespace kelmediatypes;
using Deprecated::IMediaRef;

namespace {

// The preferences for pictures that have no rate of their own.
struct RateKeys {
    Key frameRate, isDropFrame;

    FrameRate ReadFrameRate() const
    {
        return FrameRate::Create(ReadPreference<ORX::SInt64>(frameRate, kFrameRate_VideoNTSC.GetTicksPerFrame()));
    }
};
constexpr RateKeys kStillImages{kPrefsStillImagesDefaultFramerate, kPrefsStillImagesDefaultIsDropFrame};
constexpr RateKeys kSyntheticMedia{kPrefsSyntheticMediaDefaultFramerate, kPrefsSyntheticMediaDefaultIsDropFrame};

std::optional<FrameRate> GetImporterRate(const IContentRef& inContent)
{
    const auto rate = IMediaContentRef(inContent)->GetMediaStream()->GetSourceProperties()->GetFrameRate();
    return rate.mIsSet ? std::optional(rate.mValue) : std::nullopt;
}

IClipRef CreateVideoClip(const IContentRef& inContent)
{
    const IVideoSegmentsRef pictures(inContent);
    if (const ISequenceRef sequence = GetSequenceOf(inContent))
        return VideoClip::Create(pictures, sequence->GetVideoFrameRate());
    const IMediaRef media = GetMediaOf(inContent);
    if (!media) return VideoClip::Create(pictures, GetImporterRate(inContent).value_or(kStillImages.ReadFrameRate()));

    const Deprecated::IVideoStreamRef stream = GetVideoStream(media);
    const bool isOnDisk = media->IsFileOnDisk(), isSynthetic = !media->IsOffline() && !isOnDisk;
    const bool isStillImage = isOnDisk && (stream->IsStill() || stream->IsContinuousTime());
    if (!isSynthetic && !isStillImage) return VideoClip::Create(pictures, stream->GetFrameRate());

    const RateKeys& keys = isSynthetic ? kSyntheticMedia : kStillImages;
    const VideoClipRef clip = VideoClip::Create(pictures, keys.ReadFrameRate());
    clip->SetValue(keys.isDropFrame, SerializeableValue<bool>(ReadPreference(keys.isDropFrame, false)), true);
    return clip;
}

// The first of several media decides for all.
FrameRate GetAudioFrameRate(const IContentRef& inContent, const FrameRate& inRateSoFar)
{
    if (const ISequenceRef sequence = GetSequenceOf(inContent)) return sequence->GetAudioFrameRate();
    const IMediaRef media = GetMediaOf(inContent);
    if (!media) return GetImporterRate(inContent).value_or(inRateSoFar);
    return inRateSoFar == kFrameRate_Zero ? GetAudioStream(media)->GetFrameRate() : inRateSoFar;
}

std::ptrdiff_t Count(const std::vector<IContentRef>& inContents, const kelcore::utility::Guid& inMediaType)
{
    return std::ranges::count_if(inContents,
                                 [&](const IContentRef& each) { return each->GetMediaType() == inMediaType; });
}

bool CanBeMasterClip(const std::vector<IContentRef>& inContents)
{
    return !inContents.empty() && Count(inContents, kMediaType_Video) <= 1;
}

void LogTimecode(IClipLoggingInfo& ioLog, const IMediaRef& inMedia, TimeDisplay inTimeDisplay)
{
    const bool isDropFrame = IsDropFrame(inMedia).value_or(inTimeDisplay == kTimeDisplay_2997DropTimecode ||
                                                           inTimeDisplay == kTimeDisplay_5994DropTimecode);
    FrameRate rate;
    if (inMedia->HasStreams(kMediaType_Video))
        rate = GetVideoStream(inMedia)->GetFrameRate();
    else if (inMedia->HasStreams(kMediaType_Audio))
        rate = GetAudioStream(inMedia)->GetFrameRate();
    if (ioLog.GetMediaFrameRate() == kFrameRate_Zero) ioLog.SetMediaFrameRate(rate);
    if (ioLog.GetTimecodeFormat() != kTimeDisplay_None) return;

    // A tape has no frame count.
    const TimeDisplay fallback = inTimeDisplay == kTimeDisplay_Frames ? kTimeDisplay_2997DropTimecode : inTimeDisplay;
    ioLog.SetTimecodeFormat(FindTimeDisplay(rate, isDropFrame).value_or(fallback));
}

// What the user has logged already stays.
void Log(IClipLoggingInfo& ioLog, const IMediaRef& inMedia, TimeDisplay inTimeDisplay)
{
    if (!inMedia->IsInfinite()) {
        ioLog.SetMediaInPoint(inMedia->GetStart());
        ioLog.SetMediaOutPoint(inMedia->GetStart() + inMedia->GetDuration());
    }
    if (ioLog.GetClipName().empty()) ioLog.SetClipName(inMedia->GetTitle());
    if (ioLog.GetTapeName().empty()) ioLog.SetTapeName(inMedia->GetTapeName());
    if (ioLog.GetLogNote().empty()) ioLog.SetLogNote(inMedia->GetLogComment());
    LogTimecode(ioLog, inMedia, inTimeDisplay);
}

MasterClipRef CreateMasterClipFromContents(const kelcore::UTF16String& inName,
                                           const std::vector<IContentRef>& inContents)
{
    const MasterClipRef masterClip = ORX::NewInstance<MasterClip>();
    masterClip->InitFromContents(inName, inContents);
    return masterClip;
}

IMasterClipRef CreateMasterClipFromMedia(const std::vector<IMediaRef>& inMedia, TimeDisplay inTimeDisplay,
                                         const IClipLoggingInfoRef& inLog)
{
    std::vector<IContentRef> contents;
    for (const IMediaRef& media : inMedia) {
        if (media->HasStreams(kMediaType_Video)) contents.push_back(CreateVideoContent(media));
        if (media->HasStreams(kMediaType_Audio)) contents.push_back(CreateAudioContent(media));
    }
    if (!CanBeMasterClip(contents)) return {};

    inLog->SetCaptureMode(
        GetCaptureMode(Count(contents, kMediaType_Video) != 0, Count(contents, kMediaType_Audio) != 0));
    Log(*inLog, inMedia.front(), inTimeDisplay);
    const MasterClipRef masterClip = CreateMasterClipFromContents(inLog->GetClipName(), contents);
    masterClip->SetLoggingInfo(inLog);
    return masterClip;
}

// The streams of an importer have no media that could tell.
bool IsSameSource(const IChildClip& inOne, const IChildClip& inOther)
{
    const IContentRef one = inOne.GetClip()->GetContent(), other = inOther.GetClip()->GetContent();
    if (GetMediaOf(one) || GetSequenceOf(one)) return GetSourceOf(one) == GetSourceOf(other);
    return inOne.GetMasterClip() && inOne.GetMasterClip() == inOther.GetMasterClip();
}

} // namespace

void MasterClip::InitFromContents(const kelcore::UTF16String& inName, const std::vector<IContentRef>& inContents)
{
    KEL_REQUIRE(!inContents.empty());
    mName = inName;

    FrameRate audioFrameRate;
    for (const IContentRef& content : inContents) {
        if (content->GetMediaType() == kMediaType_Video) {
            AddClip(CreateVideoClip(content));
            continue;
        }
        const IAudioRenderableRef sound(content);
        audioFrameRate = GetAudioFrameRate(content, audioFrameRate);
        AddClip(AudioClip::Create(sound, audioFrameRate));
    }

    if (const IClipRef video = GetClip(kMediaType_Video, 0); video && IsStillContent(inContents.back())) {
        const Time duration = GetDefaultStillDuration(video->GetFrameRate());
        for (const IClipRef& clip : mClips) {
            ClipRef(clip)->SetInPoint(kTime_Zero);
            ClipRef(clip)->SetOutPoint(duration);
        }
    }
    mChannelGroups = DealOutAsPreferred(ListChannels(ListSound()));
}

// Answers the channels of the cut, as those of the clips that are added for them.
std::vector<SourceChannelMapping> MasterClip::AddSoundOfCut(AudioClip& inCut)
{
    const ORX::UInt32 firstClip = GetClipCount(kMediaType_Audio);
    const std::vector<IContentRef> contents = inCut.ListContents();
    const bool isNested = inCut.GetContent()->GetContentType() == kContentType_Sequence; // its channels play only that
    std::vector<SourceChannelMapping> channels;
    for (const ChannelSource& source : inCut.GetChannels()) {
        const auto content = isNested ? contents.begin() : std::ranges::find(contents, source.content);
        const ClipChannel channel{firstClip + (content - contents.begin()), source.channelIndex};
        channels.push_back({source.content ? channel : ClipChannel(), GetSoundOf(inCut).layout});
    }
    for (const IContentRef& content : contents) AddClip(inCut.CloneFor(content->Clone(false)));
    return channels;
}

void MasterClip::InitFromClips(const kelcore::UTF16String& inName, const std::vector<IClipRef>& inClips)
{
    KEL_REQUIRE(!inClips.empty());
    mName = inName;
    std::vector<SourceChannelMapping> channels;
    for (const IClipRef& clip : inClips) {
        if (const AudioClipRef sound{clip})
            channels = AddSoundOfCut(*sound);
        else
            AddClip(clip->Clone());
    }
    mChannelGroups = DealOutAsPreferred(channels);
}

IMasterClipRef MasterClipFactory::CreateMasterClip(const std::vector<IMediaRef>& inMedia,
                                                   const TimeDisplay& inTimeDisplay)
{
    KEL_REQUIRE(!inMedia.empty());
    return CreateMasterClipFromMedia(inMedia, inTimeDisplay, ORX::NewInstance<ClipLoggingInfo>());
}

IMasterClipRef MasterClipFactory::CreateOfflineClip(const std::vector<IMediaRef>& inOfflineMedia,
                                                    const TimeDisplay& inTimeDisplay,
                                                    const IClipLoggingInfoRef& inLoggingInfo)
{
    KEL_REQUIRE(!inOfflineMedia.empty());
    KEL_REQUIRE(inLoggingInfo != NULL);
    KEL_REQUIRE(!inLoggingInfo->GetClipName().empty());
    return CreateMasterClipFromMedia(inOfflineMedia, inTimeDisplay, inLoggingInfo);
}

IMasterClipRef MasterClipFactory::CreateMasterClip(const std::vector<ImporterHost::IMediaStreamRef>& inMediaStreams,
                                                   const TimeDisplay&)
{
    KEL_REQUIRE(!inMediaStreams.empty());
    std::vector<IContentRef> contents;
    for (const ImporterHost::IMediaStreamRef& stream : inMediaStreams) {
        const kelcore::utility::Guid type = stream->GetType();
        if (type == kMediaType_Video)
            contents.emplace_back(VideoMediaContent::CreateFromMediaStream(CreateMediaStream(type, stream)));
        else if (type == kMediaType_Audio)
            contents.emplace_back(AudioMediaContent::CreateFromMediaStream(CreateMediaStream(type, stream)));
    }
    return CanBeMasterClip(contents) ? CreateMasterClipFromContents({}, contents) : nullptr;
}

IMasterClipRef MasterClipFactory::CreateMasterClip(const ISequenceRef& inSequence,
                                                   const Deprecated::ISourceFactoryRef& inSourceFactory)
{
    KEL_REQUIRE(inSequence != NULL);
    std::vector<IContentRef> contents;
    if (const IAudioTrackGroupRef audio{inSequence->GetTrackGroup(kMediaType_Audio)})
        contents.emplace_back(AudioSequenceContent::Create(inSequence, inSourceFactory, audio));
    if (const IVideoTrackGroupRef video{inSequence->GetTrackGroup(kMediaType_Video)})
        contents.emplace_back(VideoSequenceContent::Create(inSequence, video));
    return CreateMasterClipFromContents(inSequence->GetName(), contents);
}

IMasterClipRef MasterClipFactory::CreateMasterClip(const IChildClipRef& inVideoChildClip,
                                                   const IChildClipRef& inAudioChildClip)
{
    KEL_REQUIRE((inVideoChildClip != NULL) || (inAudioChildClip != NULL));
    std::vector<IChildClipRef> children;
    if (inVideoChildClip) children.push_back(inVideoChildClip);
    if (inAudioChildClip && (!inVideoChildClip || IsSameSource(*inVideoChildClip, *inAudioChildClip)))
        children.push_back(inAudioChildClip);

    kelcore::UTF16String name;
    std::vector<IClipRef> clips;
    IClipLoggingInfoRef log;
    for (const IChildClipRef& child : children) {
        if (name.empty()) name = child->GetName();
        if (const IMasterClipRef source = child->GetMasterClip(); source && !log) log = source->GetLoggingInfo();
        clips.push_back(child->GetClip());
    }
    const MasterClipRef masterClip = ORX::NewInstance<MasterClip>();
    masterClip->InitFromClips(name, clips);
    if (log) masterClip->SetLoggingInfo(log);
    return masterClip;
}

} // namespace BE
