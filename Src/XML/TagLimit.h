#pragma once
#include <string_view>

namespace BE {

// Watches the bytes on their way to the parser, which needs quadratic time for the attributes of one tag.
class TagLimit {
public:
    static constexpr std::size_t kMaxBytes = 64 * 1024;

    // False once a tag has grown too long. One that lies within a single block is not looked at.
    bool Admits(std::string_view inBlock);

private:
    bool Follow(std::string_view inBytes);

    bool mIsInTag = false;
    char mQuote = 0; // of the open attribute value
    std::size_t mLength = 0;
};

} // namespace BE
