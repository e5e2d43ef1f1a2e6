#pragma once
#include "AR/AudioFilter.h"
#include "BE/Host/Plugins.h"
#include "BE/Host/ProjectLoadSupport.h"

namespace BE::Test {

// A host that helps with nothing. Tests override what they are about.
class LoadSupport : public IProjectLoadSupport {
    ORX_OBJECT(LoadSupport, IProjectLoadSupport)
public:
    struct NotAsked : ORX::Exception {
        NotAsked() : Exception("This load support does not know that.") {}
    };

    ORX::UInt32 GetLoadMode() override { throw NotAsked(); }
    ITransitionRef CreateTransition(const ORX::ImmutableString&) override { return {}; }
    IVideoFilterRef CreateVideoFilter(const ORX::ImmutableString&) override { return {}; }
    AR::IAudioFilterRef CreateAudioFilter(const ORX::ImmutableString&, MF::AudioChannelType,
                                          const kelmediatypes::FrameRate&) override
    {
        return {};
    }
    ORX::InterfaceRef<Deprecated::ISourceFactory> GetSourceFactory() override { throw NotAsked(); }
    ORX::InterfaceRef<IMasterClip> FindMasterClipOfClip(const ORX::InterfaceRef<IClip>&) override { throw NotAsked(); }
    ORX::ORXUnknownRef GetMenuSupport() override { throw NotAsked(); }
    ORX::InterfaceRef<IProject> GetProject() override { throw NotAsked(); }
    IProjectLoadStatusRef GetProjectLoadStatus() override { throw NotAsked(); }
    ORX::InterfaceRef<IDVDMenuData> CreateMenuData(const kelcore::UTF16String&) override { throw NotAsked(); }
    ORX::InterfaceRef<IInternalData> CreateItemData(const ORX::UInt32&, const ORX::UInt32&) override
    {
        throw NotAsked();
    }
    bool CorrectsPixelAspectRatios() override { return false; }
};

} // namespace BE::Test
