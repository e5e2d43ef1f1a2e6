#include "BE/Sequence/TrackItemFactory.h"

#include "BE/Clip/IAudioClip.h"
#include "BE/Core/MediaTypes.h"
#include "Sequence/AudioClipTrackItem.h"
#include "Sequence/AudioTransitionTrackItem.h"
#include "Sequence/FeedbackTrackItem.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Sequence/VideoTransitionTrackItem.h"

namespace BE {

namespace {

// Throws for a media type that has no transitions.
TransitionTrackItemRef CreateTransition(const kelcore::utility::Guid& inMediaType,
                                        const kelmediatypes::TickTime& inDuration, float inAlignment)
{
    KEL_REQUIRE(inDuration > kelmediatypes::kTime_Zero);
    KEL_REQUIRE(inAlignment >= 0.0);
    KEL_REQUIRE(inAlignment <= 1.0);
    TransitionTrackItemRef item;
    if (inMediaType == kMediaType_Video) item = ORX::NewInstance<VideoTransitionTrackItem>();
    if (inMediaType == kMediaType_Audio) item = CreateAudioTransitionTrackItem();
    item->SetEnd(inDuration);
    item->SetAlignment(inDuration * inAlignment);
    return item;
}

} // namespace

IClipTrackItemRef
TrackItemFactory::CreateClipTrackItem(const IChildClipRef& inChildClip, const kelmediatypes::FrameRate&,
                                      const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory,
                                      ORX::UInt64 inTrackIndex)
{
    KEL_REQUIRE(inChildClip != NULL);
    const IClipRef clip = inChildClip->GetClip();
    KEL_REQUIRE(clip != NULL);
    const kelcore::utility::Guid trackType = clip->GetMediaType();
    KEL_REQUIRE(trackType == kMediaType_Video || trackType == kMediaType_Audio);
    const Time duration = clip->GetDuration();
    if (duration == kelmediatypes::kTime_Zero) return nullptr;
    if (trackType == kMediaType_Video) return VideoClipTrackItem::Create(inChildClip, {}, duration, inTrackIndex);
    return AudioClipTrackItem::Create(inChildClip, {}, duration, inTrackIndex, inSourceFactory,
                                      IAudioClipRef(clip)->GetChannelType());
}

ITransitionTrackItemRef TrackItemFactory::CreateTransitionTrackItem(const ITransitionRef& inTransition,
                                                                    const Time& inDuration, float inAlignment)
{
    KEL_REQUIRE(inTransition != NULL);
    const TransitionTrackItemRef item = CreateTransition(inTransition->GetMediaType(), inDuration, inAlignment);
    item->SetTransition(inTransition);
    if (const VideoTransitionTrackItemRef video{item})
        video->SetPrivateData(IVideoTransitionRef(inTransition)->GetPrivateData());
    return item;
}

ITransitionTrackItemRef TrackItemFactory::CreateTransitionTrackItem(const ITransitionRef& inTransition,
                                                                    const OfflineVideoTransitionData& inData,
                                                                    const Time& inDuration, float inAlignment)
{
    const VideoTransitionTrackItemRef item(CreateTransitionTrackItem(inTransition, inDuration, inAlignment));
    item->SetStartPosition(inData.startPosition);
    item->SetEndPosition(inData.endPosition);
    item->SetCenterPosition(inData.centerPosition);
    item->SetStartPercent(inData.startPercent);
    item->SetEndPercent(inData.endPercent);
    item->SetBorderWidth(inData.borderWidth);
    item->SetBorderColor(inData.borderColor);
    item->SetSwitchSources(inData.switchSources);
    item->SetReverse(inData.reverse);
    item->SetDirection(inData.direction);
    item->SetAntiAliasQuality(inData.antiAliasQuality);
    return item;
}

ITransitionTrackItemRef TrackItemFactory::CreateTransitionTrackItem(const ORX::ImmutableString& inMatchName,
                                                                    const Time& inDuration, float inAlignment,
                                                                    const kelcore::utility::Guid& inMediaType)
{
    KEL_REQUIRE(!inMatchName.empty());
    const TransitionTrackItemRef item = CreateTransition(inMediaType, inDuration, inAlignment);
    item->SetMatchName(inMatchName);
    return item;
}

ITransitionTrackItemRef TrackItemFactory::CreateDummyTransitionTrackItem(const kelcore::utility::Guid& inMediaType,
                                                                         const Time& inDuration, float inAlignment)
{
    KEL_REQUIRE((inMediaType == kMediaType_Video) || (inMediaType == kMediaType_Audio));
    return CreateTransition(inMediaType, inDuration, inAlignment);
}

IFeedbackTrackItemRef TrackItemFactory::CreateFeedbackTrackItem(const ITrackItemRef& inSourceItem)
{
    return FeedbackTrackItem::CreateFromItem(inSourceItem);
}

} // namespace BE
