/*
 * Brings the player's state up to date with one exchange and completes with its outcome. Start
 * posts "dsu" with the request of the device state manager, or "sbs" with the old social id if an
 * older blob is still on the device. Both answers go through Finish, which checks them, runs the
 * function it was given and raises Completed. The old blob is dropped only after its answer has
 * been taken, so a failed exchange leaves it for another start.
 */
#include "gs/core/bootstrap/mobile_bootstrap.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/data/data.h"
#include "gs/state/device_state_manager.h"

namespace gs::bootstrap {

using data::Data;

namespace {
const di::Register<MobileBootstrap, connection::Connection> registered("gs.bootstrap.MobileBootstrap");
}

LegacyPersistenceRecovery::LegacyPersistenceRecovery(persist::DeviceOnlyPersistence& persistence,
                                                     const environment::Environment& env) {
    _handle =
        persistence.Register(*this, Data::Opt<std::string>(env.StartupInfo(), "mobileBootstrap.legacyPersistenceKey",
                                                           "gs.state.BootstrappableDeviceStateManager"));
}

void LegacyPersistenceRecovery::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    // A blob with "validated" is the mark that persist leaves after the exchange, so it asks for
    // nothing more. Any other is the old state.
    if (!Data::Opt<bool>(blob, "validated")) _legacy = blob;
}

data::Dictionary LegacyPersistenceRecovery::persist(const std::string&) {
    // Until Validate has run, the old blob is written back as it was, so a save in between doesn't
    // lose the social id.
    return _legacy ? _legacy : Data::Obj("validated", true);
}

std::optional<std::string> LegacyPersistenceRecovery::SocialId() const {
    return Data::GetProperty<std::string>(_legacy, "sid");
}

void LegacyPersistenceRecovery::Validate() {
    // Cleared before Persist, which would otherwise write the old blob again instead of the mark.
    _legacy = nullptr;
    _handle->Persist();
}

void MobileBootstrap::Start(di::Injector& injector) {
    _dsm = dynamic_cast<state::DeviceStateManager*>(&injector.GetService<state::StateManager>());
    if (!_dsm) throw APIError("DeviceStateManager instance not available");
    _legacyPersistenceRecovery = std::make_unique<LegacyPersistenceRecovery>(
        injector.GetService<persist::DeviceOnlyPersistence>(), injector.GetService<environment::Environment>());
    if (_legacyPersistenceRecovery->RequireMigration()) return BootstrapLegacy();
    data::Dictionary request = _dsm->BeginBootstrap();
    if (!request) return;
    auto take = [this](const data::Dictionary& params) { _dsm->EndBootstrap(params); };
    _conn.post(
        "dsu", request, this,
        [this, take](const data::Dictionary& answer) { Finish(answer, take, "Error bootstrapping with DSU"); }, 0,
        false, false);
}

void MobileBootstrap::BootstrapLegacy() {
    auto id = _legacyPersistenceRecovery->SocialId();
    auto take = [this, id](const data::Dictionary& params) {
        // Read before anything is changed, so an error here leaves the social id and the old blob
        // as they were.
        auto state = Data::Get<data::Dictionary>(params, "sm");
        if (id) _dsm->SetSocialId(id);
        _dsm->EndBootstrap(state);
        _legacyPersistenceRecovery->Validate();
    };
    auto finish = [this, take](const data::Dictionary& answer) {
        Finish(answer, take, "Error bootstrapping with legacy DSU");
    };
    // The id "7" is sent as "sm" with "s" set to "7". Without an id, "sm" is an empty dictionary.
    _conn.post("sbs", Data::Obj("sm", id ? Data::Obj("s", *id) : Data::Obj()), this, finish, 0, false, false);
}

void MobileBootstrap::Finish(const data::Dictionary& answer,
                             const std::function<void(const data::Dictionary& params)>& take, const char* failure) {
    // The start ends with any answer, also one with values of a wrong kind.
    auto error = data::TryConvert<std::string>(Data::Opt<data::Value>(answer, "error")).value_or("");
    auto params = Data::Opt<data::Dictionary>(answer, "params");
    bool isDone = params && data::TryConvert<bool>(Data::Opt<data::Value>(params, "s")).value_or(false);
    // Success needs all three: no error text, a true "s" in "params", and no "e" there. So "s"
    // true beside any "e" still fails, and the state manager never sees that answer.
    if (!error.empty() || !isDone || params.Has("e")) {
        _logger.Error("Bootstrapping error. err={0} data={1}", error, log::Discreet(answer));
        return OnCompleted(false);
    }
    // Whoever hears of a changed state may end the SDK, or fail with an error of any kind.
    engine::Ref<MobileBootstrap> self(this);
    bool success = true;
    try {
        take(params);
    } catch (...) {
        success = false;
        // The logger belongs to this object, so it may be used only if the object has outlived the
        // call. `success` is a local variable and can be set in either case.
        if (self) _logger.Error(failure, std::current_exception());
    }
    if (self) OnCompleted(success);
}
}
