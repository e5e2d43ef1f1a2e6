#pragma once
#include "Document.h"

// The pictures of a camera with the sound of a recorder: one master clip, which no edit puts out of step. The sound of
// the camera is left out. The lead tells how much earlier the recorder began; it is below zero if the camera was first.
//
// If a recorder ran through several clips of the camera, call this for each, with its own lead.
BE::IMasterClipRef ImportWithLead(Document& ioDocument, const kelcore::UTF16String& inCamera,
                                  const kelcore::UTF16String& inRecorder, const Document::Time& inLead,
                                  const BE::IProjectItemRef& inBin);

// Plays a camera and its recorder.
void Recorder(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
