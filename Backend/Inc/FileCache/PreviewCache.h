#pragma once
#include <map>
#include <optional>
#include <vector>

#include "BE/FileCache/IPreviewCache.h"
#include "Core/Singleton.h"

namespace BE {

// Lives for as long as somebody holds it, as every project does. Sources are called and released without the lock.
class PreviewCache final : public IPreviewCache {
    ORX_ANSWERS(PreviewCache, IPreviewCache, PreviewCache)
    ORX_INTERFACE_ID(PreviewCache, "eccd2350-a5f6-4941-893b-356891d0c03a")
    static ORX::InterfaceRef<PreviewCache> Get() { return Singleton<PreviewCache>::Get(); }
    void AddRef() noexcept override { Singleton<PreviewCache>::AddRef(); }
    void Release() noexcept override { Singleton<PreviewCache>::Release(); }

    ORX::UInt64 GetItemCount() override;
    void AddItem(const UTF16String& inOuterKey, const UTF16String& inInnerKey, const ORX::ConstString& inContextKey,
                 const ORX::ORXUnknownRef& inSource) override;
    void FindItem(ORX::ORXUnknownRef& outSource, const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                  const ORX::ConstString& inContextKey) override;
    void RemoveEntry(const UTF16String& inOuterKey) override;
    void RemoveContext(const ORX::ConstString& inContextKey) override;
    void DeleteAllPreviewFiles() override { DeleteFiles(); }
    IPreviewCacheRef GetSelf() override { return this; }

    // Whoever remembers files reads this first, and forgets them when the number has moved.
    static ORX::UInt64 GetDeletionCount() { return sDeletionCount; }

    // Also one that a project has named.
    void Store(const UTF16String& inOuterKey, const UTF16String& inInnerKey, const ORX::ConstString& inContextKey,
               const ORX::ORXUnknownRef& inSource);
    ORX::Result DeleteFiles(); // negative: one is still there
    bool HasItems(const UTF16String& inOuterKey);

    // Removes the contexts of a closed project, but for what another project plays: that has it from now on.
    void CloseContexts(const std::vector<ORX::ConstString>& inKeys);
    ORX::ImmutableString GetStationName() const { return mStationName; }

private:
    friend class Singleton<PreviewCache>;
    PreviewCache();
    ~PreviewCache() override;

    // One that is still to be rendered is for its first user alone: it will read the sound of that project, which may
    // have been edited by then.
    struct Source {
        ORX::ORXUnknownRef object;
        std::vector<ORX::ConstString> users; // contexts; several once it is rendered
    };
    using Sources = std::multimap<UTF16String, Source>;
    struct Entry {
        ORX::ConstString contextKey;
        Sources sources;
    };
    using Entries = std::map<UTF16String, Entry>;

    Sources& GetSources(const UTF16String& inOuterKey, const ORX::ConstString& inContextKey); // under the lock
    struct Found {
        ORX::ORXUnknownRef object; // may be empty, as AddItem takes any
        bool isForAll;             // it is rendered, and some project may not share it yet
    };
    std::optional<Found> FindSource(const UTF16String& inOuterKey, const UTF16String& inInnerKey,
                                    const ORX::ConstString& inContextKey); // a rendered one before all others
    void Share(const UTF16String& inOuterKey, const UTF16String& inInnerKey, const ORX::ConstString& inContextKey,
               const ORX::ORXUnknownRef& inSource);
    std::vector<ORX::ORXUnknownRef> CopyAllSources();
    Entries TakeEntries();
    Entries TakeContext(const ORX::ConstString& inContextKey);

    static inline std::atomic<ORX::UInt64> sDeletionCount{0};

    const ORX::ImmutableString mStationName;
    std::mutex mLock;
    Entries mEntries;
};
using PreviewCacheRef = ORX::InterfaceRef<PreviewCache>;

} // namespace BE
