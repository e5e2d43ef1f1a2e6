#include "Content/ProxyPool.h"

#include <algorithm>

#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Content/ContentMessages.h"
#include "BE/Content/IMediaContent.h"
#include "Media/Media.h"

namespace BE {

namespace {

// The host may hold a media longer than its file.
bool IsPlayed(const ORX::ORXUnknownRef& inProxy) { return inProxy && MediaRef(inProxy)->GetParentCount() > 0; }

} // namespace

ProxyPool::ProxyPool() : mStationName(ORX::StationRegistry::RegisterUniqueStation()) {}
ProxyPool::~ProxyPool() { ORX::StationRegistry::DisposeStation(mStationName); }

bool ProxyPool::ComputeContentHash(const IContentRef& inContent, ORX::HashValue& outHash)
{
    const IMediaContentRef content(inContent);
    const Deprecated::IMediaRef media = content ? content->GetMedia() : nullptr;
    const auto stream = media ? media->GetStream(inContent->GetMediaType()) : nullptr;
    if (!stream || media->IsOffline()) return false;

    MF::BinaryData state;
    media->GetModificationState(state);
    AudioHashAccumulator bytes;
    bytes.Reserve(500);
    bytes.AddRange(media->GetFilePath());
    bytes.AddRange(state);
    bytes.AddValue(media->GetStreamNumber());
    bytes.AddValue(inContent->GetMediaType());
    const Deprecated::IVideoStreamRef pictures(stream); // clips may play one file at several rates
    bytes.AddValue(pictures ? pictures->GetFrameRate() : stream->GetOverriddenFrameRate());
    outHash = bytes.GetDigest();
    return true;
}

void ProxyPool::AddProxy(const Deprecated::IMediaRef& inProxy, const IContentRef& inContent)
{
    ORX::HashValue hash;
    const ORX::IWeakReferenceCapableRef proxy(inProxy);
    if (!proxy || !ComputeContentHash(inContent, hash) || !Enter(hash, proxy->GetWeakReference())) return;

    const Deprecated::IMediaRef source = IMediaContentRef(inContent)->GetMedia();
    ProxyAddedToPoolMessage message;
    message.filePath = source->GetFilePath();
    message.streamNumber = source->GetStreamNumber();
    message.mediaType = inContent->GetMediaType();
    ORX::StationUtils::BroadcastMessage(mStationName, message);
}

bool ProxyPool::Enter(const ORX::HashValue& inHash, const ORX::WeakReference& inProxy)
{
    ORX::ORXUnknownRef earlier; // goes after the lock
    const std::lock_guard lock(mLock);
    ORX::WeakReference& entry = mProxies[inHash];
    earlier = ORX::LockedWeakReference(entry);
    const bool isNew = !IsPlayed(earlier);
    if (isNew) entry = inProxy;
    return isNew;
}

Deprecated::IMediaRef ProxyPool::FindProxy(const IContentRef& inContent)
{
    ORX::HashValue hash;
    if (!ComputeContentHash(inContent, hash)) return {};
    ORX::ORXUnknownRef proxy; // goes after the lock
    const std::lock_guard lock(mLock);
    if (const auto entry = mProxies.find(hash); entry != mProxies.end())
        proxy = ORX::LockedWeakReference(entry->second);
    return IsPlayed(proxy) ? Deprecated::IMediaRef(proxy) : nullptr;
}

// A proxy that came out of a project file has no entry, and those who hold it have to hear of its end all the same.
void ProxyPool::RemoveProxy(const Deprecated::IMediaRef& inProxy)
{
    const ProxyDeletedFromPoolMessage message(inProxy);
    for (std::size_t count = std::max<std::size_t>(ForgetProxy(inProxy), 1); count > 0; --count)
        ORX::StationUtils::BroadcastMessage(mStationName, message);
}

std::size_t ProxyPool::ForgetProxy(const Deprecated::IMediaRef& inProxy)
{
    std::vector<ORX::ORXUnknownRef> living; // go after the lock
    const std::lock_guard lock(mLock);
    std::erase_if(mProxies, [&](const auto& entry) {
        const ORX::ORXUnknownRef proxy = ORX::LockedWeakReference(entry.second);
        if (proxy) living.push_back(proxy);
        return !proxy || proxy == inProxy;
    });
    return std::ranges::count_if(living, [&](const ORX::ORXUnknownRef& proxy) { return proxy == inProxy; });
}

} // namespace BE
