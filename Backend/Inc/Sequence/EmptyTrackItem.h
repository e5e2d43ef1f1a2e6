#pragma once
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Sequence/TrackItem.h"

namespace BE {

// A gap. No track holds one: it is made when a query is answered.
class EmptyTrackItem final : public TrackItem, public Stored<EmptyTrackItem> {
    ORX_OBJECT(EmptyTrackItem, TrackItem, StoredObject)
public:
    static constexpr StoredClass kClass{kEmptyTrackItemClassID, "EmptyTrackItem", 1};

    static TrackItemRef Create();
    static TrackItemRef Create(const Time& inStart, const Time& inEnd, const Guid& inMediaType,
                               ORX::UInt64 inTrackIndex);
    static TrackItemRef CreateCopy(const TrackItem& inSource);
    EmptyTrackItem();
    bool TakeLastReference() noexcept { return false; } // no child and no list knows it, so it may end on any thread

    ITrackItemRef Clone() override { return CreateCopy(*this); }
    ITrackItemRef CloneDetached() override { return Clone(); }

    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override { SerializePart(ar); }
};

} // namespace BE
