/*
 * Stands in for a phone's notices in two ways: one system only warns that there are none, the
 * other acts out a device through the log. The acting one takes a fixed id in Init() and announces
 * it, and turns each scheduled notice into a timer that logs the payload when it runs out.
 */
#include "services/notifications/notification_system.h"
#include "core/log/log.h"
#include "engine/base/scheduler.h"
#include "gs/data/json.h"
#include "services/notifications/notification_service.h"
#include "services/service_manager.h"

std::string StubNotificationSystem::RegistrationId() const {
    CheckAndReportNotifications();
    return {};
}
void StubNotificationSystem::CheckAndReportNotifications() const {
    Log::Warning("StubNotificationSystem", "StubNotificationSystem: Notifications not supported on this platform.");
}

void FakeEditorNotificationSystem::Init() {
    // The id is set before the event goes out, so a listener that calls RegistrationId() from its
    // handler already gets it.
    _registrationId = "XXXXXXXX XXXXXXXX XXXXXXXX XXXXXXXX";
    ServiceManager::NotificationService().RegistrationReceivedEvent.Invoke();
}

void FakeEditorNotificationSystem::ClearAllNotifications() {
    Log::Debug("FakeEditorNotificationSystem",
               "FakeEditorNotificationSystem: ClearAllNotifications() not yet supported on this platform.");
}

void FakeEditorNotificationSystem::ScheduleDelayedNotification(int delayInSeconds, const std::string& messageTitle,
                                                               const std::string& messageBody,
                                                               const std::string& imageUrl,
                                                               const std::string& context) {
    constexpr auto sender = "FakeEditorNotificationSystem";
    Log::Info(sender,
              "FakeEditorNotificationSystem: ScheduleDelayedNotification(messageTitle = {0}, messageBody = {1}, "
              "delayInSeconds = {2}, context = {3}, image = {4})",
              messageTitle, messageBody, delayInSeconds, context, imageUrl);
    // The payload is built now and captured by value, since the arguments are references that may
    // be gone when the timer runs out.
    auto payload =
        NotificationService::NotificationExtraDataJsonFromDetails(messageTitle, messageBody, imageUrl, context);
    engine::After(engine::Nobody, float(delayInSeconds),
                  [payload] { Log::Info(sender, "Received Notification: " + payload); });
}

// Hands over UserInfo and leaves it empty, so a second call gets nothing until UserInfo is set
// again.
gs::data::Dictionary FakeEditorNotificationSystem::GetNotificationUserInfo() { return std::exchange(UserInfo, {}); }
