#pragma once
#include "BE/Core/Action.h"
#include "BE/Export.h"
#include "BE/Host/Progress.h"

namespace BE {

// An action made of others, which are committed in the order in which they were added. It answers IAction, too.
struct ICompoundAction : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ICompoundAction, "d4ee8c89-a5b4-4765-938b-5aa27b7a23b2")
    virtual void AddAction(const IActionRef& inAction) = 0; // throws exCantCreateCircularAction
    virtual bool IsEmpty() const = 0;
    virtual void SetProgress(const IProgressRef& inProgress) = 0; // may be empty; cannot cancel; under the backend lock
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using ICompoundActionRef = ORX::InterfaceRef<ICompoundAction>;

// A new compound action without children.
BE_EXPORT ICompoundActionRef CreateCompoundAction();

struct exCantCreateCircularAction : ORX::Exception {
    exCantCreateCircularAction() noexcept : Exception("BE: Adding this action would create a circular action tree.") {}
};

} // namespace BE
