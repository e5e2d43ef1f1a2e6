#include "Sequence/Query/AddQuery.h"

#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Host/SequenceReference.h"
#include "BE/Media/IMedia.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/FeedbackGroup.h"
#include "Sequence/FeedbackTrackItem.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/Query/FrameFit.h"

namespace BE {

using kelcore::utility::Guid;
using kelmediatypes::kTime_Zero, kelmediatypes::TickTime;

namespace {

// A sequence that has been searched for one clip is not searched again for the next.
SequenceResult CheckNesting(const SequenceRef& inSequence, const IContentRef& inContent, ISequence::Visited& ioVisited)
{
    if (const ISequenceContentRef content{inContent}) {
        const ISequenceRef nested = content->GetSequence();
        if (nested->ContainsSequence(inSequence, ioVisited)) return kSequenceResult_RecursiveNesting;
        const bool has16Channels = nested->GetAudioChannelType() == MF::kAudioChannelType_16;
        return has16Channels ? kSequenceResult_InvalidSelection : kSequenceResult_Ok;
    }
    const Deprecated::IMediaRef media = IMediaContentRef(inContent)->GetMedia();
    const ISequenceReferenceRef source(media ? media->GetMediaInfo() : nullptr);
    return source && source->RefersToSequence(inSequence->GetUniqueID()) ? kSequenceResult_RecursiveNesting
                                                                         : kSequenceResult_Ok;
}

SequenceResult CheckNesting(const SequenceRef& inSequence, const TrackItemGroup& inSelection)
{
    ISequence::Visited visited;
    for (const ITrackItemRef& item : inSelection.GetTrackItems()) {
        const ClipTrackItemRef clip(item);
        if (!clip) continue;
        const SequenceResult result = CheckNesting(inSequence, clip->GetClip()->GetContent(), visited);
        if (result != kSequenceResult_Ok) return result;
    }
    return kSequenceResult_Ok;
}

// An insert also pushes the tracks of the media type that it does not bring.
bool IsTooLong(const Sequence& inSequence, const TrackItemGroup& inSelection, const TickTime& inOffset, bool inInsert)
{
    if (inSelection.GetEnd() + inOffset > kMaxSequenceTime) return true;
    const TickTime growth = inInsert ? inSelection.GetEnd() - inSelection.GetStart() : kTime_Zero;
    for (const auto& [mediaType, trackGroup] : inSequence.GetTrackGroups())
        if ((inInsert || inSelection.ContainsMediaType(mediaType)) && trackGroup->GetEnd() + growth > kMaxSequenceTime)
            return true;
    return false;
}

// A move keeps what is too short as it is.
FeedbackTrackItemRef ShowFitted(const ITrackItemRef& inItem, const FrameFit& inFit)
{
    const TickTime start = inFit.Fit(inItem->GetStart()), end = inFit.FitEnd(*inItem);
    const FeedbackTrackItemRef copy = FeedbackTrackItem::CreateFromItem(inItem);
    if (end <= start) return copy;
    copy->SetStart(start);
    copy->SetEnd(end);
    copy->SetInPoint(inFit.FitInPoint(*inItem, copy->GetInPoint()));
    copy->SetOutPoint(copy->GetInPoint() + end - start);
    copy->SetAlignment(inFit.Fit(inItem->GetStart() + copy->GetAlignment()) - start);
    return copy;
}

ITrackItemGroupRef ShowLanding(const TrackItemGroup& inSelection, const FrameFit& inFit, const TickTime& inOffset,
                               const TrackIndexMap& inTracks)
{
    const FeedbackGroupRef feedback = FeedbackGroup::Create();
    for (const ITrackItemRef& item : inSelection.GetTrackItems()) {
        const FeedbackTrackItemRef copy = ShowFitted(item, inFit);
        copy->Shift(inOffset);
        copy->SetTrackIndex(inTracks.at(TrackItemInfo(item)));
        // An item may be selected twice, and a sliver lies under the next clip.
        if (const ITrackItemRef covered = feedback->FindItem(copy)) feedback->RemoveItem(covered);
        feedback->AddItem(copy);
    }
    return feedback;
}

} // namespace

TickTime AlignStartOffset(const SequenceRef& inSequence, const TrackItemGroup& inSelection, const TickTime& inOffset,
                          const Guid& inMediaType)
{
    KEL_REQUIRE_AS(inSelection.GetItemCount() > 0, "srcGroupImpl->GetItemCount() > 0");
    const TickTime start = inSelection.GetStart();
    if (!inSelection.ContainsMediaType(kMediaType_Video)) return AlignOffset(inSequence, start, inOffset, inMediaType);
    if (inSelection.GetFirstTrackItem()->GetMediaType() == kMediaType_Video)
        return AlignOffset(inSequence, start, inOffset, kMediaType_Video);
    return std::max(RoundTimeToMediaFrame(inSequence, inOffset, kMediaType_Video),
                    AlignTimeToMediaFrame(inSequence, -start, kMediaType_Video));
}

TickTime AlignAddOffset(const SequenceRef& inSequence, const TrackItemGroup& inSelection, const TickTime& inOffset,
                        const Guid& inMediaType)
{
    return ArePicturesOnFrames(inSequence, inSelection)
               ? AlignStartOffset(inSequence, inSelection, inOffset, inMediaType)
               : AlignOffset(inSequence, inSelection.GetStart(), inOffset, kMediaType_Video);
}

TrackIndexMap MapTracks(const SequenceRef& inSequence, const TrackItemSelectionRef& inSelection,
                        const Guid& inMediaType, ORX::SInt64 inTrackOffset)
{
    TrackIndexMap tracks;
    if (!inSelection->ContainsMediaType(inMediaType)) return tracks;
    const ORX::SInt64 offset = std::max(inTrackOffset, -ORX::SInt64(inSelection->GetMinTrackIndex(inMediaType)));
    inSequence->GetTrackGroup(inMediaType)->MapSelectionTracks(inSelection, ISequenceRef(inSequence), offset, tracks);
    return tracks;
}

SequenceResult SequenceEditor::QueryAddItems(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                             ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset,
                                             bool inInsert, bool, const Guid& inMediaType, bool inCheckNesting,
                                             ORX::ORXUnknownRef*, ITrackItemGroupRef* outFeedback)
{
    KEL_REQUIRE(inSelection != NULL);
    const TrackItemSelectionRef selection(inSelection);
    KEL_REQUIRE_AS(selection != NULL, "srcGroupImpl != NULL");
    if (selection->GetItemCount() == 0) return kSequenceResult_InvalidSelection;

    const SequenceRef sequence = GetSequence();
    const SequenceResult nesting = inCheckNesting ? CheckNesting(sequence, *selection) : kSequenceResult_Ok;
    if (nesting != kSequenceResult_Ok) return nesting;
    for (const Guid& mediaType : {kMediaType_Video, kMediaType_Audio})
        if (!sequence->GetTrackGroup(mediaType) && selection->ContainsMediaType(mediaType))
            return kSequenceResult_TracksMissing;
    const Time offset = AlignAddOffset(sequence, *selection, inOffset, inMediaType);
    if (IsTooLong(*sequence, *selection, offset, inInsert)) return kSequenceResult_TooLong;

    // What is rounded away has no say in the tracks of the others.
    const FrameFit fit(sequence, *selection, inMediaType, selection->GetAttachedItemCount() > 0);
    const auto landing = ORX::NewInstance<TrackItemSelection>();
    landing->AddItems(selection->GetItemsIf([&](const ITrackItemRef& item) { return !fit.LeavesOut(*item); }));
    if (landing->GetItemCount() == 0) return kSequenceResult_NoRoom;

    if (outFeedback) {
        TrackIndexMap tracks = MapTracks(sequence, landing, kMediaType_Video, inVideoTrackOffset);
        tracks.merge(MapTracks(sequence, landing, kMediaType_Audio, inAudioTrackOffset));
        *outFeedback = ShowLanding(*landing, fit, offset, tracks);
    }
    return kSequenceResult_Ok;
}

SequenceResult SequenceEditor::QueryMoveItems(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                              ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset,
                                              bool inInsert, bool inInsertAtFirstItem, const Guid& inMediaType,
                                              bool inCheckNesting, ORX::ORXUnknownRef* outUnused,
                                              ITrackItemGroupRef* outFeedback)
{
    return QueryAddItems(inSelection, inOffset, inVideoTrackOffset, inAudioTrackOffset, inInsert, inInsertAtFirstItem,
                         inMediaType, inCheckNesting, outUnused, outFeedback);
}

} // namespace BE
