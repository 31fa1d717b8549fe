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
    // ends with Completed, once, within the call or later
    virtual void Start(di::Injector& injector) = 0;

    engine::Handlers<const BootstrapEventArgs&> Completed;
};
inline const di::Register<Bootstrap> bootstrapInterface("gs.bootstrap.Bootstrap");

// A service that has to finish a start of its own before the bootstrap completes.
class BootstrapDependency {
public:
    virtual ~BootstrapDependency() = default;
    virtual void Bootstrap(engine::Callback<void(bool success)> done) = 0;
};
}
