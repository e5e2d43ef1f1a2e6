#pragma once
#include <map>
#include <optional>

#include "Clip/Clip.h"
#include "Clip/SpeedCurveFit.h"
#include "Content/Content.h"

namespace BE {

// Keeps clips on their frames when they get other sources, or other pieces of them:
//
//     old source              |-----[ cut ]----------|
//     new source   |----------------[ cut ]----|          all of it lies later by the offset
//
// The points, the speed curve, the markers and the poster frame go along, and so do the keyframes of its effects.
//
// It is a step like any other, also where the change of the sources has no undo (see LaterChanges). What it has to know
// of them, and which clips take part, is noted once, before it is done: later the media may be others again, the cuts
// may belong to another master clip, and there may be new ones. Undo gives all of them exactly what they had in the old
// sources, so that older edits can be undone there. Do takes each from where it then is.
class SourceChange {
public:
    using Time = kelmediatypes::TickTime;

    struct Boundaries {
        Time start = kelmediatypes::kTime_Invalid, end = kelmediatypes::kTime_Invalid;
    };
    struct Source {
        ContentRef old, now = old;               // unless its cuts get another one
        double stretch = 1.0;                    // A frame lies so many times as late as before,
        Time offset = {};                        // and then later by this, whatever piece is played.
        std::optional<Time> length = {};         // of the new whole, if that is another one
        std::optional<Boundaries> piece = {};    // that is played now; else it goes along
        Time markEnd = kelmediatypes::kTime_Max; // behind it the user's marks are cleared
    };

    void AddSource(const Source& inSource); // once for each content

    // For clips of such a source; others are left alone. The points of footage are marks of the user's, and may not be
    // set. For a single cut the source may lie later by another offset, or so that the cut begins with its first frame.
    static constexpr Time kToFirstFrame = kelmediatypes::kTime_Min;
    void AddFootage(const IClipRef& inClip) { AddClip(inClip, true, {}); }
    void AddCut(const IClipRef& inClip, const std::optional<Time>& inOffset = {}) { AddClip(inClip, false, inOffset); }

    void AddTo(ITransaction& transaction) const;

    // For a change without undo: makes it, and answers how it can be taken back and made again without a word. Steps
    // that were made just before may belong to it.
    IUndoableRef MakeAtOnce(std::vector<IUndoableRef> inFirstSteps = {});

    void Do();
    void Undo();

private:
    struct NotedSource : Source {
        Time oldLength = {}, oldDuration = {}, duration = {}; // of the whole, and of what is played
        Boundaries oldPiece = {};
        Time playedOffset = {}; // of what is played

        void Do();
        void Undo();
        bool MovesClips() const;
    };
    struct NotedClip {
        ClipRef clip;
        std::size_t source;
        bool isFootage;
        std::optional<Time> ownOffset;

        Time posterFrame = {}, inPoint = {}, outPoint = {}, offset = {},
             nativeOffset = {};   // the last two differ where a curve begins otherwise
        SpeedCurve oldCurve = {}; // also if it stays: until an undo it may grow with its source

        void NotePoints();
        void Do(const NotedSource& inSource);
        void Undo(const NotedSource& inSource);
        void MoveMarks(const NotedSource& inSource);
        void MoveCut(const NotedSource& inSource);
        Time MoveSpeedCurve(const Time& inStart, const Time& inEnd, const NotedSource& inSource);
        Time GetNativeEnd(const Time& inDuration) const;
    };

    void AddClip(const IClipRef& inClip, bool inIsFootage, const std::optional<Time>& inOffset);

    std::vector<NotedSource> mSources;
    std::map<ContentRef, std::size_t> mPlaces; // of the sources, by either content
    std::vector<NotedClip> mClips;
};

} // namespace BE
