#pragma once

namespace BE {

void RegisterContentClasses();
void RegisterContentPoolers();

} // namespace BE
