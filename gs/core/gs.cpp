#include "gs/core/gs.h"
#include "engine/base/log.h"
#include "engine/base/scheduler.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/platform/preferences.h"
#include "gs/core/bootstrap/bootstrap.h"
#include "gs/core/client.h"
#include "gs/core/debug/default_debug.h"
#include "gs/core/di/injector_builder.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/log_manager.h"
#include "gs/core/modules.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include <map>

namespace gs {
namespace {

// One running instance of the SDK. Whatever it has posted ends with it.
class Instance : public engine::Owner {
public:
    Instance(const data::Dictionary& descriptor, engine::OwnerRef owner, engine::Callback<void()> callback)
        : _owner(owner), _callback(std::move(callback)),
          _injector(GSInjectorBuilder::Create(descriptor, Modules::Game)) {
        Setup(descriptor);
        _injector->LoadPrioritySingletons();
        ScheduleBootstrap();
        _client = &_injector->GetService<gs::Client>();
    }
    gs::Client& Client() { return *_client; }

private:
    void Setup(const data::Dictionary& descriptor) {
        _injector->GetService<environment::Environment>().Init(descriptor);
        _injector->InitService<di::Injector>(*_injector);
        LoggerFactory::SetManager(&_injector->GetService<log::LogManager>());
    }

    void ScheduleBootstrap() {
        auto& bootstrap = _injector->GetService<bootstrap::Bootstrap>();
        bootstrap.Completed.Register(this, &Instance::Start);
        _injector->GetService<system::SystemServices>().DelayedExecution(
            this, 1, [this, &bootstrap] { bootstrap.Start(*_injector); });
    }

    // Starts the services, whether the bootstrap succeeded or not. One that fails holds up nobody.
    void Start(const bootstrap::BootstrapEventArgs&) {
        _injector->OnServiceCreated.Register(this, &Instance::StartLateService);
        // Each of these calls may end this instance.
        engine::Ref<Instance> self(this);
        for (auto* service : _injector->IterateServices<di::Lifecycle>()) {
            engine::Guard("starting a service of the SDK", [&] { service->OnStartup(); });
            if (!self) return;
        }
        if (_owner.Alive()) std::exchange(_callback, {})();
    }
    void StartLateService(const di::ServiceCreatedEventArgs& created) {
        if (auto* service = dynamic_cast<di::Lifecycle*>(&_injector->GetService(created.ServiceName)))
            service->OnStartup();
    }

    engine::OwnerRef _owner;
    engine::Callback<void()> _callback;
    std::unique_ptr<di::DefaultInjector> _injector;
    gs::Client* _client = nullptr;
};

struct Instances {
    // Makes these parts of the engine first. What is made first ends last, so they still work while the instances end.
    Instances() {
        *engine::Log;
        *engine::Schedule;
        *engine::Files;
        *engine::Preferences;
        *engine::Device;
    }

    // The instances refer to these flags, so they must outlive them.
    debug::DefaultDebug debug;
    std::map<std::string, std::unique_ptr<Instance>> byKey;
};
constinit engine::Global<Instances> instances;

std::string KeyOf(const GS::Identifier& identifier) { return identifier.value_or(GS::NULL_KEY); }

// An instance keeps its files in a folder that bears its name.
bool IsFolder(std::string_view name) {
    return !name.empty() && name != "." && name != ".." && name.find_first_of({"/\0", 2}) == name.npos;
}
}

void GS::Init(const data::Dictionary& apiDescriptor, engine::OwnerRef owner, engine::Callback<void()> callback,
              const Identifier& identifier) {
    if (instances->byKey.contains(KeyOf(identifier))) throw APIError("GS API is already initialized");
    if (!apiDescriptor) throw APIError("apiDescriptor may not be null");
    if (!data::Data::Has(apiDescriptor, "gameId")) throw APIError("Missing gameId in API descriptor");
    if (!callback) throw APIError("init callback may not be null");

    data::Dictionary descriptor = data::Data::Clone(apiDescriptor);
    descriptor.Set("debug", data::Value::Hold<debug::Debug*>(&instances->debug));
    if (identifier) descriptor.Set("identifier", *identifier);
    auto name = data::Data::GetProperty<std::string>(descriptor, "identifier");
    if (name && !IsFolder(*name)) throw APIError("The identifier can't be the name of a folder");
    auto instance = std::make_unique<Instance>(descriptor, owner, std::move(callback));
    instances->byKey.emplace(KeyOf(identifier), std::move(instance));
}

Client& GS::Api() {
    if (Client* api = GetAPI({})) return *api;
    throw APIError("GS API must be initialized before use");
}

Client* GS::GetAPI(const Identifier& identifier) {
    auto found = instances->byKey.find(KeyOf(identifier));
    return found == instances->byKey.end() ? nullptr : &found->second->Client();
}

// An instance is taken out of the map first, so it can no longer be reached while its services write their last
// changes.
void GS::Reset(const Identifier& identifier) { instances->byKey.extract(KeyOf(identifier)); }
void GS::Reset() { std::exchange(instances->byKey, {}); }

data::Value GS::Debug(std::string_view flag, const data::Value& value) {
    return instances->debug.SetDebug(flag, value);
}
}
