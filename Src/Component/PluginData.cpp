#include "Component/PluginData.h"

#include "Core/StorageResults.h"

namespace BE {

MF::BinaryData PluginData::Get() const
{
    const std::lock_guard lock(mLock);
    return mData;
}

void PluginData::Set(MF::BinaryData inData)
{
    const std::lock_guard lock(mLock);
    mData = std::move(inData);
}

MF::BinaryData PluginData::Ask(const std::function<void(MF::BinaryData&)>& inPlugin)
{
    MF::BinaryData data;
    if (!TryToAsk([&] { inPlugin(data); })) return Get();
    const std::lock_guard lock(mLock);
    mIsTold |= !data.empty();
    if (mIsTold) mData = std::move(data);
    return mData;
}

} // namespace BE
