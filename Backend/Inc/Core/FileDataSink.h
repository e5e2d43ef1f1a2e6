/*
 * Gives the writer of a document one way to put out bytes, whether they go to a standard stream or
 * to an open file. Both sinks only borrow their target, which must outlive them.
 */
#pragma once
#include <ostream>

#include "ORX/Files.h"
#include "kelcore/Contract.h"

namespace BE {

// Takes the bytes of a document. A negative result ends the writing.
class DataSink {
public:
    virtual ~DataSink() = default;
    virtual ORX::Result Write(const void* inData, ORX::UInt32 inLength) = 0;
};

class StreamDataSink final : public DataSink {
public:
    explicit StreamDataSink(std::ostream& inStream) : mStream(inStream) {}

    ORX::Result Write(const void* inData, ORX::UInt32 inLength) override
    {
        mStream.write(static_cast<const char*>(inData), inLength);
        // A failed stream stays failed until its state is cleared, so later writes return -1 too.
        return mStream ? ORX::kResult_Success : -1;
    }

private:
    std::ostream& mStream;
};

class FileDataSink final : public DataSink {
public:
    explicit FileDataSink(ORX::File& inFile) : mFile(inFile) { KEL_REQUIRE(inFile.IsOpen()); }

    ORX::Result Write(const void* inData, ORX::UInt32 inLength) override { return mFile.Write(inData, inLength); }

private:
    ORX::File& mFile;
};

} // namespace BE
