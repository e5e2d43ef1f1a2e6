#pragma once
#include <set>

#include "BE/Component/IComponentChain.h"
#include "ORX/Sharing.h"

namespace BE {

// The effects of a video clip.
struct IVideoComponentChain : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoComponentChain, "ade79a96-bfc1-4839-8725-72d080f41d91")

    // Adds the indices of the tracks that the effects refer to. Those of track mattes that are switched on go into the
    // second set as well.
    virtual void CollectTrackReferences(std::set<ORX::UInt64>& ioTracks,
                                        std::set<ORX::UInt64>& ioMatteTracks) const = 0;

    virtual ORX::ObjectPtr<void> PassThrough(ORX::ObjectPtr<void> inObject) = 0; // answers what it got
};
using IVideoComponentChainRef = ORX::InterfaceRef<IVideoComponentChain>;

} // namespace BE
