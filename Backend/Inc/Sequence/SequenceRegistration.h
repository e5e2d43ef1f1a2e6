#pragma once

namespace BE {

void RegisterSequenceClasses();
void RegisterSequencePoolers();

} // namespace BE
