/*
 * Stores a node as one part of an archive, properties first and then the ID, and reads it back by
 * the same path.
 */
#include "Core/Archive.h"
#include "Core/Node.h"

namespace BE {

void Node::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("Node", 1);
    SerializeProperties(ar);
    if (ar.IsReading() || mNodeID != 0) ar.Value("ID", mNodeID);
    if (mNodeID != 0) ar.AfterRead([this] { RegisterWithRoot(); });
}

bool Node::Read(DataReader& inReader)
{
    Archive ar(inReader, inReader.GetVersion());
    SerializePart(ar);
    return true;
}

void Node::Write(DataWriter& inWriter)
{
    Archive ar(inWriter, 0);
    SerializePart(ar);
}

void Node::RegisterWithRoot()
{
    // Asked again, since the ID may have been cleared between reading and this call.
    if (mNodeID != 0) RegisterNodeWithRoot(INodeRef(this));
}

} // namespace BE
