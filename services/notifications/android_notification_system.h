#pragma once
#include "services/notifications/notification_system.h"
#include <memory>
#include <vector>

class Notifications;

// Notices of a phone. It remembers the ids of what it has scheduled, so that a later run can cancel it.
class AndroidNotificationSystem : public INotificationSystem {
public:
    static constexpr int GS_APP_ID = 3098;
    static constexpr auto SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY = "scheduled_notification_ids";

    // What an older version wrote.
    static constexpr auto OLD_SCHEDULED_NOTIFICATIONS_PLAYER_PREFS_KEY = "sheduled_notification_ids";

    AndroidNotificationSystem();
    ~AndroidNotificationSystem() override;
    NotificationOptInStrategy Strategy() const override { return NotificationOptInStrategy::AlwaysEnabled; }
    std::string RegistrationId() const override;
    void OnLaunch() override { readMessageIdListFromDevicePrefs(); }
    void Init() override;
    void ClearAllNotifications() override;
    void ScheduleDelayedNotification(int delayInSeconds, const std::string& messageTitle,
                                     const std::string& messageBody, const std::string& imageUrl,
                                     const std::string& context) override;
    gs::data::Dictionary GetNotificationUserInfo() override;

    // The device has an id for the server now.
    void onRegistered(const std::string& pushToken);

private:
    void readMessageIdListFromDevicePrefs();
    void writeMessageIdListToDevicePrefs() const;
    std::unique_ptr<Notifications> _notifications;
    std::string _registrationId;
    std::vector<int> _messageIds;
};
