#include <map>
#include <set>

#include "BE/Clip/IAudioClip.h"
#include "BE/Sequence/ITrackItemSelection.h"
#include "Sequence/AudioTrackGroup.h"
#include "Sequence/PersistentGroupContainer.h"

using MF::AudioChannelType;
using ORX::UInt64;

namespace BE {

namespace {

// Finds a track for each layout on each track that the selection comes from.
class TrackMapping {
public:
    TrackMapping(const AudioTrackGroup& inGroup, const ITrackItemGroup& inSelection)
        : mTracks(inGroup.GetClipTracks()), mSelection(inSelection)
    {
        inSelection.GetItemsOfMediaType(MF::kMediaType_Audio, mItems);
        for (const ITrackItemRef& item : mItems)
            if (IClipTrackItemRef(item)) mClips.try_emplace({item->GetTrackIndex(), item->GetEnd()}, item);
    }

    // A clip does not go onto the track of the first item of its link, where that stays behind.
    void KeepClearOfPartners(const ORX::ORXUnknownRef& inLinks)
    {
        for (const ITrackItemRef& item : mItems) {
            const ClipTrackItemRef clip(item);
            if (!clip || !clip->IsInTrack() || !clip->IsLinked()) continue;
            const LinkRef link = PersistentGroupContainerRef(inLinks)->FindLink(item, true);
            if (!link) continue;
            const ITrackItemRef& first = link->GetFirstTrackItem();
            if (first->GetMediaType() == MF::kMediaType_Audio && !mSelection.FindItem(first))
                mBarred.emplace(item->GetTrackIndex(), first->GetTrackIndex());
        }
    }

    void Map(ORX::SInt64 inOffset, TrackIndexMap& outIndexMap)
    {
        std::map<AudioChannelType, std::map<UInt64, UInt64>> destinations;
        for (const ITrackItemRef& item : mItems) destinations[GetLayout(item)][item->GetTrackIndex()];

        // The tracks of one layout keep their order, wherever the search for each has ended.
        for (auto& [layout, bySource] : destinations) {
            std::set<UInt64> chosen;
            for (const auto& entry : bySource) chosen.insert(Choose(layout, entry.first, inOffset));
            auto next = chosen.begin();
            for (auto& entry : bySource) entry.second = *next++;
        }
        for (const ITrackItemRef& item : mItems)
            outIndexMap.emplace(TrackItemInfo(item), destinations[GetLayout(item)][item->GetTrackIndex()]);
    }

private:
    // A transition follows the clip that it starts or ends on: that may have another layout than the track of both.
    AudioChannelType GetLayout(const ITrackItemRef& inItem) const
    {
        if (const IClipTrackItemRef clip{inItem})
            return IAudioClipRef(clip->GetChildClip()->GetClip())->GetChannelType();
        if (inItem->GetType() != kTrackItemType_Transition) return MF::kAudioChannelType_Mono;
        const auto clip = mClips.upper_bound({inItem->GetTrackIndex(), inItem->GetStart()});
        if (clip != mClips.end() && clip->first.first == inItem->GetTrackIndex() &&
            clip->second->GetStart() < inItem->GetEnd())
            return GetLayout(clip->second);
        const AudioChannelType layout = IAudioRenderableRef(inItem)->GetChannelType();
        return layout == MF::kAudioChannelType_None ? MF::kAudioChannelType_Mono : layout;
    }

    UInt64 Choose(AudioChannelType inLayout, UInt64 inSource, ORX::SInt64 inOffset)
    {
        UInt64 index = std::min<UInt64>(inSource + UInt64(inOffset), mTracks.size()); // below zero is a new track too
        while (mTaken.contains(index) || !Fits(inLayout, inSource, index)) ++index;
        mTaken.insert(index);
        return index;
    }

    bool Fits(AudioChannelType inLayout, UInt64 inSource, UInt64 inIndex) const
    {
        if (inIndex >= mTracks.size()) return true;
        const IAudioTrackRef track(mTracks[inIndex]);
        return !track->IsLocked() && track->GetChannelType() == inLayout && !mBarred.contains({inSource, inIndex});
    }

    const ITrackGroup::ClipTrackList& mTracks;
    const ITrackItemGroup& mSelection;
    ITrackItemGroup::Items mItems;
    std::map<std::pair<UInt64, kelmediatypes::TickTime>, ITrackItemRef> mClips; // by source track and end
    std::set<std::pair<UInt64, UInt64>> mBarred;                                // source and destination
    std::set<UInt64> mTaken;
};

} // namespace

void AudioTrackGroup::MapSelectionTracks(const ITrackItemSelectionRef& inSelection, const ORX::ORXUnknownRef& inLinks,
                                         ORX::SInt64 inTrackOffset, TrackIndexMap& outIndexMap)
{
    KEL_REQUIRE(inSelection != NULL);
    KEL_REQUIRE(outIndexMap.empty());
    const ITrackItemGroupRef items(inSelection);
    TrackMapping mapping(*this, *items);
    if (inTrackOffset != 0) mapping.KeepClearOfPartners(inLinks);
    mapping.Map(inTrackOffset, outIndexMap);
}

} // namespace BE
