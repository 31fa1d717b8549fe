#pragma once
#include "core/engine.h"
#include "gs/data/value.h"
#include "services/notification_service.h"

class INotificationSystem;
class NotificationScheduler;

// Whenever the game goes to the background, the device gets new reminders; whenever it comes back, they are cancelled.
class NotificationService : public Component, public INotificationService {
public:
    static constexpr auto NULL_SYSTEM_ERROR =
        "Notification system is null. Either Init() hasn't been called yet or CreateNotificationSystem() failed to "
        "create a notification system for this platform.";

    void Init() override;
    void OnPaused(bool paused) override;

    // A test puts its own system in the place of the phone's.
    void OnLaunch(std::shared_ptr<INotificationSystem> system);
    static std::shared_ptr<INotificationSystem> CreateNotificationSystem();

    // ------------------------------------------------------------------ The player's leave
    bool NotificationsPermittedOnDevice() const;
    void SetNotificationsPermittedOnDevice(bool permitted);
    bool NotificationsEnabled() const override;
    void SetNotificationsEnabled(bool enabled) override;
    void TryEnableNotificationsOnDevice();
    bool CheckAndTriggerNotificationOptIn() override;
    std::string GetNotificationOptInMessage(NotificationOptInContext context) const override;
    bool GetSoftOptIn() const;
    void SetSoftOptIn(bool optedIn) override;

    // ------------------------------------------------------------------ What is shown
    // Handlers stay when a reload makes everything anew.
    void RegisterNotificationCategory(NotificationCategory category,
                                      std::shared_ptr<INotificationCategoryHandler> handler) override {
        Handlers[category] = std::move(handler);
    }
    std::map<NotificationCategory, std::shared_ptr<INotificationCategoryHandler>> Handlers;
    bool ShowImmediateNotification = false, TreatDataHoursAsTimeMinutes = false;

    // Whether the player has seen all of the story and won all levels. Then nothing reminds of them.
    static bool CheckEOC();

    // ------------------------------------------------------------------ What has opened the app
    std::string GetContext() override;
    void ClearContext() override { _userInfo = {}; }

    // ------------------------------------------------------------------ For those who make the game
    std::string RegistrationId() const;
    void CheckAndReportNotifications();
    void ShowRegistrationIdDialog() const;

    // What a notice carries, in several forms.
    static gs::data::Dictionary NotificationDictionaryFromDetails(const std::string& messageTitle,
                                                                  const std::string& messageBody,
                                                                  const std::string& imageUrl,
                                                                  const std::string& context);
    static std::string NotificationExtraDataJsonFromDictionary(const gs::data::Dictionary& dictionary);
    static std::string NotificationExtraDataJsonFromDetails(const std::string& messageTitle,
                                                            const std::string& messageBody, const std::string& imageUrl,
                                                            const std::string& context);
    static gs::data::Dictionary NotificationDictionaryFromExtraDataJson(std::string_view json);

private:
    void onRegistration();
    std::shared_ptr<INotificationSystem> _notificationSystem;
    std::shared_ptr<NotificationScheduler> _scheduler;
    gs::data::Dictionary _userInfo;
};
