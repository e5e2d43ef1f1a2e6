#include "Media/RelinkQueue.h"

#include <deque>
#include <unordered_map>

#include "BE/Media/Relinking.h"
#include "Media/Media.h"
#include "Media/MediaRegistration.h"
#include "ORX/Registry.h"
#include "kelcore/ProcessWide.h"
#include "kelcore/Threads.h"

namespace BE {

namespace {

using Executor = std::shared_ptr<kelcore::threads::AsyncThreadedExecutor>;

// Media are told apart as objects: a project that is open twice has each unique ID twice.
class Requests {
public:
    bool Add(const ORX::WeakReference& inMedia, RelinkLevel inLevel)
    {
        const auto [entry, isNew] = mLevels.try_emplace(inMedia.get(), inLevel);
        if (!isNew && entry->second >= inLevel) return false;
        entry->second = inLevel;
        if (inLevel == RelinkLevel::kUrgent)
            mPriority.push_front(inMedia);
        else
            (inLevel == RelinkLevel::kPriority ? mPriority : mNormal).push_back(inMedia);
        return true;
    }

    ORX::WeakReference TakeNext() // empty when there is none
    {
        auto& queue = mPriority.empty() ? mNormal : mPriority;
        if (queue.empty()) return nullptr;
        ORX::WeakReference media = std::move(queue.front());
        queue.pop_front();
        mLevels.erase(media.get());
        return media;
    }

private:
    std::deque<ORX::WeakReference> mPriority, mNormal;
    std::unordered_map<const ORX::ReferenceBroker*, RelinkLevel> mLevels;
};

// What the status handler is told of a round.
struct Counts {
    ORX::UInt32 round = 1, requested = 0, completed = 0;
};

struct Relinking {
    std::mutex lock; // of the next five; nothing of the host and no media is called with it
    Requests requests;
    Executor executor; // empty unless the engine runs
    IMediaInfoProviderRef provider;
    IMediaInfoStatusHandlerRef statusHandler;
    Counts counts;

    std::atomic<bool> isBackgroundDisabled{false};
};

Relinking& GetRelinking() { return kelcore::ProcessWide<Relinking>(); }

thread_local RelinkHold* sHold = nullptr;

template <class T>
T Get(T Relinking::* inField)
{
    const std::lock_guard lock(GetRelinking().lock);
    return GetRelinking().*inField;
}

// The old value is handed out so that it goes after the lock.
template <class T>
T Exchange(T Relinking::* inField, std::type_identity_t<T> inValue)
{
    const std::lock_guard lock(GetRelinking().lock);
    return std::exchange(GetRelinking().*inField, std::move(inValue));
}

void RelinkMediaInfoTask()
{
    std::unique_lock lock(GetRelinking().lock);
    const ORX::WeakReference next = GetRelinking().requests.TakeNext();
    lock.unlock();
    MediaRef media(ORX::LockedWeakReference(next));
    if (media) Media::RelinkOnWorker(std::move(media));
}

bool IsNewMediaRelinkingDisabled()
{
    ORX::RegistryKey settings;
    ORX::UInt32 isDisabled = 0;
    if (ORX::ResultSucceeded(settings.Open(ORX::GetRegistrySettingsKey())))
        settings.GetUInt32Value("DisableNewMediaRelinking", isDisabled);
    return isDisabled != 0;
}

} // namespace

void InitializeMediaInfoRelinking()
{
    using namespace kelcore::threads;
    Exchange(&Relinking::executor, CreateSubExecutor(CreateIOBoundExecutor(), -1));
}

// Letting go of the executor waits for its tasks. Those that have not begun find nothing to do.
void ShutdownMediaInfoRelinking()
{
    const Executor executor = Exchange(&Relinking::executor, nullptr);
    Exchange(&Relinking::requests, {});
}

RelinkHold::RelinkHold()
{
    if (!ORX::Messaging::IsUIThread() && !sHold) sHold = this;
}

RelinkHold::~RelinkHold()
{
    if (sHold != this) return;
    sHold = nullptr;
    for (const auto& [media, level] : mRequests) QueueMediaInfoRelink(media, level);
}

void QueueMediaInfoRelink(const ORX::WeakReference& inMedia, RelinkLevel inLevel)
{
    if (sHold) return void(sHold->mRequests.emplace_back(inMedia, inLevel));
    Relinking& relinking = GetRelinking();
    const std::lock_guard lock(relinking.lock);
    if (relinking.executor && relinking.requests.Add(inMedia, inLevel))
        relinking.executor->Submit(RelinkMediaInfoTask, 0);
}

bool CanRelinkInBackground()
{
    return !GetRelinking().isBackgroundDisabled && Get(&Relinking::executor) && !IsNewMediaRelinkingDisabled();
}

ORX::UInt32 CountRequestedRelink()
{
    const std::lock_guard lock(GetRelinking().lock);
    ++GetRelinking().counts.requested;
    return GetRelinking().counts.round;
}

void ReportCompletedRelink(const kelcore::UTF16String& inFilePath, ORX::UInt32 inRound)
{
    std::unique_lock lock(GetRelinking().lock);
    const IMediaInfoStatusHandlerRef handler = GetRelinking().statusHandler;
    if (!handler || GetRelinking().counts.round != inRound) return;
    ++GetRelinking().counts.completed;
    const Counts counts = GetRelinking().counts;
    lock.unlock();
    handler->MediaInfoRelinked(inFilePath, counts.completed, counts.requested);
}

// What the host controls

void SetMediaInfoProvider(const IMediaInfoProviderRef& inProvider) { Exchange(&Relinking::provider, inProvider); }

IMediaInfoProviderRef GetMediaInfoProvider() { return Get(&Relinking::provider); }

void SetMediaInfoStatusHandler(const IMediaInfoStatusHandlerRef& inHandler)
{
    Exchange(&Relinking::statusHandler, inHandler);
}

void PauseMediaInfoRelinking()
{
    if (const Executor executor = Get(&Relinking::executor)) executor->Pause();
}

void ResumeMediaInfoRelinking()
{
    if (const Executor executor = Get(&Relinking::executor)) executor->Resume();
}

void FlushMediaInfoRelinking()
{
    Exchange(&Relinking::requests, {});
    ResumeMediaInfoRelinking();
}

void ResetMediaInfoRelinkingCount()
{
    const std::lock_guard lock(GetRelinking().lock);
    GetRelinking().counts = {GetRelinking().counts.round + 1};
}

void DisableAsyncMediaRelinking() { GetRelinking().isBackgroundDisabled = true; }

} // namespace BE
