#pragma once
#include "BE/Host/Progress.h"
#include "Core/ValueTree.h"

namespace BE {

// Add the values of a document to the tree and answer kResult_Success, or why the document was refused. After a
// failure the tree holds part of it.
ORX::Result ParseXMLFile(const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress, ValueTree& ioTree);
ORX::Result ParseXMLString(const std::string& inText, ValueTree& ioTree);

} // namespace BE
