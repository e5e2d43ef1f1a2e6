#pragma once
#include <string>

#include "BE/Audio/AudioHashAccumulator.h"

namespace BE::Test {

// The bytes that name the sound of a stream or a clip.
std::string HashOf(const auto& inAudible)
{
    AudioHashAccumulator hash;
    inAudible->AppendToRenderHash(hash, false);
    const ORX::HashData& bytes = hash.GetBytes();
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

} // namespace BE::Test
