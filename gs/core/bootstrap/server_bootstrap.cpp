/*
 * Sends one request for all services that want something and starts the dependencies beside it.
 * Start waits for two things in either order: the services have taken the server's answer, and the
 * last dependency is through. CountDown ends it at the second one with the dependencies' result. A
 * failure on the server's side ends it at once, without waiting for them.
 */
#include "gs/core/bootstrap/server_bootstrap.h"
#include "gs/core/connection/connection.h"
#include "gs/core/device_info.h"
#include "gs/core/log/discreet.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"

namespace gs::bootstrap {

using data::Data;

namespace {
const di::Register<ServerBootstrap, connection::Connection, system::SystemServices>
    registered("gs.bootstrap.ServerBootstrap");
}

void ServerBootstrap::Start(di::Injector& injector) {
    data::Dictionary request = data::Dictionary::New();
    Services asked;
    for (Bootstrappable* service : injector.IterateServices<Bootstrappable>()) {
        data::Dictionary wish = service->BootstrapRequest();
        // A service without a wish isn't put into `asked` either, so OnBootstrap is called just
        // for those whose key was in the request.
        if (!wish) continue;
        request.Set(service->BootstrapKey(), wish);
        asked.push_back(service);
    }
    // What travels along with the answer waits until the services have begun with it.
    _conn.post(
        "sbs", request, this, [this, asked](const data::Dictionary& answer) { OnServerResponse(asked, answer); }, 0,
        false, true);
    // A failed dependency doesn't end the start by itself. The result is kept in _success, and the
    // services still get the server's answer before Completed tells of the failure.
    bootstrapDependencies(injector, [self = engine::Ref<ServerBootstrap>(this)](bool success) {
        if (!self) return;
        self->_success = success;
        self->CountDown();
    });
}

void ServerBootstrap::OnServerResponse(const Services& asked, const data::Dictionary& answer) {
    bool isWeb = _sys.DeviceInfo().Platform() == system::Platform::Web;
    // An error that is no text comes without "params", which is the next thing to look at.
    if (auto error = data::TryConvert<std::string>(Data::Opt<data::Value>(answer, "error"))) {
        if (isWeb)
            _logger.Error("Client error: {0}", *error);
        else
            _logger.Warn("Client warning: {0}", *error);
        return End(false);
    }
    auto params = Data::Opt<data::Dictionary>(answer, "params");
    const data::Value* state = params ? params.Find("s") : nullptr;
    // Otherwise it is the state manager's part.
    bool isRefused = state && state->Is<bool>() && !state->As<bool>();
    // Only a boolean false under "s" is a refusal. A dictionary there, or no "s" at all, lets the
    // services go on.
    if (!params || isRefused) {
        if (!isWeb && Data::Opt<bool>(answer, "timeout"))
            _logger.Warn("Bootstrapping warning: {0}", log::Discreet(answer));
        else
            _logger.Error("Bootstrapping error: {0}", log::Discreet(answer));
        return End(false);
    }
    engine::Ref<ServerBootstrap> self(this);
    try {
        for (Bootstrappable* service : asked) {
            // If one part can't be read or its service throws, the services before it have already
            // begun with theirs, those after it get nothing, and the start fails.
            service->OnBootstrap(Data::Get<data::Dictionary>(params, {service->BootstrapKey()}));
            if (!self) return;
        }
    } catch (...) {
        if (!self) return;
        _logger.Error("Error bootstrapping", std::current_exception());
        return End(false);
    }
    CountDown();
}

void ServerBootstrap::CountDown() {
    if (--_numPending == 0) End(_success);
}

// It ends once, whatever comes after a failure.
void ServerBootstrap::End(bool success) {
    // The flag is set before OnCompleted, so a handler that leads back here doesn't raise
    // Completed again.
    if (!std::exchange(_isOver, true)) OnCompleted(success);
}
}
