#pragma once
#include "engine/base/handlers.h"
#include "gs/core/system/system_services.h"

namespace gs::environment {
class Environment;
}

namespace gs::companion {

// Tells once when no companion has come for a while. Then measuring for it can stop.
class CompanionTimeoutService {
public:
    virtual ~CompanionTimeoutService() = default;

    // One has come.
    virtual void CancelTimeout() = 0;

    engine::Handlers<> OnTimeout;
};
inline const di::Register<CompanionTimeoutService>
    companionTimeoutServiceInterface("gs.companion.CompanionTimeoutService");

// Waits from its making on, for as many seconds as the descriptor's "companion.timeout1" says.
class DefaultCompanionTimeoutService : public di::Service, public CompanionTimeoutService {
public:
    // Seconds.
    static constexpr float DEFAULT_TIMEOUT = 60;

    DefaultCompanionTimeoutService(environment::Environment& env, system::SystemServices& sys);
    void Dispose() override { CancelTimeout(); }
    void CancelTimeout() override;

private:
    // Empty when the time has run out.
    system::CancelAction _stopTimeout;
};
}
