#pragma once
#include "AR/AudioRenderer.h"
#include "ORX/Foundation.h"
#include "ORX/Messaging.h"

// The engine runs for as long as this object lives.
class Engine {
public:
    Engine()
    {
        ORX::Foundation::Initialize();
        ORX::Messaging::Initialize();
        AR::Initialize();
    }
    ~Engine()
    {
        AR::Shutdown();
        ORX::Messaging::Terminate();
        ORX::Foundation::Terminate();
    }
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    // Hands the messages that were posted to the user-interface thread to their listeners, who may post more.
    static void DeliverMessages()
    {
        while (ORX::Messaging::DeliverPosted() > 0) {}
    }
};
