#pragma once
#include "core/events/event.h"
#include "engine/base/enum.h"
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {
class Fields;
}

// What timed notices are about. Numbers are stored in content: never change one.
ENGINE_ENUM(NotificationCategory, VOV_Start, VOV_End, FS_Start, FS_End, ProgressionEvent_Start, ProgressionEvent_End,
            OutOfLevels_Refresh, FirstWinEvent_Start, FirstWinEvent_End, DailyLogin, NewContent)

// When the game asks whether notices may be shown.
ENGINE_ENUM(NotificationOptInContext, LEVEL, CHEST_COLLECTED, EVENT)

// A notice whose moment somebody must find out. Its messages are terms.
struct DynamicDelayNotificationData {
    std::string Name;

    // Names its picture.
    std::string NotificationId;

    NotificationCategory Category = NotificationCategory::NewContent;
    std::string TitleMessage, BodyMessage;
    void Describe(engine::Fields& fields);
};

// A notice as the device shows it.
struct NotificationDispatchInfo {
    int DelayInSeconds = 0;
    std::string Title, Message, ImageUrl;

    // Where a tap on it leads.
    std::string Context;
};

// Knows the moments of one category.
class INotificationCategoryHandler {
public:
    virtual ~INotificationCategoryHandler() = default;
    virtual std::vector<NotificationDispatchInfo> SetupNotifications(const DynamicDelayNotificationData& data) = 0;
};

// Notices that the device shows while the game is away.
class INotificationService {
public:
    virtual ~INotificationService() = default;
    virtual void Init() {}

    // A later handler takes the place of an earlier one.
    virtual void RegisterNotificationCategory(NotificationCategory,
                                              std::shared_ptr<INotificationCategoryHandler> /*handler*/) {}

    // Whether to ask the player now, in a screen of the game, if notices may be shown.
    virtual bool CheckAndTriggerNotificationOptIn() { return false; }

    // What to ask, and the player's answer.
    virtual std::string GetNotificationOptInMessage(NotificationOptInContext) const { return {}; }
    virtual void SetSoftOptIn(bool /*optedIn*/) {}

    // The player's switch.
    virtual bool NotificationsEnabled() const { return false; }
    virtual void SetNotificationsEnabled(bool /*enabled*/) {}

    // The server can reach this device now.
    OzmEvent<> RegistrationReceivedEvent;

    // Where the notice leads that has opened the app, until that is followed. Empty without one.
    virtual std::string GetContext() { return {}; }
    virtual void ClearContext() {}
};
