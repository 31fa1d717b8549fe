#pragma once
#include "core/util/json.h"

// The picture of a notice.
struct NotificationConfigData {
    std::string ImageUrl;
    void Describe(engine::Fields& fields);
};

// The section "Notifications" of the game's configuration, by the ids of the notices.
struct NotificationConfig : JsonBackedSerializableDictionary<NotificationConfigData> {};
template <> struct engine::KindOf<NotificationConfig>
    : engine::KindOf<JsonBackedSerializableDictionary<NotificationConfigData>> {};
