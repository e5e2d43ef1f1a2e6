#pragma once
#include <utility>
#include <vector>

#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace AR {
struct IBufferedAudioSource;
}

namespace ImporterHost {

inline constexpr ORX::UInt32 kSourceProperty_Set = 0;
inline constexpr ORX::UInt32 kSourceProperty_Endless = 2; // a duration without end
inline constexpr ORX::UInt32 kSourceProperty_NotSet = 4;

// A property that a media stream may have. Readers judge by the flag alone.
template <class T>
struct SourceProperty {
    T mValue{};
    ORX::UInt32 mState = kSourceProperty_NotSet;
    bool mIsSet = false;
};

// The properties of a stream. The object also answers the interface of its medium below.
struct IMediaSourceProperties : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaSourceProperties, "F9CF51B0-3973-49CA-AC12-2A78B49C8DA4")
    virtual SourceProperty<kelmediatypes::TickTime> GetDuration() = 0;
    virtual SourceProperty<ORX::UInt64> GetFrameCount() = 0;
    virtual SourceProperty<kelmediatypes::FrameRate> GetFrameRate() = 0;
};
using IMediaSourcePropertiesRef = ORX::InterfaceRef<IMediaSourceProperties>;

struct IAudioMediaSourceProperties : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioMediaSourceProperties, "BB9DC196-68AC-4CAA-9C24-955F25BBF73A")
    virtual SourceProperty<ORX::UInt32> GetSampleFormat() = 0;
    virtual SourceProperty<ORX::UInt64> GetChannelCount() = 0;
    virtual SourceProperty<std::vector<ORX::UInt32>> GetChannelLayout() = 0;
    virtual SourceProperty<ORX::UInt32> GetCodec() = 0;
};
using IAudioMediaSourcePropertiesRef = ORX::InterfaceRef<IAudioMediaSourceProperties>;

struct IVideoMediaSourceProperties : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoMediaSourceProperties, "E302C38E-EFB0-4F7F-8EF1-13EF5B0B19A9")
    virtual SourceProperty<std::pair<ORX::SInt32, ORX::SInt32>> GetFrameDimensions() = 0; // width, height
    virtual SourceProperty<std::pair<ORX::SInt32, ORX::SInt32>> GetFrameAspect() = 0;
    virtual SourceProperty<kelmediatypes::PixelAspectRatio> GetPixelAspectRatio() = 0;
    virtual SourceProperty<ORX::SInt32> GetAlpha() = 0;
    virtual SourceProperty<ORX::SInt32> GetFields() = 0;
};
using IVideoMediaSourcePropertiesRef = ORX::InterfaceRef<IVideoMediaSourceProperties>;

struct IAudioSourceProvider : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioSourceProvider, "8783C98C-ACE0-41BA-A863-92E54B3FC9AA")
    virtual ORX::InterfaceRef<AR::IBufferedAudioSource> GetBufferedSource() = 0;
};
using IAudioSourceProviderRef = ORX::InterfaceRef<IAudioSourceProvider>;

// One picture or sound track of a file, as the importer offers it.
struct IMediaStream : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaStream, "9f5d98e7-9ea8-4cf0-85c1-053c899132f8")
    virtual kelcore::utility::Guid GetType() = 0; // MF::kMediaType_Video or _Audio
    virtual IMediaSourcePropertiesRef GetSourceProperties() = 0;
    virtual ORX::ORXUnknownRef GetAudioSource(ORX::UInt32 inIndex) = 0; // answers IAudioSourceProvider
};
using IMediaStreamRef = ORX::InterfaceRef<IMediaStream>;

} // namespace ImporterHost
