#pragma once
#include <unordered_map>

#include "ORX/Strings.h"

namespace BE {

// The key that Convert makes of a text, from a table of the calling thread, which needs no lock. A host may still store
// something in an exit handler, when that table is gone.
template <ORX::ImmutableString (*Convert)(ORX::ImmutableString)>
ORX::ImmutableString Remembered(ORX::ImmutableString inText)
{
    thread_local bool sIsGone = false;
    struct Table {
        std::unordered_map<ORX::ImmutableString, ORX::ImmutableString> keys;
        ~Table() { sIsGone = true; }
    };
    thread_local Table sTable;

    if (sIsGone) return Convert(inText);
    ORX::ImmutableString& key = sTable.keys[inText];
    if (key.empty()) key = Convert(inText);
    return key;
}

} // namespace BE
