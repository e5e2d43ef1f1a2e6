/*
 * Implements the property interface without keeping anything: getters and CopyProperty report
 * false and leave their outputs alone, setters and RemoveProperty ignore their arguments, and
 * reading or writing moves no data. A value that was set is therefore not found by a later
 * GetValue.
 */
#include "Core/PropertiesImpl.h"

namespace BE {

bool PropertiesImpl::GetValue(const ORX::ImmutableString&, SerializeableValueBase&) { return false; }
bool PropertiesImpl::GetBinary(const ORX::ImmutableString&, std::vector<ORX::UInt8>&) { return false; }
bool PropertiesImpl::GetObject(const ORX::ImmutableString&, ORX::ORXUnknownRef&) { return false; }
void PropertiesImpl::SetValue(const ORX::ImmutableString&, const SerializeableValueBase&, bool) {}
void PropertiesImpl::SetBinary(const ORX::ImmutableString&, const std::vector<ORX::UInt8>&, bool) {}
void PropertiesImpl::SetObject(const ORX::ImmutableString&, const ORX::ORXUnknownRef&, bool) {}
void PropertiesImpl::RemoveProperty(const ORX::ImmutableString&) {}
// Returns an empty reference, so callers must test it before use.
IPropertiesRef PropertiesImpl::CloneProperties() { return {}; }
bool PropertiesImpl::CopyProperty(const IPropertiesRef&, const ORX::ImmutableString&) { return false; }
void PropertiesImpl::WriteProperties(DataWriter&) const {}
void PropertiesImpl::ReadProperties(DataReader&) {}
void PropertiesImpl::ReadPropertiesFromObject(const Object&) {}

} // namespace BE
