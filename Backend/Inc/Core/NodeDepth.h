#pragma once

namespace BE {

class Node;

// For nodes that come from a file, before they are given a root. Throws exIllegalData when there are more levels below
// the node than the recursions over a document can afford, as there are in a ring.
void RequireBoundedDepth(const Node& inTop);

} // namespace BE
