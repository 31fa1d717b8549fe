/*
 * Registers the record of local notices and names the fields of its entries, one Describe for each
 * kind of entry and one for the record that holds the four lists. An instance is there even
 * without the record, with empty lists and the defaults of the header.
 */
#include "app/config/local_notification_config.h"

static const engine::Register<LocalNotificationConfig> registered("LocalNotificationConfig");

engine::Ref<LocalNotificationConfig> LocalNotificationConfig::Instance() {
    return Shipped<LocalNotificationConfig>("LocalNotificationConfig", Missing::New);
}

void LocalNotificationConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(version, ShowImmediateNotification, TreatDataHoursAsTimeMinutes, FixedDelayNotifications,
                  FixedDelayNotificationsForNewUsers, DynamicDelayNotifications, ServerTimeNotifications);
}

void FixedDelayNotificationData::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, NotificationId, DelayInHours, TitleMessage, BodyMessage);
}
void FixedDelayNotificationDataNewUser::Describe(engine::Fields& fields) {
    // The fields of the plain notice are described too, so an entry for new users takes the same
    // ones and adds its own two.
    FixedDelayNotificationData::Describe(fields);
    ENGINE_FIELDS(NumVariations, NewUserDurationInDays);
}
void DynamicDelayNotificationData::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, NotificationId, Category, TitleMessage, BodyMessage);
}
void ServerTimeNotificationData::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, NotificationId, HoursDelayFromServer, TitleMessage, BodyMessage);
}
