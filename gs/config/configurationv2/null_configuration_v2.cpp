#include "gs/config/configurationv2/null_configuration_v2.h"

namespace gs::configurationv2 {
namespace {
const di::Register<NullConfigurationV2> registered("gs.configurationv2.NullConfigurationV2");
}
}
