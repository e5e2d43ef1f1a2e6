/*
 * Counts the document openings on each thread; while one is open, that thread passes for the
 * document's own.
 */
#include "Core/DocumentThread.h"

namespace BE {

namespace {

thread_local int sOpeningDepth = 0;

} // namespace

bool IsDocumentThread() noexcept { return sOpeningDepth > 0 || ORX::Messaging::IsUIThread(); }

DocumentOpening::DocumentOpening(ORX::LateListeners& ioListeners)
{
    // Asked before the count goes up, as afterwards the answer would be yes on any thread.
    if (!IsDocumentThread()) mLateListeners.emplace(ioListeners);
    ++sOpeningDepth;
}

DocumentOpening::~DocumentOpening() { --sOpeningDepth; }

} // namespace BE
