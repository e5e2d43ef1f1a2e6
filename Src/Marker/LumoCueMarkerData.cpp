#include "Marker/LumoCueMarkerData.h"

namespace BE {

void LumoCueMarkerData::Serialize(Archive& ar)
{
    if (ar.IsReading()) mPairs.clear();
    auto count = ORX::UInt32(mPairs.size());
    ar.Value("IsNavigationType", mIsNavigationType);
    ar.Value("NameValuePairsCount", count);

    // The count of a file is not trusted: the list ends where its keys do.
    for (ORX::UInt32 index = 0; index < count; ++index) {
        auto pair = ar.IsWriting() ? mPairs[index] : NameValuePairs::value_type();
        const bool hasName = ar.Value(CreateKeyWithIndex(Key("NamePair"), index), pair.first);
        const bool hasValue = ar.Value(CreateKeyWithIndex(Key("ValuePair"), index), pair.second);
        if (!hasName && !hasValue) return;
        if (ar.IsReading()) mPairs.push_back(std::move(pair));
    }
}

} // namespace BE
