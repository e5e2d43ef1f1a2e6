#pragma once
#include "BE/Editing.h"

// A face, a voice or a name that nobody may see or hear. An effect on a clip hides it there alone: the next cut of the
// same footage shows it again. So a new file, in which it is hidden, takes the place of the old one.

// From now on all clips of the project play the new file: in all films and scenes, on locked tracks, on the clipboard.
// It has to begin with the same picture, and to have the same streams of sound. This has no undo. To take it back, call
// it with the two files exchanged.
void HideFootage(const BE::IProjectRef& inProject, const kelcore::UTF16String& inOldPath,
                 const kelcore::UTF16String& inNewPath);

// Which of these media play a file that was replaced in this way: somebody has imported a copy of it, or has undone
// that its footage was deleted. Ask this for the media of a film before it leaves the house.
std::vector<BE::Deprecated::IMediaRef> FindOpenFootage(const BE::IProjectRef& inProject,
                                                       const std::vector<BE::Deprecated::IMediaRef>& inMedia);
