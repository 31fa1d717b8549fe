#include "gs/config/configuration/default_configuration.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"

namespace gs::configuration {
namespace {
const di::Register<DefaultConfiguration, environment::Environment> registered("gs.configuration.DefaultConfiguration");
}

DefaultConfiguration::DefaultConfiguration(environment::Environment& env)
    : _data(data::Data::Opt<data::Dictionary>(env.StartupInfo(), "config0", data::Dictionary::New())) {}
}
