#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/injector.h"
#include "gs/data/value.h"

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

// A service that gets what it begins with from the server, in one exchange for all of them.
class Bootstrappable {
public:
    virtual ~Bootstrappable() = default;

    // Under this name its parts stand in the request and in the answer.
    virtual std::string BootstrapKey() const = 0;

    // None if it takes no part.
    virtual data::Dictionary BootstrapRequest() = 0;

    virtual void OnBootstrap(const data::Dictionary& answer) = 0;
};
}
