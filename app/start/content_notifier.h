#pragma once
#include "services/notification_service.h"

// Announces each milestone of the content that is still to come.
class ContentNotifier : public INotificationCategoryHandler {
public:
    static void Register();
    std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData& data) override;
};
