#pragma once
#include "BE/Clip/ClipChannels.h"
#include "BE/Clip/IClip.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

// The objects that stand in a file for the lists of a master clip. They live only while it is written or read.
namespace BE {

struct ChildClipIDSerializer final : Stored<ChildClipIDSerializer> {
    ORX_OBJECT(ChildClipIDSerializer, StoredObject, ChildClipIDSerializer)
    ORX_INTERFACE_ID(ChildClipIDSerializer, "74b9d2e0-38fa-4c61-9e07-a5c13f68b2d4")
    static constexpr StoredClass kClass{kChildClipIDSerializerClassID, "ChildClipIDSerializer", 1};

    explicit ChildClipIDSerializer(const kelcore::utility::Guid& inID = {}) : id(inID) {}
    void Serialize(Archive& ar) override;

    kelcore::utility::Guid id;
};

struct ClipChannelSerializer final : Stored<ClipChannelSerializer> {
    ORX_OBJECT(ClipChannelSerializer, StoredObject, ClipChannelSerializer)
    ORX_INTERFACE_ID(ClipChannelSerializer, "c20e5a83-d7b1-46f9-b34c-9f8d01e7a6c5")
    static constexpr StoredClass kClass{kClipChannelSerializerClassID, "ClipChannelSerializer", 1};

    explicit ClipChannelSerializer(const ClipChannel& inChannel = {0, 0}) : channel(inChannel) {}
    void Serialize(Archive& ar) override;

    ClipChannel channel;
};

struct ClipChannelVectorSerializer final : Stored<ClipChannelVectorSerializer> {
    ORX_OBJECT(ClipChannelVectorSerializer, StoredObject, ClipChannelVectorSerializer)
    ORX_INTERFACE_ID(ClipChannelVectorSerializer, "5ad7f164-92c0-4b3e-87f5-0e6b4c29d8a1")
    static constexpr StoredClass kClass{kClipChannelVectorSerializerClassID, "ClipChannelVectorSerializer", 1};

    explicit ClipChannelVectorSerializer(const ClipChannelVector& inGroup = {});
    ClipChannelVector GetGroup() const; // throws exIllegalData
    void Serialize(Archive& ar) override;

private:
    std::vector<ORX::InterfaceRef<ClipChannelSerializer>> mChannels;
    MF::AudioChannelType mChannelType;
};

struct ClipChannelGroupVectorSerializer final : Stored<ClipChannelGroupVectorSerializer> {
    ORX_OBJECT(ClipChannelGroupVectorSerializer, StoredObject, ClipChannelGroupVectorSerializer)
    ORX_INTERFACE_ID(ClipChannelGroupVectorSerializer, "e96348cf-a1d5-4720-bc8e-34f7d5a90b16")
    static constexpr StoredClass kClass{kClipChannelGroupVectorSerializerClassID, "ClipChannelGroupVectorSerializer",
                                        1};

    explicit ClipChannelGroupVectorSerializer(const ClipChannelGroups& inGroups = {});
    ClipChannelGroups GetGroups() const; // throws exIllegalData
    void Serialize(Archive& ar) override;

private:
    std::vector<ORX::InterfaceRef<ClipChannelVectorSerializer>> mGroups;
};

// The clips of the child clips, in the oldest files.
struct SharedClipVector final : Stored<SharedClipVector> {
    ORX_OBJECT(SharedClipVector, StoredObject, SharedClipVector)
    ORX_INTERFACE_ID(SharedClipVector, "0b81c6f7-e529-4da4-91b3-6a2f7e40c58d")
    static constexpr StoredClass kClass{kSharedClipVectorClassID, "SharedClipVector", 1};

    void Serialize(Archive& ar) override;

    std::vector<IClipRef> clips;
};

} // namespace BE
