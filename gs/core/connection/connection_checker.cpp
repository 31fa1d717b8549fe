/*
 * Finds out whether the server can be reached by fetching a small file from it. The address is
 * worked out once, in the constructor. Ping gives the verdict to its caller first and then forces
 * NotifyStatusChange to announce it.
 */
#include "gs/core/connection/connection_checker.h"
#include "engine/base/work.h"
#include "gs/core/environment/environment.h"
#include "gs/core/net/network.h"
#include "gs/data/data.h"

namespace gs::connection::checker {
namespace {
const di::Register<DefaultConnectionChecker, environment::Environment>
    registered("gs.connection.checker.DefaultConnectionChecker");
const di::Register<NullConnectionChecker> registeredNull("gs.connection.checker.NullConnectionChecker");

constexpr const char* ProbedFile = "/crossdomain.xml";
constexpr float ProbeSeconds = 3;

std::string PingUrl(const environment::Environment& env) {
    auto url = data::Data::Opt<std::string>(env.StartupInfo(), "http.url");
    std::size_t host = url.find("://");
    return host == url.npos ? "" : url.substr(0, url.find('/', host + 3)) + ProbedFile;
}
}

DefaultConnectionChecker::DefaultConnectionChecker(const environment::Environment& env) : _pingUrl(PingUrl(env)) {}

void DefaultConnectionChecker::NotifyStatusChange(bool available, bool force) {
    _connectionAvailability = available;
    // The verdict is stored above even when it isn't announced. As both fields start as false, an
    // unforced false at the start stays silent.
    if (!force && available == _lastConnectionStatus) return;
    _lastConnectionStatus = available;
    OnConnectionStatusChange.Invoke({available});
}

void DefaultConnectionChecker::Ping(net::Network& network, engine::OwnerRef owner,
                                    engine::Callback<void(bool available)> callback) {
    // The callback sits in a shared pointer so that the copies of finish share one.
    auto finish = [this, owner, callback = std::make_shared<decltype(callback)>(std::move(callback))](bool available) {
        engine::Ref<DefaultConnectionChecker> self(this);
        if (*callback && owner.Alive()) (*callback)(available);
        if (self) NotifyStatusChange(available, true);
    };
    // The verdict never comes inside this call.
    if (_pingUrl.empty()) return engine::Post(this, [finish] { finish(false); });
    auto answer = [finish](net::NetworkCallbackStatus status, const data::Dictionary&) {
        finish(status == net::NetworkCallbackStatus::Success);
    };
    network.Get("ic", _pingUrl, {}, ProbeSeconds, this, answer, true);
}
}
