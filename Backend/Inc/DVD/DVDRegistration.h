#pragma once

namespace BE {

void RegisterDVDPoolers();

} // namespace BE
