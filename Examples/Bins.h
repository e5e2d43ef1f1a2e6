#pragma once
#include "Document.h"

// The item of a sequence, in the bin or in one of its bins.
BE::IProjectItemRef FindSequenceItem(const BE::IProjectItemRef& inBin, const kelcore::UTF16String& inName);

// Footage leaves its bin, and the cuts that play it stay.
void DeleteFromBin(Document& ioDocument, const BE::IMasterClipRef& inFootage);

// ... and a cut brings it back.
void BringBack(Document& ioDocument, const BE::ITrackItemRef& inCut);
