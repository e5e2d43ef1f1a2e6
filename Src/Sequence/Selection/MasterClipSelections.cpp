#include <algorithm>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Clip/AudioClip.h"
#include "Clip/MasterClip.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/Selection/SelectionBuilder.h"

namespace BE::TrackItemSelectionFactory {

namespace {

using TrackMap = std::vector<int>;
using kelmediatypes::kTime_Zero;

// Beyond the map an index stands for itself.
int MapTrack(const TrackMap& inMap, std::size_t inIndex)
{
    return inIndex < inMap.size() ? inMap[inIndex] : int(inIndex);
}

std::size_t CountMapped(const TrackMap& inMap) { return inMap.size() - std::ranges::count(inMap, kNoTrack); }

// Places the clips of one master clip, so that the one with the earliest in point starts at a given time.
class MasterClipPlacement {
public:
    MasterClipPlacement(SelectionBuilder& ioBuilder, const MasterClip& inMasterClip, const Time& inTime,
                        const ISequenceRef& inSequence, bool inUseNativeRate)
        : mBuilder(ioBuilder), mMasterClip(inMasterClip), mSequence(inSequence), mUseNativeRate(inUseNativeRate),
          mEnd(inTime)
    {
        mMasterClip->GetAudioClipChannelGroups(mChannelGroups);
        mShift = inTime - mBuilder.Align(FindEarliestInPoint());
    }

    bool HasUsableVideo() const
    {
        return HasUsableClip(kMediaType_Video,
                             mSequence ? mSequence->GetVideoFrameRate() : kelmediatypes::kFrameRate_VideoNTSC_HD);
    }
    std::size_t CountUsableChannelGroups() const
    {
        const FrameRate rate = mSequence ? mSequence->GetAudioFrameRate() : kelmediatypes::kFrameRate_Audio96000;
        return HasUsableClip(kMediaType_Audio, rate) ? mChannelGroups.size() : 0;
    }
    const Time& GetEnd() const { return mEnd; }

    void PlaceVideo(const TrackMap& inTracks)
    {
        for (ORX::UInt32 i = 0; i < mMasterClip->GetClipCount(kMediaType_Video); ++i) {
            const int track = MapTrack(inTracks, i);
            if (track == kNoTrack) continue;
            Place(mUseNativeRate ? mMasterClip->CreateVideoChildClipWithoutMasterClip(i)
                                 : mMasterClip->CreateVideoChildClip(i),
                  track);
        }
    }

    // A group without any source uses up no track: the file may have lost its channels.
    void PlaceAudio(const TrackMap& inTracks)
    {
        if (!mMasterClip->GetClip(kMediaType_Audio, 0)) return;
        for (std::size_t group = 0, counted = 0; group < mChannelGroups.size(); ++group) {
            const std::vector<ClipChannel>& channels = mChannelGroups[group].mChannels;
            const auto source = std::ranges::find_if(channels, [this](const ClipChannel& each) {
                const AudioClipRef clip = FindSource(each);
                return clip && each.mSourceChannelIndex < clip->GetChannelCount();
            });
            if (source == channels.end()) continue;
            const int track = MapTrack(inTracks, counted++);
            if (track != kNoTrack) Place(CreateAudioChildClip(ORX::UInt32(source->mSourceClipIndex), group), track);
        }
    }

private:
    bool HasUsableClip(const kelcore::utility::Guid& inMediaType, const FrameRate& inRate) const
    {
        for (ORX::UInt32 i = 0; const IClipRef clip = mMasterClip->GetClip(inMediaType, i); ++i)
            if ((clip->IsInPointSet() || clip->IsOutPointSet() || clip->GetCurrentSourceDuration() != kTime_Zero) &&
                clip->GetDuration() >= Time(1, inRate))
                return true;
        return false;
    }

    AudioClipRef FindSource(const ClipChannel& inChannel) const
    {
        return AudioClipRef(mMasterClip->GetClip(kMediaType_Audio, ORX::UInt32(inChannel.mSourceClipIndex)));
    }

    // Of child clips: that of a still begins elsewhere than the clip of its master.
    Time FindEarliestInPoint() const
    {
        Time earliest = kelmediatypes::kTime_Max;
        for (const auto create : {&BE::MasterClip::CreateVideoChildClipWithoutMasterClip,
                                  &BE::MasterClip::CreateAudioChildClipWithoutMasterClip})
            for (ORX::UInt32 i = 0; const ChildClip childClip = std::invoke(create, *mMasterClip, i); ++i)
                earliest = std::min(earliest, childClip->GetClip()->GetInPoint());
        return earliest;
    }

    ChildClip CreateAudioChildClip(ORX::UInt32 inClipIndex, std::size_t inGroup) const
    {
        const IClipRef firstClip = mMasterClip->GetClip(kMediaType_Audio, 0);
        const ChildClip childClip =
            mUseNativeRate ? mMasterClip->CreateAudioChildClipWithoutMasterClip(inClipIndex)
                           : mMasterClip->CreateAudioChildClip(inClipIndex, mSequence ? mSequence->GetAudioFrameRate()
                                                                                      : firstClip->GetFrameRate());
        if (!childClip) return nullptr;

        const AudioClipRef clip(childClip->GetClip());
        if (const IMarkersRef markers = IMarkerOwnerRef(firstClip)->GetMarkers())
            IClipPrivateRef(clip)->SetMarkers(markers->Clone());
        const ClipChannelVector& group = mChannelGroups[inGroup];
        clip->SetChannelType(group.mChannelType);
        clip->SetSecondaryIndex(inGroup);
        for (std::size_t i = 0; i < std::min<std::size_t>(group.mChannels.size(), clip->GetChannelCount()); ++i) {
            const ClipChannel& channel = group.mChannels[i];
            const AudioClipRef source = FindSource(channel);
            clip->AssignSecondaryContent(source ? source->GetContent() : nullptr,
                                         source ? channel.mSourceChannelIndex : kNoSourceChannel, i);
        }
        return childClip;
    }

    void Place(const ChildClip& inChildClip, int inTrack)
    {
        if (inChildClip) mEnd = std::max(mEnd, mBuilder.PlaceChildClip(inChildClip, mShift, ORX::UInt64(inTrack)));
    }

    SelectionBuilder& mBuilder;
    const MasterClipRef mMasterClip;
    const ISequenceRef mSequence;
    const bool mUseNativeRate;
    ClipChannelGroups mChannelGroups;
    Time mShift, mEnd;
};

// However many video clips there are, they are linked only to sound.
Time PlaceMasterClip(SelectionBuilder& ioBuilder, const MasterClip& inMasterClip, bool inIncludeVideo,
                     bool inIncludeAudio, const Time& inTime, const ISequenceRef& inSequence, bool inUseNativeRate)
{
    MasterClipPlacement placement(ioBuilder, inMasterClip, inTime, inSequence, inUseNativeRate);
    if (inIncludeVideo) placement.PlaceVideo({});
    if (inIncludeAudio) placement.PlaceAudio({});
    ioBuilder.EndGroup((inIncludeVideo && placement.HasUsableVideo()) +
                           (inIncludeAudio ? placement.CountUsableChannelGroups() : 0) >
                       1);
    return placement.GetEnd();
}

bool Contains(const MasterClip& inMasterClip, const ISequenceRef& inSequence)
{
    const ISequenceRef shown = inSequence ? MasterClipUtils::GetSequence(inMasterClip) : nullptr;
    ISequence::Visited visited;
    return shown && shown->ContainsSequence(inSequence, visited);
}

} // namespace

ITrackItemSelectionRef CreateSelection(const MasterClip& inMasterClip, FrameRate inFrameRate,
                                       const SourceFactory& inSourceFactory, bool inUseNativeRate)
{
    return CreateSelection(inMasterClip, inFrameRate, inSourceFactory, kTime_Zero, true, true, inUseNativeRate);
}

ITrackItemSelectionRef CreateSelection(const MasterClip& inMasterClip, FrameRate inFrameRate,
                                       const SourceFactory& inSourceFactory, const Time& inTime, bool inIncludeVideo,
                                       bool inIncludeAudio, bool inUseNativeRate)
{
    KEL_REQUIRE(inMasterClip != NULL);
    SelectionBuilder builder(inFrameRate, inSourceFactory);
    PlaceMasterClip(builder, inMasterClip, inIncludeVideo, inIncludeAudio, inTime, nullptr, inUseNativeRate);
    return builder.Finish(false);
}

ITrackItemSelectionRef CreateSelection(const std::vector<MasterClip>& inMasterClips, FrameRate inFrameRate,
                                       const SourceFactory& inSourceFactory, bool inIncludeVideo, bool inIncludeAudio,
                                       const ISequenceRef& inSequence, bool inUseNativeRate)
{
    std::vector<MasterClip> allowed = inMasterClips;
    std::erase_if(allowed, [&](const MasterClip& masterClip) { return Contains(masterClip, inSequence); });

    SelectionBuilder builder(inFrameRate, inSourceFactory);
    Time time;
    for (const MasterClip& masterClip : allowed.empty() ? inMasterClips : allowed) {
        time = PlaceMasterClip(builder, masterClip, inIncludeVideo, inIncludeAudio, time, inSequence, inUseNativeRate);
        AlignTimeToFrame(time, inFrameRate);
    }
    return builder.Finish(false);
}

ITrackItemSelectionRef CreateSelection(const MasterClip& inMasterClip, FrameRate inFrameRate,
                                       const SourceFactory& inSourceFactory, const std::vector<int>& inVideoTracks,
                                       const std::vector<int>& inAudioTracks, const ISequenceRef& inSequence,
                                       bool inUseNativeRate)
{
    KEL_REQUIRE(inMasterClip != NULL);
    SelectionBuilder builder(inFrameRate, inSourceFactory);
    MasterClipPlacement placement(builder, inMasterClip, kTime_Zero, inSequence, inUseNativeRate);
    placement.PlaceVideo(inVideoTracks);
    placement.PlaceAudio(inAudioTracks);
    const std::size_t videoCount = placement.HasUsableVideo() ? CountMapped(inVideoTracks) : 0;
    return builder.Finish(videoCount + std::min(placement.CountUsableChannelGroups(), CountMapped(inAudioTracks)) > 1);
}

} // namespace BE::TrackItemSelectionFactory
