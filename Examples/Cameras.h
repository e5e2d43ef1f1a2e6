#pragma once
#include <optional>

#include "Document.h"
#include "SwitchCamera.h"

// Several cameras have filmed the same. Each is a track of pictures in a scene, and the film plays a clip of that
// scene, which shows one of them. In the film these clips lie on the lowest track of pictures.

// Lays the files of a camera on a track of the scene, each by its timecode. `inFirst` is the timecode at which the
// scene begins. One that is more than four hours earlier belongs to the next day. A timecode does not tell the day, so
// pass the files of one day or one night alone. It refuses all of them if one would cover another.
void PlaceByTimecode(Document& ioDocument, const BE::ISequenceRef& inScene, int inTrack,
                     const std::vector<BE::IMasterClipRef>& inFiles, const Document::Time& inFirst);

// Keeps what the user has switched while the film plays on: call it every few minutes with all presses so far, or a
// crash loses them. Pass what it has answered to the next call, also to the last one. So all of them are one step of
// undo, unless the user edits something else between them.
ORX::UInt32 KeepSoFar(Document& ioDocument, const KeepSwitches& inSwitches, std::optional<ORX::UInt32> inLast = {});

// Picture in picture: the slides large, and the speaker small in a corner. The cameras, from bottom to top, are copied
// into a sequence of their own, which becomes one more camera of the scene. It is answered: scale its clips by their
// Motion.
BE::ISequenceRef AddLayout(Document& ioDocument, const BE::ISequenceRef& inScene, const std::vector<int>& inCameras,
                           const kelcore::UTF16String& inName);

void Cameras(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
