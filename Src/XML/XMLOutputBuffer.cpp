/*
 * Escapes text for XML and passes the collected bytes to the sink in full blocks. Between calls
 * the buffer has room for at least one byte, because it is flushed as soon as it is full.
 */
#include "XML/XMLOutputBuffer.h"

#include <algorithm>
#include <array>

namespace BE {

namespace {

constexpr std::string_view kReplacement = "\uFFFD";

// Bytes that may need something else in their place.
constexpr auto kIsSpecial = [] {
    std::array<bool, 256> isSpecial{};
    // A blank is 32, so this marks the bytes 0 to 31. Tab is taken out again, as XML allows it as
    // it stands.
    std::fill_n(isSpecial.begin(), ' ', true);
    isSpecial['\t'] = false;
    isSpecial['&'] = isSpecial['<'] = isSpecial['>'] = true;
    isSpecial[0xEF] = true; // begins U+FFFE and U+FFFF
    return isSpecial;
}();

// What stands for the special byte at the front and how many bytes it replaces.
std::pair<std::string_view, std::size_t> Escape(std::string_view inText)
{
    switch (inText.front()) {
    case '&': return {"&amp;", 1};
    case '<': return {"&lt;", 1};
    case '>': return {"&gt;", 1};
    // A parser would turn a bare carriage return into a line feed, so it is written as a
    // reference.
    case '\r': return {"&#13;", 1};
    case '\n': return {"&#10;", 1};
    case '\xEF':
        if (inText.starts_with("\xEF\xBF\xBE") || inText.starts_with("\xEF\xBF\xBF")) return {kReplacement, 3};
        // Any other character that begins with this byte is valid. Its first byte passes through
        // and the rest follows as ordinary text.
        return {inText.substr(0, 1), 1};
    }
    return {kReplacement, 1};
}

} // namespace

void XMLOutputBuffer::WriteEscaped(std::string_view inText)
{
    while (!inText.empty()) {
        // The cast keeps bytes from 0x80 up from becoming negative indexes where char is signed.
        const auto special =
            std::find_if(inText.begin(), inText.end(), [](char c) { return kIsSpecial[(unsigned char)c]; });
        Write({inText.begin(), special});
        inText.remove_prefix(std::size_t(special - inText.begin()));
        if (inText.empty()) return;
        const auto [escaped, length] = Escape(inText);
        Write(escaped);
        inText.remove_prefix(length);
    }
}

// Takes text that fills the buffer or exceeds it. With 72 bytes of room and 100 to write, 72 are
// copied, the block is flushed and 28 start the next one.
void XMLOutputBuffer::WriteAcross(std::string_view inText)
{
    while (!inText.empty()) {
        const std::size_t taken = std::min(inText.size(), Room());
        mPosition = std::copy_n(inText.data(), taken, mPosition);
        inText.remove_prefix(taken);
        if (Room() == 0) Flush();
    }
}

void XMLOutputBuffer::Flush()
{
    const auto held = ORX::UInt32(mPosition - mBegin.get());
    // Reset before the sink is called, so the block counts as gone even if the write fails.
    mPosition = mBegin.get();
    if (held == 0) return;
    if (const ORX::Result result = mSink.Write(mBegin.get(), held); !ORX::ResultSucceeded(result))
        throw WriteException{result};
}

} // namespace BE
