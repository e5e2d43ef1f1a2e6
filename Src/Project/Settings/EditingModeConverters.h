#pragma once
#include "BE/Project/FourCC.h"

namespace BE {

// How old projects named their editing mode.
struct LegacyFormat {
    FourCC compilerClass = 0, fileType = 0, subtype = 0;
    ORX::UInt32 width = 0, height = 0;
};

// Both read the tables in the host's folder "Editing Modes" anew, and answer no ID without that folder.

// The editing mode of the first converter that matches. Without one, no ID, and the outputs stay as they are.
kelcore::utility::Guid FindLegacyEditingModeConverter(const LegacyFormat& inFormat,
                                                      kelcore::utility::Guid& outFileFormatID,
                                                      kelcore::utility::Guid& outRecorderID);

// What editing mode and file format are called on the other platform. Those that the table lacks stay.
kelcore::utility::Guid FindCrossPlatformEditingMode(const kelcore::utility::Guid& inEditingModeID,
                                                    kelcore::utility::Guid& ioFileFormatID);

} // namespace BE
