#pragma once

namespace BE {

void RegisterComponentPoolers();

} // namespace BE
