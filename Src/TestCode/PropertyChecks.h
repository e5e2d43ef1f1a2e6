/*
 * Writes a property either directly or through an undoable action, then reads it back and checks
 * what is found. Reads go through GetProperty, which gives nullopt for an absent value, so absence
 * and a default value stay distinct.
 */
#pragma once
#include <array>
#include <optional>

#include "BE/Core/IPropertyActions.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "ORX/UnitTesting.h"
#include "TestCode/TestExecutor.h"

// What must hold for the properties of any object.
namespace BE {

inline constexpr bool kPersistent = true, kTransient = false;

// Bypasses actions and executor, so there is no step to undo. AfterWrite has to follow the value
// it concludes.
template <class T>
void SetProperty(const IPropertiesRef& ioProperties, Key inKey, const T& inValue, bool inPersistent)
{
    ioProperties->SetValue(inKey, SerializeableValue<T>(inValue), inPersistent);
    ioProperties->AfterWrite(false);
}

// A read that finds nothing must leave the preset alone.
template <class T>
std::optional<T> GetProperty(const IPropertiesRef& inProperties, Key inKey, const T& inPreset = {})
{
    SerializeableValue<T> value(inPreset);
    inProperties->BeforeRead();
    if (inProperties->GetValue(inKey, value)) return value.GetValue();
    ORX_CHECK(value.GetValue() == inPreset);
    return std::nullopt;
}

// The property must be absent at the start, and undo must make it absent again. Pass presets that
// differ from inValue: a read that reports success but writes nothing returns its preset, and is
// caught only if that is another value.
template <class T, class Read>
void CheckDoUndoAndRedo(const IActionRef& setItemPropertyAction, const T& inValue, const std::array<T, 4>& inPresets,
                        Read inRead)
{
    ORX_CHECK(setItemPropertyAction != NULL);
    ORX_CHECK(!inRead(inPresets[0]));
    const IExecutorRef executor = CreateTestExecutor();
    executor->ExecuteAction(setItemPropertyAction);
    ORX_CHECK(inRead(inPresets[1]) == inValue);
    executor->Undo();
    ORX_CHECK(!inRead(inPresets[2]));
    executor->Redo();
    ORX_CHECK(inRead(inPresets[3]) == inValue);
}

template <class T>
void CheckUndoableValue(const IPropertiesRef& properties, Key inKey, const T& inValue,
                        const std::array<T, 4>& inPresets)
{
    const IPropertyActionsRef propertyActions(properties);
    ORX_CHECK(propertyActions != NULL);
    CheckDoUndoAndRedo(propertyActions->CreateSetPropertyAction(inKey, SerializeableValue<T>(inValue)), inValue,
                       inPresets, [&](const T& preset) { return GetProperty(properties, inKey, preset); });
}

// The read starts from T{}, so choose a value other than that, such as 7 rather than 0.
template <class T>
void CheckTransientValue(const IPropertiesRef& properties, Key inKey, const T& inValue)
{
    SetProperty(properties, inKey, inValue, kTransient);
    ORX_CHECK(GetProperty<T>(properties, inKey) == inValue);
}

} // namespace BE
