#include "Project/ProjectRegistration.h"

#include "ORX/ClassFactory.h"
#include "Project/Item/BinProjectItem.h"
#include "Project/Item/ClipProjectItem.h"
#include "Project/Item/FileProjectItem.h"
#include "Project/Item/ProjectItemSelection.h"
#include "Project/Item/RootProjectItem.h"
#include "Project/Project.h"
#include "Project/ProjectItemMessagePoolers.h"
#include "Project/Settings/AudioCompileSettings.h"
#include "Project/Settings/AudioSettings.h"
#include "Project/Settings/CaptureSettings.h"
#include "Project/Settings/CompileSettings.h"
#include "Project/Settings/DefaultSequenceSettings.h"
#include "Project/Settings/ExportPreset.h"
#include "Project/Settings/ProjectPreset.h"
#include "Project/Settings/ProjectSettings.h"
#include "Project/Settings/ScratchDiskSettings.h"
#include "Project/Settings/VideoCompileSettings.h"
#include "Project/Settings/VideoSettings.h"
#include "Project/Settings/WorkspaceSettings.h"

void BE::RegisterProjectClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kProjectClassID, "kProjectClassID", "Project", CreateObject<Project>);
    RegisterORXClass(kBinProjectItemClassID, "kBinProjectItemClassID", "BinProjectItem", CreateObject<BinProjectItem>);
    RegisterORXClass(kClipProjectItemClassID, "kClipProjectItemClassID", "ClipProjectItem",
                     CreateObject<ClipProjectItem>);
    RegisterORXClass(kFileProjectItemClassID, "kFileProjectItemClassID", "FileProjectItem",
                     CreateObject<FileProjectItem>);
    RegisterORXClass(kProjectItemSelectionClassID, "kProjectItemSelectionClassID", "ProjectItemSelection",
                     CreateObject<ProjectItemSelection>);
    RegisterORXClass(kRootProjectItemClassID, "kRootProjectItemClassID", "RootProjectItem",
                     CreateObject<RootProjectItem>);

    RegisterORXClass(kAudioCompileSettingsClassID, "kAudioCompileSettingsClassID", "AudioCompileSettings",
                     CreateObject<AudioCompileSettings>);
    RegisterORXClass(kAudioSettingsClassID, "kAudioSettingsClassID", "AudioSettings", CreateObject<AudioSettings>);
    RegisterORXClass(kCaptureSettingsClassID, "kCaptureSettingsClassID", "CaptureSettings",
                     CreateObject<CaptureSettings>);
    RegisterORXClass(kCompileSettingsClassID, "kCompileSettingsClassID", "CompileSettings",
                     CreateObject<CompileSettings>);
    RegisterORXClass(kDefaultSequenceSettingsClassID, "kDefaultSequenceSettingsClassID", "DefaultSequenceSettings",
                     CreateObject<DefaultSequenceSettings>);
    RegisterORXClass(kExportPresetClassID, "kExportPresetClassID", "ExportPreset", CreateObject<ExportPreset>);
    RegisterORXClass(kProjectPresetClassID, "kProjectPresetClassID", "ProjectPreset", CreateObject<ProjectPreset>);
    RegisterORXClass(kProjectSettingsClassID, "kProjectSettingsClassID", "ProjectSettings",
                     CreateObject<ProjectSettings>);
    RegisterORXClass(kScratchDiskSettingsClassID, "kScratchDiskSettingsClassID", "ScratchDiskSettings",
                     CreateObject<ScratchDiskSettings>);
    RegisterORXClass(kVideoCompileSettingsClassID, "kVideoCompileSettingsClassID", "VideoCompileSettings",
                     CreateObject<VideoCompileSettings>);
    RegisterORXClass(kVideoSettingsClassID, "kVideoSettingsClassID", "VideoSettings", CreateObject<VideoSettings>);
    RegisterORXClass(kWorkspaceSettingsClassID, "kWorkspaceSettingsClassID", "WorkspaceSettings",
                     CreateObject<WorkspaceSettings>);
}

void BE::RegisterProjectPoolers()
{
    AddPooler<SimpleMessagePooler<ProjectDirtyMessage>>();
    AddPooler<VectorMessagePooler<ProjectItemClipChangedMessage, ProjectItemsClipChangedMessage>>();
    AddPooler<RelayedMessagePooler<ProjectItemRenamedMessage>>();
    AddPooler<ProjectStructureChangedMessagePooler>();
}
