#include "Sequence/TrackItemTrack.h"

#include <algorithm>

#include "BE/Core/Exceptions.h"
#include "BE/Core/SerializationErrors.h"
#include "Core/StorageResults.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/EmptyTrackItem.h"

namespace BE {

using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

void CheckRange(const TickTime& inStart, const TickTime& inEnd)
{
    if (inStart < kTime_Zero || inEnd < inStart) throw exInvalidTimeRange();
}

} // namespace

TrackItemTrack::~TrackItemTrack()
{
    for (TrackItem* const item : mTrackItems) TrackItemRef::Adopt(item)->DecrementTrackRefCount();
}

void TrackItemTrack::AddItem(const ITrackItemRef& inItem)
{
    KEL_REQUIRE(inItem != NULL);
    const TrackItemRef itemImpl(inItem);
    KEL_REQUIRE(itemImpl != NULL);
    KEL_REQUIRE(Accepts(itemImpl));
    const std::size_t position = CountStartingBefore(itemImpl->GetStart());
    KEL_REQUIRE_AS(!StartsAt(position, itemImpl->GetStart()), "mTrackItems.find(itemImpl) == mTrackItems.end()");
    mTrackItems.insert(mTrackItems.begin() + std::ptrdiff_t(position), itemImpl.Get());
    itemImpl->AddRef();
    itemImpl->IncrementTrackRefCount();
}

TrackItemRef TrackItemTrack::RemoveItem(const ITrackItemRef& inItem)
{
    KEL_REQUIRE(inItem != NULL);
    const TrackItemRef itemImpl(inItem);
    KEL_REQUIRE(itemImpl != NULL);
    KEL_REQUIRE(!mTrackItems.empty());
    const std::size_t position = FindPosition(*itemImpl);
    KEL_REQUIRE_AS(position != mTrackItems.size(), "mTrackItems.find(itemImpl) != mTrackItems.end()");
    const TrackItemRef stored = TrackItemRef::Adopt(mTrackItems[position]);
    mTrackItems.erase(mTrackItems.begin() + std::ptrdiff_t(position));
    stored->DecrementTrackRefCount();
    return stored;
}

void TrackItemTrack::CopyFrom(const TrackItemTrack& inSource)
{
    mIndex = inSource.mIndex;
    for (TrackItem* const item : inSource.mTrackItems) AddItem(item->Clone());
}

void TrackItemTrack::SetIndex(ORX::UInt64 inIndex)
{
    mIndex = inIndex;
    for (TrackItem* const item : mTrackItems) item->SetTrackIndex(inIndex);
}

std::size_t TrackItemTrack::CountStartingBefore(const Time& inTime) const
{
    const auto isBefore = [inTime](const TrackItem* item) { return item->GetStart() < inTime; };
    return std::size_t(std::partition_point(mTrackItems.begin(), mTrackItems.end(), isBefore) - mTrackItems.begin());
}

std::size_t TrackItemTrack::CountStartingUpTo(const Time& inTime) const
{
    const auto isUpTo = [inTime](const TrackItem* item) { return item->GetStart() <= inTime; };
    return std::size_t(std::partition_point(mTrackItems.begin(), mTrackItems.end(), isUpTo) - mTrackItems.begin());
}

std::size_t TrackItemTrack::CountEndingUpTo(const Time& inTime) const
{
    const std::size_t count = CountStartingUpTo(inTime);
    return count > 0 && mTrackItems[count - 1]->GetEnd() > inTime ? count - 1 : count;
}

bool TrackItemTrack::StartsAt(std::size_t inPosition, const Time& inTime) const
{
    return inPosition < mTrackItems.size() && mTrackItems[inPosition]->GetStart() == inTime;
}

// The size when there is none.
std::size_t TrackItemTrack::FindPosition(const TrackItem& inItem) const
{
    const std::size_t position = CountStartingBefore(inItem.GetStart());
    if (position < mTrackItems.size() && mTrackItems[position] == &inItem) return position;
    // In the middle of an edit it may lie out of order, or start where another one does.
    const auto found =
        inItem.IsInTrack() ? std::find(mTrackItems.begin(), mTrackItems.end(), &inItem) : mTrackItems.end();
    if (found != mTrackItems.end()) return std::size_t(found - mTrackItems.begin());
    return StartsAt(position, inItem.GetStart()) ? position : mTrackItems.size();
}

bool TrackItemTrack::IsInOrder(const TrackItem& inItem) const
{
    const std::size_t position = FindPosition(inItem);
    return (position == 0 || mTrackItems[position - 1]->GetStart() < inItem.GetStart()) &&
           (position + 1 >= mTrackItems.size() || inItem.GetStart() < mTrackItems[position + 1]->GetStart());
}

auto TrackItemTrack::GetItemsFrom(const TrackItemRef& inItem) const -> Items
{
    if (!inItem) return {};
    const std::size_t position = FindPosition(*inItem);
    return GetStoredItems().subspan(position < mTrackItems.size() ? position : CountStartingBefore(inItem->GetStart()));
}

TrackItem* TrackItemTrack::FindStored(const TrackItem& inItem) const
{
    const std::size_t position = FindPosition(inItem);
    return position < mTrackItems.size() ? mTrackItems[position] : nullptr;
}

TrackItemTrack::Stretch TrackItemTrack::FindAt(const Time& inTime) const
{
    if (inTime < kTime_Zero) throw exInvalidTime();
    const std::size_t next = CountStartingUpTo(inTime);
    TrackItem* const last = next > 0 ? mTrackItems[next - 1] : nullptr;
    if (last && inTime < last->GetEnd()) return {last, last->GetStart(), last->GetEnd()};
    return {nullptr, last ? last->GetEnd() : kTime_Zero,
            next < mTrackItems.size() ? mTrackItems[next]->GetStart() : kTime_Max};
}

TrackItemTrack::Stretch TrackItemTrack::FindBefore(const Time& inStart) const
{
    if (inStart == kTime_Zero) return {nullptr, GetEnd(), kTime_Max};
    const std::size_t count = CountStartingBefore(inStart);
    if (count == 0) return FindAt(kTime_Zero);
    TrackItem* const last = mTrackItems[count - 1];
    return last->GetEnd() == inStart ? Stretch{last, last->GetStart(), inStart} : FindAt(last->GetEnd());
}

bool TrackItemTrack::IsRangeFree(const Time& inStart, const Time& inEnd) const
{
    CheckRange(inStart, inEnd);
    if (inStart >= GetEnd()) return true;
    const Stretch stretch = FindAt(inStart);
    return !stretch.item && inEnd <= stretch.end;
}

ITrackItemRef TrackItemTrack::MakeGap(const Time& inStart, const Time& inEnd) const
{
    return EmptyTrackItem::Create(inStart, inEnd, mMediaType, mIndex);
}

ITrackItemRef TrackItemTrack::ToItem(const Stretch& inStretch) const
{
    return inStretch.item ? inStretch.item : MakeGap(inStretch.start, inStretch.end);
}

ITrackItemRef TrackItemTrack::GetPreviousItem(const ITrackItemRef& inItem) const
{
    KEL_REQUIRE(inItem != NULL);
    return ToItem(FindBefore(inItem->GetStart()));
}

ITrackItemRef TrackItemTrack::GetNextItem(const ITrackItemRef& inItem) const
{
    KEL_REQUIRE(inItem != NULL);
    KEL_REQUIRE(inItem->GetEnd() != kelmediatypes::kTime_Max);
    return GetItemAt(inItem->GetEnd());
}

void TrackItemTrack::GetItems(ItemList& outItems) const
{
    outItems.clear();
    outItems.reserve(2 * mTrackItems.size() + 1);
    Time cursor;
    for (TrackItem* const item : mTrackItems) {
        if (item->GetStart() > cursor) outItems.push_back(MakeGap(cursor, item->GetStart()));
        outItems.emplace_back(item);
        cursor = item->GetEnd();
    }
    outItems.push_back(MakeTrailingGap());
}

void TrackItemTrack::GetItemsInRange(const Time& inStart, const Time& inEnd, ItemList& outItems) const
{
    CheckRange(inStart, inEnd);
    outItems.clear();
    if (inStart >= GetEnd()) return outItems.push_back(MakeTrailingGap());

    std::size_t next = CountStartingUpTo(inStart);
    Time cursor = next > 0 ? mTrackItems[next - 1]->GetEnd() : kTime_Zero;
    if (cursor > inStart) outItems.emplace_back(mTrackItems[next - 1]);
    for (; next < mTrackItems.size() && cursor <= inEnd; ++next) {
        TrackItem* const item = mTrackItems[next];
        if (item->GetStart() > cursor && (inEnd > cursor || inStart == cursor))
            outItems.push_back(MakeGap(cursor, item->GetStart()));
        if (item->GetStart() < inEnd) outItems.emplace_back(item);
        cursor = item->GetEnd();
    }
    if (inEnd > GetEnd()) outItems.push_back(MakeTrailingGap());
}

void TrackItemTrack::GetItemsInRangeWithGaps(const Time& inStart, const Time& inEnd, ItemList& outItems) const
{
    CheckRange(inStart, inEnd);
    outItems.clear();
    if (inStart >= GetEnd()) return outItems.push_back(MakeTrailingGap());

    std::size_t next = CountStartingUpTo(inStart);
    Time cursor = next > 0 ? mTrackItems[next - 1]->GetStart() : kTime_Zero;
    if (next > 0 && cursor == inStart && cursor < inEnd) outItems.emplace_back(mTrackItems[next - 1]);
    for (; next < mTrackItems.size() && cursor <= inEnd; ++next) {
        TrackItem* const item = mTrackItems[next];
        if (item->GetStart() > cursor && (inEnd > cursor || inStart == cursor))
            outItems.push_back(MakeGap(cursor, item->GetEnd()));
        if (item->GetStart() < inEnd) outItems.emplace_back(item);
        cursor = item->GetStart();
    }
    if (inEnd > GetEnd()) outItems.push_back(MakeTrailingGap());
}

void TrackItemTrack::CollectItems(ItemList& ioItems) const
{
    ioItems.insert(ioItems.end(), mTrackItems.begin(), mTrackItems.end());
}

void TrackItemTrack::PreProcess(PreProcessContext& ioContext) const
{
    for (TrackItem* const item : mTrackItems) item->PreProcess(ioContext);
}

void TrackItemTrack::PostProcess(PostProcessContext& ioContext) const
{
    for (TrackItem* const item : mTrackItems) item->PostProcess(ioContext);
}

void TrackItemTrack::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) const
{
    KEL_REQUIRE(inLoadSupport != NULL);
    for (TrackItem* const item : mTrackItems) item->PostLoad(inLoadSupport, ioContext);
}

void TrackItemTrack::Serialize(Archive& outer, Key inKey, ORX::CriticalSection& inLock)
{
    constexpr ORX::UInt32 kVersion = 3;
    Archive ar = outer.Part(inKey, kVersion);
    if (ar.Version() < kVersion) throw exIncomingObjectVersionTooOld("TrackItemTrack", ar.Version());
    if (ar.IsWriting()) ar.Value("MediaType", mMediaType);
    ar.Value("Index", mIndex);

    std::vector<TrackItemRef> written;
    if (ar.IsWriting()) {
        const ORX::CriticalSectionLock lock(inLock);
        written.assign(mTrackItems.begin(), mTrackItems.end());
    }
    ar.Items("TrackItems", "TrackItem", ar.IsWriting() ? written : mReadItems);
    ar.AfterRead([this] { TakeReadItems(); });
}

// Both the class and the type that it claims: a file may say anything.
bool TrackItemTrack::Accepts(const TrackItemRef& inItem) const
{
    return inItem->GetType() == mItemType && inItem->GetMediaType() == mMediaType &&
           bool(ClipTrackItemRef(inItem)) == (mItemType == kTrackItemType_Clip);
}

bool TrackItemTrack::IsSound(const TrackItemRef& inReadItem) const
{
    const ClipTrackItemRef clip(inReadItem);
    return Accepts(inReadItem) && (!clip || clip->IsWhole()) && inReadItem->GetStart() >= kTime_Zero &&
           inReadItem->GetStart() <= inReadItem->GetEnd();
}

void TrackItemTrack::TakeReadItems()
{
    for (const TrackItemRef& item : std::exchange(mReadItems, {})) {
        if (!item || item->GetType() != mItemType) continue;
        if (!IsSound(item)) {
            LogFault("An item of a track is left out: it lacks a part, or lies at an impossible time.");
            continue;
        }
        const bool isLast = mTrackItems.empty() || mTrackItems.back()->GetStart() < item->GetStart();
        const std::size_t position = isLast ? mTrackItems.size() : CountStartingBefore(item->GetStart());
        if (StartsAt(position, item->GetStart())) continue;
        mTrackItems.insert(mTrackItems.begin() + std::ptrdiff_t(position), item.Get());
        item->AddRef();
        if (!item->IsInTrack()) item->IncrementTrackRefCount(); // as a rule the file has counted this track already
    }
    SetIndex(mIndex);
}

} // namespace BE
