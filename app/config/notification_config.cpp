/*
 * Names the fields of a notice's picture and of the request to allow notices.
 */
#include "app/config/notification_config.h"
#include "engine/base/registry.h"

void NotificationConfigData::Describe(engine::Fields& fields) { ENGINE_FIELDS(ImageUrl); }
void NotificationOptInConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Enabled, LevelsToRequest, Gift); }
