#pragma once
#include <mutex>

namespace BE {

// Guards which links and groups hold an item, and which list each of those is in. A selection changes both without the
// backend lock, while another thread may ask the same items for their links. No other lock is taken under it.
inline std::mutex& GetHoldersLock()
{
    static constinit std::mutex sLock;
    return sLock;
}

} // namespace BE
