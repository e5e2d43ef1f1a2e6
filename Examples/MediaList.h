#pragma once
#include "BE/Editing.h"

// The footage of a project, and its proxies, each once: in the bins, on the tracks, and behind the menus of discs.
// Rendered files are not among them. Before PostLoad the menus do not know theirs yet.
std::vector<BE::Deprecated::IMediaRef> ListMedia(const BE::IProjectRef& inProject);

// What a sequence plays, also in its nested scenes.
std::vector<BE::Deprecated::IMediaRef> ListMedia(const BE::ISequenceRef& inSequence);
