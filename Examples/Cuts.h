#pragma once
#include "Document.h"

// What the user does with the shots of a film. Place, RippleTrim and the selections are in Steps.h.
//
// Each edit is an action of the host's own: Document::Do(DeleteShot{film, picture}). Add several to
// one CreateCompoundAction, and they are one step of undo.
//
// An edit that cannot be right throws, and the film stays as it is. Tell the user what it expects:
//
// "room on all tracks": black would stay, or a clip would be covered. Mostly this is music. Lay the next piece of it on
// another track. Or lock its track for this edit: then the pictures move, but no music on this track. If people dance
// to it, link it with their shot instead (LinkRecording in Captions.h): all edits then cut both. If shots lie on the
// same track, cut the music where they are parted. If it is slides, name their track in mAlong. If it is cutaways that
// touch, group each with its shot.
//
// "shots that are not locked": their pictures or their sound would stay behind, and be out of step.
//
// What is grouped with a shot goes where the shot goes: see Companions.h. In no group, what runs across a cut stays
// whole, like music.
//
// Where shots are parted, sound that runs across the cut is rolled back to it. What was heard beyond the cut is lost.

// A part of the film goes to another place, and the gap closes. All three are times in the film as it is before. What
// begins and ends in the part goes along: titles, sound and notes. A shot that runs across one of the three times is
// cut there. Music and titles that do so stay where they are.
//
// Dissolves at these times are lost. The automation of the tracks stays.
struct MoveAndCloseUp {
    BE::ISequenceRef mSequence;
    Document::Time mStart, mEnd, mPlace;
    std::vector<BE::ITrackRef> mAlong = {}; // these are cut, too: slides that have to stay with the speech

    void Commit(BE::ITransaction& transaction) const;
};

// A sentence within a shot, a shot, or several: a part of the film is deleted, and the rest moves up, with its markers
// and automation. What begins and ends in the part is deleted, too: titles, sound and notes. Music that runs on stays,
// and a chapter that loses its beginning begins with what follows.
struct DeleteAndCloseUp {
    BE::ISequenceRef mSequence;
    Document::Time mStart, mEnd;
    std::vector<BE::ITrackRef> mAlong = {}; // these are cut, too: slides that have to stay with the speech

    void Commit(BE::ITransaction& transaction) const;
};

// People dance to a song that is linked with their shots, and whole bars are deleted. These mostly end between two
// pictures. So the rest of the song is slipped, and its next bar begins when it is due.
//
// Each time the dancers can be half a picture more out of step. When this adds up, slip their pictures by one.
struct DeleteBars {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mSong; // the piece in which the bars begin
    Document::Time mStart, mLength;

    void Commit(BE::ITransaction& transaction) const;
};

// The same for a shot that the user has selected. Other shots of its group stay. It throws if the shot is gone: a
// second press of Delete would take the next one. It also throws for a picture on a higher track, under which the film
// goes on.
struct DeleteShot {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    std::vector<BE::ITrackRef> mAlong = {}; // as above: subtitles and slides

    void Commit(BE::ITransaction& transaction) const;
};

// The shot plays faster or slower, shows the same as before, and the rest of the film moves up or away. Notes stay on
// their pictures. Sound of the shot that is heard before or after its picture is lost.
struct ChangeSpeed {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    double mSpeed;

    void Commit(BE::ITransaction& transaction) const;
};

// A sentence of the narrator has become longer or shorter, and the pictures follow. The shot in which it ends gets
// longer or shorter, too, and the next sentences move, also those that begin over the same shot. Execute it before you
// place a longer sentence, and after you have trimmed a shorter one.
struct FollowNarration {
    BE::ISequenceRef mSequence;
    Document::Time mEnd; // of the old sentence
    Document::Time mChange;

    void Commit(BE::ITransaction& transaction) const;
};

// Parts the shots at the time: either a shot is cut there, with all speech that is heard under it, or speech that runs
// across the cut goes back to it. For edits of your own.
void PartShots(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Document::Time& inTime);

// Speech runs on under a picture without sound that begins at the time. There it is cut, and moves with that picture.
void PartSpeech(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Document::Time& inTime);

// A clip with its partners. If it is a picture without sound, the speech under it is cut at both edges, and comes, too.
BE::ITrackItemSelectionRef SelectWithSpeech(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                                            const BE::ITrackItemRef& inClip);

// What lies on the clipboard are copies, so later edits do not reach them. They can be pasted even when their footage
// has been deleted from its bin, which does not bring it back there. What is locked can be copied, too. A paste covers
// what its clips cover. Where their sound is shorter than the pictures, a rest of the old sound stays.
BE::ITrackItemSelectionRef Copy(const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inSelection);
void Paste(Document& ioDocument, const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inClipboard,
           const Document::Time& inTime);
