#pragma once
#include "Core/Node.h"

namespace BE {

// Appends the nodes below a node through which a document can go deep.
using AppendBelow = void (*)(const Node& inNode, NodeList& ioNodes);

// Throws exIllegalData when there are more levels below the node than the recursions over a document can afford, as
// there are in a ring. Nodes that come from a file are checked before they are given a root.
void RequireBoundedDepth(const Node& inTop, AppendBelow inAppendBelow);

} // namespace BE
