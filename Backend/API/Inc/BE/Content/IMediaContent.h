#pragma once
#include "BE/Content/IContent.h"

namespace BE {

struct IMediaStream;
using IMediaStreamRef = ORX::InterfaceRef<IMediaStream>;

// A content that plays one stream of a file: that of a media, or one that comes straight from an importer.
struct IMediaContent : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaContent, "5d5451ab-1046-4223-8dc7-56ddc9fe8d57")
    virtual kelmediatypes::TickTime GetSourceStart() const = 0; // of the media, plus the start boundary
    virtual Deprecated::IMediaRef GetMedia() const = 0;         // empty for an importer's stream
    virtual IMediaStreamRef GetMediaStream() const = 0;         // empty for a media

    // What the content does by itself when it hears of them.
    virtual void HandleMediaPropertiesChanged(const ORX::ORXUnknownRef& inMedia) = 0;
    virtual void HandleMediaStreamChanged(const ORX::ORXUnknownRef& inMediaStream) = 0;
};
using IMediaContentRef = ORX::InterfaceRef<IMediaContent>;

} // namespace BE
