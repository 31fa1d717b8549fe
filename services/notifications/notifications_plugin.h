#pragma once
#include "engine/base/ordered_map.h"
#include "engine/base/registry.h"
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// A notice that the device shows at some time, counted by its own clock in seconds.
struct NotificationWrapper {
    std::string Title, Message;
    std::int64_t Time = 0;

    // What the app's icon says. Below 0 it stays as it is.
    int BadgeCount = -1;

    std::string AndroidImage;

    // What the app reads when a tap on the notice opens it.
    engine::OrderedMap<std::string> UserInfo;

    void AddAndroidImage(std::string url) { AndroidImage = std::move(url); }
    void Describe(engine::Fields& fields);
};

// A notice that has opened the app. Each part of the app reads it once, under its own name.
struct NotificationInfo {
    engine::OrderedMap<std::string> UserInfo;
    std::vector<std::string> SeenBy;
    bool Seen(std::string_view reader) const;
    void MarkAsSeen(std::string_view reader);
    void Describe(engine::Fields& fields);
};

// A row of the device's settings, where players switch some notices off.
struct ChannelInformation {
    std::string ChannelId, ChannelName, Description, GroupId, GroupName;
    void Describe(engine::Fields& fields);
};

// The notices of this app on the device. On a desktop they lie in the file Notices.json beside the player's progress,
// where they can be read. Nothing shows them.
class Notifications {
public:
    explicit Notifications(int appId);

    // By which the server reaches this device. Empty where it can't.
    std::string GetPushToken() const;

    // Answers the notice's id, or -1 when the device refuses it.
    int SendNotification(const NotificationWrapper& notice);
    void CancelNotification(int id);

    // Those that have opened the app, to read and to mark.
    std::vector<NotificationInfo> GetOpeningNotifications() const;
    void MarkAsSeen(std::size_t opening, std::string_view reader);

    void CreateChannelGroup(ChannelInformation channel);
    void CreateDefaultChannel(std::string name, std::string description = {});

    // What the device keeps.
    struct Scheduled {
        int Id = 0;
        NotificationWrapper Notice;
        void Describe(engine::Fields& fields);
    };
    struct Device {
        int AppId = 0, LastId = 0;
        std::string PushToken;
        std::vector<ChannelInformation> Channels;
        std::vector<Scheduled> Waiting;
        std::vector<NotificationInfo> Opening;
        void Describe(engine::Fields& fields);
    };
    static Device Read();

    // What a tap on a notice does.
    static void Tap(int id);
};
