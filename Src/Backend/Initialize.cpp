#include <optional>

#include "AR/AudioRenderer.h"
#include "BE/Backend.h"
#include "Backend/Commands.h"
#include "Backend/Lifetime.h"
#include "Backend/Registration.h"
#include "Core/MessagePoolers.h"
#include "FileCache/FileCache.h"
#include "MF/Types.h"
#include "Media/MediaRegistration.h"
#include "ORX/Foundation.h"
#include "ORX/Messaging.h"
#include "Stream/AudioPrefetchQueue.h"
#include "TestCode/RootTestSuite.h"
#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

// What the engine holds while it runs. A host that never stops it leaves it as it is when the process ends.
struct Kept {
    std::optional<MF::Initializer> media;
    IBackendRef backend;
};
Kept& GetKept() { return kelcore::ProcessWide<Kept>(); }

void ReleaseBackend()
{
    FileCache::Get()->PurgeAllContexts();
    GetKept().backend = {};
}

constexpr Lifetime::Step kSteps[] = {
    {ORX::Foundation::Initialize, ORX::Foundation::Terminate},
    {ORX::Messaging::Initialize, ORX::Messaging::Terminate},
    {[] { GetKept().media.emplace(); }, [] { GetKept().media.reset(); }},
    {AR::Initialize, AR::Shutdown},
    {RegisterClasses},
    {RegisterRootTestSuite},
    {RegisterCommands},
    {[] { GetKept().backend = GetBackend(); }, ReleaseBackend},
    {RegisterMessagePoolers, MessagePoolerDatabase::ClearPoolers},
    {InitializeMediaInfoRelinking, ShutdownMediaInfoRelinking},
    {[] {}, ShutdownAudioPrefetchQueue}, // starts when it is asked for
};
constinit Lifetime sLifetime(kSteps);

} // namespace

void Initialize() { sLifetime.Start(); }
void Shutdown() { sLifetime.Stop(); }

} // namespace BE
