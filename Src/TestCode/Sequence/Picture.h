#pragma once
#include <map>
#include <string>
#include <unordered_map>

#include "BE/Sequence/IClipTrack.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackItemGroup.h"

// A time line as a text: times, with letters between them.
//
//     0 A 1 B 2 - 3 C 4      clips and a gap, from the first item on; "-" alone is an empty track
//     A                      a letter stands for a media, so it survives cuts, moves and copies
//     B@0.5                  the in point, where it is not the one that the clip was made with
//     #   #@0.5              a feedback clip
//     2-1f  100s  7t         frames, samples and ticks: nothing is rounded
//     0>1  8<9  2.5<3>3.5    in place of a cut: a transition at a head, at a tail, and between two clips
//     8<9|9>10               a tail that meets a head
//     v0: ...; va1: ...      tracks; without a name, video and audio track 0 alike
//     !track-index           a rule of the model is broken
namespace BE {

struct TrackName {
    kelcore::utility::Guid mediaType;
    ORX::UInt64 index;

    std::string ToText() const;
    bool operator==(const TrackName&) const = default;
    bool operator<(const TrackName& inOther) const;
};
std::vector<TrackName> ReadTrackNames(std::string_view inText); // "v0", "va1", "v0 a2"

using Words = std::vector<std::string>;
using Picture = std::map<TrackName, Words>; // a track that it lacks is empty

std::vector<std::string_view> SplitText(std::string_view inText, std::string_view inSeparators);
std::string ToText(const Picture& inPicture); // in one line, without the empty tracks

// The words of each track that differs, in columns; nothing when none does.
std::string Compare(const Picture& inExpected, const Picture& inActual, const Picture* inBefore = nullptr);

// What a feedback clip says of its points.
enum class FeedbackPoints {
    kOld,    // they are those of its source, whatever its length
    kHidden, // they fit its length
    kShown,  // they fit, and the in point is printed
};

// Knows the letters and the rates.
class Painter {
public:
    using Time = kelmediatypes::TickTime;

    void SetRates(const kelmediatypes::FrameRate& inVideo, const kelmediatypes::FrameRate& inAudio);

    // Gives the clips that have no letter the next ones, and notes their in points: A, B, C ... AA, or X, Y, Z, W.
    void NameFixture(const ITrackItemGroupRef& inClips) { Name(inClips, ""); }
    void NameNew(const ITrackItemGroupRef& inClips) { Name(inClips, "XYZW"); }
    void NameAs(const ITrackItemRef& inClip, const std::string& inLetter); // as if it were made without an in point
    std::string GetLetter(const ITrackItemRef& inClip) const;              // "?" when it has none

    std::string Print(const Time& inTime) const;
    Words Print(const IClipTrackRef& inTrack) const;
    Picture Print(const ISequenceRef& inSequence) const;
    Picture Print(const ITrackItemGroupRef& inGroup, FeedbackPoints inPoints = FeedbackPoints::kHidden) const;

    // A text as it would be printed. Nothing makes items of it.
    Time ReadTime(std::string_view inText) const;
    std::string NormaliseWord(std::string_view inWord) const;
    Picture Normalise(std::string_view inText) const;

private:
    struct Source {
        ORX::ORXUnknownRef media; // held, so that no other takes its address
        std::string letter;
        std::map<kelcore::utility::Guid, Time> inPoints;
    };

    void Name(const ITrackItemGroupRef& inClips, std::string_view inPreferred);
    std::string TakeLetter(std::string_view inPreferred);
    Words PrintTrack(const std::vector<ITrackItemRef>& inItems, const std::set<std::string>& inBrokenRules) const;
    Words PrintItems(const std::vector<ITrackItemRef>& inItems, FeedbackPoints inPoints) const;
    void PrintClip(const ITrackItemRef& inItem, FeedbackPoints inPoints, Words& ioWords) const;
    std::map<Time, std::string> PrintTransitions(const std::vector<ITrackItemRef>& inItems) const; // by their cuts

    kelmediatypes::FrameRate mVideoRate = kelmediatypes::kFrameRate_Video30,
                             mAudioRate = kelmediatypes::kFrameRate_Audio48000;
    std::unordered_map<const ORX::ORXUnknown*, Source> mSources;
    std::set<std::string> mLetters;
    std::size_t mNextLetter = 0;
};

} // namespace BE
