#pragma once
#include <map>

#include "BE/Core/INode.h"

namespace BE {

// Finds the nodes that play something of which a file or a plug-in is missing, or has yet to come. What was rendered of
// them goes by another name then.
class IncompleteNodes {
public:
    bool IsIncomplete(const INodeRef& inNode);

private:
    std::map<const INode*, bool> mAnswers; // for what may be nested in many places
};

} // namespace BE
