/*
 * Passes notices, channels and the registration for remote messages to the phone's plugin, by the
 * names of its methods. Everything after the constructor goes through Call, which gives an empty
 * value when there is no plugin. TextIn and IdIn turn that into an empty text or -1, so the
 * methods need no checks of their own. Names, order and types of the arguments must match the
 * plugin, as the compiler can't compare them.
 */
#include "services/notifications/android_notification_service.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"

using engine::PlatformValue, engine::PlatformValues;

static std::string TextIn(const PlatformValue& value) {
    auto* text = std::get_if<std::string>(&value);
    return text ? *text : "";
}
static int IdIn(const PlatformValue& value) {
    // Whole numbers are held as 64 bits in a PlatformValue. Anything else, also no answer at all,
    // becomes -1.
    auto* id = std::get_if<std::int64_t>(&value);
    return id ? int(*id) : -1;
}

AndroidNotificationService::AndroidNotificationService(const PluginContext& context, std::int64_t callbackId,
                                                       const std::optional<FirebaseOptions>& options) {
    // The plugin's constructor gets either these two arguments or, with Firebase options, eight.
    // The order of the six texts is part of the agreement.
    PlatformValues arguments{context.Context, callbackId};
    if (options)
        for (auto& text : {options->ApiKey, options->AppId, options->GcmSenderId, options->DatabaseUrl,
                           options->ProjectId, options->StorageBucket})
            arguments.push_back(text);
    _plugin = engine::Services->Classes->Make(NativeClassName, arguments);
}

PlatformValue AndroidNotificationService::Call(std::string_view method, const PlatformValues& arguments) const {
    return _plugin ? _plugin->Call(method, arguments) : PlatformValue();
}

// ---------------------------------------------------------------------- Notices

int AndroidNotificationService::SendNotification(const NotificationWrapper& notice) {
    // The plugin is given the time that is left, not the moment itself, so the delay is worked out
    // at the time of the call.
    return IdIn(Call("setNotification",
                     {DateTimeHelper::MsUntil(notice.NotifTime), notice.Title, notice.Message, notice.ChannelId,
                      notice.SerializeUserInfo(), engine::Device->AppId, notice.SerializeExtraParams(), "{}"}));
}
int AndroidNotificationService::SendRepeatingNotification(const NotificationWrapper& notice, RepeatInterval interval) {
    // Two units meet here: the first notice is given in milliseconds from now, the interval in
    // seconds. Image, badge and large icon are arguments of their own, where SendNotification
    // passes SerializeExtraParams.
    return IdIn(Call("setRepeatingNotification",
                     {DateTimeHelper::MsUntil(notice.NotifTime), notice.Title, notice.Message, notice.ChannelId,
                      SecondsOf(interval), notice.SerializeUserInfo(), engine::Device->AppId, notice.Image,
                      std::int64_t(notice.BadgeCount), notice.LargeIcon}));
}
void AndroidNotificationService::CancelNotification(int id) { Call("cancelPendingNotification", {std::int64_t(id)}); }
void AndroidNotificationService::CancelAllLocalNotifications() { Call("cancelAllNotifications"); }
void AndroidNotificationService::ClearNotifications() { Call("clearShowingNotifications"); }
void AndroidNotificationService::ClearBadgeCount() { Call("clearBadgeCount"); }

std::shared_ptr<NotificationInfo> AndroidNotificationService::GetNotificationInfo() {
    auto told = TextIn(Call("getNotification"));
    std::shared_ptr<NotificationInfo> info;
    // The result is null without a notice, and also when its text can't be read, as info is then
    // never assigned.
    if (!told.empty())
        engine::Guard("the notice that has opened the app", [&] { info = std::make_shared<NotificationInfo>(told); });
    return info;
}

// ---------------------------------------------------------------------- The server's way to this device

void AndroidNotificationService::RegisterForRemoteNotifications() { Call("registerForRemoteNotifications"); }
void AndroidNotificationService::UnregisterForRemoteNotifications() { Call("unregisterForRemoteNotifications"); }
// Empty as long as the plugin answers with no text, so callers must be ready for that.
std::string AndroidNotificationService::GetPushToken() const { return TextIn(Call("getDeviceToken")); }

// ---------------------------------------------------------------------- Channels

void AndroidNotificationService::CreateChannelGroup(const ChannelInformation& channel) {
    // A channel travels as one JSON text, so what has to agree with the plugin is the form that
    // ToJson gives it.
    Call("setChannelGroup", {channel.ToJson()});
}
void AndroidNotificationService::DeleteChannelGroup(const std::string& channelId) {
    Call("deleteChannelGroup", {channelId});
}
void AndroidNotificationService::CreateDefaultChannel(const std::string& name, const std::string& description) {
    Call("setDefaultChannelGroup", {ChannelInformation{"", name, description, "", ""}.ToJson()});
}
std::vector<ChannelInformation> AndroidNotificationService::GetNotificationChannels() const {
    // The list comes back as a single text, which is read as a ChannelArray and then unwrapped.
    return PluginContext::ReadPayload<ChannelArray>(TextIn(Call("getNotificationChannels"))).channels;
}
