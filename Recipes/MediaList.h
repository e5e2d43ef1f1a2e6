#pragma once
#include "BE/Editing.h"

// What a clip plays: each channel of a sound can play another file, or nothing. In a nested scene all play the scene.
std::vector<BE::IContentRef> GetPlayedContents(const BE::IClipRef& inClip);

// The footage of a project, and its proxies, each once: in the bins, on the tracks, and behind the menus of discs.
// Rendered files are not among them. Before PostLoad the menus do not know theirs yet.
std::vector<BE::Deprecated::IMediaRef> ListMedia(const BE::IProjectRef& inProject);

// What a sequence plays, also in its nested scenes. Of several cameras it names all, also those that nobody sees.
std::vector<BE::Deprecated::IMediaRef> ListMedia(const BE::ISequenceRef& inSequence);

// All sequences, and all master clips of footage. A film goes on playing what was deleted from the bins.
std::vector<BE::ISequenceRef> ListSequences(const BE::IProjectRef& inProject);
std::vector<BE::IMasterClipRef> ListFootage(const BE::IProjectRef& inProject);
