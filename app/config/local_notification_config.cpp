#include "app/config/local_notification_config.h"

static const engine::Register<LocalNotificationConfig> registered("LocalNotificationConfig");

engine::Ref<LocalNotificationConfig> LocalNotificationConfig::Instance() {
    return Shipped<LocalNotificationConfig>("LocalNotificationConfig", Missing::New);
}

void LocalNotificationConfig::Describe(engine::Fields& fields) {
    fields("version", version);
    fields("ShowImmediateNotification", ShowImmediateNotification);
    fields("TreatDataHoursAsTimeMinutes", TreatDataHoursAsTimeMinutes);
    fields("FixedDelayNotifications", FixedDelayNotifications);
    fields("FixedDelayNotificationsForNewUsers", FixedDelayNotificationsForNewUsers);
    fields("DynamicDelayNotifications", DynamicDelayNotifications);
    fields("ServerTimeNotifications", ServerTimeNotifications);
}

void FixedDelayNotificationData::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("NotificationId", NotificationId);
    fields("DelayInHours", DelayInHours);
    fields("TitleMessage", TitleMessage);
    fields("BodyMessage", BodyMessage);
}
void FixedDelayNotificationDataNewUser::Describe(engine::Fields& fields) {
    FixedDelayNotificationData::Describe(fields);
    fields("NumVariations", NumVariations);
    fields("NewUserDurationInDays", NewUserDurationInDays);
}
void DynamicDelayNotificationData::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("NotificationId", NotificationId);
    fields("Category", Category);
    fields("TitleMessage", TitleMessage);
    fields("BodyMessage", BodyMessage);
}
void ServerTimeNotificationData::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("NotificationId", NotificationId);
    fields("HoursDelayFromServer", HoursDelayFromServer);
    fields("TitleMessage", TitleMessage);
    fields("BodyMessage", BodyMessage);
}
