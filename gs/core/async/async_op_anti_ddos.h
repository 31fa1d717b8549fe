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
};
}
