#pragma once

namespace BE {

void RegisterVideoPoolers();

} // namespace BE
