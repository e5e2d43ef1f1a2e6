#include "FileCache/AudioSourceCacheItem.h"

#include "Core/StringTokenizer.h"
#include "FileCache/FileCache.h"
#include "FileCache/PreviewCache.h"

namespace BE {

// Holds what is rendered outside all projects, as for a copy of a sequence. It has no end before the engine's.
static constexpr const char16_t* kTransientContext = u"Transient.AudioSourceCacheItem";

AudioSourceCacheItem::AudioSourceCacheItem(const kelcore::UTF16String& inDescriptor, const ORX::ConstString& inKey)
    : mPreviewCache(PreviewCache::Get()), mKey(inKey.empty() ? kTransientContext : inKey)
{
    StringTokenizer parts(inDescriptor, u"+", true);
    parts.GetNextToken(mFirstPart);
    parts.GetNextToken(mSecondPart);
}

IAudioPreviewSourceRef AudioSourceCacheItem::StoreOn(const IAudioPreviewSourceRef& inSource, bool inIsNew) const
{
    const FileCacheRef files = FileCache::Get();
    if (inIsNew) files->NoteMade(inSource->GetFilePath());
    files->ClaimFile(mKey, inSource->GetFilePath(), IFileOwnerRef(inSource));
    mPreviewCache->Store(mFirstPart, mSecondPart, mKey, inSource);
    const IAudioPreviewSourceRef stored = GetCachedSource();
    return stored ? stored : inSource;
}

IAudioPreviewSourceRef AudioSourceCacheItem::GetCachedSource() const
{
    ORX::ORXUnknownRef source;
    mPreviewCache->FindItem(source, mFirstPart, mSecondPart, mKey);
    return IAudioPreviewSourceRef(source);
}

} // namespace BE
