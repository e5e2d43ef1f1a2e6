/*
 * Declares the registration calls for component classes and for poolers.
 */
#pragma once

namespace BE {

void RegisterComponentClasses();
void RegisterComponentPoolers();

} // namespace BE
