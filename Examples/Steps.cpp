#include "Steps.h"

#include <algorithm>
#include <iostream>

#include "BE/Content/ISequenceContent.h"
#include "Engine.h"
#include "Expect.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

void Show(const Document& inDocument, const ISequenceRef& inSequence, const char* inStep, const std::string& inExpected)
{
    const std::string& timeLine = inDocument.GetWindow().timeLines.at(inSequence->GetName());
    std::cout << inStep << '\n' << timeLine << '\n';
    Expect(timeLine == inExpected, "this time line:\n" + inExpected);
}

ITrackItemRef ClipAt(const ISequenceRef& inSequence, const Guid& inMediaType, const TickTime& inTime)
{
    return inSequence->GetTrackGroup(inMediaType)->GetClipTrack(0)->GetItemAt(kTrackItemType_Clip, inTime);
}

std::string WhatIsSeen(const ISequenceRef& inSequence, const TickTime& inTime, int inTrack)
{
    const ITrackItemRef item =
        inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(inTrack)->GetItemAt(kTrackItemType_Clip, inTime);
    if (item->GetType() == kTrackItemType_Empty) return "Nothing";
    const IChildClipRef shot = IClipTrackItemRef(item)->GetChildClip();
    constexpr TickTime kTick = TickTime::TicksToTime(1);
    TickTime time = shot->GetClip()->GetTimeTransform()->MapTime(inTime - item->GetStart(), false);
    if (shot->GetClip()->GetPlayBackwards()) time -= kTick; // it was the end of the picture
    if (const ISequenceContentRef scene{shot->GetClip()->GetContent()}) {
        // What a speed curve holds can lie outside the scene, and so can what a transition shows of it.
        const TickTime last = scene->GetSequence()->GetEnd() - kTick;
        return WhatIsSeen(scene->GetSequence(), std::max(0_s, std::min(time, last)),
                          scene->IsMulticam() ? scene->GetSelectedTrackIndex() : 0);
    }
    return ORX::MakeStdString(shot->GetName()) + " " + std::to_string(int(time.ToSeconds()));
}

// Every edit goes this way: ask whether it can be made, have the action made, execute it.
void Place(Document& ioDocument, const ISequenceRef& inSequence, Edit inEdit, const ITrackItemSelectionRef& inPiece,
           const TickTime& inTime, int inTrack)
{
    const ISequenceEditorRef editor(inSequence);
    const bool inserts = inEdit == Edit::kInsert;
    const SequenceResult answer =
        editor->QueryAddItems(inPiece, inTime, inTrack, inTrack, inserts, false, kMediaType_Video,
                              /*check nesting*/ true, nullptr, nullptr);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    ioDocument.Do(editor->CreateAddItemsActionWithoutTargets(inPiece, inTime, inTrack, inTrack, inserts, false, false,
                                                             kMediaType_Video));
}

IAudioRenderableRef MixOf(const ISequenceRef& inSequence)
{
    return IAudioRenderableRef(inSequence->GetTrackGroup(kMediaType_Audio));
}

// The engine deletes the previews of earlier days only where it expects them.
UTF16String GetPreviewFolder(const UTF16String& inProjectPath)
{
    const IPreferencesRef preferences = GetBackend()->GetPreferences();
    preferences->SetProjectPath(inProjectPath);
    UTF16String folder;
    ExpectSuccess(preferences->GetScratchDiskPath(kScratchDiskFolder_PreviewAudio, folder), "a folder for previews");
    return folder;
}

ORX::UInt32 RenderPreviews(const ISequenceRef& inSequence)
{
    const IAudioRenderableRef mix = MixOf(inSequence);
    NestedSequences nested;
    CountedSequences counted;
    mix->GatherSequenceReferences(nested);
    const ORX::UInt32 count = mix->CountPendingPreviews(kPreviewMode_All, nested, counted);
    mix->RenderPendingPreviews(kPreviewMode_All, nested, /*progress*/ nullptr);
    Engine::DeliverMessages();
    return count;
}
