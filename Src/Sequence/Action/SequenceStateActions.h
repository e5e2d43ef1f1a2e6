#pragma once
#include "Sequence/Sequence.h"

// The edits of a sequence as a whole.
namespace BE {

using SequenceSetNameAction = SetAction<&Sequence::GetName, &Sequence::SetName>;
using SetSequenceInUseAction = SetAction<&Sequence::IsInUse, &Sequence::SetInUse>;
using SequenceAddDVDLayoutTreeAction = SetAction<&Sequence::GetDVDLayoutTree, &Sequence::SetDVDLayoutTree>;

// The video effects and transitions are bound to the sequence anew, for their plug-ins know it by its ID.
struct SetSequenceIDAction {
    SequenceRef mSequence;
    ORX::UInt32 mSequenceID;
    void Commit(ITransaction& transaction) const;
};

struct SetChildClipsInUseAction {
    SequenceRef mSequence;
    bool mInUse;
    void Commit(ITransaction& transaction) const;
};

} // namespace BE
