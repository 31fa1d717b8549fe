#pragma once
#include "engine/base/callback.h"
#include "services/notifications/notification_records.h"
#include "services/plugins/plugin_context.h"
#include <memory>
#include <optional>

class AppLifecycle;
class IAnalyticsTracker;

// What can be asked of any device that shows notices.
class ICoreNotificationService {
public:
    virtual ~ICoreNotificationService() = default;

    // The notice that has just opened the app or brought it back. None if it was something else.
    virtual std::shared_ptr<NotificationInfo> GetNotificationInfo() = 0;

    // Answer the notice's id, or -1 when the device refuses it.
    virtual int SendNotification(const NotificationWrapper& notice) = 0;
    virtual int SendRepeatingNotification(const NotificationWrapper& notice, RepeatInterval interval) = 0;

    virtual void CancelNotification(int id) = 0;

    // Those that show, and those that wait.
    virtual void ClearNotifications() = 0;
    virtual void CancelAllLocalNotifications() = 0;

    // Asks for the token by which the server reaches this device. It comes later.
    virtual void RegisterForRemoteNotifications() = 0;
    virtual void UnregisterForRemoteNotifications() = 0;

    // Empty without one.
    virtual std::string GetPushToken() const = 0;

    virtual void ClearBadgeCount() = 0;
};

// What only an Android phone has.
class IAndroidService {
public:
    virtual ~IAndroidService() = default;
    virtual void CreateChannelGroup(const ChannelInformation& channel) = 0;
    virtual void DeleteChannelGroup(const std::string& channelId) = 0;
    virtual void CreateDefaultChannel(const std::string& name, const std::string& description) = 0;
    virtual std::vector<ChannelInformation> GetNotificationChannels() const = 0;
};

// The game's end of the plugin that shows notices. A phone shows them itself; on a desktop they become buttons.
class Notifications : public AbstractPluginContext {
public:
    using TokenHandler = engine::Callback<void(const std::string& token)>;

    // Without a tracker the maker's own hears of notices that have opened the app. On a platform that shows none it is an
    // APIError.
    explicit Notifications(int appId, const std::optional<FirebaseOptions>& options = {},
                           std::shared_ptr<IAnalyticsTracker> tracker = {});
    ~Notifications() override;

    int SendNotification(const NotificationWrapper& notice) { return _notificationService->SendNotification(notice); }
    int SendRepeatingNotification(const NotificationWrapper& notice, RepeatInterval interval) {
        return _notificationService->SendRepeatingNotification(notice, interval);
    }
    void CancelNotification(int id) { _notificationService->CancelNotification(id); }
    void ClearNotifications() { _notificationService->ClearNotifications(); }
    void CancelAllLocalNotifications() { _notificationService->CancelAllLocalNotifications(); }
    void ClearBadgeCount() { _notificationService->ClearBadgeCount(); }

    // A token that is there already is told at once.
    void RegisterForRemoteNotifications(engine::OwnerRef owner, TokenHandler callback);
    void UnregisterForRemoteNotifications() { _notificationService->UnregisterForRemoteNotifications(); }
    std::string GetPushToken() const { return _notificationService->GetPushToken(); }

    // Notices that have opened the app in this run, the oldest first. Whoever reads one marks it as seen.
    const std::vector<std::shared_ptr<NotificationInfo>>& GetOpeningNotifications() const {
        return _openingNotifications;
    }

    // Hears of notices that arrive while the app is open.
    void SubscribeToAndroidNotifications(engine::OwnerRef owner,
                                         engine::Callback<void(const NotificationInfo&)> callback) {
        _onAndroidNotificationMessageCallback.Register(owner, std::move(callback));
    }
    void UnsubscribeFromAndroidNotifications() { _onAndroidNotificationMessageCallback.Clear(); }

    // None on a desktop.
    IAndroidService* AndroidService = nullptr;

    void OnEventReceived(const PluginEvent& event) override;

private:
    void NotificationCallback(const NotificationContainer& message);
    void HandleOpeningNotifications();

    std::unique_ptr<PluginContext> _context;
    std::shared_ptr<IAnalyticsTracker> _analyticsTracker;

    // The phone's is owned here, the desktop's by its object.
    std::unique_ptr<ICoreNotificationService> _phone;
    ICoreNotificationService* _notificationService = nullptr;

    // Who waits for the token.
    std::vector<std::pair<engine::OwnerRef, std::shared_ptr<TokenHandler>>> _clientRegisteredCallback;

    engine::Handlers<const NotificationInfo&> _onAndroidNotificationMessageCallback;
    std::vector<std::shared_ptr<NotificationInfo>> _openingNotifications;
    Ref<SceneObject> _lifecycle, _desktop;
};
