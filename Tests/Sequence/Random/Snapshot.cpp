/*
 * Reduces a time line to values that can be compared after edits or undo, and checks rules on the
 * live sequence. A Snapshot walks the tracks in the order of GetAllTracks, describes their clips
 * and transitions, and then adds sub-mixes, links and groups. Comparing goes from values to uses
 * of sources and object addresses, and answers with the first difference in words, or an empty
 * string. CheckTracks and CheckLinksAndGroups need no snapshot; they compare what tracks, clips,
 * links and groups say about each other.
 */
#include "Sequence/Random/Snapshot.h"

#include "BE/Clip/IChildClip.h"
#include "BE/Clip/IMasterClip.h"
#include "BE/Clip/ITimeRemapping.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Support/TestMedia.h"

namespace BE::Test {

namespace {

// The index is that of the moment, so the name of an item changes when a track is inserted before
// its own.
TrackName NameOf(const ITrackItem& inItem) { return {inItem.GetMediaType(), inItem.GetTrackIndex()}; }

// A missing transition becomes kTime_Invalid, so a clip that gains or loses one has a different
// value.
TickTime StartOf(const TransitionTrackItemRef& inTransition)
{
    return inTransition ? inTransition->GetStart() : kelmediatypes::kTime_Invalid;
}

// Adds one list of members per holder and then sorts all lists, so the order in which the sequence
// keeps its links or groups does not count as a difference. Holders whose items start at 5 and at
// 2 on the same track end up as 2, 5. The members within a list keep their order.
template <class Holder>
void AddMembers(const std::vector<Holder>& inHolders, std::vector<Snapshot::Members>& ioLists)
{
    for (const Holder& holder : inHolders) {
        Snapshot::Members& members = ioLists.emplace_back();
        for (const ITrackItemRef& item : holder->GetTrackItems()) members.emplace_back(NameOf(*item), item->GetStart());
    }
    std::ranges::sort(ioLists, std::less());
}

// The checks shared by links and groups. An item must say that it is in a track, and the track
// found for it must hold it too; the track is looked up only once the first is true.
void CheckMembers(const Sequence& inSequence, const TrackItemGroup& inHolder)
{
    const auto& items = inHolder.GetTrackItems();
    Demand(items.size() >= 2, "a link or a group has two items");
    for (const ITrackItemRef& item : items)
        Demand(TrackItemRef(item)->IsInTrack() &&
                   inSequence.GetTrackOf(TrackItemInfo(item))->Holds(*TrackItemRef(item)),
               "the items of a link or a group lie on tracks");
    // Looks for the first neighbours that are not strictly in order, so an item listed twice fails
    // as well: in 1, 2, 2 the last pair is found, where a plain test for sorting would pass.
    Demand(std::ranges::adjacent_find(items, std::not_fn(TrackItemCompare())) == items.end(),
           "the items of a link or a group are in order");
}

} // namespace

Snapshot::Clip Describe(const ClipTrackItem& inItem)
{
    const IClipRef clip = inItem.GetClip();
    // Empty when the clip shows something other than media, such as a nested sequence. The source
    // is then 'N' and the clip counts as not remapped; otherwise the source is the last character
    // of the file path, which must not be empty.
    const IMediaContentRef content(clip->GetContent());
    // Only video items have a frame rectangle; others keep a default one, so that they compare
    // equal in it.
    const auto* const video = dynamic_cast<const VideoClipTrackItem*>(&inItem);
    return {.start = inItem.GetStart(),
            .end = inItem.GetEnd(),
            .inPoint = clip->GetInPoint(),
            .nativeInPoint = clip->GetNativeInPoint(),
            .nativeOutPoint = clip->GetNativeOutPoint(),
            .source = content ? char(content->GetMedia()->GetFilePath().back()) : 'N',
            .speed = clip->GetPlaybackSpeed(),
            .isBackwards = clip->GetPlayBackwards(),
            .isRemapped = content && !clip->GetTimeRemapping()->IsIdentity(),
            .isMuted = inItem.IsMuted(),
            .isInUse = clip->IsInUse(),
            .rate = clip->GetFrameRate(),
            .frameRect = video ? video->GetFrameRect() : ORX::ParamRect(),
            .head = StartOf(inItem.GetHead()),
            .tail = StartOf(inItem.GetTail())};
}

// Video tracks come before audio tracks, each in the order of its group. Snapshots are compared
// position by position and rely on this order.
std::vector<ClipTrackRef> GetAllTracks(const Sequence& inSequence)
{
    std::vector<ClipTrackRef> tracks;
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
        for (const IClipTrackRef& track : inSequence.GetTrackGroup(mediaType)->GetClipTracks())
            tracks.emplace_back(track);
    return tracks;
}

Snapshot::Snapshot(const Sequence& inSequence)
{
    for (const ClipTrackRef& track : GetAllTracks(inSequence)) {
        // The clips and transitions start empty and are filled below through tracks.back(), so no
        // other track may be added before this one is done.
        tracks.push_back({{track->GetMediaType(), track->GetIndex()},
                          track->GetID(),
                          track->IsLocked(),
                          track->IsSyncLocked(),
                          track->IsMuted(),
                          track->IsInUse(),
                          {},
                          {}});
        // Addresses are kept for comparing only. They must not be followed, as the objects may be
        // gone by then.
        objects.push_back(track.Get());
        for (TrackItem* const item : track->GetClipItemTrack().GetStoredItems()) {
            const ClipTrackItem& clip = ClipTrack::AsClip(item);
            tracks.back().clips.push_back(Describe(clip));
            // One count per clip, in the order of the walk, so two clips of the same master clip
            // each record its count.
            usesOfSources.push_back(clip.GetChildClip()->GetMasterClip()->CountChildClipsInUse(clip.GetMediaType()));
            // Always four entries per clip, with null for a missing transition, so the entries
            // after it keep their places.
            objects.insert(objects.end(),
                           {item, clip.GetChildClip().Get(), clip.GetHead().Get(), clip.GetTail().Get()});
        }
        for (TrackItem* const item : track->GetTransitionItemTrack().GetStoredItems()) {
            const TransitionTrackItem& fade = ClipTrack::AsTransition(item);
            tracks.back().transitions.push_back(
                {fade.GetStart(), fade.GetAlignment(), fade.GetEnd(), fade.HasOutgoingClip(), fade.HasIncomingClip()});
        }
    }
    for (const auto& subMix : IAudioTrackGroupRef(inSequence.GetTrackGroup(kMediaType_Audio))->GetSubMixTracks())
        subMixes.push_back(ITrackRef(subMix)->GetID());
    AddMembers(inSequence.GetLinks(), links);
    AddMembers(inSequence.GetGroups(), groups);
    // Unlike the sorted lists of members, these addresses keep the order of the sequence, so links
    // or groups that only changed places show up here.
    for (const LinkRef& link : inSequence.GetLinks()) objects.push_back(link.Get());
    for (const PersistentGroupRef& group : inSequence.GetGroups()) {
        // The links of all groups go into one sorted list, which does not tell the group that each
        // belongs to.
        AddMembers(group->GetLinks(), linksInGroups);
        objects.push_back(group.Get());
    }
}

// Takes the first clip that ends after the time and checks that it has begun. With clips from 0 to
// 10 and from 15 to 20, time 5 finds the first, while 10 and 12 find none, as an end is exclusive.
// The clips must be ordered by their ends. The pointer is valid only while the snapshot is
// unchanged.
const Snapshot::Clip* Snapshot::Track::FindClipAt(const TickTime& inTime) const
{
    const auto found = std::ranges::upper_bound(clips, inTime, {}, &Clip::end);
    return found != clips.end() && found->start <= inTime ? &*found : nullptr;
}

// Goes by ID and media type rather than by index, which shifts when tracks are added or removed.
// Null means that the track is not in this snapshot.
const Snapshot::Track* Snapshot::FindTrack(const Track& inOfAnotherSnapshot) const
{
    const auto found = std::ranges::find_if(tracks, [&](const Track& track) {
        return track.id == inOfAnotherSnapshot.id && track.name.mediaType == inOfAnotherSnapshot.name.mediaType;
    });
    return found == tracks.end() ? nullptr : &*found;
}

std::string Snapshot::FindDifferentValue(const Snapshot& inOther) const
{
    // Equal sizes are settled first, as the loop below uses one index for both lists.
    if (tracks.size() != inOther.tracks.size() || subMixes != inOther.subMixes) return "the tracks";
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        const Track &ours = tracks[i], &theirs = inOther.tracks[i];
        if (ours.clips != theirs.clips) return "the clips of " + ours.name.ToText();
        if (ours.transitions != theirs.transitions) return "the transitions of " + ours.name.ToText();
        // Clips and transitions are equal by now, so what is left is a switch, the name or the ID
        // of the track.
        if (ours != theirs) return "the switches of " + ours.name.ToText();
    }
    if (links != inOther.links || linksInGroups != inOther.linksInGroups) return "the links";
    return groups != inOther.groups ? "the groups" : "";
}

// Values go first because they say more. An edit that replaces a clip by an equal one passes them
// and is found only among the objects.
std::string Snapshot::FindDifference(const Snapshot& inOther) const
{
    if (std::string value = FindDifferentValue(inOther); !value.empty()) return value;
    if (usesOfSources != inOther.usesOfSources) return "the uses of the master clips";
    return objects != inOther.objects ? "the objects" : "";
}

// Any '!' within a printed word is a broken rule and is thrown with the track's name. The
// exception applies to the whole word "!out-point" alone, so a longer word containing it still
// throws.
void CheckTracks(const SequenceRef& inSequence, const Painter& inPainter)
{
    // Conforming and speeds round points and lengths each by itself.
    for (const auto& [track, words] : inPainter.Print(ISequenceRef(inSequence)))
        for (const std::string& word : words)
            if (word.find('!') != word.npos && word != "!out-point") throw BrokenRule{word, track.ToText()};

    for (const ClipTrackRef& track : GetAllTracks(*inSequence))
        for (TrackItem* const item : track->GetClipItemTrack().GetStoredItems()) {
            const ClipTrackItem& clip = ClipTrack::AsClip(item);
            const TransitionTrackItemRef head = clip.GetHead(), tail = clip.GetTail();
            // Only the end of the head is bound to this clip, since its start may lie over the
            // clip before. For a clip from 10 to 20, a head may end at 10, 15 or 20, but not at
            // 21. The tail is tested the same way by its start.
            Demand(!head || (clip.GetStart() <= head->GetEnd() && head->GetEnd() <= clip.GetEnd()),
                   "a transition ends within its incoming clip");
            Demand(!tail || (clip.GetStart() <= tail->GetStart() && tail->GetStart() <= clip.GetEnd()),
                   "a transition starts within its outgoing clip");
            // The clip knows its transitions and the track finds the clips of a transition; both
            // ways must lead to the same object.
            Demand((!head || track->FindIncomingClip(*head).Get() == &clip) &&
                       (!tail || track->FindOutgoingClip(*tail).Get() == &clip),
                   "a track finds the clips of a transition");
            Demand(clip.GetClip()->GetNativeInPoint() < clip.GetClip()->GetNativeOutPoint(),
                   "an out point lies behind its in point");
            Demand(clip.GetClip()->IsInUse(), "a clip on a track is in use");
        }
}

// Counts for each item how many links and groups hold it, then compares the counts with what the
// sequence and the clip itself answer. inMayBeLinkedTwice lifts only the limit of one link per
// clip.
void CheckLinksAndGroups(const Sequence& inSequence, bool inMayBeLinkedTwice)
{
    std::map<const ITrackItem*, int> linkCounts, groupCounts;
    const auto count = [&](const TrackItemGroup& inHolder, auto& ioCounts) {
        CheckMembers(inSequence, inHolder);
        for (const ITrackItemRef& item : inHolder.GetTrackItems()) ++ioCounts[item.Get()];
    };
    for (const LinkRef& link : inSequence.GetLinks()) count(*link, linkCounts);
    for (const PersistentGroupRef& group : inSequence.GetGroups()) {
        count(*group, groupCounts);
        for (const LinkRef& link : group->GetLinks()) {
            // Links inside groups share the counts of the sequence's own links, so an item held by
            // one of each counts as linked twice.
            count(*link, linkCounts);
            for (const ITrackItemRef& item : link->GetTrackItems())
                Demand(bool(group->FindItem(item)), "a group holds the items of its links");
        }
    }

    const TrackItemGroupRef selection(inSequence.GetTrackItemSelection());
    for (const ITrackItemRef& item : selection->GetTrackItems())
        Demand(TrackItemRef(item)->IsInTrack(), "the selected items lie on tracks");
    // Equal neighbours pass here, unlike in the members of links and groups.
    Demand(std::ranges::is_sorted(selection->GetTrackItems(), TrackItemCompare()), "the selected items are in order");

    for (const auto& [mediaType, trackGroup] : inSequence.GetTrackGroups())
        for (const ClipTrackItemRef& clip : GetClipItems(trackGroup)) {
            // An item that no link or group holds gets a count of 0 from the map, so clips on
            // their own are checked too.
            const int links = linkCounts[clip.Get()], groups = groupCounts[clip.Get()];
            Demand(groups <= 1, "a clip is in one group at most");
            Demand(links <= 1 || inMayBeLinkedTwice, "a clip is in one link at most");
            Demand(bool(inSequence.GetLink(clip, true)) == (links > 0) &&
                       bool(inSequence.GetGroup(clip)) == (groups > 0),
                   "the sequence finds the link and the group of a clip");
            // What a clip says of itself is compared only while nothing is selected; the checks
            // above hold with a selection as well.
            if (selection->GetItemCount() > 0) continue;
            Demand(clip->IsLinked() == (links > 0) && clip->IsGrouped() == (groups > 0),
                   "a clip knows whether it is linked and grouped");
        }
}

} // namespace BE::Test
