#pragma once
#include "BE/Backend.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Core/SerializeableValue.h"

// The preferences that are in force: the backend's properties.
namespace BE {

template <class T>
T ReadPreference(Key inKey, const T& inDefault)
{
    const IPropertiesRef preferences(GetBackend());
    SerializeableValue<T> value(inDefault);
    preferences->BeforeRead();
    preferences->GetValue(inKey, value);
    return value.GetValue();
}

// The preference file does not change yet.
template <class T>
void WritePreference(Key inKey, const T& inValue)
{
    const IPropertiesRef preferences(GetBackend());
    preferences->SetValue(inKey, SerializeableValue<T>(inValue), true);
    preferences->AfterWrite(false);
}

} // namespace BE
