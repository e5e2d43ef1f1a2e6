#include "Layers.h"

#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

void MoveClips(ITransaction& transaction, const ISequenceRef& inSequence, const IClipTrackRef& inFrom,
               const IClipTrackRef& inTo)
{
    IClipTrack::ItemList items;
    inFrom->GetItems(kTrackItemType_Clip, items);
    const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& item : items)
        if (item->GetType() != kTrackItemType_Empty) clips->AddItem(item);
    if (ITrackItemGroupRef(clips)->GetItemCount() == 0) return;
    const ISequenceEditorRef editor(inSequence);
    const auto distance = ORX::SInt64(ITrackRef(inTo)->GetIndex()) - ORX::SInt64(ITrackRef(inFrom)->GetIndex());
    transaction.AddAction(editor->CreateMoveItemsAction(editor->CopyExpandedSelection(clips), kTime_Zero, distance, 0,
                                                        /*insert*/ false, false, false, false, kMediaType_Video));
}

} // namespace

// No call changes the order of tracks, and one that leaves loses its clips. So these wait on a track of their own.
void MoveLayer::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const IClipTrackRef layer = mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(mFrom);
    Expect(!ITrackRef(layer)->IsLocked(), "a layer that is not locked");
    const IClipTrackRef helper = TrackFactory::CreateVideoClipTrack(mSequence->GetVideoFrameRate());
    transaction.AddAction(editor->CreateAppendClipTrackAction(helper));
    MoveClips(transaction, mSequence, layer, helper);
    transaction.AddAction(editor->CreateRemoveClipTrackAction(kMediaType_Video, mFrom));
    transaction.AddAction(editor->CreateInsertClipTrackAction(layer, mTo));
    MoveClips(transaction, mSequence, helper, layer);
    transaction.AddAction(editor->CreateRemoveClipTrackAction(kMediaType_Video, ITrackRef(helper)->GetIndex()));
}
