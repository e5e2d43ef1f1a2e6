#pragma once
#include "Document.h"

// What people do in each room, on the footage of the day. Each stands in a source of its name, and throws where
// something else comes out. `Main` plays them all.

using Folder = const kelcore::UTF16String&;
using Previews = const Document::SourceFactory&;

void SoundStudio(Folder inFolder, Previews inPreviews); // the mix, and a voice
void CuttingRoom(Folder inFolder, Previews inPreviews); // the time line
void Cameras(Folder inFolder, Previews inPreviews);     // what several have filmed at once, and a talk with its slides
void Animation(Folder inFolder, Previews inPreviews);   // speeds, titles and looks
void FrameRates(Folder inFolder, Previews inPreviews);  // films of another rate than their footage
void MediaRoom(Folder inFolder, Previews inPreviews);   // new files under a film, of which nothing may change
void Pictures(Folder inFolder, Previews inPreviews);    // proxies and rendered pictures
void Delivery(Folder inFolder, Previews inPreviews);    // an export, while the user goes on editing
