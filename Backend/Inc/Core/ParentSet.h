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
            mMany = std::make_unique<Many>(mOne, inParent);
        else
            mOne = inParent;
        return true;
    }

    bool Erase(Node* inParent) // false when it is not there
    {
        if (mMany) return mMany->Erase(inParent);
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
        return mMany->Find(inPredicate);
    }

    std::size_t GetCount() const { return mMany ? mMany->parents.size() : mOne != nullptr; }
    ParentList GetAll() const { return mMany ? ParentList(mMany->parents) : ParentList(mOne); }

private:
    struct Many {
        Many(Node* inFirst, Node* inSecond) : parents{inFirst, inSecond} {}

        bool Erase(Node* inParent)
        {
            if (cursor == parents.end() || *cursor != inParent) return parents.erase(inParent) != 0;
            cursor = parents.erase(cursor);
            return true;
        }

        template <class Predicate>
        Node* Find(Predicate inPredicate)
        {
            for (std::size_t left = parents.size(); left > 0; --left, ++cursor) {
                if (cursor == parents.end()) cursor = parents.begin();
                if (inPredicate(*cursor)) return *cursor;
            }
            return nullptr;
        }

        std::set<Node*> parents;
        std::set<Node*>::iterator cursor = parents.begin(); // where the next search begins
    };

    Node* mOne = nullptr; // unused once there have been several
    std::unique_ptr<Many> mMany;
};

} // namespace BE
