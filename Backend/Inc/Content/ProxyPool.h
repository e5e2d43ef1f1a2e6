#pragma once
#include <map>

#include "BE/Content/IContent.h"
#include "Core/Singleton.h"
#include "ORX/Hash.h"
#include "ORX/Strings.h"

namespace BE {

// Lets contents of one source find the proxy that one of them was given. It holds the proxies weakly, and tells of
// those that come and go on its station, without its lock.
class ProxyPool final : public ORX::ORXUnknown {
    ORX_ANSWERS(ProxyPool, ORX::ORXUnknown, ProxyPool)
    ORX_INTERFACE_ID(ProxyPool, "58232337-f7f1-4d52-a465-35576927796d")
    static ORX::InterfaceRef<ProxyPool> Get() { return Singleton<ProxyPool>::Get(); }
    void AddRef() noexcept override { Singleton<ProxyPool>::AddRef(); }
    void Release() noexcept override { Singleton<ProxyPool>::Release(); }

    ORX::ImmutableString GetStationName() const { return mStationName; }

    // The same for all contents of one stream of an unchanged file. False for all but those of a media that is online.
    static bool ComputeContentHash(const IContentRef& inContent, ORX::HashValue& outHash);

    void AddProxy(const Deprecated::IMediaRef& inProxy, const IContentRef& inContent); // a living one stays
    Deprecated::IMediaRef FindProxy(const IContentRef& inContent);
    void RemoveProxy(const Deprecated::IMediaRef& inProxy); // all who hold its file have to let go

private:
    friend class Singleton<ProxyPool>;
    ProxyPool();
    ~ProxyPool() override;

    std::size_t ForgetProxy(const Deprecated::IMediaRef& inProxy); // answers how many entries it had
    bool Enter(const ORX::HashValue& inHash, const ORX::WeakReference& inProxy);

    const ORX::ImmutableString mStationName;
    std::mutex mLock;
    std::map<ORX::HashValue, ORX::WeakReference> mProxies;
};
using ProxyPoolRef = ORX::InterfaceRef<ProxyPool>;

} // namespace BE
