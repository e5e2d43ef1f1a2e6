#pragma once
#include <functional>

#include "BE/Component/IComponentParam.h"
#include "Document.h"

// The steps that the examples take again and again.

constexpr kelmediatypes::TickTime operator""_s(unsigned long long inSeconds)
{
    return kelmediatypes::TickTime(double(inSeconds));
}

struct Shots {
    BE::IMasterClipRef interview, street, harbour;
};
Shots ImportShots(Document& ioDocument, const kelcore::UTF16String& inFolder);

// On the lowest track.
BE::ITrackItemRef ClipAt(const BE::ISequenceRef& inSequence, const kelcore::utility::Guid& inMediaType,
                         const kelmediatypes::TickTime& inTime);

// As the window shows it, which has only heard of each change.
void ExpectTimeLine(const Document& inDocument, const BE::ISequenceRef& inSequence, const std::string& inExpected);

// It throws, and changes nothing in the project.
void ExpectRefusal(const Document& inDocument, const std::function<void()>& inEdit);

std::string GetText(const Document& inDocument); // what a save would write

// "Harbour 4": the footage on the track, or in the chosen camera of a multicam clip there, and its second.
std::string WhatIsSeen(const BE::ISequenceRef& inSequence, const Document::Time& inTime, int inTrack = 0);

// On the film. No two may begin at the same time.
BE::IActionRef AddNote(const BE::ISequenceRef& inSequence, const Document::Time& inTime,
                       const kelcore::UTF16String& inText);

BE::IComponentParamRef OpacityOf(const BE::ITrackItemRef& inClip);
