/*
 * Registers the manager under its service name. The types are listed in the order in which the
 * constructor takes them, so change both together.
 */
#include "gs/quest/default_quest_manager.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/environment/environment.h"
#include "gs/core/system/system_services.h"

namespace gs::quest {
namespace {
const di::Register<DefaultQuestManager, system::SystemServices, configuration::Configuration,
                   configurationv2::ConfigurationV2, state::StateManager, expr::Parser, async::AsyncOpManager,
                   environment::Environment>
    registered("gs.quest.DefaultQuestManager");
}
}
