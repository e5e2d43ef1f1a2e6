#include "Sequence/Action/CutActions.h"

#include "KTR/Application.h"
#include "Sequence/Action/Brackets.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/Action/LinkActions.h"
#include "Sequence/Action/RippleActions.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/Query/RippleRoom.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

// One kind of host has the first pieces tied once more, and wants the second ones loose.
Piece GetPieceForTargets()
{
    constexpr std::int32_t kApplicationWithLoosePieces = 4;
    return KTR::GetApplicationType() == kApplicationWithLoosePieces ? Piece::kFirst : Piece::kSecond;
}

void MakeCuts(ITransaction& transaction, const SequenceRef& inSequence, const Cuts& inCuts)
{
    // The user may select a second piece, and undo takes it away.
    transaction.AddAction(inSequence->CreateRemoveUnattachedItemsAction(false, true));
    Sorted(transaction, inSequence, [&] {
        for (const auto& [track, start, end] : inCuts)
            transaction.AddAction(start == end ? track->CreateRazorAction(start) : track->CreateLiftAction(start, end));
    });
}

void WithRelinking(ITransaction& transaction, const SequenceRef& inSequence, const Cuts& inCuts, Piece inPiece,
                   const EditBody& inBody)
{
    const SequenceLinkItemInfosAction relink{inSequence, CollectLinkRegroupingInfo(*inSequence, inCuts, inPiece)};
    const SequenceGroupItemInfosAction regroup{inSequence, CollectGroupRegroupingInfo(*inSequence, inCuts, inPiece)};
    if (inPiece == Piece::kSecond) UnlinkFollowers(transaction, inSequence, inCuts);
    inBody();
    transaction.AddAction(relink);
    transaction.AddAction(regroup);
}

void Razor(ITransaction& transaction, const SequenceRef& inSequence, const Cuts& inCuts, Piece inPiece)
{
    WithRelinking(transaction, inSequence, inCuts, inPiece, [&] { MakeCuts(transaction, inSequence, inCuts); });
}

void Lift(ITransaction& transaction, const SequenceRef& inSequence, const Cuts& inCuts, Piece inPiece)
{
    WithRelinking(transaction, inSequence, inCuts, inPiece, [&] {
        MakeCuts(transaction, inSequence, inCuts);
        transaction.AddAction(GroupRemoveUnattachedAction{inSequence});
        transaction.AddAction(inSequence->CreateRemoveUnattachedItemsAction(true, false));
    });
}

void CloseGap(ITransaction& transaction, const SequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd,
              const ClipTracks& inTracksToSyncLock)
{
    const TickTime offset = ComputeRippleDeleteOffset(*inSequence, inStart, inEnd);
    if (offset == kelmediatypes::kTime_Zero) return;
    WithSyncLock(transaction, inSequence, inTracksToSyncLock,
                 [&] { transaction.AddAction(SequenceRippleAction{inSequence, inStart, offset}); });
}

Cuts CutsAt(const ClipTracks& inTracks, const TickTime& inPosition)
{
    Cuts cuts;
    for (const ClipTrackRef& track : inTracks)
        if (!track->IsLocked()) cuts.push_back({track, inPosition, inPosition});
    return cuts;
}

Cuts CutsOver(const Sequence& inSequence, const ClipTracks& inTracks, const TickTime& inStart, const TickTime& inEnd)
{
    Cuts cuts;
    for (const ClipTrackRef& track : inTracks) {
        const TimeSpan range = RangeOn(inSequence, track->GetMediaType(), inStart, inEnd);
        if (!track->IsLocked()) cuts.push_back({track, range.start, range.end});
    }
    return cuts;
}

Cuts CutsThrough(const SequenceRef& inSequence, const Link& inLink, const TickTime& inPosition)
{
    Cuts cuts;
    for (const ITrackItemRef& item : inLink.GetTrackItems()) {
        const bool isVideo = item->GetMediaType() == kMediaType_Video;
        const TickTime position =
            isVideo ? RoundTimeToMediaFrame(inSequence, inPosition, kMediaType_Video) : inPosition;
        const ClipTrackRef track = inSequence->GetTrackOf(TrackItemInfo(item));
        if (!track->IsLocked() && item->GetStart() < position && position < item->GetEnd())
            cuts.push_back({track, position, position});
    }
    return cuts;
}

} // namespace

TickTime GetCutPosition(const SequenceRef& inSequence, const TickTime& inPosition)
{
    return RoundTimeToMediaFrame(inSequence, inPosition, GetEditGrid(*inSequence));
}

void SequenceRazorAction::Commit(ITransaction& transaction) const
{
    const Cuts cuts = CutsAt(GetUnlockedTracks(*mSequence, mTrackTargets), GetCutPosition(mSequence, mPosition));
    Razor(transaction, mSequence, cuts, GetPieceForTargets());
}

void SequenceRazorTrackAction::Commit(ITransaction& transaction) const
{
    const ClipTrackRef track = GetTrack(*mSequence, mMediaType, mTrackIndex);
    const ClipTrackItemRef clip = track->FindClipAt(mPosition);
    const LinkRef link = mRazorLinkedItems && clip ? mSequence->FindLink(clip, true) : nullptr;
    const Cuts cuts = link ? CutsThrough(mSequence, *link, mPosition) : CutsAt({track}, mPosition);
    Razor(transaction, mSequence, cuts, Piece::kSecond);
}

void SequenceRazorTrackGroupAction::Commit(ITransaction& transaction) const
{
    ClipTracks tracks;
    for (const IClipTrackRef& track : mSequence->GetTrackGroup(mMediaType)->GetClipTracks()) tracks.emplace_back(track);
    MakeCuts(transaction, mSequence, CutsAt(tracks, mPosition));
}

void SequenceLiftAction::Commit(ITransaction& transaction) const
{
    const Cuts cuts = CutsOver(*mSequence, GetUnlockedTracks(*mSequence, mTrackTargets), mStart, mEnd);
    Lift(transaction, mSequence, cuts, GetPieceForTargets());
}

Cuts SequenceLiftAVTracksAction::GetCuts() const
{
    const ClipTracks tracks{GetTrack(*mSequence, kMediaType_Video, mVideoTrackIndex),
                            GetTrack(*mSequence, kMediaType_Audio, mAudioTrackIndex)};
    return CutsOver(*mSequence, tracks, mStart, mEnd);
}

void SequenceLiftAVTracksAction::Commit(ITransaction& transaction) const
{
    if (const Cuts cuts = GetCuts(); !cuts.empty()) Lift(transaction, mSequence, cuts, Piece::kSecond);
}

void SequenceLiftTrackAction::Commit(ITransaction& transaction) const
{
    const ClipTrackRef track = GetTrack(*mSequence, mMediaType, mTrackIndex);
    if (!track->IsLocked()) Lift(transaction, mSequence, {{track, mStart, mEnd}}, Piece::kSecond);
}

void SequenceExtractAction::Commit(ITransaction& transaction) const
{
    SequenceLiftAction::Commit(transaction);
    CloseGap(transaction, mSequence, mStart, mEnd, GetUnlockedTracks(*mSequence, mTrackTargets));
}

void SequenceExtractAVTracksAction::Commit(ITransaction& transaction) const
{
    if (GetCuts().empty()) return;
    SequenceLiftAVTracksAction::Commit(transaction);
    CloseGap(transaction, mSequence, mStart, mEnd, {});
}

void SequenceExtractTrackAction::Commit(ITransaction& transaction) const
{
    const ClipTrackRef track = GetTrack(*mSequence, mMediaType, mTrackIndex);
    if (track->IsLocked()) return;
    SequenceLiftTrackAction::Commit(transaction);
    CloseGap(transaction, mSequence, mStart, mEnd, {track});
}

} // namespace BE
