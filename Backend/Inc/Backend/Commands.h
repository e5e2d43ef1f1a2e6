#pragma once

namespace BE {

// Makes the developer's commands known to the host's console.
void RegisterCommands();

} // namespace BE
