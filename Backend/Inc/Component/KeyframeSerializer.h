#pragma once
#include <set>

#include "Component/KeyframeText.h"

namespace BE {

// The keyframes of a parameter as text, for the eight types of a single value. Texts of every version can be read; the
// version is that of the object which holds them. Objects that count their versions otherwise pass the one with the same
// form: up to 5 blanks separate three fields, 6 has those three fields, and 7 has all of them but doubles the ease speeds.
template <class T, Decimals kDecimals = Decimals::kTrimmed>
struct KeyframeSerializer {
    using Keyframe = MF::Keyframe<T>;
    using Set = std::set<Keyframe, MF::KeyframePositionLess>;

    static kelcore::UTF16String KeyframeToString(const Keyframe& inKeyframe);
    static kelcore::UTF16String KeyframesToString(const Set& inKeyframes);

    // What cannot be read is zero, except that an influence outside 0 to 1 is a broken contract.
    static Keyframe ParseKeyframe(std::u16string_view inText, ORX::UInt32 inVersion);

    // Adds to the set. A keyframe whose position is taken is left out.
    static void ParseKeyframes(std::u16string_view inText, ORX::UInt32 inVersion, Set& ioKeyframes);
};

} // namespace BE
