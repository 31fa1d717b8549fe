#pragma once
#include "services/notifications/notification_records.h"

// What a desktop keeps of notices in place of the phone: they lie in the file Notices.json beside the player's progress,
// where they can be read. Nothing shows them. A test taps on one.
struct NoticeStandIn {
    struct Notice {
        int Id = 0;
        std::string Title, Message;

        // Seconds since 1970 on the device's clock.
        std::int64_t Time = 0;

        // 0 for a notice that comes once.
        std::int64_t RepeatSeconds = 0;

        // JSON texts.
        std::string UserInfo, Extra;

        void Describe(engine::Fields& fields);
    };
    int LastId = 0;
    std::string PushToken;
    std::vector<ChannelInformation> Channels;
    std::vector<Notice> Waiting;

    // The user info of a notice that was tapped on, until the app has heard of it.
    std::string Opening;

    void Describe(engine::Fields& fields);

    static NoticeStandIn Read();
    bool Write() const;

    // What a tap on a notice does.
    static void Tap(int id);
};
