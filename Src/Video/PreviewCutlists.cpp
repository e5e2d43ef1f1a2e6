#include "Video/PreviewCutlists.h"

#include "Video/ForEachSegment.h"
#include "Video/PreviewID.h"

namespace BE {

namespace {

using kelcore::utility::Guid;
using Previews = std::map<Guid, std::vector<MF::PreviewRecord>>; // by the ID of a segment or of the whole list

Previews FindPreviews(VideoPreviewCache& inCache, MF::IRenderableCutlist& inCutlist, bool inIncludeAll,
                      const Guid& inSequenceID, const Guid& inPreviewFormat, const ORX::ConstString& inName)
{
    Previews previews;
    if (inCache.GetCount() == 0) return previews;
    std::vector<MF::PreviewRecord> records;
    const auto find = [&](const Guid& inContentID) {
        const Guid key = MakeVideoPreviewID(inContentID, inSequenceID, inPreviewFormat);
        inCache.GetPreviewsFor(inName, key, inIncludeAll, records);
        if (!records.empty()) previews.try_emplace(inContentID, std::exchange(records, {}));
    };
    find(inCutlist.GetID());
    ForEachSegment(inCutlist, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max,
                   [&](const MF::CutlistSegment& inSegment) { find(inSegment.id); });
    return previews;
}

} // namespace

MF::IRenderableCutlistRef PreviewCutlists::Get(const MF::IRenderableCutlistRef& inBase, bool inIncludeAll,
                                               const Guid& inSequenceID, const Guid& inPreviewFormat,
                                               const ORX::ConstString& inName, KnownPreviews& ioKnown)
{
    if (!inBase) return nullptr;
    const ORX::UInt64 removalCount = GetCache().GetRemovalCount();
    if (std::exchange(mRemovalCount, removalCount) != removalCount) Drop();
    MF::IRenderableCutlistRef& kept = inIncludeAll ? mAll : mMatching;
    if (kept) return kept;

    const Previews previews = FindPreviews(GetCache(), *inBase, inIncludeAll, inSequenceID, inPreviewFormat, inName);
    for (const auto& [contentID, records] : previews)
        for (const MF::PreviewRecord& record : records) ioKnown.Add(Deprecated::IMediaRef(record.media));
    const auto factory = MF::GetCutlistFactory();
    MF::IRenderableCutlistRef built;
    const bool isBuilt = factory && factory->CreateCutlistWithPreviews(inBase, previews, built) >= 0;
    return kept = isBuilt ? built : inBase;
}

VideoPreviewCache& PreviewCutlists::GetCache()
{
    if (!mCache) mCache = VideoPreviewCache::Get();
    return *mCache;
}

} // namespace BE
