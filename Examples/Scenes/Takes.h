#pragma once
#include "Sound.h"

// The shoot. Each take is ten seconds of one tone, so that the mix tells which piece of which take was played.
struct Take {
    const char16_t* fileName;
    double hertz; // no whole number, so that no two seconds sound alike

    float GetSample(double inSeconds, ORX::UInt32 inChannel) const;
    void Shoot(const kelcore::UTF16String& inPath, double inStart = 0, double inEnd = 10) const;
};

inline constexpr Take kInterview{u"Interview.wav", 220.13}, kStreet{u"Street.wav", 330.27},
    kHarbour{u"Harbour.wav", 440.71};

// What is to be heard from the start to the end, in seconds: a take from its in point on, or silence.
struct Passage {
    double start, end;
    const Take* take = nullptr;
    double in = 0;
    float gain = 1;
};

void ExpectToHear(const Samples& inMix, const Passage& inPassage);
