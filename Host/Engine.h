#pragma once

// The engine runs for as long as this object lives, with the least that it needs from a host.
class Engine {
public:
    Engine();
    ~Engine();
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    // Hands the messages that were posted to the user-interface thread to their listeners, who may post more. Where
    // other threads go on posting this has no end; an event loop calls DeliverPosted once each time round.
    static void DeliverMessages();
};
