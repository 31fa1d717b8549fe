/*
 * Turns notices, channels and dates into the numbers and JSON texts that are exchanged with the
 * plugin, and reads its answer back. NotificationWrapper writes the user info and the extra data
 * of a notice that is to come; NotificationInfo parses the one that has opened the app and
 * remembers who has read it. Dates are counted in ticks of the device's own clock, so they must
 * not be mixed with UTC dates.
 */
#include "services/notifications/notification_records.h"
#include "core/util/time.h"
#include "engine/base/record.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <algorithm>

using gs::data::Data;
using gs::data::JSON;

// ---------------------------------------------------------------------- Moments

constexpr std::int64_t ticksOfMillisecond = 10'000;

std::int64_t DateTimeHelper::GetUnixTime() { return CGUtil::GetUTCSeconds(); }
std::int64_t DateTimeHelper::GetUnixTime(gs::data::DateTime time) {
    // No time zone is taken into account: a date that reads one second past the epoch gives 1,000
    // wherever the device is.
    return (time.Ticks - CGUtil::EPOCH.Ticks) / ticksOfMillisecond;
}
std::int64_t DateTimeHelper::MsUntil(gs::data::DateTime time) {
    // Both sides are local dates, so the zone's offset cancels out. A date 25,000,000 ticks ahead
    // gives 2,500 ms; a UTC date here would be wrong by the whole offset.
    return (time.Ticks - CGUtil::LocalFromTimeStamp(CGUtil::GetEpochMilliseconds()).Ticks) / ticksOfMillisecond;
}

std::int64_t SecondsOf(RepeatInterval interval) {
    constexpr std::int64_t minute = 60, hour = 60 * minute, day = 24 * hour;
    switch (interval) {
    // A month is a fixed 30 days, or 2,592,000 seconds, whatever the calendar says.
    case RepeatInterval::Month: return 30 * day;
    case RepeatInterval::Week: return 7 * day;
    case RepeatInterval::Day: return day;
    case RepeatInterval::Hour: return hour;
    case RepeatInterval::Minute: return minute;
    case RepeatInterval::Second: return 1;
    }
    // Reached by a number that was cast to the enum without being one of its values.
    throw gs::APIError(std::to_string(int(interval)) + " not supported!");
}

// ---------------------------------------------------------------------- Notices

NotificationWrapper& NotificationWrapper::AddAndroidImage(std::string url) {
    Image = std::move(url);
    return *this;
}
NotificationWrapper& NotificationWrapper::AddAndroidLargeIcon(std::string url) {
    LargeIcon = std::move(url);
    return *this;
}
NotificationWrapper& NotificationWrapper::AddAndroidChannelId(std::string id) {
    ChannelId = std::move(id);
    return *this;
}

std::string NotificationWrapper::SerializeUserInfo() const {
    // The exact text matters: NoticeStandIn::Tap compares with "null" to recognize a notice
    // without user info.
    if (UserInfo.Count() == 0) return "null";
    auto info = gs::data::Dictionary::New();
    for (auto& [key, value] : UserInfo) info.Set(key, value);
    return JSON::Stringify(info);
}
std::string NotificationWrapper::SerializeExtraParams() const {
    // The count travels as a text, so the default gives "-1". The pictures get a key only when
    // they are set.
    auto extra = Data::Obj("badgeCount", std::to_string(BadgeCount));
    if (!LargeIcon.empty()) extra.Set("largeIcon", LargeIcon);
    if (!Image.empty()) extra.Set("largeImage", Image);
    return JSON::Stringify(extra);
}

NotificationInfo::NotificationInfo(std::string_view json) {
    auto told = JSON::Parse<gs::data::Dictionary>(json);
    Push = Data::Opt<bool>(told, "push");
    // The second parsing is needed because the user info is a JSON text inside the JSON:
    // {"push":false,"userInfo":"{\"link\":\"shop\"}"} ends as a dictionary in which link is shop.
    UserInfo = JSON::Parse<gs::data::Dictionary>(Data::Get<std::string>(told, "userInfo"));
}
bool NotificationInfo::Seen(std::string_view consumer) const {
    return std::ranges::find(_seenBy, consumer) != _seenBy.end();
}
void NotificationInfo::MarkAsSeen(std::string_view consumer) {
    // A name is kept once, however often it is marked. Readers don't affect each other: one that
    // has seen the notice doesn't hide it from the next.
    if (!Seen(consumer)) _seenBy.emplace_back(consumer);
}

void NotificationContainer::Describe(engine::Fields& fields) { ENGINE_FIELDS(userInfo, push); }
void ChannelInformation::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(channelId, channelName, channelDescription, channelGroupId, channelGroupName);
}
std::string ChannelInformation::ToJson() const {
    return JSON::Stringify(Data::Obj("channelId", channelId, "channelName", channelName, "channelDescription",
                                     channelDescription, "channelGroupId", channelGroupId, "channelGroupName",
                                     channelGroupName));
}
void ChannelArray::Describe(engine::Fields& fields) { ENGINE_FIELDS(channels); }
