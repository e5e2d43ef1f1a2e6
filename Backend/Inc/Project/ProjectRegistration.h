#pragma once

namespace BE {

void RegisterProjectPoolers();

} // namespace BE
