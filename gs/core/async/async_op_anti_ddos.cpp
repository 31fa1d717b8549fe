#include "gs/core/async/async_op_anti_ddos.h"
#include "engine/base/log.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/data/data.h"

namespace gs::async {

AsyncOpAntiDDoS::AsyncOpAntiDDoS(system::SystemServices& sys, configurationv2::ConfigurationV2& configuration)
    : CallFilter(sys, "gs.async.AsyncOpAntiDDoS", "AsyncOp", '\n'), _configuration(configuration) {
    SetLimits(_usual);
    // A wrong list must not keep the SDK from starting, since only then a better one can arrive.
    engine::Guard("the limits in the configuration", [this] { CreateDynamicFilter(); });
    _configuration.ConfigChanged.Register(
        this, [this](const gs::configuration::ConfigChangedArgs&) { CreateDynamicFilter(); });
}

void AsyncOpAntiDDoS::CreateDynamicFilter() {
    SetLimits(data::Data::Opt<data::List>(_configuration.GsRoot(), "ddos", _usual));
}
}
