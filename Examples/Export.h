#pragma once
#include <future>

#include "BE/Project/IProject.h"
#include "Recipes/Gaps.h"

// Renders the sound that needs it, and reads the whole film. Then it draws and writes it on another thread, while the
// user goes on editing. The folder is there when all of the film is in it. A film with gaps is refused, except those
// that he has accepted.
std::future<void> StartExport(const BE::IProjectRef& inProject, const BE::ISequenceRef& inFilm,
                              const kelcore::UTF16String& inFolder, const std::vector<Recipes::Gap>& inAccepted);
