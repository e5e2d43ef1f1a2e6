/*
 * Answers each request for a property action with an empty reference and ignores the arguments, so
 * callers must test the result.
 */
#include "Core/PropertyActionsImpl.h"

namespace BE {

IActionRef PropertyActionsImpl::CreateSetPropertyAction(const ORX::ImmutableString&, const SerializeableValueBase&) { return {}; }
IActionRef PropertyActionsImpl::CreateSetObjectPropertyAction(const ORX::ImmutableString&, const ISerializeableRef&) { return {}; }
IActionRef PropertyActionsImpl::CreateClearPropertyAction(const ORX::ImmutableString&) { return {}; }

} // namespace BE
