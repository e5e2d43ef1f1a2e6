#pragma once
#include "BE/Editing.h"

namespace Recipes {

// What a clip plays: each channel of a sound can play another file, or nothing. In a nested scene all play the scene.
std::vector<BE::IContentRef> GetPlayedContents(const BE::IClipRef& inClip);

// The footage of a project, and its proxies, each once. A film goes on playing what was deleted from the bins, so this
// looks at the tracks, too. Rendered files are not among them.
std::vector<BE::Deprecated::IMediaRef> ListMedia(const BE::IProjectRef& inProject);
std::vector<BE::IMasterClipRef> ListFootage(const BE::IProjectRef& inProject); // the master clips
std::vector<BE::IClipRef> ClipsOfFootage(const BE::IMasterClipRef& inFootage); // its pictures, and each sound

} // namespace Recipes
