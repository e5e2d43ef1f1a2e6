/*
 * Gives tests the host's part in opening a project, in layers. The base answers requests for
 * effects with null and throws on most other questions, so a test notices when a load asks for
 * something it did not prepare. The derived host answers what a plain load needs from fields that
 * a test can set beforehand, and hands out a status object that collects the load's reports for
 * the test to read afterwards.
 */
#pragma once
#include "AR/AudioFilter.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Host/Plugins.h"
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Media/IMedia.h"
#include "BE/Project/ProjectLog.h"
#include "BE/Utils/PluginDependencies.h"

namespace BE::Test {

// A host that helps with nothing. Tests override what they are about.
class LoadSupport : public IProjectLoadSupport {
    ORX_OBJECT(LoadSupport, IProjectLoadSupport)
public:
    // Tells a question that a test did not expect from one whose answer is null, which callers may
    // take for a missing object.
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

// What a load reported, a line each.
struct TestLoadStatus final : IProjectLoadStatus {
    ORX_OBJECT(TestLoadStatus, IProjectLoadStatus)
public:
    void AddLogEntry(const kelcore::UTF16String& inName, const ProjectLoadLogEntry& inEntry) override
    {
        // Room for eight hex digits and the terminating null: a result of 5 is written as
        // "00000005". The cast is there because %X takes an unsigned int.
        char result[9];
        std::snprintf(result, sizeof result, "%08X", unsigned(inEntry.GetResult()));
        lines.push_back(ORX::MakeStdString(inName) + ": " + result + ' ' + inEntry.GetPluginMatchName().c_str());
    }
    void AddMissingMedia(const Deprecated::IMediaRef& inMedia) override { missingMedia.push_back(inMedia); }
    void NotePixelAspectCorrected() override { ++correctedRatios; }
    void AddMissingPluginDependency(const ORX::ORXUnknownRef& inEntry) override
    {
        // inEntry must be a plug-in dependency entry. The line reads like "Owner needs tag" and
        // shares its list with the log entries, so their order of arrival is kept.
        const PluginDependencyEntryRef entry(inEntry);
        lines.push_back(ORX::MakeStdString(entry->ownerName) + " needs " + ORX::MakeStdString(entry->tag));
    }
    std::vector<std::string> lines;
    std::vector<Deprecated::IMediaRef> missingMedia;
    int correctedRatios = 0;
};

// A host that opens a project. It has no plug-ins.
class HostLoadSupport : public LoadSupport {
public:
    ORX::UInt32 GetLoadMode() override { return loadMode; }
    Deprecated::ISourceFactoryRef GetSourceFactory() override { return sourceFactory; }
    IProjectLoadStatusRef GetProjectLoadStatus() override { return status; }
    bool CorrectsPixelAspectRatios() override { return correctsRatios; }

    // Set these before the load starts. Without a source factory, the load gets a null one, not an
    // exception.
    ORX::UInt32 loadMode = kLoadMode_KeepIDs;
    Deprecated::ISourceFactoryRef sourceFactory;
    bool correctsRatios = false;
    // Each support has its own status, so reports of separate loads do not mix. Whoever keeps a
    // reference can read it after the support is gone.
    const ORX::InterfaceRef<TestLoadStatus> status = ORX::NewInstance<TestLoadStatus>();
};

} // namespace BE::Test
