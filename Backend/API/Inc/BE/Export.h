#pragma once

// Marks what the library offers to a host by name.
#ifdef BE_BUILDING_BACKEND
#define BE_EXPORT __attribute__((visibility("default")))
#else
#define BE_EXPORT
#endif
