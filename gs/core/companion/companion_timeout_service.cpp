/*
 * Starts a timer in the constructor and invokes OnTimeout when it runs out, unless CancelTimeout
 * or Dispose stops it first.
 */
#include "gs/core/companion/companion_timeout_service.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"

namespace gs::companion {
namespace {
const di::Register<DefaultCompanionTimeoutService, environment::Environment, system::SystemServices>
    registered("gs.companion.DefaultCompanionTimeoutService");
}

DefaultCompanionTimeoutService::DefaultCompanionTimeoutService(environment::Environment& env,
                                                               system::SystemServices& sys) {
    float seconds = data::Data::Opt<float>(env.StartupInfo(), "companion.timeout1");
    // 0 selects the default, so it can't be used to ask for no waiting. A value of 2.5 becomes
    // 2500 milliseconds below.
    if (seconds == 0) seconds = DEFAULT_TIMEOUT;
    _stopTimeout = sys.DelayedExecution(this, int(seconds * 1000), [this] {
        // Cleared before the handlers run, so that a CancelTimeout from one of them finds nothing
        // to stop.
        _stopTimeout = nullptr;
        OnTimeout.Invoke();
    });
}

void DefaultCompanionTimeoutService::CancelTimeout() {
    if (auto stop = std::exchange(_stopTimeout, nullptr)) stop();
}
}
