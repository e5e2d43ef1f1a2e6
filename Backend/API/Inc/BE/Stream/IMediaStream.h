#pragma once
#include "BE/Core/Action.h"
#include "BE/Export.h"
#include "ImporterHost/MediaStream.h"

namespace BE {

// A stream of an importer, used without a media around it, with the values that the user put in place of the
// importer's. The object also answers the property interfaces of its medium, with the values that are in force.
struct IMediaStream : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaStream, "31f69ed0-54b5-4f74-b6df-73a4fae3148d")
    virtual kelcore::utility::Guid GetType() const = 0;
    virtual ORX::InterfaceRef<IMediaStream> Clone() const = 0; // without the user's values

    virtual ImporterHost::IMediaSourcePropertiesRef GetSourceProperties() = 0;
    virtual ImporterHost::IMediaSourcePropertiesRef GetImporterSourceProperties() const = 0; // may be empty

    // To override a value, get a copy, change it (BE/Stream/ISettableSourceProperties.h) and give it to the action.
    virtual ImporterHost::IMediaSourcePropertiesRef GetOverriddenValues() const = 0;
    virtual IActionRef
    CreateOverrideValuesAction(const ImporterHost::IMediaSourcePropertiesRef& inOverriddenValues) = 0;

    virtual double GetSpeedRatio() const = 0;
};
using IMediaStreamRef = ORX::InterfaceRef<IMediaStream>;

// Empty for a type that is neither audio nor video. The importer's stream may be empty.
BE_EXPORT IMediaStreamRef CreateMediaStream(const kelcore::utility::Guid& inMediaType,
                                            const ImporterHost::IMediaStreamRef& inMediaStream);

} // namespace BE
