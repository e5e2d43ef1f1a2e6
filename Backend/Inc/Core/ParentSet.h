#pragma once
#include <algorithm>
#include <memory>
#include <set>
#include <vector>

namespace BE {

class Node;

// The parents of a node. Nearly every node has one, and there are very many nodes; a few have thousands.
class ParentSet {
public:
    bool Insert(Node* inParent)                                     // false when it is there already
    {
        if (mMany) return mMany->insert(inParent).second;
        if (mOne == inParent) return false;
        if (mOne) mMany = std::make_unique<std::set<Node*>>(std::set{mOne, inParent});
        else mOne = inParent;
        return true;
    }

    bool Erase(Node* inParent)                                      // false when it is not there
    {
        if (mMany) return mMany->erase(inParent) != 0;
        if (mOne != inParent) return false;
        mOne = nullptr;
        return true;
    }

    // The first parent for which the predicate holds, or null.
    template <class Predicate>
    Node* Find(Predicate inPredicate) const
    {
        if (!mMany) return mOne && inPredicate(mOne) ? mOne : nullptr;
        const auto found = std::find_if(mMany->begin(), mMany->end(), inPredicate);
        return found == mMany->end() ? nullptr : *found;
    }

    std::vector<Node*> GetAll() const
    {
        if (mMany) return {mMany->begin(), mMany->end()};
        return mOne ? std::vector{mOne} : std::vector<Node*>();
    }

private:
    Node* mOne = nullptr;                                           // unused once there have been several
    std::unique_ptr<std::set<Node*>> mMany;
};

} // namespace BE
