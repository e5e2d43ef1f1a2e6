#pragma once

namespace BE {

void RegisterMediaPoolers();

} // namespace BE
