#include "gs/config/configurationv2/oob_configuration_v2.h"
#include "gs/config/configurationv2/config_cache.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/core/log/discreet.h"
#include "gs/core/net/network.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/state/file/file_system.h"

namespace gs::configurationv2 {

using data::Data;
using Code = ConfigResult::Code;

namespace {
template <class T> using Registered =
    di::Register<T, system::SystemServices, file::FileSystem, ConfigCache, environment::Environment,
                 persist::DeviceOnlyPersistence, oob::OOBManager, net::Network, connection::Connection>;
const Registered<OOBConfigurationV2> registered("gs.configurationv2.OOBConfigurationV2");
const Registered<WebOOBConfigurationV2> registeredWeb("gs.configurationv2.WebOOBConfigurationV2");
}

void OOBConfigurationV2::Init() {
    AbstractConfigurationV2::Init();
    _oobManager.Register(OOB_KEY, *this);
    // An update may have been cut off by the end of the app.
    if (_baseFP != _cachedBaseFP || _oobState == OOB_BUSY) _oobState = OOB_BOOTSTRAP;
    AskAgain();
}

// The question may have been lost on its way, and the server tells nothing to those who never ask.
void OOBConfigurationV2::AskAgain() {
    bool hasNothing = !_cachedToken && !_cachedWhitelist;
    if (_oobState == OOB_IDLE && hasNothing) _oobState = OOB_BOOTSTRAP;
}

void OOBConfigurationV2::Dispose() {
    AbstractConfigurationV2::Dispose();
    _oobManager.Unregister(OOB_KEY);
}

void WebOOBConfigurationV2::Init() {
    OOBConfigurationV2::Init();
    if (_serverURL.empty()) throw APIError("Missing config.url in API descriptor");
}

void OOBConfigurationV2::recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) {
    AbstractConfigurationV2::recover(key, storedVersion, blob);
    if (storedVersion) _oobState = OOBState(Data::Opt<int>(blob, "s", OOB_IDLE));
}

data::Dictionary OOBConfigurationV2::persist(const std::string& key) {
    data::Dictionary blob = AbstractConfigurationV2::persist(key);
    blob.Set("s", int(_oobState));
    return blob;
}

void OOBConfigurationV2::setBusy() {
    AbstractConfigurationV2::setBusy();
    _oobState = OOB_BUSY;
}
void OOBConfigurationV2::setIdle() {
    AbstractConfigurationV2::setIdle();
    _oobState = OOB_IDLE;
}
void OOBConfigurationV2::setAck() {
    AbstractConfigurationV2::setAck();
    _oobState = OOB_ACK;
}

data::Value OOBConfigurationV2::oobBuildRequest() {
    data::Dictionary part = data::Dictionary::New();
    if (_oobState == OOB_ACK) {
        if (_cachedToken) part.Set("at", *_cachedToken);
        part.Set("aw", _cachedWhitelist.value_or(ZERO_FPNAME));
    }
    if (_oobState == OOB_BOOTSTRAP) {
        part.Set("cmd", "bsp");
        _oobState = OOB_IDLE;
    }
    data::Value request = part.Count() ? data::Value(part) : data::Value();
    if (_logger.IsDebugEnabled()) _logger.Debug("oobBuildRequest: rv={0}", log::Discreet(request));
    return request;
}

void OOBConfigurationV2::oobProcessResponse(const data::Value& part) {
    if (_logger.IsDebugEnabled()) _logger.Debug("oobProcessResponse: response={0}", log::Discreet(part));
    PollCallback asker = std::exchange(_asker, {});
    int timeout = std::exchange(_timeout, -1);
    Wishes wishes;
    try {
        auto response = part.As<data::Dictionary>();
        if (auto refusal = Data::Opt<data::Dictionary>(response, "e"))
            return Tell(asker, {Code::ConfigServerError, ConfigError::NONE, Data::Opt<int>(refusal, "c"),
                                Data::GetProperty<std::string>(refusal, "m")});
        wishes = {Data::GetProperty<std::string>(response, "t"), Data::Opt<data::List>(response, "l"),
                  Data::GetProperty<std::string>(response, "w")};
    } catch (const Error& error) {
        _logger.Error("The server's wishes can't be read: {0}", error.Message());
        return Tell(asker, {Code::GetTokenError, ConfigError::BAD_JSON, 0, error.Message()});
    }
    redeem(std::move(wishes), std::move(asker), timeout);
}

void OOBConfigurationV2::Poll(PollCallback callback, int timeoutMilliseconds) {
    if (RefuseWhileBusy(callback)) return;
    AskAgain();
    int timeout = timeoutMilliseconds < 0 ? DEFAULT_TIMEOUT : timeoutMilliseconds;
    auto asker = std::make_shared<PollCallback>(std::move(callback));
    auto answer = [this, asker, timeout](const data::Dictionary& answer) {
        if (Data::Opt<bool>(answer, "success")) {
            if (!Data::Has(answer, "params._.c2")) return Tell(*asker, {Code::Unchanged});
            // The server's part is processed right after this.
            _asker = std::move(*asker);
            _timeout = timeout;
        } else if (Data::Opt<bool>(answer, "timeout")) {
            auto text = data::Format("Timed out after {0}ms", timeout);
            Tell(*asker, {Code::GetTokenTimeout, ConfigError::ERROR, 0, text});
        } else {
            auto text = Data::GetProperty<std::string>(answer, "error");
            Tell(*asker, {Code::GetTokenError, ConfigError::ERROR, 0, text});
        }
    };
    _conn.post("nop", data::Dictionary::New(), this, answer, timeout, false, true);
}
}
