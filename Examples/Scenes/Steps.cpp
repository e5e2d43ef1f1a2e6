#include "Steps.h"

#include "BE/Content/ISequenceContent.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "Recipes/Clips.h"
#include "Recipes/Effects.h"
#include "Recipes/Expect.h"
#include "Recipes/SourceTimes.h"
#include "Takes.h"

using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

Shots ImportShots(Document& ioDocument, const kelcore::UTF16String& inFolder)
{
    const auto import = [&](const Take& take) { return ioDocument.Import(inFolder + take.fileName); };
    return {import(kInterview), import(kStreet), import(kHarbour)};
}

ITrackItemRef ClipAt(const ISequenceRef& inSequence, const kelcore::utility::Guid& inMediaType, const TickTime& inTime)
{
    return inSequence->GetTrackGroup(inMediaType)->GetClipTrack(0)->GetItemAt(kTrackItemType_Clip, inTime);
}

void ExpectTimeLine(const Document& inDocument, const ISequenceRef& inSequence, const std::string& inExpected)
{
    const std::string& timeLine = inDocument.GetWindow().timeLines.at(inSequence->GetID());
    Expect(timeLine == inExpected, "this time line:\n" + inExpected + "not\n" + timeLine);
}

void ExpectRefusal(const Document& inDocument, const std::function<void()>& inEdit)
{
    const std::string text = GetText(inDocument);
    bool isRefused = false;
    try {
        inEdit();
    } catch (const std::runtime_error&) {
        isRefused = true;
    }
    Expect(isRefused && GetText(inDocument) == text, "a refusal that changes nothing");
}

std::string GetText(const Document& inDocument)
{
    std::string text;
    ExpectSuccess(inDocument.GetProject()->SaveToString(/*progress*/ nullptr, text), "the project as text");
    return text;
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

IActionRef AddNote(const ISequenceRef& inSequence, const TickTime& inTime, const kelcore::UTF16String& inText)
{
    return IMarkerOwnerRef(inSequence)
        ->GetMarkers()
        ->CreateAddMarkerAction(
            MarkerFactory::CreateMarker(u"Note", inTime, kTime_Zero, 1.0, inSequence->GetEnd(), inText));
}

IComponentParamRef OpacityOf(const ITrackItemRef& inClip) { return EffectsOf(inClip)[0]->GetParam(0); }
