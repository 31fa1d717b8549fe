#pragma once
#include "engine/base/ordered_map.h"
#include "gs/data/value.h"
#include "services/plugins/messages.h"
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What the game and the notification plugin of the phone tell each other.

// Moments as the plugin counts them. Dates are those of the device's own clock.
struct DateTimeHelper {
    // Seconds since 1970 in UTC.
    static std::int64_t GetUnixTime();

    // Milliseconds since 1970, counted as the date is written.
    static std::int64_t GetUnixTime(gs::data::DateTime time);

    // Milliseconds until then. Below 0 it is over.
    static std::int64_t MsUntil(gs::data::DateTime time);
};

// A notice to show later.
struct NotificationWrapper {
    std::string Title, Message;
    gs::data::DateTime NotifTime;

    // What the app's icon says. Below 0 it stays as it is.
    int BadgeCount = -1;

    // What the app reads when a tap on the notice opens it.
    engine::OrderedMap<std::string> UserInfo;

    // Addresses of pictures, and the row of the device's settings to which the notice belongs.
    std::string Image, LargeIcon, ChannelId;

    NotificationWrapper& AddAndroidImage(std::string url);
    NotificationWrapper& AddAndroidLargeIcon(std::string url);
    NotificationWrapper& AddAndroidChannelId(std::string id);

    // As JSON: the user info, or "null" without any, and what else a single notice has.
    std::string SerializeUserInfo() const;
    std::string SerializeExtraParams() const;
};

// How often a notice comes again.
ENGINE_ENUM(RepeatInterval, Month, Day, Hour, Minute, Second, Week)

// Any other number is an APIError.
std::int64_t SecondsOf(RepeatInterval interval);

// A notice that has opened the app. Each part of the app reads it once, under its own name.
class NotificationInfo {
public:
    NotificationInfo(bool push, gs::data::Dictionary userInfo) : Push(push), UserInfo(std::move(userInfo)) {}

    // Reads {"push", "userInfo"}, where the latter is a JSON text once more. Anything else is a gs::Error.
    explicit NotificationInfo(std::string_view json);
    virtual ~NotificationInfo() = default;

    bool Seen(std::string_view consumer) const;
    void MarkAsSeen(std::string_view consumer);

    // It came from the server, not from this device.
    bool Push = false;

    // Null for none.
    gs::data::Dictionary UserInfo;

private:
    std::vector<std::string> _seenBy;
};

// A notice that has arrived while the app was open.
struct NotificationContainer : PluginMessage {
    std::string userInfo;
    bool push = false;
    void Describe(engine::Fields& fields);
};

// A row of the device's settings, where players switch some notices off.
struct ChannelInformation {
    std::string channelId, channelName, channelDescription, channelGroupId, channelGroupName;
    void Describe(engine::Fields& fields);
    std::string ToJson() const;
};
struct ChannelArray {
    std::vector<ChannelInformation> channels;
    void Describe(engine::Fields& fields);
};

// The project at the phone's push service, unless the app ships with it.
struct FirebaseOptions {
    std::string ApiKey, AppId, GcmSenderId, DatabaseUrl, ProjectId, StorageBucket;
};
