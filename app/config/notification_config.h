#pragma once
#include "core/records/rewards.h"
#include "core/util/json.h"

// The picture of a notice.
struct NotificationConfigData {
    std::string ImageUrl;
    void Describe(engine::Fields& fields);
};

// Asks players whether notices may be shown: after these levels, and with a gift for who agrees.
struct NotificationOptInConfig {
    bool Enabled = false;
    std::vector<int> LevelsToRequest;
    SerializedRedeemableItem Gift;
    void Describe(engine::Fields& fields);
};

// The section "Notifications" of the game's configuration, by the ids of the notices.
struct NotificationConfig : JsonBackedSerializableDictionary<NotificationConfigData> {};
template <> struct engine::KindOf<NotificationConfig>
    : engine::KindOf<JsonBackedSerializableDictionary<NotificationConfigData>> {};
