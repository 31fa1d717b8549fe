#pragma once
#include "core/records/config.h"
#include "services/notification_service.h"

// A notice so many hours after the player has left. Its messages are terms.
struct FixedDelayNotificationData {
    std::string Name;

    // Names its picture.
    std::string NotificationId;

    int DelayInHours = 0;
    std::string TitleMessage, BodyMessage;
    void Describe(engine::Fields& fields);
};

// For the first days of a player. Its terms end in 1; the other variations have the following numbers.
struct FixedDelayNotificationDataNewUser : FixedDelayNotificationData {
    int NumVariations = 1, NewUserDurationInDays = 0;
    void Describe(engine::Fields& fields);
};

// At an hour of the server's day.
struct ServerTimeNotificationData {
    std::string Name, NotificationId;
    int HoursDelayFromServer = 0;
    std::string TitleMessage, BodyMessage;
    void Describe(engine::Fields& fields);
};

// What the device says while the game is away: content/LocalNotificationConfig.record.
class LocalNotificationConfig : public CorvaneConfig {
public:
    static engine::Ref<LocalNotificationConfig> Instance();
    void Describe(engine::Fields& fields) override;
    std::string version = "1.0";

    // For those who make the game: a notice with the times of all others, and hours that count as minutes.
    bool ShowImmediateNotification = true, TreatDataHoursAsTimeMinutes = true;

    std::vector<FixedDelayNotificationData> FixedDelayNotifications;
    std::vector<FixedDelayNotificationDataNewUser> FixedDelayNotificationsForNewUsers;
    std::vector<DynamicDelayNotificationData> DynamicDelayNotifications;
    std::vector<ServerTimeNotificationData> ServerTimeNotifications;
};
