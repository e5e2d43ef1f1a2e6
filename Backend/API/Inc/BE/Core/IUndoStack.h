#pragma once
#include <vector>

#include "BE/Export.h"
#include "ORX/Unknown.h"

namespace BE {

// The history of a document: entries in the order of their execution, and a position between those that can be
// undone and those that can be redone.
struct IUndoStack : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IUndoStack, "13226222-aa63-49b3-81c2-47f0df0602cf")
    virtual bool CanGoBack() const = 0;
    virtual ORX::UInt32 GetBackCount() const = 0;
    virtual bool CanGoForward() const = 0;
    virtual ORX::UInt32 GetForwardCount() const = 0;
    virtual void Clear() = 0;
    virtual void ClearForward() = 0;

    // How many entries are kept: 32, unless the user's registry says otherwise. A lower depth takes effect with the
    // next execution.
    virtual void SetMaxUndoDepth(ORX::UInt32 inDepth) = 0;
    virtual ORX::UInt32 GetMaxUndoDepth() const = 0;

    // What the callers of the executor attached to the entries, oldest first; empty references included.
    virtual std::vector<ORX::ORXUnknownRef> GetUndoInfos() const = 0;

    // The entry that a redo would do next, counted from the oldest, or kNoRedo.
    virtual ORX::UInt32 GetCurrentIndex() const = 0;
    static constexpr ORX::UInt32 kNoRedo = 0xFFFFFFFF;

    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IUndoStackRef = ORX::InterfaceRef<IUndoStack>;

// A stack that belongs to no executor, for the operations of IArbitraryStackExecutor.
BE_EXPORT IUndoStackRef CreateFreeUndoStack();

} // namespace BE
