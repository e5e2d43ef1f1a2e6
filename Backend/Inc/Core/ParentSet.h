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
        if (mMany) return mMany->parents.insert(inParent).second;
        if (mOne == inParent) return false;
        if (mOne)
            mMany = std::make_unique<Many>(Many{{mOne, inParent}});
        else
            mOne = inParent;
        return true;
    }

    bool Erase(Node* inParent) // false when it is not there
    {
        if (mMany) return mMany->parents.erase(inParent) != 0;
        if (mOne != inParent) return false;
        mOne = nullptr;
        return true;
    }

    // A parent for which the predicate holds, or null. The search goes round from where the last one succeeded: while
    // the parents drop out one by one, in whatever order, all searches together pass each of them once.
    template <class Predicate>
    Node* Find(Predicate inPredicate) const
    {
        if (!mMany) return mOne && inPredicate(mOne) ? mOne : nullptr;
        const std::set<Node*>& parents = mMany->parents;
        const auto middle = parents.lower_bound(mMany->lastFound);
        auto found = std::find_if(middle, parents.end(), inPredicate);
        if (found == parents.end()) {
            found = std::find_if(parents.begin(), middle, inPredicate);
            if (found == middle) return nullptr;
        }
        return mMany->lastFound = *found;
    }

    std::size_t GetCount() const { return mMany ? mMany->parents.size() : mOne != nullptr; }
    ParentList GetAll() const { return mMany ? ParentList(mMany->parents) : ParentList(mOne); }

private:
    struct Many {
        std::set<Node*> parents;
        Node* lastFound = nullptr; // only a place in the order: it may have gone
    };

    Node* mOne = nullptr; // unused once there have been several
    std::unique_ptr<Many> mMany;
};

} // namespace BE
