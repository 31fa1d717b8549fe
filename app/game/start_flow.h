#pragma once

// How the game goes from its start into the world. It is written above all that the game begins with, in
// app/flow/start_flow.cpp.
class IStartFlow {
public:
    virtual ~IStartFlow() = default;

    // GameManager is ready, or is about to end.
    virtual void OnInit() {}
    virtual void OnShutdown() {}

    // From the title into the world.
    virtual void StartGame() {}

    // Looks again for bundles that the player's chapter needs, while the start-up is there.
    virtual void LoadLaunchBundles() {}
};
