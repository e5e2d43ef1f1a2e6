#pragma once
#include "BE/Host/AudioPreview.h"
#include "BE/Host/DVDData.h"
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Media/IMedia.h"
#include "BE/Project/IProject.h"

// A project file holds only the names of plug-ins. PostLoad gets the objects from here, and reports what is missing.
class LoadSupport final : public BE::IProjectLoadSupport, public BE::IProjectLoadStatus {
    ORX_OBJECT(LoadSupport, BE::IProjectLoadSupport, BE::IProjectLoadStatus)
public:
    LoadSupport(const BE::IProjectRef& inProject, const BE::Deprecated::ISourceFactoryRef& inSourceFactory)
        : mProject(inProject), mSourceFactory(inSourceFactory)
    {}

    // Plug-ins by their names. They stay in the project, offline, and are saved again as they were.
    const std::vector<std::string>& GetMissingPlugins() const { return mMissingPlugins; }

    ORX::UInt32 loadMode = BE::kLoadMode_KeepIDs; // opened, not imported into another
    ORX::UInt32 GetLoadMode() override { return loadMode; }
    BE::IProjectRef GetProject() override { return mProject; }
    BE::Deprecated::ISourceFactoryRef GetSourceFactory() override { return mSourceFactory; }
    BE::IProjectLoadStatusRef GetProjectLoadStatus() override { return this; }
    bool CorrectsPixelAspectRatios() override { return false; }

    ORX::InterfaceRef<BE::ITransition> CreateTransition(const ORX::ImmutableString& inMatchName) override;
    ORX::InterfaceRef<BE::IVideoFilter> CreateVideoFilter(const ORX::ImmutableString& inMatchName) override;
    ORX::InterfaceRef<AR::IAudioFilter> CreateAudioFilter(const ORX::ImmutableString& inMatchName, MF::AudioChannelType,
                                                          const kelmediatypes::FrameRate&) override;
    ORX::InterfaceRef<BE::IMasterClip> FindMasterClipOfClip(const ORX::InterfaceRef<BE::IClip>&) override;

    void AddLogEntry(const kelcore::UTF16String&, const BE::ProjectLoadLogEntry& inEntry) override;
    void AddMissingMedia(const BE::Deprecated::IMediaRef&) override {} // the provider may still find it
    void AddMissingPluginDependency(const ORX::ORXUnknownRef&) override
    {
        mMissingPlugins.emplace_back("a file of a plug-in");
    }
    void NotePixelAspectCorrected() override {}

    // This program makes no discs.
    ORX::InterfaceRef<BE::IDVDMenuData> CreateMenuData(const kelcore::UTF16String&) override { return nullptr; }
    ORX::InterfaceRef<BE::IInternalData> CreateItemData(const ORX::UInt32&, const ORX::UInt32&) override
    {
        return nullptr;
    }
    ORX::ORXUnknownRef GetMenuSupport() override { return nullptr; }

private:
    const BE::IProjectRef mProject;
    const BE::Deprecated::ISourceFactoryRef mSourceFactory;
    std::vector<std::string> mMissingPlugins;
};
