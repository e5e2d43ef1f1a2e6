#include "Project/Loader/Scanner.h"

#include <algorithm>
#include <cstring>
#include <istream>

#include "Core/ProgressStage.h"

namespace BE::ProjectLoader {

namespace {

bool IsBlank(char c) { return static_cast<unsigned char>(c) <= ' '; }
bool IsQuote(char c) { return c == '"' || c == '\''; }
bool EndsName(char c)
{
    return static_cast<unsigned char>(c) <= '>' && (c == '>' || c == '/' || c == '<' || IsBlank(c));
}
bool IsMarkup(char c) { return c <= '>' && (c == '>' || c == '/' || c == '<' || IsQuote(c)); }

std::string_view Trimmed(std::string_view inText)
{
    while (!inText.empty() && IsBlank(inText.front())) inText.remove_prefix(1);
    while (!inText.empty() && IsBlank(inText.back())) inText.remove_suffix(1);
    return inText;
}

} // namespace

Scanner::Token Scanner::Next(bool inWantsText)
{
    while (Has(0)) {
        if (At(0) != '<') {
            if (inWantsText) return ScanText();
            SkipText();
            continue;
        }
        const char second = At(1);
        if (second == '/') return ScanEndTag();
        if (second == '?')
            Take(Expect(">", 2) + 1);
        else if (second != '!')
            return ScanStartTag();
        else if (At(2) == '-' && At(3) == '-')
            SkipComment();
        else if (At(2) == '[')
            SkipSection();
        else
            SkipDeclaration(2);
    }
    return {Kind::EndOfInput};
}

Scanner::Token Scanner::ScanText()
{
    const std::optional<std::size_t> end = Find('<', 1);
    return {Kind::Text, Take(end.value_or(mEnd - mStart))};
}

// As a rule a line break and a few tabs, which are not worth a search.
inline void Scanner::SkipText()
{
    const char *const first = mBuffer.data() + mStart, *const end = mBuffer.data() + mEnd;
    Take(std::size_t(std::find(first, end, '<') - first));
}

Scanner::Token Scanner::ScanStartTag()
{
    const std::size_t nameEnd = ExpectByte<EndsName>(1);
    if (nameEnd == 1) throw exLoadFailed();

    std::size_t end = nameEnd;
    bool isEmpty = false;
    for (char c; (c = At(end = ExpectByte<IsMarkup>(end))) != '>'; ++end) {
        if (c == '<') throw exLoadFailed();
        if (c == '/') isEmpty = true;
        if (IsQuote(c)) end = Expect({&c, 1}, end + 1);
    }
    const std::string_view tag = Take(end + 1);
    return {isEmpty ? Kind::EmptyTag : Kind::StartTag, tag.substr(1, nameEnd - 1), tag.substr(nameEnd, end - nameEnd)};
}

Scanner::Token Scanner::ScanEndTag()
{
    const std::size_t end = Expect(">", 2);
    return {Kind::EndTag, Trimmed(Take(end + 1).substr(2, end - 2))};
}

void Scanner::SkipComment()
{
    const std::size_t end = Expect("--", 4) + 2;
    if (At(end) != '>') return SkipDeclaration(end);
    Take(end + 1);
}

void Scanner::SkipSection()
{
    constexpr std::string_view kStart = "<![CDATA[";
    for (std::size_t i = 0; i < kStart.size(); ++i)
        if (At(i) != kStart[i]) return SkipDeclaration(i);
    Take(Expect("]]>", kStart.size()) + 3);
}

// Where one ends takes a parser to tell, but the next markup begins with "<" in any case.
void Scanner::SkipDeclaration(std::size_t inFrom) { Take(Expect("<", inFrom)); }

inline char Scanner::At(std::size_t inOffset)
{
    if (!Has(inOffset)) throw exLoadFailed();
    return mBuffer[mStart + inOffset];
}

inline std::optional<std::size_t> Scanner::Find(char inByte, std::size_t inFrom)
{
    for (; Has(inFrom); inFrom = mEnd - mStart) {
        const char* const token = mBuffer.data() + mStart;
        if (const void* const found = std::memchr(token + inFrom, inByte, mEnd - mStart - inFrom))
            return std::size_t(static_cast<const char*>(found) - token);
    }
    return std::nullopt;
}

inline std::size_t Scanner::Expect(std::string_view inText, std::size_t inFrom)
{
    while (const std::optional<std::size_t> found = Find(inText[0], inFrom)) {
        std::size_t matched = 1;
        while (matched < inText.size() && At(*found + matched) == inText[matched]) ++matched;
        if (matched == inText.size()) return *found;
        inFrom = *found + 1;
    }
    throw exLoadFailed();
}

template <bool (*IsWanted)(char)>
inline std::size_t Scanner::ExpectByte(std::size_t inFrom)
{
    for (; Has(inFrom); inFrom = mEnd - mStart) {
        const char *const token = mBuffer.data() + mStart, *const end = mBuffer.data() + mEnd;
        for (const char* byte = token + inFrom; byte != end; ++byte)
            if (IsWanted(*byte)) return std::size_t(byte - token);
    }
    throw exLoadFailed();
}

inline std::string_view Scanner::Take(std::size_t inSize)
{
    mStart += inSize;
    return {mBuffer.data() + mStart - inSize, inSize};
}

// The file is read, not mapped: one that shrinks meanwhile would kill the process.
bool Scanner::ReadUpTo(std::size_t inOffset)
{
    if (mStart != 0) std::memmove(mBuffer.data(), mBuffer.data() + mStart, mEnd - mStart);
    mEnd -= mStart;
    mStart = 0;
    while (mEnd <= inOffset) {
        if (mBuffer.size() < mEnd + mBlockSize) mBuffer.resize(mEnd + mBlockSize);
        char* const block = mBuffer.data() + mEnd;
        auto count = std::size_t(mStream.read(block, std::streamsize(mBlockSize)).gcount());
        if (mStream.bad()) throw exLoadFailed();
        // No writer makes a zero byte, but a crashed disk leaves whole stretches of them. The text ends there, and is
        // whole if they lie behind it.
        if (const void* const zero = std::memchr(block, 0, count)) {
            count = std::size_t(static_cast<const char*>(zero) - block);
            mStream.setstate(std::ios::eofbit | std::ios::failbit);
        }
        if (count == 0) return false;
        mEnd += count;
        for (mBytesRead += count; mBytesReported < mBytesRead; mBytesReported += kBytesPerStep)
            if (mStage.Step(1)) throw exLoadFailed();
    }
    return true;
}

Attributes::Attributes(std::string_view inText)
{
    static constexpr std::pair<std::string_view, std::optional<std::string_view> Attributes::*> kKnown[] = {
        {"Version", &Attributes::version},       {"ObjectRef", &Attributes::objectRef},
        {"ObjectID", &Attributes::objectID},     {"ClassID", &Attributes::classID},
        {"Index", &Attributes::index},           {"ObjectUID", &Attributes::objectUID},
        {"ObjectURef", &Attributes::objectURef}, {"Encoding", &Attributes::encoding}};

    for (std::size_t equals; (equals = inText.find('=')) != std::string_view::npos;) {
        const std::string_view name = Trimmed(inText.substr(0, equals));
        inText = Trimmed(inText.substr(equals + 1));
        if (inText.empty() || !IsQuote(inText[0])) return;
        const std::size_t end = inText.find(inText[0], 1);
        if (end == std::string_view::npos) return;
        for (const auto& [known, field] : kKnown)
            if (name == known && !(this->*field)) this->*field = inText.substr(1, end - 1);
        inText.remove_prefix(end + 1);
    }
}

} // namespace BE::ProjectLoader
