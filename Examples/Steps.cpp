#include "Steps.h"

#include <iostream>

#include "BE/Content/ISequenceContent.h"
#include "Recipes/Clips.h"
#include "Recipes/Expect.h"

using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

void Show(const Document& inDocument, const ISequenceRef& inSequence, const char* inStep, const std::string& inExpected)
{
    const std::string& timeLine = inDocument.GetWindow().timeLines.at(inSequence->GetID());
    std::cout << inStep << '\n' << timeLine << '\n';
    Expect(timeLine == inExpected, "this time line:\n" + inExpected);
}

std::string WhatIsSeen(const ISequenceRef& inSequence, const TickTime& inTime, int inTrack)
{
    const ITrackGroupRef tracks = inSequence->GetTrackGroup(kMediaType_Video);
    if (std::size_t(inTrack) >= tracks->GetClipTrackCount()) return "Nothing"; // the chosen camera was deleted
    const ITrackItemRef item = tracks->GetClipTrack(inTrack)->GetItemAt(kTrackItemType_Clip, inTime);
    if (item->GetType() == kTrackItemType_Empty) return "Nothing";
    const IChildClipRef shot = IClipTrackItemRef(item)->GetChildClip();
    const TickTime time = GetSourceTime(IClipTrackItemRef(item), inTime);
    if (const ISequenceContentRef scene{shot->GetClip()->GetContent()})
        return WhatIsSeen(scene->GetSequence(), time, scene->IsMulticam() ? scene->GetSelectedTrackIndex() : 0);
    return ORX::MakeStdString(shot->GetName()) + " " + std::to_string(int(time.ToSeconds()));
}
