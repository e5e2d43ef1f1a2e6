#pragma once
#include <algorithm>
#include <memory>
#include <set>
#include <vector>

namespace BE {

class Node;

// A copy of the parents of a node, to be walked without a lock. One parent needs no memory.
class ParentList {
public:
    explicit ParentList(Node* inOne) : mOne(inOne) {}
    explicit ParentList(const std::set<Node*>& inMany) : mMany(inMany.begin(), inMany.end()) {}
    Node* const* begin() const { return mOne ? &mOne : mMany.data(); }
    Node* const* end() const { return mOne ? &mOne + 1 : mMany.data() + mMany.size(); }

private:
    Node* mOne = nullptr;
    std::vector<Node*> mMany;
};

// The parents of a node. Nearly every node has one, and there are very many nodes; a few have thousands.
class ParentSet {
public:
    bool Insert(Node* inParent) // false when it is there already
    {
        if (mMany) return mMany->insert(inParent).second;
        if (mOne == inParent) return false;
        if (mOne)
            mMany = std::make_unique<std::set<Node*>>(std::set{mOne, inParent});
        else
            mOne = inParent;
        return true;
    }

    bool Erase(Node* inParent) // false when it is not there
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

    ParentList GetAll() const { return mMany ? ParentList(*mMany) : ParentList(mOne); }

private:
    Node* mOne = nullptr; // unused once there have been several
    std::unique_ptr<std::set<Node*>> mMany;
};

} // namespace BE
