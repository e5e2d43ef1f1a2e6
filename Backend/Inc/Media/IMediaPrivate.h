#pragma once
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// What the contents and previews that hold a media ask of it.
struct IMediaPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaPrivate, "cf1f8a98-b218-4ef2-affa-fb8be20ab4bf")

    // It has come into a project, or left one. What is unfinished is given up until it is back, unless cuts still play
    // it.
    virtual void StartAudioConform() = 0;
    virtual void RestartAudioConform() = 0;
    virtual void SetLoadedAsPreview(bool inIsPreview) = 0;

    // Each does its work once in a pass.
    virtual void PreSave(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext,
                          bool inLoadedAsPreview) = 0;

    // On the calling thread; false when no relink was pending. The notice is posted to the user-interface thread.
    virtual bool RelinkNow(bool inNotify) = 0;
    virtual void ReportRelinkStatus() = 0; // once for each relink that was counted
};
using IMediaPrivateRef = ORX::InterfaceRef<IMediaPrivate>;

} // namespace BE
