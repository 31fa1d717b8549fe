#include "gs/core/async/async_op_anti_ddos.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/data/data.h"

namespace gs::async {

AsyncOpAntiDDoS::AsyncOpAntiDDoS(system::SystemServices& sys, configurationv2::ConfigurationV2& configuration)
    : CallFilter(sys, "gs.async.AsyncOpAntiDDoS", "AsyncOp", '\n'), _configuration(configuration) {
    CreateDynamicFilter();
    _configuration.ConfigChanged.Register(
        this, [this](const gs::configuration::ConfigChangedArgs&) { CreateDynamicFilter(); });
}

void AsyncOpAntiDDoS::CreateDynamicFilter() {
    auto usual = ListOf({{10, 1000, 20000}, {20, 2000, 40000}, {30, 3000, 60000}});
    SetLimits(data::Data::Opt<data::List>(_configuration.GsRoot(), "ddos", usual));
}
}
