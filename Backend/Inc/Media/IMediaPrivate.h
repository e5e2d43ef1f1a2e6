#pragma once
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// What the contents and previews that hold a media ask of it.
struct IMediaPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaPrivate, "cf1f8a98-b218-4ef2-affa-fb8be20ab4bf")

    virtual void StartAudioConform() = 0; // it has come into a project
    // It has left one. Unless cuts still play it, unfinished sound is given up, and conformed anew when it is back.
    virtual void RestartAudioConform() = 0;
    virtual void SetLoadedAsPreview(bool inIsPreview) = 0;

    // Each does its work once in a pass.
    virtual void PreSave(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext,
                          bool inLoadedAsPreview) = 0;

    // On the calling thread; false when no relink was pending. The notice is posted to the user-interface thread.
    virtual bool RelinkNow(bool inNotify) = 0;
    virtual void ReportRelinkStatus() = 0; // once for each relink that was counted since the last reset
};
using IMediaPrivateRef = ORX::InterfaceRef<IMediaPrivate>;

} // namespace BE
