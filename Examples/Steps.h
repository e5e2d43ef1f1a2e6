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

// The clip on the lowest track, or a gap.
BE::ITrackItemRef ClipAt(const BE::ISequenceRef& inSequence, const kelcore::utility::Guid& inMediaType,
                         const Document::Time& inTime);

// "Harbour 4": the footage on the track, or in the chosen camera of a multicam clip there, and its second.
std::string WhatIsSeen(const BE::ISequenceRef& inSequence, const Document::Time& inTime, int inTrack = 0);

enum class Edit { kOverwrite, kInsert };
void Place(Document& ioDocument, const BE::ISequenceRef& inSequence, Edit inEdit,
           const BE::ITrackItemSelectionRef& inPiece, const Document::Time& inTime, int inTrack = 0);

BE::IAudioRenderableRef MixOf(const BE::ISequenceRef& inSequence);

// The folder for previews of sound of the project at the path.
kelcore::UTF16String GetPreviewFolder(const kelcore::UTF16String& inProjectPath);

// Renders the sound that has no preview yet, and answers how many previews those were.
ORX::UInt32 RenderPreviews(const BE::ISequenceRef& inSequence);
