#pragma once
#include "ORX/Strings.h"

// How keys stand in files, as the names of elements.
namespace BE::ElementNames {

// A property: what such a name cannot hold becomes its code, a blank "_32_".
ORX::ImmutableString Encode(ORX::ImmutableString inKey);
ORX::ImmutableString Decode(ORX::ImmutableString inName); // throws exInvalidKey

// Any other value. Its key stands as it is, as long as XML takes it for a name: an object of the host may use any text.
ORX::ImmutableString FromKey(ORX::ImmutableString inKey);
ORX::ImmutableString ToKey(ORX::ImmutableString inName); // throws exInvalidKey

} // namespace BE::ElementNames
