#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Project/ICaptureSettings.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Stream/IMediaStream.h"
#include "Clip/AudioClip.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Content/Content.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

kelcore::utility::Guid GetTakenType(bool inTakeVideo, bool inTakeAudio)
{
    KEL_REQUIRE(inTakeVideo || inTakeAudio);
    if (!inTakeAudio) return kMediaType_Video;
    return inTakeVideo ? kMediaType_Any : kMediaType_Audio;
}

ORX::ORXUnknownRef Duplicate(const ORX::ORXUnknownRef& inSource)
{
    if (const Deprecated::IMediaRef media{inSource}) return media->Clone();
    if (const ISequenceRef sequence{inSource}) return sequence->CreateCopy();
    return IMediaStreamRef(inSource)->Clone();
}

// Where a piece ends that has no mark there: with the source as it is now, which may have been longer. A piece that
// begins behind that end still has all that there was.
TickTime GetOpenEnd(const IClip& inClip, const TickTime& inStart)
{
    const TickTime end = inClip.GetContent()->GetCurrentDuration();
    return inStart < end ? end : inClip.GetNativeSourceDuration();
}

// The channels of a cloned clip still play the contents of the original.
void PlayOwnContent(AudioClip& ioClip)
{
    std::vector<ChannelSource> channels = ioClip.GetChannels();
    for (ChannelSource& channel : channels)
        if (channel.content) channel.content = ioClip.GetContent();
    ioClip.ChangeChannels(channels);
}

} // namespace

MasterClipRef MasterClip::CreateClone(const MediaType& inMediaType, bool inDuplicateSequences) const
{
    const MasterClipRef copy = ORX::NewInstance<MasterClip>();
    copy->CopyPersistentProperties(*this);
    copy->mName = mName;
    copy->mLoggingInfo = mLoggingInfo->Clone();
    if (mCaptureSettings) copy->mCaptureSettings = mCaptureSettings->Clone();
    copy->mChannelGroups = mChannelGroups;

    std::map<ORX::ORXUnknownRef, ORX::ORXUnknownRef> duplicates; // clips that share a source share its duplicate
    for (const IClipRef& original : GetClips(inMediaType)) {
        const IClipRef clip = original->Clone();
        const IContentRef content = clip->GetContent();
        if (inDuplicateSequences || content->GetContentType() != kContentType_Sequence) {
            const ORX::ORXUnknownRef source = GetSourceOf(original->GetContent());
            ORX::ORXUnknownRef& duplicate = duplicates[source];
            if (!duplicate) duplicate = Duplicate(source);
            IContentPrivateRef(content)->Retarget(duplicate);
        }
        if (const AudioClipRef audio{clip}) PlayOwnContent(*audio);
        copy->AddClip(clip);
    }
    return copy;
}

IMasterClipRef MasterClip::CloneTakes(bool inTakeVideo, bool inTakeAudio)
{
    return CreateClone(GetTakenType(inTakeVideo, inTakeAudio), true);
}

IMasterClipRef MasterClip::CloneTakesWithInOutRange(bool inTakeVideo, bool inTakeAudio)
{
    const MediaType type = GetTakenType(inTakeVideo, inTakeAudio);
    const IClipRef shown = GetClip(inTakeVideo && ContainsMedia(kMediaType_Video) ? kMediaType_Video : type, 0);
    if (shown->GetPlayBackwards()) { // its points count from its end, which is not that of its sound
        const Time sourceEnd = shown->GetNativeSourceDuration(), start = sourceEnd - shown->GetNativeOutPoint();
        const Time end = shown->IsInPointSet() ? sourceEnd - shown->GetNativeInPoint() : GetOpenEnd(*shown, start);
        return CloneTakesWithRange(start, end, inTakeVideo, inTakeAudio);
    }
    Time start = kelmediatypes::kTime_Max, end = kelmediatypes::kTime_Zero;
    for (const IClipRef& clip : GetClips(type)) {
        const Time clipStart = clip->GetNativeInPoint();
        start = std::min(start, clipStart);
        end = std::max(end, clip->IsOutPointSet() ? clip->GetNativeOutPoint() : GetOpenEnd(*clip, clipStart));
    }
    return CloneTakesWithRange(start, end, inTakeVideo, inTakeAudio);
}

IMasterClipRef MasterClip::CloneTakesWithRange(const Time& inStart, const Time& inEnd, bool inTakeVideo,
                                               bool inTakeAudio)
{
    const MediaType type = GetTakenType(inTakeVideo, inTakeAudio);
    KEL_REQUIRE(inStart != kelmediatypes::kTime_Invalid);
    KEL_REQUIRE(inEnd != kelmediatypes::kTime_Invalid);
    const Time ownStart = GetStartOfPiece(*GetContent(kMediaType_Any, 0)); // the range counts from here
    const Time start = ownStart + inStart, end = ownStart + inEnd;
    const Time mediaStart = GetContent(type, 0)->GetMediaStart();

    const MasterClipRef copy = CreateClone(type, false);
    for (const IClipRef& each : copy->mClips) {
        const ClipRef clip(each);
        ORX::InterfaceRef<Content>(clip->GetContent())->ApplyBoundaries(start, end, true);
        clip->SetInPoint(kelmediatypes::kTime_Invalid);
        clip->SetOutPoint(kelmediatypes::kTime_Invalid);
        clip->OffsetMarks(-inStart);
    }

    const IClipLoggingInfoRef log = copy->mLoggingInfo;
    log->SetCaptureMode(GetCaptureMode(copy->ContainsMedia(kMediaType_Video), copy->ContainsMedia(kMediaType_Audio)));
    log->SetMediaInPoint(mediaStart + start);
    log->SetMediaOutPoint(mediaStart + end);
    copy->SetLoggingInfo(log);
    return copy;
}

} // namespace BE
