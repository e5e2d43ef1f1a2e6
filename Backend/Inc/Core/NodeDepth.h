#pragma once
#include "Core/Node.h"

namespace BE {

// Appends the nodes that a node descends into although they are not its children.
using AppendOthers = void (*)(const Node& inNode, NodeList& ioOthers);

// For nodes that come from a file, before they are given a root. Throws exIllegalData when there are more levels below
// the node than the recursions over a document can afford, as there are in a ring.
void RequireBoundedDepth(const Node& inTop, AppendOthers inAppendOthers);

} // namespace BE
