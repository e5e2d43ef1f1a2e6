#pragma once

namespace BE {

void RegisterMarkerPoolers();

} // namespace BE
