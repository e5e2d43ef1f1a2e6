#pragma once

namespace BE {

// How a trim is made. The query and the creator take the same options, and each reads its own.
struct TrimOptions {
    // For the query and the edit. All that follows moves along, so no neighbour is in the way. If another track has no
    // room for that, a gap stays, and the query does not tell.
    bool ripple = false;

    // For the edit alone.
    bool fillGapsFirst = false; // ripple: growing clips use up the free time beside them before anything moves
    bool carryNextItem = false; // ripple of tails: the clip that touches one stays with it, even if nothing else can
    bool noRipple = false;      // ripple of tails: nothing moves after all
    bool stretch = false;       // the speed changes in place of the in or out point; not in a ripple of heads

    // For the query alone.
    bool limitByTransitions = false; // ripple: stops before the dissolve at this cut runs out of footage
    bool ignoreMedia = false;        // for a stretch
};

} // namespace BE
