#pragma once
#include "BE/Editing.h"

// The item of a sequence, in the bin or in one of its bins.
BE::IProjectItemRef FindSequenceItem(const BE::IProjectItemRef& inBin, const kelcore::UTF16String& inName);

BE::IActionRef AddToBin(const BE::IProjectRef& inProject, const BE::IProjectItemRef& inItem,
                        const BE::IProjectItemRef& inBin);

// Footage leaves its bin, and the cuts that play it stay. Empty if it is in none.
BE::IActionRef DeleteFromBin(const BE::IProjectRef& inProject, const BE::IMasterClipRef& inFootage);

// Footage that a cut plays is in a bin again. Empty if it is in one.
BE::IActionRef BringBack(const BE::IProjectRef& inProject, const BE::ITrackItemRef& inCut);
