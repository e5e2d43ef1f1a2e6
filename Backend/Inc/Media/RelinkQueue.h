#pragma once
#include <vector>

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

// The user-interface thread takes the answers in. While another thread completes a project, its media wait.
class RelinkHold {
public:
    RelinkHold();
    ~RelinkHold();
    RelinkHold(const RelinkHold&) = delete;
    RelinkHold& operator=(const RelinkHold&) = delete;

private:
    friend void QueueMediaInfoRelink(const ORX::WeakReference& inMedia, RelinkLevel inLevel);
    std::vector<std::pair<ORX::WeakReference, RelinkLevel>> mRequests;
};

bool CanRelinkInBackground();

// A reset of the counts begins another round. What was requested in an earlier one is neither counted nor told.
ORX::UInt32 CountRequestedRelink(); // answers the round, which is never 0
void ReportCompletedRelink(const kelcore::UTF16String& inFilePath, ORX::UInt32 inRound);

} // namespace BE
