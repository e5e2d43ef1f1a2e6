#include "MF/Base64.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <istream>
#include <ostream>

namespace MF {

namespace {

constexpr char kAlphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::size_t kBlock = 3 * 8192; // bytes of data in one block

// Two characters for each value of 12 bits.
constexpr auto kPairs = [] {
    std::array<std::array<char, 2>, 4096> pairs{};
    for (int i = 0; i < 4096; ++i) pairs[i] = {kAlphabet[i >> 6], kAlphabet[i & 63]};
    return pairs;
}();

constexpr std::uint32_t kBad = 0xFF000000, kSpace = 0xFE000000, kEnd = 0xFD000000;

// What each character adds to the 24 bits of a group, by its place in the group.
constexpr auto kDigits = [] {
    std::array<std::array<std::uint32_t, 256>, 4> digits{};
    for (int place = 0; place < 4; ++place) {
        digits[place].fill(kBad);
        for (const char c : {' ', '\t', '\n', '\v', '\f', '\r'}) digits[place][std::uint8_t(c)] = kSpace;
        digits[place]['='] = kEnd;
        for (std::uint32_t i = 0; i < 64; ++i) digits[place][std::uint8_t(kAlphabet[i])] = i << (18 - 6 * place);
    }
    return digits;
}();

constexpr std::size_t EncodedSize(std::size_t inSize) { return (inSize + 2) / 3 * 4; }

std::uint64_t BigEndian(std::uint64_t inBits)
{
    return std::endian::native == std::endian::big ? inBits : __builtin_bswap64(inBits);
}

void EncodeBlock(const std::uint8_t* inData, std::size_t inSize, char* outText)
{
    // Six bytes at a time, of the eight that are read.
    for (; inSize >= 8; inSize -= 6, inData += 6) {
        std::uint64_t bits;
        std::memcpy(&bits, inData, 8);
        bits = BigEndian(bits);
        for (const int shift : {52, 40, 28, 16}) outText = std::copy_n(kPairs[bits >> shift & 4095].data(), 2, outText);
    }
    for (; inSize > 0; inSize -= std::min<std::size_t>(inSize, 3), inData += 3) {
        const std::uint32_t bits = inData[0] << 16 | (inSize > 1 ? inData[1] << 8 : 0) | (inSize > 2 ? inData[2] : 0);
        outText = std::copy_n(kPairs[bits >> 12].data(), 2, outText);
        *outText++ = inSize > 1 ? kAlphabet[bits >> 6 & 63] : '=';
        *outText++ = inSize > 2 ? kAlphabet[bits & 63] : '=';
    }
}

// Takes the text in pieces that may be cut anywhere.
class Decoder {
public:
    // Appends to ioData; false for a character that does not belong there.
    bool Decode(const char* inText, std::size_t inSize, BinaryData& ioData)
    {
        const std::size_t before = ioData.size();
        ioData.resize(before + (inSize + 3) / 4 * 3);
        std::uint8_t* output = ioData.data() + before;
        const char* const end = inText + inSize;
        while (inText != end) {
            if (mPlace == 0 && !mEnded) inText = DecodeGroups(inText, end, output);
            if (inText != end && !DecodeCharacter(std::uint8_t(*inText++), output)) return false;
        }
        ioData.resize(output - ioData.data());
        return true;
    }

    // Writes what a last group without its "=" holds; false when that is no whole byte.
    bool Finish(BinaryData& ioData) const
    {
        if (mPlace == 1) return false;
        if (mPlace >= 2) ioData.push_back(std::uint8_t(mBits >> 16));
        if (mPlace == 3) ioData.push_back(std::uint8_t(mBits >> 8));
        return true;
    }

private:
    // Two whole groups at a time, as far as they go without white space. Eight bytes are written for six, which the
    // text that follows has room for.
    static const char* DecodeGroups(const char* inText, const char* inEnd, std::uint8_t*& ioOutput)
    {
        const auto group = [](const char* inGroup) {
            return kDigits[0][std::uint8_t(inGroup[0])] | kDigits[1][std::uint8_t(inGroup[1])] |
                   kDigits[2][std::uint8_t(inGroup[2])] | kDigits[3][std::uint8_t(inGroup[3])];
        };
        for (; inEnd - inText >= 12; inText += 8, ioOutput += 6) {
            const std::uint32_t first = group(inText), second = group(inText + 4);
            if ((first | second) >> 24) break;
            const std::uint64_t bits = BigEndian(std::uint64_t(first) << 40 | std::uint64_t(second) << 16);
            std::memcpy(ioOutput, &bits, 8);
        }
        return inText;
    }

    bool DecodeCharacter(std::uint8_t inCharacter, std::uint8_t*& ioOutput)
    {
        const std::uint32_t bits = kDigits[mPlace][inCharacter];
        if (bits == kSpace) return true;
        if (bits == kEnd) return mEnded = true;
        if (bits == kBad || mEnded) return false;
        mBits |= bits;
        if (++mPlace == 4) {
            for (const int shift : {16, 8, 0}) *ioOutput++ = std::uint8_t(mBits >> shift);
            mPlace = 0;
            mBits = 0;
        }
        return true;
    }

    std::uint32_t mBits = 0; // of the group that is not complete
    int mPlace = 0;          // how many characters it has
    bool mEnded = false;     // a "=" was met
};

std::int32_t BadText(BinaryData& outData)
{
    outData.clear();
    return kResult_BadBase64;
}

} // namespace

std::int32_t Base64::Encode(const BinaryData& inData, std::ostream& inOutput)
{
    std::array<char, EncodedSize(kBlock)> text;
    for (std::size_t at = 0; at < inData.size() && inOutput; at += kBlock) {
        const std::size_t size = std::min(kBlock, inData.size() - at);
        EncodeBlock(inData.data() + at, size, text.data());
        inOutput.write(text.data(), std::streamsize(EncodedSize(size)));
    }
    return inOutput ? 0 : -1;
}

std::int32_t Base64::Decode(std::istream& inInput, BinaryData& outData)
{
    outData.clear();
    Decoder decoder;
    std::array<char, EncodedSize(kBlock)> text;
    do {
        inInput.read(text.data(), text.size());
        if (!decoder.Decode(text.data(), std::size_t(inInput.gcount()), outData)) return BadText(outData);
    } while (inInput);
    if (!inInput.eof()) {
        outData.clear();
        return -1;
    }
    return decoder.Finish(outData) ? 0 : BadText(outData);
}

std::int32_t EncodeBinaryDataToUTF8String(const BinaryData& inData, kelcore::UTF8String& outText)
{
    outText.resize(EncodedSize(inData.size()));
    EncodeBlock(inData.data(), inData.size(), outText.data());
    return 0;
}

std::int32_t DecodeBinaryDataFromUTF8String(const kelcore::UTF8String& inText, BinaryData& outData)
{
    outData.clear();
    Decoder decoder;
    const bool good = decoder.Decode(inText.data(), inText.size(), outData) && decoder.Finish(outData);
    return good ? 0 : BadText(outData);
}

} // namespace MF
