#pragma once

namespace BE {

void RegisterClipClasses();
void RegisterClipPoolers();

} // namespace BE
