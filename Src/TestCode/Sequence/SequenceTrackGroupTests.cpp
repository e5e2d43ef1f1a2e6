/*
 * Checks how a track group counts, hands out and lists its clip tracks. The three helpers take a
 * media type, so video and audio go through the same steps. Each helper starts with a roster of
 * its own, which the counts from zero rely on; the scene passed in by the suite is not used.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/TrackRoster.h"
#include "TestCode/Throws.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;

void CheckCount(const Guid& inMediaType)
{
    const ClipTrackRoster tracks(inMediaType);
    ORX_CHECK(tracks.GetCount() == 0);
    tracks.AppendNew(3);
    ORX_CHECK(tracks.GetCount() == 3);
    // A second batch shows that the count is a total, 3 + 2 = 5, and not the size of the last
    // batch.
    tracks.AppendNew(2);
    ORX_CHECK(tracks.GetCount() == 5);
}

void CheckTracks(const Guid& inMediaType)
{
    const ClipTrackRoster tracks(inMediaType);
    ORX_CHECK(tracks.Holds(tracks.AppendNew(3)));
    // With three tracks the valid indices are 0 to 2, so 3 is the first one past the end. The cast
    // of -1 below wraps to the largest unsigned value.
    ORX_CHECK(Throws<exInvalidTrackIndex>([&] { tracks.Get(3); }));
    ORX_CHECK(Throws<exInvalidTrackIndex>([&] { tracks.Get(ORX::UInt64(-1)); }));
}

void CheckList(const Guid& inMediaType)
{
    const ClipTrackRoster tracks(inMediaType);
    ORX_CHECK(tracks.GetGroup()->CopyClipTracks().empty());
    const TrackRoster::Tracks appended = tracks.AppendNew(3);
    const ITrackGroup::ClipTrackList trackList = tracks.GetGroup()->CopyClipTracks();
    // The copied list is put into the roster's own container type so that == can compare length,
    // order and elements at once.
    ORX_CHECK(TrackRoster::Tracks(trackList.begin(), trackList.end()) == appended);
}

} // namespace

ORX::TestSuite* SequenceTrackGroupTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("trackgroup", "SequenceTrackGroupTests", {
        {"GetVideoTrackCount", [](Scene&) { CheckCount(kMediaType_Video); }},
        {"GetAudioTrackCount", [](Scene&) { CheckCount(kMediaType_Audio); }},
        {"GetVideoTrack", [](Scene&) { CheckTracks(kMediaType_Video); }},
        {"GetAudioTrack", [](Scene&) { CheckTracks(kMediaType_Audio); }},
        {"GetVideoTrackList", [](Scene&) { CheckList(kMediaType_Video); }},
        {"GetAudioTrackList", [](Scene&) { CheckList(kMediaType_Audio); }},
    });
    // clang-format on
}

} // namespace BE
