/*
 * Keeps the private data of a video or audio plug-in and passes them to it and back. The Read and
 * Write overloads hide that the two kinds name their calls differently. The lock guards the stored
 * data and mIsTold, but isn't held while a plug-in is called.
 */
#include "Component/PluginData.h"

#include "AR/AudioFilter.h"
#include "BE/Host/Plugins.h"
#include "Core/StorageResults.h"

namespace BE {

namespace {

void Read(IVideoFilter& inPlugin, MF::BinaryData& outData) { inPlugin.GetPrivateData(outData); }
void Read(AR::IAudioFilter& inPlugin, MF::BinaryData& outData) { inPlugin.GetOpaqueData(outData); }
void Write(IVideoFilter& ioPlugin, const MF::BinaryData& inData) { ioPlugin.SetPrivateData(inData); }
void Write(AR::IAudioFilter& ioPlugin, const MF::BinaryData& inData) { ioPlugin.SetOpaqueData(inData); }

} // namespace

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

template <class Plugin>
void PluginData::HandTo(Plugin& inPlugin)
{
    Write(inPlugin, Get());
    Ask(inPlugin); // whether it has any
}

template <class Plugin>
MF::BinaryData PluginData::Ask(Plugin& inPlugin)
{
    MF::BinaryData data;
    if (!TryToAsk([&] { Read(inPlugin, data); })) return Get();
    const std::lock_guard lock(mLock);
    // Until the plug-in has once answered with data, an empty answer leaves the stored data in
    // place. From then on empty answers count too: 4 bytes, then none, leaves none.
    mIsTold |= !data.empty();
    if (mIsTold) mData = std::move(data);
    return mData;
}

template void PluginData::HandTo(IVideoFilter&);
template void PluginData::HandTo(AR::IAudioFilter&);
template MF::BinaryData PluginData::Ask(IVideoFilter&);
template MF::BinaryData PluginData::Ask(AR::IAudioFilter&);

} // namespace BE
