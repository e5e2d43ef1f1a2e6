#pragma once
#include "ORX/Unknown.h"
#include "kelcore/String.h"

// The media that wait for a relink thread, and the counts that the host's status handler is told.
namespace BE {

// A media that waits already is queued again only at a higher level.
enum class RelinkLevel {
    kNormal,   // its project was opened
    kPriority, // somebody wants to see or hear it
    kUrgent    // before all others
};

void QueueMediaInfoRelink(const ORX::WeakReference& inMedia, RelinkLevel inLevel);
bool CanRelinkInBackground();

void CountRequestedRelink();
void ReportCompletedRelink(const kelcore::UTF16String& inFilePath);

} // namespace BE
