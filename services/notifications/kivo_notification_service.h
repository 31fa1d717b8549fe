#pragma once
#include "services/notifications/notifications_plugin.h"

// Shows due notices as buttons over the game, for those who make it on a desktop. Pressed, a notice counts as the one
// that has brought the app back.
class KivoNotificationService : public Component, public ICoreNotificationService {
public:
    void OnCreated() override;
    std::shared_ptr<NotificationInfo> GetNotificationInfo() override;

    // Ids count up from 1. A repeating notice first comes one interval after its time.
    int SendNotification(const NotificationWrapper& notice) override;
    int SendRepeatingNotification(const NotificationWrapper& notice, RepeatInterval interval) override;

    // An id that was never given is an IndexOutOfRangeError.
    void CancelNotification(int id) override;

    // Both cancel all of them.
    void ClearNotifications() override;
    void CancelAllLocalNotifications() override { ClearNotifications(); }

    void RegisterForRemoteNotifications() override { _registeredForRemoteNotifications = true; }
    void UnregisterForRemoteNotifications() override { _registeredForRemoteNotifications = false; }
    std::string GetPushToken() const override { return _registeredForRemoteNotifications ? "EXAMPLE" : ""; }
    void ClearBadgeCount() override;

    // Shows it now.
    void AddAlert(const NotificationWrapper& notice) { _alerts.push_back(notice); }

private:
    int Schedule(const NotificationWrapper& notice, std::int64_t repeatSeconds);
    engine::Routine Wait(NotificationWrapper notice, std::int64_t delay, std::int64_t repeatSeconds);
    void Draw();

    std::vector<NotificationWrapper> _alerts;
    std::vector<engine::RoutineHandle> _notifications;

    // What the notice carried that was pressed last. Null when that was told.
    gs::data::Dictionary _lastUserInfo;

    bool _registeredForRemoteNotifications = false;
};
