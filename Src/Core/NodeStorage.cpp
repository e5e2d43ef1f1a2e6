/*
 * Leaves Node's storage hooks empty and registers a node with the root only under a nonzero ID.
 */
#include "Core/Node.h"

namespace BE {

void Node::SerializePart(Archive&) {}
bool Node::Read(DataReader&) { return false; }
void Node::Write(DataWriter&) {}

void Node::RegisterWithRoot()
{
    if (mNodeID != 0) RegisterNodeWithRoot(INodeRef(this));
}

} // namespace BE
