#pragma once
#include "Document.h"

// One stereo clip: on the left the sound of the camera, and on the right that of a recorder.
BE::IMasterClipRef ImportWithRecorder(Document& ioDocument, const kelcore::UTF16String& inCamera,
                                      const kelcore::UTF16String& inRecorder);

// A film as it lies on the table after some weeks: dialogue that is heard before it is seen, or runs on, music under
// several shots, a title in a group with its shot, a slow shot and a backwards one, a nested scene, footage with 24
// pictures a second, sound from two files, and a voice on a locked track. An edit that is right here is right.
//
//     V |                                                      17 Title 19
//     V | 0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Scene 16 | 16 Street 20 | 20 Harbour 24 | 24 Old film 28 |
//     A | 0 Interview 3 | 3 Street 8 | 8 Harbour 13 | 13 Scene 16 | 16 Street 20 | 20 Harbour 24 | 24 Old film 28 |
//     A |                                                13 Music 22 |
//     A | 0 Voice 10 |
BE::ISequenceRef CutOrdinaryFilm(Document& ioDocument, const kelcore::UTF16String& inFolder,
                                 const kelmediatypes::FrameRate& inRate = kVideoRate);
