/*
 * Stands in for the maker of cutlists: it divides a track or track group into stretches of time
 * and gives each an ID hashed from what is seen there. Update does the work for the factory's
 * methods, rebuilding one range and keeping the old segments around it. The cutlist that comes out
 * answers by index, by time or by segment ID, and may carry previews. The factory also records the
 * ranges and previews it was asked for and returns a result that can be set beforehand.
 */
#include "Support/TestCutlists.h"

#include <set>

#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Media/IMedia.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackGroup.h"
#include "BE/Sequence/IVideoTransitionTrackItem.h"
#include "BE/Video/ImportedVideoSegmentNode.h"
#include "ORX/Hash.h"
#include "Sequence/ClipTrack.h"
#include "Video/PreviewID.h"

namespace BE::Test {

using kelcore::utility::Guid;
using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;

namespace {

// Mix takes the raw bytes of its values in the order given, so it suits plain values without
// padding or pointers. A count of zero later tells that nothing was mixed in.
struct Hash : ORX::MixHash {
    template <class... Values> void Mix(const Values&... inValues) { (Add(&inValues, sizeof inValues), ...); }
    Guid ToGuid() const { return HashValueToGuid(*this); }
};

// What a segment without a preview renders to; it carries nothing but the flags.
class Segment : public MF::ISegmentRenderable {
    ORX_OBJECT(Segment, MF::ISegmentRenderable)
public:
    explicit Segment(std::uint32_t inFlags) : mFlags(inFlags) {}
    std::uint32_t GetFlags() override { return mFlags; }

private:
    const std::uint32_t mFlags;
};

// What a segment with a preview renders to; it holds on to the media of the preview.
class PreviewSegment final : public MF::ISegmentRenderable, public MF::IPreviewRenderable {
    ORX_OBJECT(PreviewSegment, MF::ISegmentRenderable, MF::IPreviewRenderable)
public:
    explicit PreviewSegment(const ORX::ORXUnknownRef& inMedia) : mMedia(inMedia) {}
    std::uint32_t GetFlags() override { return 0; }
    ORX::ORXUnknownRef GetPreviewMedia() override { return mMedia; }

private:
    const ORX::ORXUnknownRef mMedia;
};

// A plug-in that is missing draws nothing.
std::ptrdiff_t CountEffects(const ClipTrackItem& inItem)
{
    std::vector<IComponentRef> effects;
    inItem.GetComponentChain()->GetComponents(effects);
    return std::ranges::count(effects, false, [](const IComponentRef& effect) { return effect->IsOffline(); });
}

// Adds what decides the look of one clip. No clip adds nothing, which is how a gap stays empty.
void MixClip(Hash& ioHash, const ClipTrackItemRef& inItem)
{
    if (!inItem) return;
    const IClipRef clip = inItem->GetClip();
    // The difference says where the zero of the media falls on the track: a clip at 10 with an in
    // point of 4 gives 6, and so does its second half, at 12 with 6, after a cut.
    ioHash.Mix(inItem->GetStart() - clip->GetInPoint(), clip->GetPlaybackSpeed(), inItem->IsMuted(),
               CountEffects(*inItem));
    // A nested sequence counts by the ID of its own cutlist, so a change inside it changes the
    // hash out here too.
    if (const ISequenceContentRef nested{clip->GetContent()}) {
        const MF::IRenderableCutlistProviderRef group(nested->GetSequence()->GetTrackGroup(kMediaType_Video));
        if (const auto cutlist = group->GetRenderableCutlist(true)) ioHash.Mix(cutlist->GetID());
    } else {
        // Other clips count by the hash of a picture node made from their media and their in and
        // out points.
        const ImportedVideoSegmentNode picture(IMediaContentRef(clip->GetContent())->GetMedia(), 0, clip->GetInPoint(),
                                               clip->GetOutPoint(), false, 0, false, false, false, false, false, false,
                                               1);
        ORX::HashValue hash;
        picture.Hash(hash);
        ioHash.Mix(hash);
    }
}

// Goes through the tracks in order, so the same clips stacked differently give another hash. Muted
// tracks add nothing. Under a transition both sides are mixed in as well, along with its range and
// direction.
Hash HashWhatIsSeen(const std::vector<ClipTrackRef>& inTracks, const TickTime& inTime)
{
    Hash hash;
    for (const ClipTrackRef& track : inTracks) {
        if (track->IsMuted()) continue;
        MixClip(hash, track->FindClipAt(inTime));
        const TransitionTrackItemRef transition = track->FindTransitionAt(inTime);
        if (!transition) continue;
        hash.Mix(transition->GetStart(), transition->GetEnd(), IVideoTransitionTrackItemRef(transition)->GetReverse());
        MixClip(hash, track->FindOutgoingClip(*transition));
        MixClip(hash, track->FindIncomingClip(*transition));
    }
    return hash;
}

// Neighbours that show the same become one, so it makes no difference where a list was mended.
void Append(TestCutlist::Segments& ioSegments, const TickTime& inStart, const TickTime& inEnd, const Guid& inID)
{
    // Lets callers cut ranges without a check: an old segment from 5 to 8, trimmed to end at 3,
    // comes out backwards and is dropped.
    if (inStart >= inEnd) return;
    if (!ioSegments.empty() && ioSegments.back().end == inStart && ioSegments.back().id == inID)
        ioSegments.back().end = inEnd;
    else
        ioSegments.push_back({inStart, inEnd, inStart, inID});
}

// Makes a new list in which only the given range is worked out afresh; the old list is left as it
// is.
TestCutlistRef Update(const ORX::ORXUnknownRef& inGroupOrTrack, const TickTime& inStart, const TickTime& inEnd,
                      const TestCutlist::Segments& inOld)
{
    std::vector<ClipTrackRef> tracks;
    // Accepts a group or a single track; what does not convert to a group is taken for a track.
    if (const ITrackGroupRef group{inGroupOrTrack})
        for (const IClipTrackRef& track : group->GetClipTracks()) tracks.emplace_back(track);
    else
        tracks.emplace_back(inGroupOrTrack);

    std::set<TickTime> edges;
    std::vector<ITrackItemRef> items;
    for (const ClipTrackRef& track : tracks) track->CollectItems(items);
    // For a range from 5 to 10, an item from 2 to 12 gives the edges 5 and 10, while one that lies
    // wholly outside gives a single bound and opens no stretch.
    for (const ITrackItemRef& item : items)
        edges.insert({std::clamp(item->GetStart(), inStart, inEnd), std::clamp(item->GetEnd(), inStart, inEnd)});

    TestCutlist::Segments segments;
    // Old parts before the range, then new ones, then old parts after it: this order keeps the
    // list sorted, which the search by time needs. An old segment from 0 to 20 with a range from 5
    // to 10 keeps 0 to 5 here and 10 to 20 below.
    for (const MF::CutlistSegment& old : inOld) Append(segments, old.start, std::min(old.end, inStart), old.id);
    // No item starts or ends between two neighbouring edges, so the first moment speaks for the
    // whole stretch. Where nothing is seen, no segment is made.
    for (auto edge = edges.begin(); edge != edges.end() && std::next(edge) != edges.end(); ++edge)
        if (const Hash seen = HashWhatIsSeen(tracks, *edge); seen.count > 0)
            Append(segments, *edge, *std::next(edge), seen.ToGuid());
    for (const MF::CutlistSegment& old : inOld) Append(segments, std::max(old.start, inEnd), old.end, old.id);
    return ORX::NewInstance<TestCutlist>(std::move(segments));
}

} // namespace

// The ID comes from the times and IDs of the segments, so two lists with the same segments have
// the same ID.
TestCutlist::TestCutlist(Segments inSegments) : segments(std::move(inSegments))
{
    Hash hash;
    for (const MF::CutlistSegment& segment : segments) hash.Mix(segment.start, segment.end, segment.id);
    mID = hash.ToGuid();
}

ORX::Result TestCutlist::GetSegment(std::uint32_t inIndex, MF::CutlistSegment& outSegment)
{
    if (inIndex >= segments.size()) return -1;
    outSegment = segments[inIndex];
    return 0;
}

ORX::Result TestCutlist::GetSegmentAtTime(const TickTime& inTime, MF::CutlistSegment& outSegment)
{
    // Finds the first segment that ends after the time, as an end is not part of its segment. With
    // segments from 0 to 4 and 6 to 8, time 4 finds the second, which starts too late, so the
    // answer is -1.
    const auto found = std::ranges::upper_bound(segments, inTime, {}, &MF::CutlistSegment::end);
    if (found == segments.end() || found->start > inTime) return -1;
    outSegment = *found;
    return 0;
}

// An ID without a preview, known or not, gets a plain segment.
MF::ISegmentRenderableRef TestCutlist::GetSegmentRenderable(const Guid& inSegmentID)
{
    const auto preview = previews.find(inSegmentID);
    if (preview == previews.end()) return ORX::NewInstance<Segment>(flags);
    return ORX::NewInstance<PreviewSegment>(preview->second);
}

// Covers all of time with no old list, and leaves no trace in the recorded updates. It gives a
// list to compare a mended one with.
TestCutlistRef TestCutlistFactory::BuildFromNothing(const ORX::ORXUnknownRef& inGroupOrTrack)
{
    return Update(inGroupOrTrack, kTime_Min, kTime_Max, {});
}

ORX::Result TestCutlistFactory::UpdateTrackGroupCutlist(const ORX::ORXUnknownRef& inTrackGroup, const Time& inStart,
                                                        const Time& inEnd, Cutlist inPrevious, Cutlist& outCutlist)
{
    // The range is recorded even when the result is set to a failure, and the cutlist is handed
    // out in that case too.
    updates.emplace_back(inStart, inEnd);
    const TestCutlistRef previous = inPrevious ? TestCutlistRef(inPrevious) : ORX::NewInstance<TestCutlist>();
    outCutlist = Update(inTrackGroup, inStart, inEnd, previous->segments);
    return result;
}

ORX::Result TestCutlistFactory::UpdateClipTrackCutlist(const ORX::ORXUnknownRef& inClipTrack, const Time& inStart,
                                                       const Time& inEnd, Cutlist inPrevious, Cutlist& outCutlist)
{
    // Update tells tracks from groups by itself, so both kinds of call end up in the same record.
    return UpdateTrackGroupCutlist(inClipTrack, inStart, inEnd, inPrevious, outCutlist);
}

ORX::Result TestCutlistFactory::CreateCutlistWithPreviews(const Cutlist& inCutlist, const Previews& inPreviews,
                                                          Cutlist& outCutlist)
{
    lastPreviews = inPreviews;
    // Works on a new list with the same segments, so the one passed in gets no previews. The last
    // record of an ID wins, and its records must not be empty.
    const auto cutlist = ORX::NewInstance<TestCutlist>(TestCutlistRef(inCutlist)->segments);
    for (const auto& [id, records] : inPreviews) cutlist->previews[id] = records.back().media;
    outCutlist = cutlist;
    return result;
}

ORX::Result TestCutlistFactory::Empty(Cutlist& outCutlist)
{
    outCutlist = ORX::NewInstance<TestCutlist>();
    return 0;
}

} // namespace BE::Test
