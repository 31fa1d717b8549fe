#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/injector.h"

namespace gs::bootstrap {

struct BootstrapEventArgs {
    bool success;
    bool IsSuccessful() const { return success; }
};

// The last step of starting an SDK instance.
class Bootstrap {
public:
    virtual ~Bootstrap() = default;

    // Starts the instance. Completed is raised once at the end, within this call or later.
    virtual void Start(di::Injector& injector) = 0;

    engine::Handlers<const BootstrapEventArgs&> Completed;
};
inline const di::Register<Bootstrap> bootstrapInterface("gs.bootstrap.Bootstrap");

// A service with a start of its own. The bootstrap completes only after it.
class BootstrapDependency {
public:
    virtual ~BootstrapDependency() = default;
    virtual void Bootstrap(engine::Callback<void(bool success)> done) = 0;
};
}
