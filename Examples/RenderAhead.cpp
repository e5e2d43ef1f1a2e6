#include "RenderAhead.h"

#include "BE/Audio/IAudioFileWriter.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "MF/Cutlist.h"
#include "ORX/Files.h"
#include "Recipes/Expect.h"
#include "Sound.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace Recipes;
using kelmediatypes::TickTime;

namespace {

// Stands for a renderer that draws into a file. No file has had this name: backups, and edits that may be undone, still
// name the older files, and would play whatever lies there now.
UTF16String DrawFile(const Document& inDocument, const TickTime& inLength)
{
    inDocument.UseOwnFolders();
    UTF16String folder;
    ExpectSuccess(GetBackend()->GetPreferences()->GetScratchDiskPath(kScratchDiskFolder_PreviewVideo, folder),
                  "a folder for pictures");
    const UTF16String path = folder + Guid::CreateUnique().AsString() + u".wav";
    AR::AudioBuffer silence;
    silence.Init(kChannelCount, inLength.ToFrame32(kAudioRate));
    const IAudioFileWriterRef file = AudioFileFactory::CreateAudioFileWriter(path, kChannelCount, kAudioRate);
    Expect(file && file->Write(silence), "a file of pictures");
    return path;
}

bool HasRender(MF::IRenderableCutlist& inCutlist, const MF::CutlistSegment& inSegment)
{
    const MF::IPreviewRenderableRef render(inCutlist.GetSegmentRenderable(inSegment.id));
    return render && render->GetPreviewMedia();
}

bool FindSegment(MF::IRenderableCutlist& inCutlist, const Guid& inID, MF::CutlistSegment& outSegment)
{
    for (ORX::UInt32 i = 0; ORX::ResultSucceeded(inCutlist.GetSegment(i, outSegment)); ++i)
        if (outSegment.id == inID) return true;
    return false;
}

// Drawing takes its time, and the user goes on editing. What was drawn can be seen at another time now, with the same
// ID. Where the ID is gone, nobody needs the file. A real renderer has read what it draws together with the ID.
bool RenderSegment(const Document& inDocument, const ITrackGroupRef& inTracks, const MF::CutlistSegment& inSegment)
{
    const UTF16String path = DrawFile(inDocument, inSegment.end - inSegment.start);
    const auto cutlist = MF::IRenderableCutlistProviderRef(inTracks)->GetRenderableCutlist(true);
    MF::CutlistSegment now;
    if (!cutlist || !FindSegment(*cutlist, inSegment.id, now)) {
        ORX::File::Delete(path);
        return false;
    }
    IVideoTrackGroupRef(inTracks)->AddPreviewMedia(now.start, now.end, MakeMedia(path));
    return true;
}

} // namespace

int RenderPictures(const Document& inDocument, const ISequenceRef& inSequence)
{
    const ITrackGroupRef tracks = inSequence->GetTrackGroup(kMediaType_Video);
    const auto cutlist = MF::IRenderableCutlistProviderRef(tracks)->GetRenderableCutlistWithPreviews(true);
    Expect(bool(cutlist), "a cut list");
    int count = 0;
    MF::CutlistSegment segment;
    for (ORX::UInt32 i = 0; ORX::ResultSucceeded(cutlist->GetSegment(i, segment)); ++i)
        if (!HasRender(*cutlist, segment)) count += RenderSegment(inDocument, tracks, segment);
    if (count > 0) inDocument.GetProject()->SetDirty(); // or nobody asks the user to save them
    return count;
}
