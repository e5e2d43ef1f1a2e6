#pragma once
#include <optional>

#include "BE/Editing.h"

// The sound of a recorder is in step with its camera by the importer preferences of its media. The lead tells how much
// earlier the recorder began; it is below zero if the camera was first.
MF::BinaryData MakeLead(const kelmediatypes::TickTime& inLead);

// When a clap is seen in the master clip, and when it is heard there now.
struct Clap {
    kelmediatypes::TickTime mSeen, mHeard;
};

// Puts the sound in step at a clap. With a second one, near the end, it also corrects a clock that runs fast or slow.
// All clips follow, also in a film that is cut already.
BE::IActionRef CreateSyncAction(const BE::IMasterClipRef& inTake, const Clap& inClap,
                                const std::optional<Clap>& inLast = {});

// For the importer: the sound as these preferences of its media want it. Empty if nothing of it is left. They can hold
// others of your program, too, before and after these.
MF::ISourceRef PlayInStep(const MF::ISourceRef& inSound, MF::BinaryData inImporterPrefs);

// Or a clock to correct. Other preferences, such as those of a picture that was turned, have neither.
bool HasLead(MF::BinaryData inImporterPrefs);
