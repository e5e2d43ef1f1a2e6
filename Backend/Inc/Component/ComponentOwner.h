#pragma once
#include "BE/Component/IComponentOwner.h"
#include "Component/ComponentChain.h"

namespace BE {

// The part of a node that owns a chain of effects. The chain is a child of that node, which lists it in GetChildren and
// removes it in its destructor like its other children.
class ComponentOwner : public IComponentOwner {
    ORX_PART(ComponentOwner, IComponentOwner)
public:
    IComponentChainRef GetComponentChain() const override { return mComponentChain; }
    void SetComponentChain(const IComponentChainRef& inComponents);
    void CopyFrom(const ComponentOwner& inSource) { SetComponentChain(inSource.mComponentChain->Clone()); }

    void SerializePart(Archive& outer);

    // The two passes after a load.
    void PostProcessChain(PostProcessContext& ioContext)
    {
        if (mComponentChain) mComponentChain->PostProcess(ioContext); // PostLoad replaces a lost one
    }
    void FixUpChainAfterLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
    {
        mComponentChain->PostLoad(inLoadSupport, ioContext);
    }

    // Tells the video effects which clip they belong to: after a load and after a copy.
    void SetFilterHost(const IClipTrackItemRef& inHost) { mComponentChain->SetFilterHost(inHost); }

private:
    ComponentChainRef mComponentChain;
};

} // namespace BE
