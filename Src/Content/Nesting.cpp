#include "Content/Nesting.h"

#include <unordered_set>

#include "BE/Content/ISequenceContent.h"

namespace BE {

// Upwards, where there are few nodes: a sequence may hold any number of clips, and is mostly nested in a few places.
static bool HoldsPlace(const ISequenceRef& inSequence, const Node& inPlace)
{
    std::vector<const Node*> open{&inPlace};
    std::unordered_set<const Node*> above{&inPlace};
    while (!open.empty()) {
        const ParentList parents = open.back()->GetParents();
        open.pop_back();
        for (const Node* const parent : parents)
            if (above.insert(parent).second) open.push_back(parent);
    }
    return above.contains(dynamic_cast<const Node*>(inSequence.Get()));
}

void RequireNoRing(const ISequenceRef& inSequence, const Node& inPlace)
{
    KEL_REQUIRE(!inSequence || !HoldsPlace(inSequence, inPlace));
}

void RequireNoRing(const IContentRef& inContent, const Node& inPlace)
{
    if (const ISequenceContentRef content{inContent}) RequireNoRing(content->GetSequence(), inPlace);
}

} // namespace BE
