#pragma once
#include <iosfwd>
#include <optional>
#include <string_view>
#include <vector>

#include "ORX/Types.h"

namespace BE {
class ProgressStage;
}

namespace BE::ProjectLoader {

// The stream cannot be read to its end, is no document, or the user has cancelled.
struct exLoadFailed : ORX::Exception {
    exLoadFailed() noexcept : Exception("BE: The project file could not be read.") {}
};

// Cuts a stream into tags and texts. It knows what our writer makes and passes over comments, CDATA sections and
// declarations; it decodes nothing. All that it hands out are views, which hold until the next token is asked for.
class Scanner {
public:
    static constexpr std::size_t kBlockSize = 64 * 1024;
    static constexpr std::size_t kBytesPerStep = 1024;

    enum class Kind { Text, StartTag, EmptyTag, EndTag, EndOfInput };
    struct Token {
        Kind kind;
        std::string_view text = {}; // of a tag, its name
        std::string_view attributes = {};
    };

    Scanner(std::istream& inStream, std::size_t inBlockSize, ProgressStage& ioStage)
        : mStream(inStream), mBlockSize(inBlockSize), mStage(ioStage)
    {}

    Token Next(bool inWantsText);

private:
    Token ScanText();
    Token ScanStartTag();
    Token ScanEndTag();
    void SkipText();
    void SkipComment();
    void SkipSection();
    void SkipDeclaration(std::size_t inFrom);

    // Offsets count from the beginning of the token, which stays in the buffer however many blocks it spans. All but
    // Has and Find fail at the end of the input.
    bool Has(std::size_t inOffset) { return mStart + inOffset < mEnd || ReadUpTo(inOffset); }
    char At(std::size_t inOffset);
    std::optional<std::size_t> Find(char inByte, std::size_t inFrom);
    std::size_t Expect(std::string_view inText, std::size_t inFrom);
    template <bool (*IsWanted)(char)> std::size_t ExpectByte(std::size_t inFrom);
    std::string_view Take(std::size_t inSize);
    bool ReadUpTo(std::size_t inOffset);

    std::istream& mStream;
    const std::size_t mBlockSize;
    ProgressStage& mStage;
    std::vector<char> mBuffer;
    std::size_t mStart = 0, mEnd = 0; // of what is read and not yet handed out
    ORX::UInt64 mBytesRead = 0, mBytesReported = 0;
};

// The attributes of a tag that mean something to the loader. Of two with one name the first counts.
struct Attributes {
    explicit Attributes(std::string_view inText);
    std::optional<std::string_view> version, index, classID, objectID, objectUID, objectRef, objectURef, encoding;
};

} // namespace BE::ProjectLoader
