#pragma once

namespace BE {

void RegisterDVDClasses();
void RegisterDVDPoolers();

} // namespace BE
