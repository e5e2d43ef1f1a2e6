#pragma once
#include <functional>

#include "BE/Clip/IMasterClip.h"
#include "Sequence/Random/Snapshot.h"
#include "Support/TestMedia.h"

namespace BE::Test {

std::vector<MediaFile> ListFootage(const kelmediatypes::FrameRate& inRate); // one of each kind

// What the edits work on.
struct CuttingRoom {
    SequenceRef sequence, nested;
    std::vector<IMasterClipRef> sources; // the last one plays the nested sequence
    Painter painter;
    int percentBetweenFrames = 0;
    bool linksTwice = false;
};

// One edit, ready to be made. Its query has been asked.
struct PlannedEdit {
    std::string text;
    std::function<IActionRef()> create = {}; // none: there is nothing to do
    std::function<void(const Snapshot& inBefore, const Snapshot& inAfter)> judge = {};
    bool mayBeRefused = false, setsLocks = false, reachesLockedTracks = false;
};

using EditKind = std::size_t;
EditKind ChooseEditKind(Dice& ioDice, bool inOnlyToFurnish);

// Items are chosen by their places, so that an edit stays much the same when earlier ones are left out.
PlannedEdit PlanEdit(CuttingRoom& ioRoom, EditKind inKind, Dice& ioDice);

} // namespace BE::Test
