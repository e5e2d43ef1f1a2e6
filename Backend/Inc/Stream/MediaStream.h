/*
 * Answers the source properties of a stream by laying the user's values over those of the
 * importer. Callers reach them through GetSourceProperties, which hands out the object itself, and
 * its getters go through GetInForce. The importer's stream is not stored, so it has to be attached
 * again after loading; until then only overridden values are known.
 */
#pragma once
#include "BE/Stream/IMediaStream.h"
#include "Core/Node.h"

namespace BE {

// What the streams of both media share. The importer's stream is never stored.
class MediaStream : public IMediaStream, public ImporterHost::IMediaSourceProperties, public NodeWithNoChildren {
    ORX_PART(MediaStream, IMediaStream, ImporterHost::IMediaSourceProperties, NodeWithNoChildren, MediaStream)
    ORX_INTERFACE_ID(MediaStream, "47cff92d-856d-4078-a4e5-dde636a1858e")
    template <class T> using Property = ImporterHost::SourceProperty<T>;
    using PropertiesRef = ImporterHost::IMediaSourcePropertiesRef;

    PropertiesRef GetSourceProperties() override { return this; }
    PropertiesRef GetImporterSourceProperties() const override;
    PropertiesRef GetOverriddenValues() const override;
    IActionRef CreateOverrideValuesAction(const PropertiesRef& inOverriddenValues) override;
    double GetSpeedRatio() const override { return 1.0; }

    Property<kelmediatypes::TickTime> GetDuration() override
    {
        return GetInForce(&IMediaSourceProperties::GetDuration);
    }
    Property<ORX::UInt64> GetFrameCount() override { return GetInForce(&IMediaSourceProperties::GetFrameCount); }
    Property<kelmediatypes::FrameRate> GetFrameRate() override
    {
        return GetInForce(&IMediaSourceProperties::GetFrameRate);
    }

    // SetImporterStream is the one to call when others must hear of the new stream.
    void AttachImporterStream(const ImporterHost::IMediaStreamRef& inStream); // silently
    void SetImporterStream(const ImporterHost::IMediaStreamRef& inStream);
    void SetOverriddenValues(const PropertiesRef& inValues);

protected:
    // Must not be null: GetInForce dereferences the values before it looks at anything else.
    explicit MediaStream(PropertiesRef inOverriddenValues);

    // The user's value, or else the importer's, which is asked every time: a file may still grow.
    template <class Properties, class T> Property<T> GetInForce(Property<T> (Properties::*inGetter)()) const
    {
        // Say the user has set 25 frames per second and the importer reports 24: the answer is 25,
        // and the importer is not asked.
        Property<T> overridden = std::invoke(inGetter, *ORX::InterfaceRef<Properties>(mOverriddenValues));
        // Without an importer's stream the unset property itself goes back, so callers have to
        // look at mIsSet.
        if (overridden.mIsSet || !mImporterStream) return overridden;
        return std::invoke(inGetter, *ORX::InterfaceRef<Properties>(GetImporterSourceProperties()));
    }

    ImporterHost::IMediaStreamRef mImporterStream;
    kelcore::utility::Guid mImporterStreamID; // given here, and new for each
    PropertiesRef mOverriddenValues;
};
using MediaStreamRef = ORX::InterfaceRef<MediaStream>;

} // namespace BE
