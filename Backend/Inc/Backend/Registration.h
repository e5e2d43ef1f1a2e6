#pragma once

// What BE::Initialize makes known, from the lists of all areas. It may be done again.
namespace BE {

void RegisterClasses();
void RegisterMessagePoolers();

} // namespace BE
