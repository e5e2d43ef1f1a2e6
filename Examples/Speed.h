#pragma once
#include "Document.h"

// The shot plays faster or slower, shows the same as before, and the rest moves up or away. The markers of the shot
// stay on their pictures. What is on a locked track stays as it is.
void ChangeSpeed(Document& ioDocument, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inPicture,
                 double inSpeed);
