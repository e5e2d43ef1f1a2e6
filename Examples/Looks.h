#pragma once
#include <compare>

#include "BE/Core/Keys.h"
#include "BE/Host/Plugins.h"
#include "Document.h"
#include "Keyframes.h"

// An effect of this clip alone, such as the correction of one shot. No look replaces it.
BE::IComponentRef AddEffect(Document& ioDocument, const BE::ITrackItemRef& inClip, const BE::IVideoFilterRef& inPlugin);

// A look is one effect or several, such as a grade, or the animation of all titles. Each has a value of the room's own,
// which all copies keep, also those in presets. By that they are found again.
BE::IComponentRef AddLook(Document& ioDocument, const BE::ITrackItemRef& inClip, const BE::IVideoFilterRef& inPlugin);
std::vector<BE::IComponentRef> FindLook(const BE::ITrackItemRef& inClip);
BE::IActionRef RemoveLook(const BE::ITrackItemRef& inClip);

// What stays of a keyframe on another clip: its time since the start, its picture, or its time to the nearer end.
enum class Keep { kStart, kPicture, kEnds };

// Gives a clip the look of another one. When the user has changed that, do it again: the old copy goes.
struct PasteLook {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mFrom, mTo;
    Keep mKeep = Keep::kStart;
    Ends mEnds = {};

    void Commit(BE::ITransaction& transaction) const;
};

// One version of a film can have a copy of a scene: see Separate. By this ID it still counts as the same scene.
inline constexpr BE::Key kOriginalScene{"Room.OriginalScene"};

// What a clip of pictures plays: a file or a title, or a nested scene and the camera that is chosen there. Films of two
// projects have footage of their own, so this goes by the files, and by the IDs of scenes, which a copy of a project
// keeps.
struct Source {
    kelcore::UTF16String file;
    MF::BinaryData settings = {}; // the text of a title
    kelcore::utility::Guid scene = {};
    ORX::SInt32 camera = 0;

    std::strong_ordering operator<=>(const Source&) const = default;
};
Source SourceOf(const BE::ITrackItemRef& inClip);

// A new cut of a graded film comes in. Answers the clip with a look that shows the picture in the middle of the new
// one, or an empty reference. Both have to play the same files.
BE::ITrackItemRef FindGraded(const BE::ISequenceRef& inGraded, const BE::ITrackItemRef& inNew);
