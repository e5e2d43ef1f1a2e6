#pragma once
#include <stdexcept>

namespace BE::Test {

// For as long as it lives, hosts and plug-ins fail when they are asked for what is to be saved, or
// for what an opened project needs.
class HostFailure {
public:
    HostFailure() { sIsThere = true; }
    ~HostFailure() { sIsThere = false; }
    HostFailure(const HostFailure&) = delete;
    HostFailure& operator=(const HostFailure&) = delete;

    static void Strike()
    {
        if (sIsThere) throw std::runtime_error("The host fails.");
    }

private:
    static inline bool sIsThere = false;
};

} // namespace BE::Test
