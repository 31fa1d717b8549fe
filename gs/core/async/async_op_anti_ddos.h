#pragma once
#include "gs/core/async/filter/call_filter.h"

namespace gs::configurationv2 {
class ConfigurationV2;
}

namespace gs::async {

// Keeps operations of the server from being called too often. The limits stand in the configuration's "ddos".
class AsyncOpAntiDDoS : public filter::CallFilter {
public:
    AsyncOpAntiDDoS(system::SystemServices& sys, configurationv2::ConfigurationV2& configuration);
    bool shouldFilterAsyncOp(const std::string& operation) { return ShouldFilter(operation); }

private:
    void CreateDynamicFilter();
    configurationv2::ConfigurationV2& _configuration;
    const data::List _usual = ListOf({{10, 1000, 20000}, {20, 2000, 40000}, {30, 3000, 60000}});
};
}
