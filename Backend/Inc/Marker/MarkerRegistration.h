#pragma once

namespace BE {

void RegisterMarkerClasses();
void RegisterMarkerPoolers();

} // namespace BE
