#pragma once
#include <cstdlib>
#include <functional>
#include <random>

#include "BE/Clip/IMasterClip.h"
#include "Sequence/Random/Snapshot.h"

namespace BE::Test {

// The same throws with every compiler, as long as no two are arguments of one call.
class Dice {
public:
    explicit Dice(ORX::UInt32 inSeed) : mEngine(inSeed) {}

    ORX::UInt32 Seed() { return ORX::UInt32(mEngine()); }
    int From(int inLowest, int inHighest) { return inLowest + int(Seed() % ORX::UInt32(inHighest - inLowest + 1)); }
    bool OneIn(int inCount) { return From(1, inCount) == 1; }
    template <class List> auto Of(const List& inList) { return std::data(inList)[Seed() % std::size(inList)]; }
    template <class T> T Of(std::initializer_list<T> inList) { return Of<decltype(inList)>(inList); }

private:
    std::mt19937 mEngine;
};

// From the environment, for a longer search.
inline ORX::UInt32 GetSetting(const char* inName, ORX::UInt32 inDefault)
{
    const char* const text = std::getenv(inName);
    return text ? ORX::UInt32(std::stoul(text)) : inDefault;
}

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
