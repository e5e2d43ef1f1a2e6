#pragma once
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Marker/IMarkers.h"
#include "Document.h"

// The steps that the examples take again and again.

constexpr kelmediatypes::TickTime operator""_s(unsigned long long inSeconds)
{
    return kelmediatypes::TickTime(double(inSeconds));
}

// Tells what has been done, and compares the time line with what it should be.
void Show(const Document& inDocument, const BE::ISequenceRef& inSequence, const char* inStep,
          const std::string& inExpected);

// The clip on the lowest track, or a gap.
BE::ITrackItemRef ClipAt(const BE::ISequenceRef& inSequence, const kelcore::utility::Guid& inMediaType,
                         const Document::Time& inTime);
BE::ITrackItemRef PictureAt(const BE::ISequenceRef& inSequence, const Document::Time& inTime);

BE::IClipRef ClipOf(const BE::ITrackItemRef& inItem); // its points and its speed
BE::IMasterClipRef FootageOf(const BE::ITrackItemRef& inItem);
BE::ITrackItemGroup::Items ItemsOf(const BE::ITrackItemSelectionRef& inSelection);
BE::ITrackItemGroup::Items ClipsOf(const BE::ISequenceRef& inSequence); // on all tracks
BE::ITrackRef TrackOf(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inItem);

// The end of the last picture, or of the last sound, that is not muted. The end of the sequence counts all tracks.
Document::Time GetEndOf(const BE::ISequenceRef& inSequence, const kelcore::utility::Guid& inMediaType);

// Which time of its footage, or of its nested sequence, a clip shows or plays at a time of its sequence.
Document::Time GetSourceTime(const BE::IClipTrackItemRef& inClip, const Document::Time& inTime);

// The way back: when the clip comes to a time of its source. For a frozen picture this is the start of the freeze. What
// lies before the clip has its start, and what lies behind it its end. Not for a clip that plays backwards.
Document::Time FindTime(const BE::ITrackItemRef& inClip, const Document::Time& inSourceTime);

// How much later than its picture a linked sound plays at a time, or earlier below 0. Show the user this number on the
// clip. It is 0 while both are in step, and also where they have other speeds, as in a frozen picture.
Document::Time GetLag(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inSound,
                      const Document::Time& inTime);

// "Harbour 4": the footage on the track, or in the chosen camera of a multicam clip there, and its second.
std::string WhatIsSeen(const BE::ISequenceRef& inSequence, const Document::Time& inTime, int inTrack = 0);

// An insert parts the shots at the time, and the rest of the film moves away. Music on other tracks plays on. What can
// go wrong is told in Cuts.h. The forms with Create return an action, for a step of several edits.
//
// On a higher track a picture is a cutaway. Its sound goes to a track without music and voices.
enum class Edit { kOverwrite, kInsert };
void Place(Document& ioDocument, const BE::ISequenceRef& inSequence, Edit inEdit, const Document::Piece& inPiece,
           const Document::Time& inTime, int inTrack = 0);
void Place(Document& ioDocument, const BE::ISequenceRef& inSequence, Edit inEdit,
           const BE::ITrackItemSelectionRef& inPiece, const Document::Time& inTime, int inTrack = 0);
BE::IActionRef CreatePlace(const BE::ISequenceRef& inSequence, Edit inEdit, const BE::ITrackItemSelectionRef& inPiece,
                           const Document::Time& inTime, int inTrack = 0);

// An edge of a clip moves, and the rest of the film with it. Less far, if there is no more footage. Music that begins
// with the clip still does so when the head is trimmed.
void RippleTrim(Document& ioDocument, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip,
                BE::SequenceTrimType inSide, const Document::Time& inWish);
BE::IActionRef CreateRippleTrim(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip,
                                BE::SequenceTrimType inSide, const Document::Time& inWish);

BE::ITrackItemSelectionRef SelectOne(const BE::ITrackItemRef& inItem); // without its partners

// What a click on a clip selects: the whole group that the user made of it, or else the clip with its partners.
BE::ITrackItemSelectionRef SelectClip(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

// A picture with its sound, even if the user has grouped them with other clips: for a trim, a roll, a slip or a speed.
BE::ITrackItemSelectionRef SelectShot(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

// To another time, over what lies there. Sound that begins with a picture still does so.
void MoveInTime(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                const BE::ITrackItemSelectionRef& inClips, const Document::Time& inOffset);

// Executes an edit while these clips are out of its way. Then they lie where they were, or so much later. It throws if
// they would cover others.
void EditWithout(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                 const BE::ITrackItemSelectionRef& inClips, const BE::IActionRef& inEdit,
                 const Document::Time& inShift = {});

// Throws if clips have been covered since they had this length together.
Document::Time GetLengthOfClips(const BE::ISequenceRef& inSequence);
void ExpectAllOfClips(const BE::ISequenceRef& inSequence, const Document::Time& inLength);

// From the time on. No two markers can begin at the same time.
Document::Time FindFreeTime(const BE::IMarkersRef& inMarkers, Document::Time inTime,
                            const kelmediatypes::FrameRate& inRate);

BE::IAudioRenderableRef MixOf(const BE::ISequenceRef& inSequence);

// The folder for previews of sound of the project at the path.
kelcore::UTF16String GetPreviewFolder(const kelcore::UTF16String& inProjectPath);

// Renders the sound that has no preview yet, for an export or for playback, and answers how many previews those were.
// Only a save keeps them, so call IProject::SetDirty afterwards. The progress may be empty.
ORX::UInt32 RenderPreviews(const BE::ISequenceRef& inSequence, const BE::IRenderProgressRef& inProgress = nullptr,
                           BE::PreviewMode inMode = BE::kPreviewMode_All);
