#include "Video/PreviewID.h"

#include <string_view>

namespace BE {

using kelcore::utility::Guid;

Guid HashValueToGuid(const ORX::MixHash& inHash)
{
    const auto& [first, second, third] = inHash.value.words;
    kelcore::utility::GUIDData data{first, ORX::UInt16(second >> 16), ORX::UInt16(second), {}};
    for (int i = 0; i < 4; ++i) {
        data.Data4[i] = ORX::UInt8(third >> (24 - 8 * i));
        data.Data4[4 + i] = ORX::UInt8(inHash.count >> (24 - 8 * i));
    }
    return Guid(data);
}

Guid MakeVideoPreviewID(const Guid& inContentID, const Guid& inSequenceID, const Guid& inPreviewFormat)
{
    static const ORX::MixHash sPrefix = [] {
        constexpr std::string_view kText = "VideoTrackGroup::MakeVideoPreviewID";
        ORX::MixHash hash;
        hash.Add(kText.data(), kText.size());
        return hash;
    }();
    ORX::MixHash hash = sPrefix;
    for (const Guid* id : {&inContentID, inPreviewFormat == Guid() ? &inSequenceID : &inPreviewFormat})
        hash.Add(&id->GetGUID(), sizeof id->GetGUID());
    return HashValueToGuid(hash);
}

} // namespace BE
