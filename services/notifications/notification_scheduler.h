#pragma once
#include "services/notification_service.h"

class INotificationSystem;

// Works out what the device shall say while the game is away.
class NotificationScheduler {
public:
    using Handlers = std::map<NotificationCategory, std::shared_ptr<INotificationCategoryHandler>>;

    // Without a system nothing is ever shown.
    explicit NotificationScheduler(std::shared_ptr<INotificationSystem> system);

    // In place of all that was scheduled before. Hours may count as minutes, and a last notice may list the times of the
    // others: both are for those who make the game.
    void ScheduleLocalNotifications(const Handlers& handlers, bool hoursAsMinutes, bool withTimes);

    // A message with the player's name and coins. Whoever can't buy anything reads what new players do.
    static std::string getLocalization(std::string_view baseKey);

    // "45s ", "2:05 ", "6m ", "2h "
    static std::string GetDelayInTinyFormat(int totalSeconds);

private:
    std::shared_ptr<INotificationSystem> _notificationSystem;
};
