#include "gs/config/configurationv2/delegating_configuration_v2.h"
#include "gs/config/configurationv2/config_v1_remapper.h"
#include "gs/core/connection/connection.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::configurationv2 {

using data::Data;

namespace {
const di::Register<DelegatingConfigurationV2, configuration::Configuration, connection::Connection>
    registered("gs.configurationv2.DelegatingConfigurationV2");
}

DelegatingConfigurationV2::DelegatingConfigurationV2(configuration::Configuration& configV1,
                                                     connection::Connection& connection)
    : _configV1(configV1), _connection(connection) {
    // Which keys have changed says nothing in this shape.
    auto tell = [this] { ConfigChanged.Invoke({configuration::ConfigChangeType::DELTA, nullptr}); };
    configV1.OnChange.Register(this, [tell](const configuration::ConfigChangedArgs&) { tell(); });
    configV1.OnLabelsChange.Register(this, tell);
}

data::Dictionary DelegatingConfigurationV2::GsRoot() const {
    return data::Dictionary::Of(std::make_shared<ConfigV1Remapper>(_configV1));
}

void DelegatingConfigurationV2::Refuse() { throw APIError("V2 not enabled"); }

void DelegatingConfigurationV2::Poll(PollCallback callback, int timeoutMilliseconds) {
    int timeout = timeoutMilliseconds < 0 ? DEFAULT_POLL_TIMEOUT : timeoutMilliseconds;
    auto shared = std::make_shared<PollCallback>(std::move(callback));
    _connection.post(
        "nop", data::Dictionary::New(), this,
        [shared, timeout](const data::Dictionary& answer) {
            if (*shared) (*shared)(ResultOf(answer, timeout));
        },
        timeout, false, false);
}

ConfigResult DelegatingConfigurationV2::ResultOf(const data::Dictionary& answer, int timeout) {
    using Code = ConfigResult::Code;
    if (Data::Opt<bool>(answer, "success")) return {Data::Has(answer, "params._.c") ? Code::Changed : Code::Unchanged};
    if (Data::Opt<bool>(answer, "timeout"))
        return {Code::GetTokenTimeout, ConfigError::ERROR, 0, data::Format("Timed out after {0}ms", timeout)};
    return {Code::GetTokenError, ConfigError::ERROR, 0, Data::GetProperty<std::string>(answer, "error")};
}
}
