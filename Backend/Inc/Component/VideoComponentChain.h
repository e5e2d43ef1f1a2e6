#pragma once
#include "BE/Component/IVideoComponentChain.h"
#include "Component/ComponentChain.h"
#include "Component/VideoFilterComponent.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// The effects of a video clip. Nearly every clip has the same Motion and Opacity that show nothing, so files leave out
// those that are as the host makes them, and the host makes them again.
class VideoComponentChain final : public IVideoComponentChain,
                                  public ComponentChain,
                                  public Stored<VideoComponentChain> {
    ORX_OBJECT(VideoComponentChain, IVideoComponentChain, StoredObject, ComponentChain)
public:
    static constexpr StoredClass kClass{kVideoComponentChainClassID, "VideoComponentChain", 1};

    void CollectTrackReferences(std::set<ORX::UInt64>& ioTracks, std::set<ORX::UInt64>& ioMatteTracks) const override;
    ORX::ObjectPtr<void> PassThrough(ORX::ObjectPtr<void> inObject) override { return inObject; }
    IComponentChainRef Clone() override;
    void Serialize(Archive& ar) override;

private:
    bool Accepts(const IComponentRef& inComponent) const override { return bool(VideoFilterComponentRef(inComponent)); }

    struct StockEffects {
        bool hasMotion = false, hasOpacity = false;
        ORX::UInt32 sequenceID = 0;

        bool IsEmpty() const { return !hasMotion && !hasOpacity; }
    };
    StockEffects FindStockEffects(ComponentList& outComponents) const;
    void RestoreStockEffects();

    StockEffects mLeftOut; // of the file; after the load, those that the host failed to make
};

} // namespace BE
