#pragma once
#include <cstdint>

#include "kelcore/String.h"

// The application that hosts the engine. A few behaviours depend on its type; an unknown type changes nothing.
namespace KTR {

std::int32_t GetApplicationType();         // 0 until set
kelcore::UTF16String GetApplicationName(); // "Backend" until set

// For the host, before it starts the engine.
void SetApplication(std::int32_t inType, const kelcore::UTF16String& inName);

} // namespace KTR
