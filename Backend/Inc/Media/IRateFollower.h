#pragma once
#include "BE/Core/Action.h"
#include "BE/Media/IMediaStream.h"

namespace BE {

// Who lays out clips in the time of a stream, such as a master clip.
struct IRateFollower : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IRateFollower, "5c0a94e7-3d1b-4f62-8e7a-b92d60c1f438")

    // A part of the edit that gives the stream another rate: each frame now lies so many times as late as before.
    virtual void FollowRate(ITransaction& transaction, const Deprecated::IMediaStreamRef& inStream,
                            double inStretch) = 0;
};
using IRateFollowerRef = ORX::InterfaceRef<IRateFollower>;

} // namespace BE
