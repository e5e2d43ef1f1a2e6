#pragma once
#include "Document.h"

// What the user does with the shots of a film. Place, RippleTrim and the selections are in Steps.h.

// The user drops a shot in another place, and the gap that it leaves closes. The offset counts before that. The other
// shots take their titles and their sound along, also on other tracks. Only music has to stay as it is: an insert would
// cut it. A title over the moved shot is a clip of its own, so group the two.
//
// Refuses a move that would leave black, such as that of a picture under which the sound of another shot plays on.
void MoveAndCloseUp(Document& ioDocument, const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inShot,
                    const Document::Time& inOffset);

// The rest of the film moves up, with its markers and automation. It does so only as far as all tracks have room.
// Answers how much black stays: tell the user.
Document::Time DeleteAndCloseUp(Document& ioDocument, const BE::ISequenceRef& inSequence,
                                const BE::ITrackItemSelectionRef& inShots);

// What lies on the clipboard are copies, so later edits do not reach them. They can be pasted even when their footage
// has been deleted from its bin, which does not bring it back there. What is locked can be copied, too.
BE::ITrackItemSelectionRef Copy(const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inSelection);
void Paste(Document& ioDocument, const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inClipboard,
           const Document::Time& inTime);

// Whether a dissolve shows frozen frames, because neither clip goes on beyond the cut.
bool IsFrozen(const BE::IClipTrackRef& inTrack, const BE::ITransitionTrackItemRef& inDissolve);
