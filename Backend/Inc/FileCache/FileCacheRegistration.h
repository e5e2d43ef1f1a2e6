#pragma once

namespace BE {

void RegisterFileCacheClasses();

} // namespace BE
