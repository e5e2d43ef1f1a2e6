#pragma once
#include "Document.h"

// The pictures of a camera with the sound of a recorder: one master clip, which no edit puts out of step. The sound of
// the camera is left out. The lead tells how much earlier the recorder began; it is below zero if the camera was first.
//
// If a recorder ran through several clips of the camera, call this for each, with its own lead.
BE::IMasterClipRef ImportWithLead(Document& ioDocument, const kelcore::UTF16String& inCamera,
                                  const kelcore::UTF16String& inRecorder, const Document::Time& inLead,
                                  const BE::IProjectItemRef& inBin);

// When a clap is seen in the master clip, and when it is heard there now.
struct Clap {
    Document::Time mSeen, mHeard;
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

void Recorder(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
