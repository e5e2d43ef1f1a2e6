#pragma once
#include <cstring>
#include <memory>
#include <string_view>

#include "Core/FileDataSink.h"

namespace BE {

// Ends the writing of a document from any depth.
struct WriteException {
    ORX::Result result;
};

// Gathers what is written into blocks of one size. Throws WriteException when the sink fails.
class XMLOutputBuffer {
public:
    explicit XMLOutputBuffer(DataSink& inSink) : mSink(inSink), mBegin(new char[kSize]), mPosition(mBegin.get()) {}

    void Write(std::string_view inText)
    {
        if (inText.size() >= Room()) return WriteAcross(inText);
        std::memcpy(mPosition, inText.data(), inText.size());
        mPosition += inText.size();
    }

    // Writes the text of an element, with U+FFFD for what XML cannot hold.
    void WriteEscaped(std::string_view inText);

    void Flush();

private:
    static constexpr std::size_t kSize = 131072;

    std::size_t Room() const { return std::size_t(mBegin.get() + kSize - mPosition); }
    void WriteAcross(std::string_view inText);

    DataSink& mSink;
    std::unique_ptr<char[]> mBegin;
    char* mPosition;
};

} // namespace BE
