#pragma once
#include "ORX/Strings.h"

// Templates are installed with the application, in "DVD Templates\Theme\Template\". Files name them from the
// application's folder on, so that a project finds them on another machine.
namespace BE {

struct DVDTemplateInfo;

namespace TemplatePaths {

// A path that lies elsewhere is stored whole.
kelcore::UTF16String ToStored(const kelcore::UTF16String& inPath);
kelcore::UTF16String FromStored(const kelcore::UTF16String& inStoredPath);

// Older applications had other folders and file names, so the documents have to be looked for.
void FindOldTemplate(DVDTemplateInfo& ioInfo, ORX::UInt32 inTreeVersion);
kelcore::UTF16String FindOldMenuDocument(const kelcore::UTF16String& inStoredPath, ORX::UInt32 inMenuVersion);

} // namespace TemplatePaths

} // namespace BE
