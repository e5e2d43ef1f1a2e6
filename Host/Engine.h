#pragma once
#include "BE/Backend.h"
#include "ORX/Messaging.h"

// The engine runs for as long as this object lives.
class Engine {
public:
    Engine() { BE::Initialize(); }
    ~Engine() { BE::Shutdown(); }
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    // Hands the messages that were posted to the user-interface thread to their listeners, who may post more.
    static void DeliverMessages()
    {
        while (ORX::Messaging::DeliverPosted() > 0) {}
    }
};
