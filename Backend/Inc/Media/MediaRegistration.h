#pragma once

namespace BE {

void RegisterMediaClasses();
void RegisterMediaPoolers();

// The threads that relink media. Stopping waits for those that are with the provider.
void InitializeMediaInfoRelinking();
void ShutdownMediaInfoRelinking();

} // namespace BE
