#pragma once
#include "Component/KeyframeText.h"

namespace BE {

// The keyframes of a parameter as text, for the eight types of a single value. The form follows the version of the
// object that holds the text, as video parameters count theirs:
//
//     up to 5     three fields with blanks between them
//     6           the first three fields
//     7           all fields, with doubled ease speeds in lists
//     from 8      all fields
template <class T, Decimals kDecimals = Decimals::kTrimmed>
struct KeyframeSerializer : KeyframeWriting<MF::Keyframe<T>, kDecimals> {
    using Keyframe = MF::Keyframe<T>;
    using typename KeyframeWriting<Keyframe, kDecimals>::Set;

    // What cannot be read is zero, except that an influence outside 0 to 1 is a broken contract.
    static Keyframe ParseKeyframe(std::u16string_view inText, ORX::UInt32 inVersion);

    // Adds to the set. A keyframe whose position is taken is left out.
    static void ParseKeyframes(std::u16string_view inText, ORX::UInt32 inVersion, Set& ioKeyframes);
};

} // namespace BE
