#pragma once
#include "BE/Host/Progress.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

struct IAudioRenderable;
using IAudioRenderableRef = ORX::InterfaceRef<IAudioRenderable>;

// Sound that the host keeps in a file of its own: a rendered preview, or the sound of a media file conformed to another
// rate. A preview also answers AR::IAudioSource, IFileOwner and ORX::IWeakReferenceCapable. While a recording grows,
// each MediaInfoChangedMessage makes the previews of its sound stale.
struct IAudioPreviewSource : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioPreviewSource, "5d6f9223-9699-474b-ae37-ebd93d8b3117")
    virtual bool IsComplete(bool inFlag) = 0;
    virtual ORX::Result GetStatus() = 0; // negative: it cannot be used
    virtual kelmediatypes::TickTime GetConformedTime() = 0;
    virtual void PrepareForSave(const ORX::ConstString& inName, ORX::UInt32 inSaveTag) = 0;
    virtual kelcore::UTF16String GetFilePath() = 0;

    // Returns when the file is complete or the user has had enough. Then, and after an error, no file is left.
    virtual void Render(const IRenderProgressRef& inProgress, const ORX::ImmutableString& inKey) = 0;

    virtual void Start(bool inFlag) = 0; // conforms in the background
    virtual void Stop() = 0;
    virtual void NoteRenderContext(const ORX::ImmutableString& inName) = 0;
    virtual ORX::UInt64 GetFileSize() = 0;
    virtual ORX::Result CopyTo(const kelcore::UTF16String& inUnused, const kelcore::UTF16String& inNewPath) = 0;
    virtual void CompleteConform() = 0;
    virtual void RequestConform() = 0;
};
using IAudioPreviewSourceRef = ORX::InterfaceRef<IAudioPreviewSource>;

namespace Deprecated {

// Makes previews. The length and the start are in the renderable's own time. Never use the name of a file again.
struct ISourceFactory : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISourceFactory, "c16541e1-e3a3-4a8a-b473-add570413170")
    virtual void CreatePreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                                     const kelmediatypes::TickTime& inLength, const kelmediatypes::TickTime& inStart,
                                     const kelmediatypes::FrameRate& inRate,
                                     const kelcore::UTF16String& inIdentity) = 0;

    // Takes up the file of an earlier preview; empty when it is missing or damaged. The path was read from a project,
    // so it may name any file: open none but your own previews.
    virtual void OpenPreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                                   const kelmediatypes::TickTime& inLength, const kelmediatypes::FrameRate& inRate,
                                   const kelcore::UTF16String& inIdentity, const kelcore::UTF16String& inPath) = 0;
};
using ISourceFactoryRef = ORX::InterfaceRef<ISourceFactory>;

} // namespace Deprecated
} // namespace BE
