#pragma once
#include "core/engine.h"

// Tells those that are no components that the app has started, and whenever it is paused or comes back.
class AppLifecycle : public Component {
public:
    engine::Handlers<> OnApplicationStarted;
    engine::Handlers<bool> OnApplicationPaused;

    void OnStart() override { OnApplicationStarted.Invoke(); }
    void OnPaused(bool paused) override { OnApplicationPaused.Invoke(paused); }
};
