#pragma once
#include "gs/config/configuration/configuration.h"
#include "gs/core/async/filter/call_filter.h"

namespace gs::configuration {

// A filter whose limits stand in the remote configuration, under a key of its own.
class AbstractCallsInIntervalFilter : public async::filter::CallFilter {
public:
    bool shouldFilter(const std::string& element) { return ShouldFilter(element); }

protected:
    AbstractCallsInIntervalFilter(system::SystemServices& sys, Configuration& configuration, const char* configPathName,
                                  data::List defaultConfig);

private:
    void Build();
    Configuration& _configuration;
    const char* const _configPathName;
    const data::List _defaultConfig;
};
}

namespace gs::util {

class DdosCallInIntervalFilter : public configuration::AbstractCallsInIntervalFilter {
public:
    DdosCallInIntervalFilter(system::SystemServices& sys, configuration::Configuration& configuration);
};

// For the questions whether the remote configuration has changed.
class PollingCallInIntervalFilter : public configuration::AbstractCallsInIntervalFilter {
public:
    PollingCallInIntervalFilter(system::SystemServices& sys, configuration::Configuration& configuration);
};
}
