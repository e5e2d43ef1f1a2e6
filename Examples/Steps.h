#pragma once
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
