#pragma once
#include <iosfwd>

#include "BE/Core/Keys.h"
#include "BE/Host/Progress.h"
#include "Project/Loader/Scanner.h"
#include "Project/Loader/Structure.h"

// Reads recent project files in one pass, without a tree of their values: each object reads itself from its element,
// and when all are there they get their references. Unknown classes and references to nothing are passed over.
namespace BE::ProjectLoader {

inline constexpr ORX::Result kResult_LoadFailed = -1; // all that the loader finds itself, a cancel too

bool IsNewSerializationDisabled(); // by the registry

// Whether the file is one for this loader. The version is written only when the beginning of the file names one.
bool SniffProjectVersion(const kelcore::UTF16String& inFilePath, ORX::UInt32& outVersion);

// What an object throws at its data becomes a result, as in the serializer. A failure leaves the output as it was.
ORX::Result LoadProject(const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress,
                        ORX::ORXUnknownRef& outObject);

// The same for any stream.
struct Source {
    std::istream& stream;
    ORX::UInt64 size = 0; // for the progress alone
    Key rootKey = "Project";
    const Structure& structure = GetProjectStructure();
    std::size_t blockSize = Scanner::kBlockSize;
};
ORX::Result Load(const Source& inSource, const IProgressRef& inProgress, ORX::ORXUnknownRef& outObject);

// The object under the key. Throws exLoadFailed, or what an object throws.
ORX::ORXUnknownRef ParseRoot(const Source& inSource, const IProgressRef& inProgress);

} // namespace BE::ProjectLoader
