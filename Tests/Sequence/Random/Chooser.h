#pragma once
#include "Sequence/ClipTrack.h"
#include "Sequence/Random/RandomEdits.h"

namespace BE::Test {

inline constexpr int kBusyFrames = 60; // where most edits happen

inline TrackName NameOf(const ITrack& inTrack) { return {inTrack.GetMediaType(), inTrack.GetIndex()}; }

// The arguments of one edit. Every choice goes into the text, so that a failure can be retold.
class Chooser {
public:
    using Guid = kelcore::utility::Guid;

    Chooser(CuttingRoom& ioRoom, Dice& ioDice, std::string& ioText);

    void Say(const std::string& inWords);
    TickTime Say(const std::string& inWords, const TickTime& inTime);

    bool Flag(const char* inName, int inOneIn);
    SequenceTrimType Side();
    Guid MediaType();
    Guid Grid();
    double Speed();

    TickTime Frames(int inLowest, int inHighest); // as often between two as the room says
    TickTime Position();                          // often in an item, or at its edge
    std::pair<TickTime, TickTime> Range();
    TickTime Offset();
    bool IsOnFrames(std::initializer_list<TickTime> inTimes, const Guid& inGrid = kMediaType_Video) const;

    ClipTrackRef Track();
    ClipTrackRef FindTrack(const Guid& inMediaType, Dice& ioDice) const;
    int TrackOffset(const std::string& inName);
    TrackTargets Targets();
    TrackTargets AllTracks() const;
    TrackTargets TargetsIf(const std::function<bool(const TrackName&)>& inIsTarget) const;

    // These answer an empty reference when they find none.
    ITrackItemRef Item(TrackItemType inType, const TickTime& inNear, const TrackItemFilter& inIsWanted = AllTrackItems);
    ITrackItemRef Item(TrackItemType inType);
    ClipTrackItemRef Clip();
    ITrackItemSelectionRef SelectSeveral(const TrackItemFilter& inFilter); // two to four clips

    // Items near each other, with or without their partners and the clips that follow them.
    ITrackItemSelectionRef Select();

    ITransitionTrackItemRef MakeTransition(const Guid& inMediaType);
    ITrackItemSelectionRef MakeLoneTransition();
    ITrackItemSelectionRef MakeClips(bool& outIsOnFrames); // some sources in a row; picture and sound are linked

protected:
    CuttingRoom& mRoom;
    Dice& mDice;
    const SequenceRef mSequence;
    const kelmediatypes::FrameRate mRate;

private:
    bool IsBetweenFrames();
    ITrackItemRef FindItem(TrackItemType inType, const TickTime& inNear,
                           const TrackItemFilter& inIsWanted = AllTrackItems);
    void Mention(const ITrackItem& inItem);
    ITrackItemSelectionRef NewSelection();

    std::string& mText;
};

} // namespace BE::Test
