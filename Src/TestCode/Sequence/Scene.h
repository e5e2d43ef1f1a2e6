#pragma once
#include <initializer_list>
#include <limits>
#include <memory>
#include <source_location>
#include <string>
#include <string_view>

#include "BE/Sequence/SequenceTrimType.h"
#include "BE/Sequence/TrimOptions.h"
#include "ORX/UnitTesting.h"

// The language of the time line's scenarios; Picture.h tells how to read the pictures. This header knows nothing of the
// model, so that a suite of plain rows is not compiled again when the model changes. Times are seconds.
namespace BE {

class Scene;
class Stage;
using Where = std::source_location;

// Clips for a scene to make, one after the other from time zero. They are called X, Y, Z and W.
struct Clips {
    int count = 1;
    double duration = 1;
    double inPoint = 0, tailHandle = 0; // the media before and behind
    bool hasVideo = true, hasAudio = true;
};
inline Clips NewClips(int inCount, double inDuration = 1) { return {.count = inCount, .duration = inDuration}; }
inline Clips NewTrimmedClip(double inDuration, double inHandle)
{
    return {.duration = inDuration, .inPoint = inHandle, .tailHandle = inHandle};
}

inline constexpr double kEndOfTime = std::numeric_limits<double>::infinity(); // of a range

struct EmptyTracks {
    int videoTracks = 1, audioTracks = 1;
    bool isNTSC = false; // else 30 frames a second
};

// What the times of sound keep to, where no video has a say.
enum class Grid { kFrames, kSamples, kNone };

struct AddOptions {
    int videoTracks = 0, audioTracks = 0; // offsets
    std::string_view targets = {};        // "v0 a1"
    bool atFirstItem = false, lockOthers = false;
    Grid grid = Grid::kFrames;
    bool select = false; // the scene goes on with the selection that was added, in place of the sequence's own
};

struct MoveOptions {
    int videoTracks = 0, audioTracks = 0;
    bool expand = false; // moves an expanded copy of the selection
    bool insert = false, atFirstItem = false, ripple = false, lockOthers = false;
    Grid grid = Grid::kFrames;
};

struct TransitionOptions {
    double duration = 1;
    float alignment = 0.5;
    bool oneSided = false;
    Grid grid = Grid::kFrames;
};

struct RazorOptions {
    bool linked = false; // cuts the partners, too
};

struct RemoveOptions {
    bool ripple = false;
};

inline constexpr SequenceTrimType kHead = kSequenceTrimType_Head, kTail = kSequenceTrimType_Tail;

// An edit that has been made.
class [[nodiscard]] Edit {
public:
    Scene& Gives(std::string_view inPicture, Where inWhere = Where::current()); // a track that it lacks is unchanged
    Scene& Succeeds(Where inWhere = Where::current());                          // whatever it gives
    Scene& IsRefused(Where inWhere = Where::current()); // by an exception, and nothing has changed

private:
    friend class Stage;
    Edit(Stage& inStage, std::string inTitle, std::string inError)
        : mStage(inStage), mTitle(std::move(inTitle)), mError(std::move(inError))
    {}

    Stage& mStage;
    std::string mTitle, mError;
};

// A query that has been asked.
class [[nodiscard]] Query {
public:
    // The answer is a time or the name of a result. The feedback is compared if one is given, and the state always.
    Scene& Gives(std::string_view inAnswer, std::string_view inFeedback = {}, Where inWhere = Where::current());

private:
    friend class Stage;
    struct Outcome;
    Query(Stage& inStage, std::shared_ptr<const Outcome> inOutcome) : mStage(inStage), mOutcome(std::move(inOutcome)) {}

    Stage& mStage;
    std::shared_ptr<const Outcome> mOutcome;
};

// A sequence, an executor, and the state after each edit. Every method acts at once, and a check that fails throws
// ORX::TestFailure. A method is a few lines on top of Stage.h; those of a family share a source.
class Scene {
public:
    Scene();
    ~Scene();
    Stage& GetStage() { return *mStage; }

    // Setting up. Items are named by their letters, "B C", on all tracks or on some, "v: C C.tail; a1: G". A letter
    // means every piece of its clip, and "B@0.5" the one with that in point.
    Scene& Select(std::string_view inItems, Where inWhere = Where::current());      // without their partners
    Scene& SelectLinks(std::string_view inItems, Where inWhere = Where::current()); // each link once
    Scene& Deselect(std::string_view inItems, Where inWhere = Where::current());
    Scene& Deselect();
    Scene& Lock(std::string_view inTracks, Where inWhere = Where::current()); // an edit, like the next
    Scene& Unlock(std::string_view inTracks, Where inWhere = Where::current());
    Scene& ClearSyncLock(std::string_view inTracks, Where inWhere = Where::current());

    // State. A picture of a link, a group or the selection names every track that it has items on.
    Scene& Shows(std::string_view inPicture, Where inWhere = Where::current());
    Scene& Links(std::initializer_list<std::string_view> inPictures, Where inWhere = Where::current()); // of groups too
    Scene& Groups(std::initializer_list<std::string_view> inPictures, Where inWhere = Where::current());
    Scene& Selected(std::string_view inPicture, Where inWhere = Where::current());

    // These check the state themselves. A row needs them only to look at the selection in between.
    Scene& Undo(Where inWhere = Where::current());
    Scene& Redo(Where inWhere = Where::current());

    // Fixtures. They have as many video as audio tracks, all alike, and each clip is a linked pair.
    Scene& Empty(int inTracks, Where inWhere = Where::current());
    Scene& Empty(EmptyTracks inTracks, Where inWhere = Where::current());
    Scene& Filled(int inTracks, int inClips, double inDuration = 1, Where inWhere = Where::current()); // 0 A 1 B 2
    Scene& Trimmed(int inTracks, int inClips, double inDuration, double inHandle,
                   Where inWhere = Where::current()); // the same with spare media
    Scene& Trio(int inTracks, int inTrios, double inDuration = 1,
                Where inWhere = Where::current()); // 0 A 1 B 2 C 3 - 4 D
    // v0: 0>1 A 2.5<3>3.5 B 5.5<6>6.5 C 8<9; a0: 0>1 A 3>4 B 6>7 C 8<9
    Scene& Transitions(int inTracks, int inTrios, double inDuration, double inTransitionDuration,
                       Where inWhere = Where::current());

    // Edits of ranges and removals, with their queries. Without names of tracks all are targets.
    Edit Razor(double inPosition, std::string_view inTracks = {});
    Edit Lift(double inStart, double inEnd, std::string_view inTracks = {});
    Edit Extract(double inStart, double inEnd, std::string_view inTracks = {});
    Edit RazorTrack(std::string_view inTrack, double inPosition, RazorOptions inOptions = {});
    Edit LiftTrack(std::string_view inTrack, double inStart, double inEnd);
    Edit ExtractTrack(std::string_view inTrack, double inStart, double inEnd);
    Edit Remove(RemoveOptions inOptions = {}); // the selection

    // Edits that tie the named items together, or untie them, and leave the picture and the selection alone.
    Scene& LinkItems(std::string_view inItems, Where inWhere = Where::current());
    Scene& UnlinkItem(std::string_view inItem, Where inWhere = Where::current()); // its whole link
    Scene& GroupItems(std::string_view inItems, Where inWhere = Where::current());
    Scene& UngroupItems(std::string_view inItems, Where inWhere = Where::current());

    // Adding, moving and transitions, with their queries. A move takes the selection.
    Edit Overwrite(const Clips& inClips, double inOffset, AddOptions inOptions = {});
    Edit Insert(const Clips& inClips, double inOffset, AddOptions inOptions = {});
    Edit InsertGap(double inStart, double inEnd);
    Edit Paste(double inOffset, AddOptions inOptions = {}); // copies of the selection and its transitions
    Query QueryAdd(const Clips& inClips, double inOffset, MoveOptions inOptions = {});
    Edit Move(double inOffset, MoveOptions inOptions = {});
    Query QueryMove(double inOffset, MoveOptions inOptions = {});
    Edit AddTransition(std::string_view inTrack, double inTime, TransitionOptions inOptions = {});
    Query QueryAddTransition(std::string_view inTrack, double inTime, TransitionOptions inOptions = {});

    // Trims of the selection or of a named transition, with their queries.
    Edit Trim(SequenceTrimType inSide, double inOffset, TrimOptions inOptions = {});
    Edit Roll(SequenceTrimType inSide, double inOffset);
    Edit Slip(double inOffset);
    Edit Slide(double inOffset);
    Edit TrimTransition(std::string_view inTransition, SequenceTrimType inSide, double inOffset);
    Edit SlideTransition(std::string_view inTransition, double inOffset);
    Query QueryTrim(SequenceTrimType inSide, double inOffset, TrimOptions inOptions = {});
    Query QueryRoll(SequenceTrimType inSide, double inOffset);
    Query QuerySlip(double inOffset);
    Query QuerySlide(double inOffset);

private:
    const std::unique_ptr<Stage> mStage;
};

// Plays a row on a new scene. Then it undoes every edit and redoes every edit, and each step has to give the state that
// was recorded.
void Play(void (*inRow)(Scene&));

struct Scenario {
    const char* name;
    void (*play)(Scene&);
};

// A failure names the function "BE::<class>::Test_<name>".
ORX::TestSuite* MakeSuite(const char* inName, const char* inClass, std::initializer_list<Scenario> inRows);

} // namespace BE
