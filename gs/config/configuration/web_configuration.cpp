#include "gs/config/configuration/web_configuration.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"

namespace gs::configuration {
namespace {
const di::Register<WebConfiguration, environment::Environment, persist::Persistence, oob::OOBManager,
                   companion::CompanionMessagesNotifier, connection::Connection, system::SystemServices>
    registered("gs.configuration.WebConfiguration");
}

void WebConfiguration::OnBootstrap(const data::Dictionary& answer) {
    int version = data::Data::Get<int>(answer, "v");
    auto change = TakeAll(version, data::Data::Get<data::Dictionary>(answer, "d"));
    RenewOverlay();
    TellChange(change);
}
}
