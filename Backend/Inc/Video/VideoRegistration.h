#pragma once

namespace BE {

void RegisterVideoClasses();
void RegisterVideoPoolers();

} // namespace BE
