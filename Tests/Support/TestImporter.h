/*
 * Plays a media stream with no real file behind it: one object answers as the stream, as its
 * properties and as the provider of its sound. The property getters hand out public fields or
 * fixed answers, so a test steers them by assigning to a field before the host asks. The sound is
 * built on request, from the rate and duration that the fields hold at that moment.
 */
#pragma once
#include "BE/Core/MediaTypes.h"
#include "ImporterHost/MediaStream.h"
#include "Support/TestSound.h"

namespace BE::Test {

// Wraps a value as a property that counts as set. A field that starts without it, such as fields,
// holds a default-constructed property until a test assigns one.
template <class T>
ImporterHost::SourceProperty<T> Known(const T& inValue)
{
    return {inValue, ImporterHost::kSourceProperty_Set, true};
}

// One stream of a file as an importer offers it: ten seconds of a stereo ramp at 48 kHz, or of 1920 by 1080 at 25
// frames. Its properties may be changed at any time.
class TestImporterStream final : public ImporterHost::IMediaStream,
                                 public ImporterHost::IMediaSourceProperties,
                                 public ImporterHost::IAudioMediaSourceProperties,
                                 public ImporterHost::IVideoMediaSourceProperties,
                                 public ImporterHost::IAudioSourceProvider {
    ORX_OBJECT(TestImporterStream, ImporterHost::IMediaStream, IMediaSourceProperties, IAudioMediaSourceProperties,
               IVideoMediaSourceProperties, IAudioSourceProvider)
public:
    template <class T> using Property = ImporterHost::SourceProperty<T>;
    using Size = std::pair<ORX::SInt32, ORX::SInt32>;
    explicit TestImporterStream(const kelcore::utility::Guid& inType) : type(inType) {}

    const kelcore::utility::Guid type;
    Property<kelmediatypes::TickTime> duration = Known(kelmediatypes::TickTime(10.0));
    // Reads type, so type must stay declared above it: members are initialised in the order of
    // their declaration.
    Property<kelmediatypes::FrameRate> rate =
        Known(type == kMediaType_Audio ? kelmediatypes::kFrameRate_Audio48000 : kelmediatypes::kFrameRate_VideoPAL);
    Property<ORX::UInt64> channelCount = Known<ORX::UInt64>(2);
    Property<Size> dimensions = Known(Size(1920, 1080));
    Property<kelmediatypes::PixelAspectRatio> ratio = Known(kelmediatypes::kPixelAspectRatio_Square);
    Property<ORX::SInt32> fields;

    kelcore::utility::Guid GetType() override { return type; }
    ImporterHost::IMediaSourcePropertiesRef GetSourceProperties() override { return this; }
    // Ignores the index and answers this same object, so whoever receives it sees later changes to
    // the fields.
    ORX::ORXUnknownRef GetAudioSource(ORX::UInt32) override { return ImporterHost::IAudioSourceProviderRef(this); }
    AR::IBufferedAudioSourceRef GetBufferedSource() override
    {
        return ORX::NewInstance<TestAudioSource>(AudioFormat{.rate = rate.mValue}, duration.mValue);
    }

    Property<kelmediatypes::TickTime> GetDuration() override { return duration; }
    // An answer of {} is a default-constructed property. To let a test choose the value, add a
    // field as for the duration and return that.
    Property<ORX::UInt64> GetFrameCount() override { return {}; }
    Property<kelmediatypes::FrameRate> GetFrameRate() override { return rate; }
    Property<ORX::UInt32> GetSampleFormat() override { return Known(3u); }
    Property<ORX::UInt64> GetChannelCount() override { return channelCount; }
    Property<std::vector<ORX::UInt32>> GetChannelLayout() override { return {}; }
    Property<ORX::UInt32> GetCodec() override { return {}; }
    Property<Size> GetFrameDimensions() override { return dimensions; }
    Property<Size> GetFrameAspect() override { return {}; }
    Property<kelmediatypes::PixelAspectRatio> GetPixelAspectRatio() override { return ratio; }
    Property<ORX::SInt32> GetAlpha() override { return {}; }
    Property<ORX::SInt32> GetFields() override { return fields; }
};

inline ORX::InterfaceRef<TestImporterStream> MakeImporterStream(const kelcore::utility::Guid& inType)
{
    return ORX::NewInstance<TestImporterStream>(inType);
}

} // namespace BE::Test
