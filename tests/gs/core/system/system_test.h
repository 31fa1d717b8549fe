/*
 * Gives tests the system services with an environment and an adapter, which can be ended and
 * started again within a test.
 */
#pragma once
#include "gs/core/environment/default_environment.h"
#include "gs/core/system/kivo_system_adapter.h"
#include "gs/core/system/kivo_system_services.h"
#include "gs/data/data.h"
#include "tests/engine/platform/folders.h"

// The system services of an SDK instance, without the rest of it.
class SystemTest : public FolderTest {
protected:
    static gs::data::Dictionary Info() {
        return gs::data::Data::Obj("appVersion", "1.2", "locale", "en", "store", "android");
    }
    // The old services have to end before emplace destroys the environment they were built with.
    void StartSystem(const gs::data::Dictionary& startupInfo = Info()) {
        EndSystem();
        env.emplace();
        env->Init(startupInfo);
        sys = std::make_unique<gs::system::KivoSystemServices>(*env, adapter);
        sys->Init();
    }
    // May be called when nothing runs, and also from a callback of the services themselves.
    void EndSystem() {
        if (sys) sys->Dispose();
        sys.reset();
    }
    ~SystemTest() override { EndSystem(); }

    // Members are destroyed in reverse order, so the adapter and the environment outlive the
    // services.
    gs::system::KivoSystemAdapter adapter;
    std::optional<gs::environment::DefaultEnvironment> env;
    std::unique_ptr<gs::system::KivoSystemServices> sys;
};
