#pragma once
#include <functional>

#include "Document.h"

// Stands for your microphone: a sample of what is said at a time of the film.
using Microphone = std::function<float(const Document::Time& inTime, ORX::UInt32 inChannel)>;

// The actor sees the film from a second before the start, and speaks until the end. His voice comes into a bin and onto
// the track, as one step of undo. Then this throws, if not all of it could be written.
void RecordVoice(Document& ioDocument, const BE::ISequenceRef& inFilm, const BE::IAudioTrackRef& inTrack,
                 const Document::Time& inStart, const Document::Time& inEnd, const Microphone& inMicrophone);
