#include "Engine.h"

#include <cstdio>

#include "BE/Backend.h"
#include "BE/Component/ComponentFactory.h"
#include "IntrinsicEffects.h"
#include "ORX/Messaging.h"
#include "kelcore/Contract.h"

namespace {

// The exception that follows says only that some contract was broken.
void ReportBrokenContract(const char* inCondition, const char* inFile, int inLine)
{
    std::fprintf(stderr, "%s:%d: broken contract: %s\n", inFile, inLine, inCondition);
}

} // namespace

Engine::Engine()
{
    kelcore::utility::SetContractHook(ReportBrokenContract);
    BE::Initialize();
    const auto effects = ORX::NewInstance<IntrinsicEffects>();
    BE::ComponentFactory::RegisterIntrinsicVideoFilterFactory(effects);
    BE::ComponentFactory::RegisterIntrinsicAudioFilterFactory(effects);
}

Engine::~Engine()
{
    BE::Shutdown();
    BE::ComponentFactory::RegisterIntrinsicVideoFilterFactory(nullptr);
    BE::ComponentFactory::RegisterIntrinsicAudioFilterFactory(nullptr);
}

void Engine::DeliverMessages()
{
    while (ORX::Messaging::DeliverPosted() > 0) {}
}
