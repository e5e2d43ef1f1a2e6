#include "Speed.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "BE/Marker/IMarkers.h"
#include "RippleWithAll.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// The markers of a shot stay on their pictures when it lasts longer or shorter.
IActionRef StretchMarkers(const ISequenceRef& inSequence, const ITrackItemRef& inPicture, double inRatio)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    std::vector<IMarkerRef> all;
    markers->GetMarkers(all);
    if (inRatio > 1) std::ranges::reverse(all); // no two may ever begin at the same time
    const ICompoundActionRef moves = CreateCompoundAction();
    for (const IMarkerRef& marker : all) {
        const TickTime offset = marker->GetTime() - inPicture->GetStart();
        if (offset >= 0_s && offset < inPicture->GetDuration())
            moves->AddAction(markers->CreateMoveMarkerAction(marker, inPicture->GetStart() + offset * inRatio));
    }
    return IActionRef(moves);
}

} // namespace

void ChangeSpeed(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemRef& inPicture, double inSpeed)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef shot = editor->CopyEditableSelection(SelectShot(inSequence, inPicture));
    const double ratio = ClipOf(inPicture)->GetPlaybackSpeed() / inSpeed;
    TickTime length = inPicture->GetDuration() * ratio;
    length.AlignToFrame(inSequence->GetVideoFrameRate());

    const ICompoundActionRef change = CreateCompoundAction();
    change->AddAction(editor->CreateTrimAction(shot, kSequenceTrimType_Tail, length - inPicture->GetDuration(),
                                               TrimOptions{.ripple = true}));
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        change->AddAction(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(inSpeed));
        const TickTime lead = inPicture->GetStart() - item->GetStart();
        if (lead == 0_s) continue;
        const ITrackItemSelectionRef sound = TrackItemSelectionFactory::CreateSelection();
        sound->AddItem(item);
        change->AddAction(editor->CreateSlipAction(sound, lead * (1 - ratio))); // back in step with the picture
    }

    // The ripple takes along the markers after the shot, and removes those in the piece by which it gets shorter. So
    // the markers of the shot leave that piece before, or enter the new one afterwards.
    const IActionRef ripple = CreateAction(RippleWithAll{inSequence, IActionRef(change), inPicture->GetEnd()});
    const IActionRef markers = StretchMarkers(inSequence, inPicture, ratio);
    const ICompoundActionRef edit = CreateCompoundAction();
    edit->AddAction(ratio < 1 ? markers : ripple);
    edit->AddAction(ratio < 1 ? ripple : markers);
    ioDocument.Do(IActionRef(edit));
}
