#pragma once
#include <cstdint>

#include "kelcore/String.h"

// The application that hosts the engine. Its type changes nothing, unless it is one of these:
//   4: cuts through all tracks or the targets leave the second pieces neither linked nor grouped; the folders for discs
//      and transfers end in .ktel
//   5: IProject::GetWorkspaceFlag is true after a load
//   7: one channel on both sides of a stereo clip keeps its level, and is not lowered to 0.7071 of it
//   8: the rendered sound of clips, unless a save names it, is deleted when the engine ends, not with its project
namespace KTR {

std::int32_t GetApplicationType();         // 0 until set
kelcore::UTF16String GetApplicationName(); // "Backend" until set

// For the host, before it starts the engine.
void SetApplication(std::int32_t inType, const kelcore::UTF16String& inName);

} // namespace KTR
