#pragma once
#include "BE/Audio/IAudioRenderable.h"
#include "Document.h"

// The steps that the examples take again and again.

constexpr kelmediatypes::TickTime operator""_s(unsigned long long inSeconds)
{
    return kelmediatypes::TickTime(double(inSeconds));
}

// Tells what has been done, and compares the time line with what it should be.
void Show(const Document& inDocument, const BE::ISequenceRef& inSequence, const char* inStep,
          const std::string& inExpected);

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

// The folder for previews of sound of the project at the path.
kelcore::UTF16String GetPreviewFolder(const kelcore::UTF16String& inProjectPath);

// Renders the sound that has no preview yet, for an export or for playback, and answers how many previews those were.
// Only a save keeps them, so call IProject::SetDirty afterwards. The progress may be empty.
ORX::UInt32 RenderPreviews(const BE::ISequenceRef& inSequence, const BE::IRenderProgressRef& inProgress = nullptr,
                           BE::PreviewMode inMode = BE::kPreviewMode_All);
