#include "kelcore/Guid.h"

#include <cerrno>
#include <cstdlib>
#include <pthread.h>
#include <sys/random.h>

namespace kelcore::utility {

namespace {

template <class String>
String ToText(const GUIDData& inData)
{
    const std::uint8_t bytes[16] = {std::uint8_t(inData.Data1 >> 24),
                                    std::uint8_t(inData.Data1 >> 16),
                                    std::uint8_t(inData.Data1 >> 8),
                                    std::uint8_t(inData.Data1),
                                    std::uint8_t(inData.Data2 >> 8),
                                    std::uint8_t(inData.Data2),
                                    std::uint8_t(inData.Data3 >> 8),
                                    std::uint8_t(inData.Data3),
                                    inData.Data4[0],
                                    inData.Data4[1],
                                    inData.Data4[2],
                                    inData.Data4[3],
                                    inData.Data4[4],
                                    inData.Data4[5],
                                    inData.Data4[6],
                                    inData.Data4[7]};
    constexpr char kDigits[] = "0123456789abcdef";
    String text(36, '-');
    for (std::size_t i = 0; i < 16; ++i) {
        text[detail::kByteInText[i]] = kDigits[bytes[i] >> 4];
        text[detail::kByteInText[i] + 1u] = kDigits[bytes[i] & 15];
    }
    return text;
}

// Asking the system costs more than all else that makes an object, so each thread asks for many at once.
struct RandomBlock {
    GUIDData values[16]; // the most that one call always delivers whole
    std::size_t left;
};
constinit thread_local RandomBlock sBlock{};

GUIDData DrawRandomData()
{
    if (sBlock.left == 0) {
        // A child process must not hand out what its parent will. It has only the thread that forked.
        static const int sError = pthread_atfork(nullptr, nullptr, [] { sBlock.left = 0; });
        while (getrandom(sBlock.values, sizeof sBlock.values, 0) != ssize_t(sizeof sBlock.values))
            if (errno != EINTR) std::abort();
        sBlock.left = sError == 0 ? std::size(sBlock.values) : 1;
    }
    return sBlock.values[--sBlock.left];
}

} // namespace

Guid Guid::CreateUnique()
{
    GUIDData data = DrawRandomData();
    data.Data3 = std::uint16_t((data.Data3 & 0x0FFF) | 0x4000); // version 4: random
    data.Data4[0] = std::uint8_t((data.Data4[0] & 0x3F) | 0x80);
    return Guid(data);
}

UTF16String Guid::AsString() const { return ToText<UTF16String>(mData); }

UTF8String Guid::AsUTF8String() const { return ToText<UTF8String>(mData); }

} // namespace kelcore::utility
