/*
 * Lets operator<< write text, numbers and identities to a UTF-16 sink. Except for EndLine, each
 * overload converts its value and ends in the UTF-16 string_view overload, which calls Write once;
 * a new sink therefore only has to implement Write, and Flush if it buffers. UTF16StringStream is
 * the sink that collects in memory.
 */
#pragma once
#include <concepts>
#include <cstddef>
#include <string_view>

#include "kelcore/Guid.h"
#include "kelcore/String.h"
#include "kelcore/Text.h"

namespace kelcore {

// Where text goes, such as a console. The streams of the standard library cannot write numbers in 16-bit characters.
class UTF16OutputStream {
public:
    virtual ~UTF16OutputStream() = default;
    virtual void Write(const char16_t* inText, std::size_t inLength) = 0;
    virtual void Flush() {}
};

class UTF16StringStream : public UTF16OutputStream {
public:
    void Write(const char16_t* inText, std::size_t inLength) override { mText.append(inText, inLength); }
    const UTF16String& Str() const { return mText; }

private:
    UTF16String mText;
};

// Writes a line feed, then flushes.
inline constexpr struct EndLineMark {
} EndLine;

inline UTF16OutputStream& operator<<(UTF16OutputStream& ioStream, std::u16string_view inText)
{
    ioStream.Write(inText.data(), inText.size());
    return ioStream;
}
inline UTF16OutputStream& operator<<(UTF16OutputStream& ioStream, std::string_view inText) // UTF-8
{
    return ioStream << utility::UTF8to16(inText);
}
// The byte is decoded as UTF-8 by itself, so one byte of a multi-byte character becomes U+FFFD;
// write such a character as one string.
inline UTF16OutputStream& operator<<(UTF16OutputStream& ioStream, char inCharacter)
{
    return ioStream << std::string_view(&inCharacter, 1);
}
inline UTF16OutputStream& operator<<(UTF16OutputStream& ioStream, char16_t inCharacter)
{
    return ioStream << std::u16string_view(&inCharacter, 1);
}
// char and char16_t match the plain overloads above exactly and stay characters; bool comes here
// and is written as 0 or 1.
inline UTF16OutputStream& operator<<(UTF16OutputStream& ioStream, std::integral auto inNumber)
{
    return ioStream << utility::NumberToString(inNumber);
}
inline UTF16OutputStream& operator<<(UTF16OutputStream& ioStream, double inNumber) // six significant digits
{
    return ioStream << utility::NumberToStringGeneral(inNumber);
}
inline UTF16OutputStream& operator<<(UTF16OutputStream& ioStream, const utility::Guid& inGuid)
{
    return ioStream << inGuid.AsString();
}
inline UTF16OutputStream& operator<<(UTF16OutputStream& ioStream, EndLineMark)
{
    ioStream.Write(u"\n", 1);
    ioStream.Flush();
    return ioStream;
}

} // namespace kelcore
