/*
 * Starts the services that have a start of their own and reports once, when the last one has
 * answered. Each service gets its own answer function, and these share one counter on the heap,
 * since a service may answer long after the loop has ended.
 */
#include "gs/core/bootstrap/null_bootstrap.h"
#include <memory>
#include <utility>

namespace gs::bootstrap {
namespace {
const di::Register<NullBootstrap> registered("gs.bootstrap.NullBootstrap");
}

const log::Logger& AbstractBootstrap::Logger() {
    static const log::Logger logger = LoggerFactory::GetLogger("gs.bootstrap.AbstractBootstrap");
    return logger;
}

void AbstractBootstrap::bootstrapDependencies(const di::Injector& injector, engine::Callback<void(bool success)> done) {
    auto dependencies = injector.IterateServices<BootstrapDependency>();
    if (dependencies.empty()) return done(true);

    struct Pending {
        std::size_t count;
        bool success = true;
        engine::Callback<void(bool success)> done;
    };
    // The count is complete before the first service starts. Otherwise one that answers at once
    // would bring it to zero while others are still to come.
    auto pending = std::make_shared<Pending>(Pending{dependencies.size(), true, std::move(done)});
    engine::Ref<AbstractBootstrap> self(this);
    for (BootstrapDependency* dependency : dependencies) {
        std::string_view name = engine::ClassName(typeid(*dependency));
        name = name.substr(name.rfind('.') + 1);
        // A service counts once, even if it answers and then throws, which makes the catch below
        // answer again. With two services the count then stays at 1 and still waits for the other.
        auto answer = [pending, name, waits = std::make_shared<bool>(true)](bool success) {
            if (!std::exchange(*waits, false)) return;
            if (!success) Logger().Error("Service {0} failed to bootstrap", name);
            pending->success &= success;
            if (--pending->count == 0) pending->done(pending->success);
        };
        try {
            dependency->Bootstrap(answer);
        } catch (...) {
            // Nobody shall wait for it.
            Logger().Error("bootstrap(): {0}", name, std::current_exception());
            answer(false);
        }
        // Each of them may end the SDK.
        if (!self) return;
    }
}

void NullBootstrap::Start(di::Injector& injector) {
    bootstrapDependencies(injector, [self = engine::Ref<NullBootstrap>(this)](bool success) {
        // The instance may have ended meanwhile.
        if (self) self->OnCompleted(success);
    });
}
}
