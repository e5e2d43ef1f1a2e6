#pragma once
#include <string>
#include <vector>

#include "Sequence/Sequence.h"
#include "Support/RandomRuns.h"
#include "TestCode/Sequence/Picture.h"

namespace BE::Test {

using kelmediatypes::TickTime;

// Every value of a time line that an edit may change. It holds no reference, so it keeps nothing alive.
struct Snapshot {
    struct Clip {
        TickTime start, end, inPoint, nativeInPoint, nativeOutPoint;
        char source;
        double speed;
        bool isBackwards;
        bool isRemapped; // of media only: a nested sequence that grows lengthens the curve, and that is no undo step
        bool isMuted, isInUse;
        kelmediatypes::FrameRate rate;
        ORX::ParamRect frameRect;
        TickTime head, tail; // the starts of its transitions

        TickTime Origin() const { return start - inPoint; }
        bool operator==(const Clip&) const = default;
    };
    struct Transition {
        TickTime start, alignment, end;
        bool hasOutgoing, hasIncoming;
        bool operator==(const Transition&) const = default;
    };
    struct Track {
        TrackName name;
        ORX::UInt32 id;
        bool isLocked, isSyncLocked, isMuted, isInUse;
        std::vector<Clip> clips;
        std::vector<Transition> transitions;

        const Clip* FindClipAt(const TickTime& inTime) const;
        bool operator==(const Track&) const = default;
    };
    using Members = std::vector<std::pair<TrackName, TickTime>>;

    explicit Snapshot(const Sequence& inSequence);

    const Track* FindTrack(const Track& inOfAnotherSnapshot) const;
    std::string FindDifferentValue(const Snapshot& inOther) const; // empty without one
    std::string FindDifference(const Snapshot& inOther) const;     // also in which objects they are

    std::vector<Track> tracks;
    std::vector<Members> links, linksInGroups, groups;
    std::vector<ORX::UInt32> subMixes, usesOfSources;
    std::vector<const void*> objects;
};

Snapshot::Clip Describe(const ClipTrackItem& inItem);
std::vector<ORX::InterfaceRef<ClipTrack>> GetAllTracks(const Sequence& inSequence);

// What holds for any time line, whatever was done to it.
void CheckTracks(const SequenceRef& inSequence, const Painter& inPainter);
void CheckLinksAndGroups(const Sequence& inSequence, bool inMayBeLinkedTwice);

} // namespace BE::Test
