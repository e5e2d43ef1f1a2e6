#pragma once
#include "BE/Clip/ClipChannels.h"
#include "BE/Content/IContent.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// What one channel of an audio clip plays; without a content it is silent.
struct ChannelSource {
    IContentRef content;
    ORX::UInt64 channelIndex = kNoSourceChannel;
    bool operator==(const ChannelSource&) const = default;
};

// A channel source as an object of a file. It lives only while its clip is written or read.
class SecondaryContent final : public Stored<SecondaryContent> {
    ORX_OBJECT(SecondaryContent, StoredObject, SecondaryContent)
    ORX_INTERFACE_ID(SecondaryContent, "3e7f90b2-6a14-4dc8-b2e9-58c0d71a4f63")
    static constexpr StoredClass kClass{kSecondaryContentClassID, "SecondaryContent", 1};

    explicit SecondaryContent(ChannelSource inSource = {}) : mSource(std::move(inSource)) {}
    const ChannelSource& GetSource() const { return mSource; }
    void Serialize(Archive& ar) override;

private:
    ChannelSource mSource;
};
using SecondaryContentRef = ORX::InterfaceRef<SecondaryContent>;

} // namespace BE
