#pragma once
#include "services/notifications/notifications_plugin.h"

// Hands everything on to the phone's plugin, in the order of arguments that it wants.
class AndroidNotificationService : public ICoreNotificationService, public IAndroidService {
public:
    static constexpr auto NativeClassName = "com.corvane.notifications.KivoNotificationManager";

    // The plugin tells of notices under the callback's id.
    AndroidNotificationService(const PluginContext& context, std::int64_t callbackId,
                               const std::optional<FirebaseOptions>& options);

    std::shared_ptr<NotificationInfo> GetNotificationInfo() override;
    int SendNotification(const NotificationWrapper& notice) override;
    int SendRepeatingNotification(const NotificationWrapper& notice, RepeatInterval interval) override;
    void CancelNotification(int id) override;
    void ClearNotifications() override;
    void CancelAllLocalNotifications() override;
    void RegisterForRemoteNotifications() override;
    void UnregisterForRemoteNotifications() override;
    std::string GetPushToken() const override;
    void ClearBadgeCount() override;

    void CreateChannelGroup(const ChannelInformation& channel) override;
    void DeleteChannelGroup(const std::string& channelId) override;
    void CreateDefaultChannel(const std::string& name, const std::string& description) override;
    std::vector<ChannelInformation> GetNotificationChannels() const override;

private:
    engine::PlatformValue Call(std::string_view method, const engine::PlatformValues& arguments = {}) const;

    // None where the app was built without the plugin.
    std::shared_ptr<engine::PlatformObject> _plugin;
};
