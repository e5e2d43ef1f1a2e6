#pragma once
#include "BE/Host/AudioPreview.h"

// The source factory. When sound is too costly to play live, the engine asks for a file of it. It remembers what the
// file stands for, and has it deleted when no saved project needs it.
class PreviewFactory final : public BE::Deprecated::ISourceFactory {
    ORX_OBJECT(PreviewFactory, BE::Deprecated::ISourceFactory)
public:
    using Time = kelmediatypes::TickTime;

    // It writes into the folder of a project. It also opens what lies in the folders beside that one, because a save
    // under another name gives the project another folder. Anything else it refuses: a stranger's project could name
    // any file.
    explicit PreviewFactory(const kelcore::UTF16String& inFolder) : mFolder(inFolder) {}

    void CreatePreviewSource(BE::IAudioPreviewSourceRef& outSource, const BE::IAudioRenderableRef& inRenderable,
                             const Time& inLength, const Time& inStart, const kelmediatypes::FrameRate&,
                             const kelcore::UTF16String&) override;
    void OpenPreviewSource(BE::IAudioPreviewSourceRef& outSource, const BE::IAudioRenderableRef&, const Time& inLength,
                           const kelmediatypes::FrameRate&, const kelcore::UTF16String&,
                           const kelcore::UTF16String& inPath) override;

private:
    const kelcore::UTF16String mFolder; // ends with a separator
};

// The folder for previews of sound of the project at the path. The folder of the project has to exist.
kelcore::UTF16String GetPreviewFolder(const kelcore::UTF16String& inProjectPath);
