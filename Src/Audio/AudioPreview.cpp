/*
 * Finds, makes, reopens and saves the rendered previews of a renderable. Identity and context are
 * the key to a source in the cache: FindOrCreate fills that place, while new items and saves go
 * through FindComplete, so that an incomplete source does not get into them. TakeUp and Keep go
 * the other way, from an item that names a preview file back to a source. The items that Keep
 * returns carry the source and owner that CopyKeptPreviews reads.
 */
#include "Audio/AudioPreview.h"

#include "Core/PreProcessContext.h"
#include "Core/StorageResults.h"
#include "FileCache/AudioSourceCacheItem.h"
#include "FileCache/FileCache.h"

using kelcore::UTF16String;
using kelmediatypes::TickTime;

namespace BE {

namespace {

// The part before the first plus sign, so "abc+1" gives "abc". Without one, find returns npos and
// the whole identity is kept.
UTF16String GetOwnerID(const UTF16String& inIdentity) { return inIdentity.substr(0, inIdentity.find(u'+')); }

IAudioPreviewSourceRef Open(const AudioPreview& inPreview, const AudioSourceItem& inItem,
                            Deprecated::ISourceFactory& inFactory)
{
    kelmediatypes::FrameRate rate;
    inPreview.renderable->GetFrameRate(rate);
    IAudioPreviewSourceRef source;
    inFactory.OpenPreviewSource(source, inPreview.renderable, inPreview.length, rate, inItem.GetPreviewID(),
                                inItem.GetFilePath());
    return source;
}

} // namespace

UTF16String GetRenderIdentity(IAudioRenderable& inRenderable)
{
    UTF16String identity;
    inRenderable.GetName(identity);
    return identity;
}

void PreparePreviewForSave(IAudioPreviewSource& ioSource, const PreProcessContext& inContext)
{
    TryToAsk([&] { ioSource.PrepareForSave(inContext.GetName(), inContext.GetNumber()); });
    // The file is named in the save only if the source is complete once it has been prepared.
    if (ioSource.IsComplete(false)) FileCache::Get()->NameInSave(inContext.GetSave(), ioSource.GetFilePath());
}

IAudioPreviewSourceRef AudioPreview::Find() const { return AudioSourceCacheItem(identity, context).GetCachedSource(); }

IAudioPreviewSourceRef AudioPreview::FindComplete() const
{
    const IAudioPreviewSourceRef source = Find();
    return IsComplete(source) ? source : nullptr;
}

IAudioPreviewSourceRef AudioPreview::FindOrCreate(const Deprecated::ISourceFactoryRef& inFactory) const
{
    const AudioSourceCacheItem place(identity, context);
    IAudioPreviewSourceRef source = place.GetCachedSource();
    // A cached source is returned even when it is incomplete, so callers have to check that.
    // Without a factory this only looks.
    if (source || !inFactory) return source;
    inFactory->CreatePreviewSource(source, renderable, length, start, rate, identity);
    return source ? place.StoreOn(source, true) : source;
}

ORX::UInt64 AudioPreview::GetFileSize() const
{
    const IAudioPreviewSourceRef source = FindComplete();
    return source ? source->GetFileSize() : 0;
}

void AudioPreview::PrepareForSave(const PreProcessContext& inContext) const
{
    if (const IAudioPreviewSourceRef source = FindComplete()) PreparePreviewForSave(*source, inContext);
}

AudioSourceItemRef AudioPreview::CreateItem(const TickTime& inStart, const TickTime& inEnd, ORX::UInt32 inTrackID) const
{
    const IAudioPreviewSourceRef source = FindComplete();
    return source ? CreateAudioSourceItem(inStart, inEnd, inTrackID, source->GetFilePath(), identity) : nullptr;
}

void AudioPreview::AppendItem(AudioSourceItems& ioItems, const TickTime& inStart, const TickTime& inEnd,
                              ORX::UInt32 inTrackID) const
{
    if (const AudioSourceItemRef item = CreateItem(inStart, inEnd, inTrackID)) ioItems.push_back(item);
}

// Media that are still being relinked hash differently.
void AudioPreview::TakeUp(const AudioSourceItem& inItem, Deprecated::ISourceFactory& inFactory) const
{
    // Only the part before the plus sign has to match: an item with "abc+1" is taken up for
    // "abc+2", which Keep refuses.
    if (GetOwnerID(inItem.GetPreviewID()) != GetOwnerID(identity)) return;
    TryToAsk([&] {
        const AudioSourceCacheItem place(inItem.GetPreviewID(), context);
        // Stored under the item's own ID, not under this identity, so that Find meets it only once
        // the identity is the same again.
        if (const IAudioPreviewSourceRef source = Open(*this, inItem, inFactory)) place.StoreOn(source, false);
    });
}

AudioSourceItemRef AudioPreview::Keep(const AudioSourceItem& inItem, Deprecated::ISourceFactory& inFactory) const
{
    if (inItem.GetPreviewID() != identity) return {};
    AudioSourceItemRef kept;
    TryToAsk([&] {
        const IAudioPreviewSourceRef source = Open(*this, inItem, inFactory);
        if (!IsComplete(source)) return;
        // The clone leaves the given item as it was. Its owner is what CopyKeptPreviews takes the
        // new ID from when it gets no function for that.
        kept = inItem.Clone();
        kept->SetPreviewSource(source);
        kept->SetOwnerObject(renderable);
    });
    return kept;
}

ORX::Result CopyKeptPreviews(const AudioSourceItems& inItems, const UTF16String& inFolder,
                             const GetItemIdentity& inGetIdentity)
{
    for (const AudioSourceItemRef& item : inItems) {
        const IAudioPreviewSourceRef source = item->GetPreviewSource();
        if (!IsComplete(source)) continue;
        // No separator is put in, so the folder has to end in one.
        const UTF16String path = inFolder + ORX::PathUtils::GetFullFilePart(source->GetFilePath());
        // Path and ID change only after the copy, so an item whose copy fails still names its old
        // file. Items before it have already been changed by then, and those behind it are left
        // alone.
        if (const ORX::Result result = source->CopyTo({}, path); !ORX::ResultSucceeded(result)) return result;
        item->SetFilePath(path);
        item->SetPreviewID(inGetIdentity ? inGetIdentity(*item)
                                         : GetRenderIdentity(*IAudioRenderableRef(item->GetOwnerObject())));
    }
    return 0;
}

} // namespace BE
