#include "SoundPreviews.h"

#include "BE/Backend.h"
#include "BE/Core/IPreferences.h"
#include "Expect.h"
#include "Mixer.h"

using kelcore::UTF16String;
using namespace BE;

// The engine deletes the previews of earlier days only where it expects them.
UTF16String GetPreviewFolder(const UTF16String& inProjectPath)
{
    const IPreferencesRef preferences = GetBackend()->GetPreferences();
    preferences->SetProjectPath(inProjectPath);
    UTF16String folder;
    ExpectSuccess(preferences->GetScratchDiskPath(kScratchDiskFolder_PreviewAudio, folder), "a folder for previews");
    return folder;
}

ORX::UInt32 RenderPreviews(const ISequenceRef& inSequence, const IRenderProgressRef& inProgress, PreviewMode inMode)
{
    const IAudioRenderableRef mix = MixOf(inSequence);
    NestedSequences nested;
    CountedSequences counted;
    mix->GatherSequenceReferences(nested);
    const ORX::UInt32 count = mix->CountPendingPreviews(inMode, nested, counted);
    mix->RenderPendingPreviews(inMode, nested, inProgress);
    return count;
}
