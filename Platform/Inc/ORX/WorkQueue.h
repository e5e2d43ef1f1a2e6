#pragma once
#include <chrono>
#include <memory>

#include "ORX/Strings.h"
#include "ORX/Unknown.h"

namespace ORX {

struct IThreadedQueueRequest : ORXUnknown {
    ORX_INTERFACE_ID(IThreadedQueueRequest, "5B641A16-23F9-43B2-A237-510868A80224")
    virtual void Process() = 0;
};
using IThreadedQueueRequestRef = InterfaceRef<IThreadedQueueRequest>;

// Runs requests one after the other on a thread of its own. An exception that leaves a request ends the process.
class ThreadedWorkQueue final : public ORXUnknown {
    ORX_OBJECT(ThreadedWorkQueue, ORXUnknown)
public:
    ThreadedWorkQueue();
    ~ThreadedWorkQueue() override; // stops

    // Starts the thread, once in the life of the queue. False when that fails.
    bool Initialize(SInt32 inPriority, SInt32, const kelcore::UTF16String& inName, const kelcore::UTF16String& inGroup);

    // Returns at once. False when no thread is there to run the request: before Initialize and after Stop.
    bool QueueRequest(const IThreadedQueueRequestRef& inRequest);
    bool QueueRequestAfter(std::chrono::milliseconds inPause, const IThreadedQueueRequestRef& inRequest);

    // Waits for the running request and drops those that have not begun. Called by a request, it does not wait.
    void Stop();

private:
    struct Worker;
    std::shared_ptr<Worker> mWorker; // shared with the thread, which may outlive the queue
};

} // namespace ORX
