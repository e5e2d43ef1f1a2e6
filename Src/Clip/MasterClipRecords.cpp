#include "Clip/MasterClipRecords.h"

#include <algorithm>

namespace BE {

void ChildClipIDSerializer::Serialize(Archive& ar) { ar.Value("ID", id); }

void ClipChannelSerializer::Serialize(Archive& ar)
{
    auto clipIndex = ORX::UInt64(channel.mSourceClipIndex);
    ar.Value("SourceClipIndex", clipIndex);
    channel.mSourceClipIndex = ORX::SInt64(clipIndex);
    ar.Value("mSourceChannelIndex", channel.mSourceChannelIndex);
}

ClipChannelVectorSerializer::ClipChannelVectorSerializer(const ClipChannelVector& inGroup)
    : mChannelType(inGroup.mChannelType)
{
    for (const ClipChannel& channel : inGroup.mChannels)
        mChannels.push_back(ORX::NewInstance<ClipChannelSerializer>(channel));
}

ClipChannelVector ClipChannelVectorSerializer::GetGroup() const
{
    ClipChannelVector group{{}, mChannelType};
    for (const auto& record : mChannels)
        if (record) group.mChannels.push_back(record->channel);
    return group;
}

void ClipChannelVectorSerializer::Serialize(Archive& ar)
{
    ar.Items("ClipChannels", "ClipChannelItem", mChannels);
    ar.Value("ChannelType", mChannelType);
    ar.AfterRead([this] {
        if (std::ranges::find(mChannels, nullptr) != mChannels.end())
            throw exIllegalData(u"MasterClip did not find a channel vector");
    });
}

ClipChannelGroupVectorSerializer::ClipChannelGroupVectorSerializer(const ClipChannelGroups& inGroups)
{
    for (const ClipChannelVector& group : inGroups)
        mGroups.push_back(ORX::NewInstance<ClipChannelVectorSerializer>(group));
}

ClipChannelGroups ClipChannelGroupVectorSerializer::GetGroups() const
{
    ClipChannelGroups groups;
    for (const auto& record : mGroups)
        if (record) groups.push_back(record->GetGroup());
    return groups;
}

void ClipChannelGroupVectorSerializer::Serialize(Archive& ar)
{
    ar.Items("ClipChannelVectors", "ClipChannelVectorItem", mGroups);
    ar.AfterRead([this] {
        if (std::ranges::find(mGroups, nullptr) != mGroups.end())
            throw exIllegalData(u"MasterClip did not find a channel vector group");
    });
}

void SharedClipVector::Serialize(Archive& ar) { ar.Items("Clips", "Clip", clips); }

} // namespace BE
