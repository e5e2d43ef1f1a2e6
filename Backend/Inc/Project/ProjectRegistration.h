#pragma once

namespace BE {

void RegisterProjectClasses();
void RegisterProjectPoolers();

} // namespace BE
