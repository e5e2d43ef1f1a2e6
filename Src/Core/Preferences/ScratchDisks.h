#pragma once
#include "BE/Core/IPreferences.h"

namespace BE {

// The folder for files of this kind, and in it the subfolder of the project, whose path may be empty. Both are made
// when they are missing.
ORX::Result PrepareScratchDiskFolder(ScratchDiskFolderType inType, const kelcore::UTF16String& inProjectPath,
                                     kelcore::UTF16String& outFolder, kelcore::UTF16String& outSubfolder);

} // namespace BE
