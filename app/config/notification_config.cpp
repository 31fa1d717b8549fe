#include "app/config/notification_config.h"
#include "engine/base/registry.h"

void NotificationConfigData::Describe(engine::Fields& fields) { fields("ImageUrl", ImageUrl); }
void NotificationOptInConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("LevelsToRequest", LevelsToRequest);
    fields("Gift", Gift);
}
