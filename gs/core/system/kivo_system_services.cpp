#include "gs/core/system/kivo_system_services.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/platform/preferences.h"
#include "gs/core/events.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include <atomic>

namespace gs::system {

using data::Data;

// A timer that was posted.
struct KivoSystemServices::Timeout {
    // The delay in seconds.
    float delay;
    engine::OwnerRef owner;
    engine::Callback<void()> action;
    std::atomic<bool> canceled = false;
};

// Tells the services about frames and about events of the system.
class KivoSystemServicesComponent : public engine::Component {
public:
    engine::Ref<KivoSystemServices> Services;

    void Describe(engine::Fields& fields) override {
        fields("DeeplinkCalled", &KivoSystemServicesComponent::DeeplinkCalled);
    }
    void OnUpdate() override {
        if (!Services) return;
        if (auto timeout = Services->TakeTimeout()) Start(&KivoSystemServices::Wait, std::move(timeout));
        if (Services->_initialized) Services->OnUpdate.Invoke();
    }
    void OnPaused(bool paused) override {
        if (!Services) return;
        if (paused)
            Services->Tell(Services->OnBackground, "OnBackground()");
        else
            Services->Tell(Services->OnForeground, "OnForeground()");
    }
    void OnQuit() override {
        if (Services) Services->Tell(Services->OnQuit, "OnQuit");
    }
    // The platform calls this by name.
    void DeeplinkCalled(const std::string& link) {
        if (Services) Services->ReceiveDeeplink(link);
    }
};

class FixedUpdateDispatcher : public engine::Component {
public:
    engine::Ref<KivoSystemServices> Services;

    void OnFixedUpdate() override {
        if (Services) Services->OnFixedUpdateDelegate.Invoke({engine::Time->FixedStep()});
    }
};

namespace {
const di::Register<KivoSystemServices, environment::Environment, SystemAdapter>
    registered("gs.system.KivoSystemServices");
const engine::Register<KivoSystemServicesComponent> component("gs.system.KivoSystemServicesComponent");
const engine::Register<FixedUpdateDispatcher> dispatcher("gs.system.FixedUpdateDispatcher");

environment::Environment& Checked(environment::Environment& env) {
    for (const char* key : {"appVersion", "locale", "store"})
        if (!env.StartupInfo().Has(key)) throw APIError(data::Format("Missing required identifier {0}", key));
    return env;
}

std::string GameLocale(const environment::Environment& env) {
    return engine::Preferences->Text(KivoSystemServices::GAME_LOCALE_PREF,
                                     Data::Get<std::string>(env.StartupInfo(), "locale"));
}

template <class C> engine::Ref<engine::SceneObject> MakeHidden(const std::string& name, KivoSystemServices* services) {
    auto object = engine::SceneObject::Make(name);
    object->SetPersistent(true);
    object->Add<C>()->Services = services;
    return object;
}
}

KivoSystemServices::KivoSystemServices(environment::Environment& env, SystemAdapter& adapter)
    : _logger(LoggerFactory::GetLogger("gs.system.KivoSystemServices")), _env(Checked(env)), _adapter(adapter),
      _appVersion(Data::Get<std::string>(env.StartupInfo(), "appVersion")),
      _persistentDataPath(env.QualifyPath(engine::Files->Persistent())),
      _deviceInfo(env, adapter, GameLocale(env), {}, tavik::InternalTavikHelper(env, adapter)) {}

void KivoSystemServices::Init() {
    _object = MakeHidden<KivoSystemServicesComponent>(_env.Qualify("gsKivoSystemServices"), this);
    _fixedUpdateObject = MakeHidden<FixedUpdateDispatcher>("gsFixedUpdateDispatcher", this);
    if (Data::Opt<bool>(_env.StartupInfo(), "enableDeeplinks", true))
        _adapter.InitDeeplinks(_object->Find<KivoSystemServicesComponent>());
}

// The waiting timers belong to the component and end with it.
void KivoSystemServices::Dispose() {
    engine::Destroy(_object);
    engine::Destroy(_fixedUpdateObject);
}

CancelAction KivoSystemServices::DelayedExecution(engine::OwnerRef owner, int milliseconds,
                                                  engine::Callback<void()> call) {
    auto timeout = std::make_shared<Timeout>(float(std::max(milliseconds, 1)) / 1000, owner, std::move(call));
    std::lock_guard lock(_lock);
    _queue.push_back(timeout);
    return [timeout] { timeout->canceled = true; };
}

std::shared_ptr<KivoSystemServices::Timeout> KivoSystemServices::TakeTimeout() {
    std::lock_guard lock(_lock);
    if (_queue.empty()) return nullptr;
    auto timeout = std::move(_queue.front());
    _queue.pop_front();
    return timeout;
}

engine::Routine KivoSystemServices::Wait(std::shared_ptr<Timeout> timeout) {
    co_await engine::Seconds(timeout->delay);
    // What the action holds is freed now, even if somebody keeps the function that cancels it.
    auto action = std::move(timeout->action);
    if (!timeout->canceled && timeout->owner.Alive()) action();
}

void KivoSystemServices::Tell(engine::Handlers<>& handlers, const char* name) {
    _logger.Debug(name);
    if (_initialized) handlers.Invoke();
}

void KivoSystemServices::ReceiveDeeplink(const std::string& link) {
    if (OnDeeplink.Keep(link) && _initialized) OnDeeplink.Invoke(link);
}

void KivoSystemServices::SetGameLocale(const std::string& locale) {
    _deviceInfo.SetGameLocale(locale);
    engine::Preferences->SetText(GAME_LOCALE_PREF, locale);
    if (_initialized) OnChangeGameLocale.Invoke();
}

void KivoSystemServices::LogInfo(const std::string& text) { engine::Log->Info(_env.QualifyMessage(text)); }
void KivoSystemServices::LogWarning(const std::string& text) { engine::Log->Warning(_env.QualifyMessage(text)); }
void KivoSystemServices::LogError(const std::string& text) { engine::Log->Error(_env.QualifyMessage(text)); }
void KivoSystemServices::LogException(const std::exception_ptr& error) {
    engine::Log->Write(engine::LogKind::Exception, data::Format("{0}: {1}", TypeName(error), MessageOf(error)));
}

// All instances share this folder, which can't be written to.
std::string KivoSystemServices::StreamingAssetsPath() const { return engine::Files->Content(); }

std::string KivoSystemServices::GetUniqueTempPath() const {
    return engine::Files->Temporary() + "/" + std::to_string(EpochMilliseconds());
}

std::int64_t KivoSystemServices::GetFileInfoLength(const std::string& fileName) const {
    return CanStoreFiles() ? engine::Files->Size(fileName) : -1;
}
}
