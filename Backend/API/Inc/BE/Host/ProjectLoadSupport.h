#pragma once
#include "MF/Types.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace AR {
struct IAudioFilter;
}

namespace BE {

namespace Deprecated {
struct IMedia;
struct ISourceFactory;
} // namespace Deprecated
struct IClip;
struct IDVDMenuData;
struct IInternalData;
struct IMasterClip;
struct IProject;
struct ITransition;
struct IVideoFilter;
class ProjectLoadLogEntry;

// Collects what is missing from a project that is being loaded.
struct IProjectLoadStatus : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectLoadStatus, "8e8dd185-1a82-45a6-ad26-52dad5901222")
    virtual void AddLogEntry(const kelcore::UTF16String& inName, const ProjectLoadLogEntry& inEntry) = 0;
    // There is no file at the saved path. Your provider is asked for it after this call and may still find it, so what
    // is missing in the end is told by IMedia::IsOffline. It is not called when another file lies there.
    virtual void AddMissingMedia(const ORX::InterfaceRef<Deprecated::IMedia>& inMedia) = 0;
    virtual void NotePixelAspectCorrected() = 0;
    virtual void AddMissingPluginDependency(const ORX::ORXUnknownRef& inEntry) = 0;
};
using IProjectLoadStatusRef = ORX::InterfaceRef<IProjectLoadStatus>;

// What a load is for. Do not import with kLoadMode_KeepAudioPreviews what the project holds already, as from an earlier
// import: after an edit of one the other would play its sound.
inline constexpr ORX::UInt32 kLoadMode_KeepIDs = 1; // to open a project
// For an import: all objects get new IDs, and PostLoad waits for the media.
inline constexpr ORX::UInt32 kLoadMode_NewAudioIDs = 2;
inline constexpr ORX::UInt32 kLoadMode_KeepAudioPreviews = 3; // the same, but the sound keeps its IDs and previews

// Gives a project that has been read what only the host can make. A creator answers empty for what is not installed,
// and the object stays offline.
struct IProjectLoadSupport : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectLoadSupport, "8f431db0-5903-4bc9-9785-1d84a1e4bb64")
    virtual ORX::UInt32 GetLoadMode() = 0;
    virtual ORX::InterfaceRef<ITransition> CreateTransition(const ORX::ImmutableString& inMatchName) = 0;
    virtual ORX::InterfaceRef<IVideoFilter> CreateVideoFilter(const ORX::ImmutableString& inMatchName) = 0;
    virtual ORX::InterfaceRef<AR::IAudioFilter> CreateAudioFilter(const ORX::ImmutableString& inMatchName,
                                                                  MF::AudioChannelType inChannelType,
                                                                  const kelmediatypes::FrameRate& inRate) = 0;
    virtual ORX::InterfaceRef<Deprecated::ISourceFactory> GetSourceFactory() = 0;
    virtual ORX::InterfaceRef<IMasterClip> FindMasterClipOfClip(const ORX::InterfaceRef<IClip>& inClip) = 0;
    virtual ORX::ORXUnknownRef GetMenuSupport() = 0; // for IDVDMenuData::Initialize
    virtual ORX::InterfaceRef<IProject> GetProject() = 0;
    virtual IProjectLoadStatusRef GetProjectLoadStatus() = 0;
    virtual ORX::InterfaceRef<IDVDMenuData> CreateMenuData(const kelcore::UTF16String& inMenuInfoPath) = 0;
    virtual ORX::InterfaceRef<IInternalData> CreateItemData(const ORX::UInt32& inMenuItemInfo,
                                                            const ORX::UInt32& inItemType) = 0;
    // Whether the sequences of old projects get the exact ratios, such as 10:11 in place of 9:10. Their pictures are
    // then 1 or 2 % wider. For a film of somebody else, answer what his program does.
    virtual bool CorrectsPixelAspectRatios() = 0;
};
using IProjectLoadSupportRef = ORX::InterfaceRef<IProjectLoadSupport>;

} // namespace BE
