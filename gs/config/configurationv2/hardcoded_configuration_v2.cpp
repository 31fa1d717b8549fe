#include "gs/config/configurationv2/hardcoded_configuration_v2.h"
#include "engine/base/global.h"

namespace gs::configurationv2 {
namespace {
const di::Register<InjectableHardcodedConfigurationV2>
    registered("gs.configurationv2.InjectableHardcodedConfigurationV2");

struct Shared {
    data::Dictionary gsRoot;
    engine::Ref<InjectableHardcodedConfigurationV2> instance;
};
constinit engine::Global<Shared> shared;
}

InjectableHardcodedConfigurationV2::InjectableHardcodedConfigurationV2() : HardcodedConfigurationV2(shared->gsRoot) {
    shared->instance = this;
}
void InjectableHardcodedConfigurationV2::SetNextGsRoot(const data::Dictionary& root) { shared->gsRoot = root; }
InjectableHardcodedConfigurationV2* InjectableHardcodedConfigurationV2::Instance() { return shared->instance.Get(); }
}
