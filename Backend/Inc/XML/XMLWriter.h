#pragma once
#include "BE/Host/Progress.h"
#include "Core/FileDataSink.h"
#include "Core/ValueTree.h"

namespace BE {

// Where a document goes, and who watches it being written. The progress may be empty.
struct XMLWriterTarget {
    DataSink& sink;
    IProgressRef progress;
};

// Answers kResult_Success once the whole document has reached the sink, else why it stopped.
ORX::Result WriteXMLDocument(const XMLWriterTarget& inTarget, const ValueTree& inTree);

// The same once the whole document is on the disk. Then the file is closed.
ORX::Result WriteXMLDocument(ORX::File& ioFile, const IProgressRef& inProgress, const ValueTree& inTree);

} // namespace BE
