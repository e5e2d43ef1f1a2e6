#pragma once
#include <cstdint>
#include <vector>

#include "ORX/Values.h"
#include "kelcore/Guid.h"
#include "kelcore/String.h"

namespace MF {

// Video sorts before audio: items that start together are listed in this order.
inline constexpr kelcore::utility::Guid kMediaType_Video{"2907de25-50bc-48a7-8618-85c880050eb3"};
inline constexpr kelcore::utility::Guid kMediaType_Audio{"76be90b6-c49a-4742-8bd0-4a766f4f234a"};
static_assert(kMediaType_Video < kMediaType_Audio);

// Files may hold any other 32-bit code.
enum AudioChannelType : std::uint32_t {
    kAudioChannelType_Mono = 0,
    kAudioChannelType_Stereo = 1,
    kAudioChannelType_51 = 2,
    kAudioChannelType_16 = 3,
    kAudioChannelType_None = 0xFFFFFFFF
};

using BinaryData = std::vector<std::uint8_t>;

// The type code that the keyframes, value holders and parameters of a value type answer.
template <std::uint32_t Code> struct ParamTypeCode {
    static constexpr std::uint32_t kCode = Code;
};
template <class T> struct ParamType;
template <> struct ParamType<std::int32_t> : ParamTypeCode<5> {};
template <> struct ParamType<std::uint32_t> : ParamTypeCode<6> {};
template <> struct ParamType<std::int64_t> : ParamTypeCode<7> {};
template <> struct ParamType<std::uint64_t> : ParamTypeCode<8> {};
template <> struct ParamType<float> : ParamTypeCode<9> {};
template <> struct ParamType<double> : ParamTypeCode<10> {};
template <> struct ParamType<kelcore::UTF16String> : ParamTypeCode<11> {};
template <> struct ParamType<bool> : ParamTypeCode<12> {};
template <> struct ParamType<BinaryData> : ParamTypeCode<14> {};
template <> struct ParamType<ORX::ParamPoint<double>> : ParamTypeCode<15> {};

// Exists while the media layer is in use. Nothing needs setting up today.
class Initializer {
public:
    Initializer() {}
    ~Initializer() {}
};

} // namespace MF
