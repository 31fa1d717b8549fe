#include "gs/config/configuration/calls_in_interval_filter.h"
#include "engine/base/log.h"
#include "gs/data/data.h"

namespace gs::configuration {

AbstractCallsInIntervalFilter::AbstractCallsInIntervalFilter(system::SystemServices& sys, Configuration& configuration,
                                                             const char* configPathName, data::List defaultConfig)
    : CallFilter(sys, "gs.configuration.AbstractCallsInIntervalFilter", "Element", ' '), _configuration(configuration),
      _configPathName(configPathName), _defaultConfig(std::move(defaultConfig)) {
    SetLimits(_defaultConfig);
    // A wrong list must not keep anybody from asking for a better one.
    engine::Guard("the limits in the configuration", [this] { Build(); });
    _configuration.OnChange.Register(this, [this](const ConfigChangedArgs&) { Build(); });
}

void AbstractCallsInIntervalFilter::Build() {
    auto limits = data::Data::Opt<data::List>(_configuration.Data(), _configPathName, _defaultConfig);
    SetLimits(limits.Count() ? limits : _defaultConfig);
}
}

namespace gs::util {

DdosCallInIntervalFilter::DdosCallInIntervalFilter(system::SystemServices& sys,
                                                   configuration::Configuration& configuration)
    : AbstractCallsInIntervalFilter(sys, configuration, "ddos",
                                    ListOf({{10, 1000, 10000}, {20, 2000, 40000}, {30, 3000, 60000}})) {}

PollingCallInIntervalFilter::PollingCallInIntervalFilter(system::SystemServices& sys,
                                                         configuration::Configuration& configuration)
    : AbstractCallsInIntervalFilter(sys, configuration, "polling",
                                    ListOf({{2, 1000, 20000}, {4, 2000, 40000}, {6, 3000, 60000}})) {}
}
