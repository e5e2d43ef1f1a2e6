#pragma once

namespace BE {

// Makes the classes of item trees known to the class factory.
void RegisterTreeClasses();

} // namespace BE
