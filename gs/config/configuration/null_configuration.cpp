#include "gs/config/configuration/null_configuration.h"

namespace gs::configuration {
namespace {
const di::Register<NullConfiguration> registeredNull("gs.configuration.NullConfiguration");
const di::Register<HardcodedConfiguration> registeredHardcoded("gs.configuration.HardcodedConfiguration");
}

HardcodedConfiguration::HardcodedConfiguration(const data::Value& tree)
    : _data(tree.IsDictionary() ? tree.AsDictionary() : data::Dictionary::New()) {}

void HardcodedConfiguration::NotifyUpdate() {
    engine::Ref<HardcodedConfiguration> self(this);
    OnChange.Invoke({});
    if (self) AfterChange.Invoke({});
}
}
