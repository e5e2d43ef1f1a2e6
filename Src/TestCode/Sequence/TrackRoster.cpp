/*
 * Checks that lists of tracks keep their order and indexes through appending, inserting, removing,
 * undo and redo. The three checks are written against virtual methods, which the two rosters
 * fulfil with actions for clip tracks and for submixes. Each check expects a roster without tracks
 * and leaves some behind, so each needs a new roster. The edits under test run on an executor that
 * the check creates for itself.
 */
#include "TestCode/Sequence/TrackRoster.h"

#include "BE/Sequence/TrackFactory.h"
#include "ORX/UnitTesting.h"
#include "TestCode/TestExecutor.h"
#include "TestCode/Throws.h"

namespace BE::SequenceTestUtils {

TrackRoster::TrackRoster(const Guid& inMediaType)
    : mSequence(CreateSequence()), mGroup(mSequence->GetTrackGroup(inMediaType))
{}

auto TrackRoster::AppendNew(int inCount) const -> Tracks
{
    Tracks tracks;
    // These edits do not go through a check's executor, so its undo reaches only the edits of the
    // check itself.
    for (int i = 0; i < inCount; ++i) Execute(Append(tracks.emplace_back(Make())));
    return tracks;
}

bool TrackRoster::Holds(const Tracks& inTracks) const
{
    // Equal counts keep the loop within both lists. In it, a track has to be the very same object
    // and know its position.
    if (GetCount() != inTracks.size()) return false;
    for (std::size_t i = 0; i < inTracks.size(); ++i)
        if (Get(i) != inTracks[i] || inTracks[i]->GetIndex() != i) return false;
    return true;
}

void TrackRoster::CheckAppending() const
{
    const IExecutorRef executor = CreateTestExecutor();
    const ITrackRef first = Make(), second = Make();
    ORX_CHECK(Holds({}) && mGroup->GetEnd() == kelmediatypes::kTime_Zero);
    executor->ExecuteAction(Append(first));
    ORX_CHECK(Holds({first}));
    executor->ExecuteAction(Append(second));
    ORX_CHECK(Holds({first, second}));
    executor->Undo();
    ORX_CHECK(Holds({first}));
    executor->Undo();
    ORX_CHECK(Holds({}));
    executor->Redo();
    ORX_CHECK(Holds({first}));
    executor->Redo();
    ORX_CHECK(Holds({first, second}));
}

void TrackRoster::CheckInserting() const
{
    const IExecutorRef executor = CreateTestExecutor();
    const Tracks old = AppendNew(5);
    const ITrackRef added = Make();
    executor->ExecuteAction(Insert(added, 3));
    ORX_CHECK(Holds({old[0], old[1], old[2], added, old[3], old[4]}));
    executor->Undo();
    ORX_CHECK(Holds(old));
    // 5 is the count of tracks after the undo, so the new one goes behind the last.
    executor->ExecuteAction(Insert(added, 5));
    ORX_CHECK(Holds({old[0], old[1], old[2], old[3], old[4], added}));
    executor->Undo();
    ORX_CHECK(Holds(old));
    executor->Redo();
    ORX_CHECK(Holds({old[0], old[1], old[2], old[3], old[4], added}));

    // Made outside the lambda: creating the action has to work, and executing it has to throw.
    // With six tracks, 11 is out of range.
    const IActionRef beyondTheEnd = Insert(Make(), 11);
    ORX_CHECK(Throws<exInvalidTrackIndex>([&] { executor->ExecuteAction(beyondTheEnd); }));
}

void TrackRoster::CheckRemoving() const
{
    const IExecutorRef executor = CreateTestExecutor();
    const Tracks old = AppendNew(5);
    executor->ExecuteAction(Remove(3));
    ORX_CHECK(Holds({old[0], old[1], old[2], old[4]}));
    executor->ExecuteAction(Remove(0));
    ORX_CHECK(Holds({old[1], old[2], old[4]}));
    // Indexes count the tracks still there: with old[3] and old[0] gone, 2 is old[4].
    executor->ExecuteAction(Remove(2));
    ORX_CHECK(Holds({old[1], old[2]}));
    executor->Undo(3);
    ORX_CHECK(Holds(old));
    executor->Redo(3);
    ORX_CHECK(Holds({old[1], old[2]}));
    // Two tracks are left, so 5 is out of range. Here the exception may come from creating the
    // action or from executing it.
    ORX_CHECK(Throws<exInvalidTrackIndex>([&] { executor->ExecuteAction(Remove(5)); }));
}

ITrackRef ClipTrackRoster::Make() const
{
    return ITrackRef(CreateClipTrack(mGroup->GetMediaType(), mGroup->GetFrameRate()));
}

IActionRef ClipTrackRoster::Append(const ITrackRef& inTrack) const
{
    return mEditor->CreateAppendClipTrackAction(IClipTrackRef(inTrack));
}

IActionRef ClipTrackRoster::Insert(const ITrackRef& inTrack, ORX::UInt64 inIndex) const
{
    return mEditor->CreateInsertClipTrackAction(IClipTrackRef(inTrack), inIndex);
}

IActionRef ClipTrackRoster::Remove(ORX::UInt64 inIndex) const
{
    return mEditor->CreateRemoveClipTrackAction(mGroup->GetMediaType(), inIndex);
}

ITrackRef SubMixRoster::Make() const
{
    return ITrackRef(TrackFactory::CreateAudioMixTrack(MF::kAudioChannelType_Stereo, mGroup->GetFrameRate(), nullptr));
}

IActionRef SubMixRoster::Append(const ITrackRef& inTrack) const
{
    return mAudio->CreateAppendSubMixTrackAction(IAudioTrackRef(inTrack));
}

IActionRef SubMixRoster::Insert(const ITrackRef& inTrack, ORX::UInt64 inIndex) const
{
    return mAudio->CreateInsertSubMixTrackAction(IAudioTrackRef(inTrack), inIndex);
}

} // namespace BE::SequenceTestUtils
