#pragma once
#include "BE/Core/IPreferences.h"

namespace BE {

// The folder for files of this kind, and in it the subfolder of the project, whose path may be empty. Both are made
// when they are missing.
ORX::Result PrepareScratchDiskFolder(ScratchDiskFolderType inType, const kelcore::UTF16String& inProjectPath,
                                     kelcore::UTF16String& outFolder, kelcore::UTF16String& outSubfolder);

// The previews that lie beside a project, in its own folder. On a common disk a project of the same name may have them.
std::vector<kelcore::UTF16String> FindPreviewsBeside(const kelcore::UTF16String& inProjectPath);

// Whether a file lies in the subfolder of any project for previews, or in one for proxies. Links and ".." are resolved
// before. Deeper ones are no longer the engine's: a job of the user's may have such a name.
bool LiesAmong(ScratchDiskFolderType inType, const kelcore::UTF16String& inPath);

} // namespace BE
