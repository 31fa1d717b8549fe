#pragma once
#include "gs/core/bootstrap/bootstrap.h"
#include "gs/data/log.h"

namespace gs::bootstrap {

// The base of all bootstraps. It starts the services that need a start of their own.
class AbstractBootstrap : public di::Service, public Bootstrap {
protected:
    void OnCompleted(bool success) { Completed.Invoke({success}); }

    // Starts all dependencies that the injector has made. When the last one is through, `done` is called once and told
    // whether all succeeded.
    void bootstrapDependencies(const di::Injector& injector, engine::Callback<void(bool success)> done);

    static const log::Logger& Logger();
};

// Waits for the dependencies and asks no server.
class NullBootstrap : public AbstractBootstrap {
public:
    void Start(di::Injector& injector) override;
};
}
