#pragma once

namespace BE {

void RegisterCoreClasses();
void RegisterCorePoolers();

} // namespace BE
