/*
 * Makes track items for child clips and gathers them in one new selection. Whatever is placed also
 * goes on a pending list, which EndGroup turns into a link or drops, and then empties; Finish does
 * this for the last group and hands out the selection. The points of a clip are aligned before its
 * item takes its times from them.
 */
#include "Sequence/Selection/SelectionBuilder.h"

#include "BE/Sequence/TrackItemFactory.h"

namespace BE {

using kelmediatypes::kTime_Zero;

ClipTrackItemRef SelectionBuilder::CreateItem(const IChildClipRef& inChildClip) const
{
    return ClipTrackItemRef(TrackItemFactory::CreateClipTrackItem(inChildClip, mFrameRate, mSourceFactory, 0));
}

auto SelectionBuilder::PlaceChildClip(const IChildClipRef& inChildClip, const Time& inShift, ORX::UInt64 inTrackIndex)
    -> Time
{
    const ClipTrackItemRef item = CreateItem(inChildClip);
    if (!item) return kTime_Zero;

    const ClipRef clip(inChildClip->GetClip());
    clip->SetInPoint(Align(clip->GetInPoint()));
    if (clip->IsOutPointSet()) {
        // Measured from the in point that was just aligned, so the clip keeps a whole number of
        // frames.
        const Time duration = Align(clip->GetOutPoint() - clip->GetInPoint());
        if (duration <= kTime_Zero) return kTime_Zero;
        clip->SetOutPoint(clip->GetInPoint() + duration);
    } else {
        clip->SetOutPoint(Align(clip->GetCurrentSourceDuration()));
    }
    if (clip->GetDuration() <= kTime_Zero) return kTime_Zero;

    // An in point of 20, a duration of 30 and a shift of 100 give an item from 120 to 150.
    item->SetStart(clip->GetInPoint() + inShift);
    item->SetEnd(item->GetStart() + clip->GetDuration());
    item->SetTrackIndex(inTrackIndex);
    Place(item);
    return item->GetEnd();
}

void SelectionBuilder::PlaceItemSourceRange(const ITrackItemRef& inItem, Time inInPoint, Time inOutPoint)
{
    const IClipTrackItemRef source(inItem);
    const IChildClipRef childClip = source ? source->GetChildClip()->Clone() : nullptr;
    const ClipTrackItemRef item = childClip ? CreateItem(childClip) : nullptr;
    if (!item) return;

    const ClipRef clip(childClip->GetClip());
    clip->SetInPoint(Align(inInPoint));
    clip->SetOutPoint(Align(inOutPoint));
    if (clip->GetDuration() <= kTime_Zero) return;
    item->SetEnd(clip->GetDuration());
    Place(item);
}

void SelectionBuilder::Place(const ITrackItemRef& inItem)
{
    mSelection->AddItem(inItem);
    mPlaced.push_back(inItem);
}

void SelectionBuilder::EndGroup(bool inLink)
{
    // Calls the base by name: the AddLink of the selection would find these items already held and
    // merge the link instead.
    if (inLink && mPlaced.size() >= 2) mSelection->LinkContainer::AddLink(Link::Create(mPlaced));
    mPlaced.clear();
}

ITrackItemSelectionRef SelectionBuilder::Finish(bool inLink)
{
    EndGroup(inLink);
    return mSelection;
}

} // namespace BE
