#pragma once
#include "Document.h"

// The item of a sequence, in the bin or in one of its bins.
BE::IProjectItemRef FindSequenceItem(const BE::IProjectItemRef& inBin, const kelcore::UTF16String& inName);

// Footage leaves its bin, and the cuts that play it stay.
void DeleteFromBin(Document& ioDocument, const BE::IMasterClipRef& inFootage);

// Footage that a cut plays is in a bin again. Does nothing if it is in one.
void BringBack(Document& ioDocument, const BE::ITrackItemRef& inCut);
