/*
 * Remembers when a kind of request last happened with a friend, as device values under one common
 * path. Storing, reading and removing build the same key in getPersistentId, so a record is found
 * again only while what identifies the friend stays the same. CleanSocialRecords goes through the
 * whole branch instead.
 */
#include "app/player/device/device_requests.h"
#include "app/player/device/device_state.h"
#include "app/player/social_friend.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "gs/data/format.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

using gs::data::DateTime, gs::data::Dictionary;

// A moment is stored as one number, with its zone in the two highest bits.
constexpr int zoneShift = 62;
// The ticks have to stay below 2 to the power of 62, or they would run into the zone. Ticks of 5
// in zone 1 become 2 to the power of 62, plus 5.
static std::int64_t ToNumber(DateTime time) {
    return std::int64_t(std::uint64_t(time.Ticks) | std::uint64_t(time.In) << zoneShift);
}
// Shifted as unsigned, because zones 2 and 3 set the sign bit and a signed shift would make them
// negative.
static DateTime ToDate(std::int64_t number) {
    return {number & ((std::int64_t(1) << zoneShift) - 1), DateTime::Zone(std::uint64_t(number) >> zoneShift)};
}

namespace DeviceState {

std::string getPersistentId(const SocialFriend* friendOrNone, RequestLogType requestType) {
    std::string who;
    // Without a friend the key is the kind alone, so all such requests share one record. A friend
    // outside the app goes by name and picture, and a change of either begins a new record.
    if (friendOrNone)
        who = friendOrNone->IsInApp ? friendOrNone->Id : friendOrNone->Name + friendOrNone->PictureLocation;
    return StateKey(GameConst::PERSISTENCE_REQUEST_LOG, std::string(engine::NameOf(requestType)) + who);
}

void SetSocialRecord(const SocialFriend* friendOrNone, RequestLogType requestType, DateTime timestamp) {
    std::string key = getPersistentId(friendOrNone, requestType);
    SetValue(key, ToNumber(timestamp));
    auto& client = ServiceManager::QuboClient();
    // The record is already stored by now; a clock that isn't valid is only reported.
    if (!client.IsClockValid())
        client.LogCheater(
            gs::data::Format("Potential cheater: SetSocialRecord called when clock is not valid. {0} {1} {2}", key,
                             engine::NameOf(requestType), timestamp));
}
bool ContainsSocialRecord(const SocialFriend* friendOrNone, RequestLogType requestType) {
    return HasValue<std::int64_t>(getPersistentId(friendOrNone, requestType));
}
DateTime GetSocialRecord(const SocialFriend* friendOrNone, RequestLogType requestType) {
    return ToDate(GetValue<std::int64_t>(getPersistentId(friendOrNone, requestType)));
}
void RemoveSocialRecord(const SocialFriend* friendOrNone, RequestLogType requestType) {
    DeleteKey(getPersistentId(friendOrNone, requestType));
}

void CleanSocialRecords(DateTime oldestRecordTime) {
    std::vector<std::string> old;
    if (auto records = GetValue<Dictionary>(GameConst::PERSISTENCE_REQUEST_LOG))
        for (auto [key, value] : records) {
            // Stored numbers come back in any width.
            auto number = value.IsInteger() ? gs::data::TryConvert<std::int64_t>(value) : std::nullopt;
            // Compares ticks without regard to the zone. A record of exactly the given time stays,
            // and so does a value that isn't an integer.
            if (number && ToDate(*number).Ticks < oldestRecordTime.Ticks) old.emplace_back(key);
        }
    // Deleted after the loop, so that the records don't change while they are walked through.
    // Their keys are relative to the branch and need its path again.
    for (auto& key : old) DeleteKey(StateKey(GameConst::PERSISTENCE_REQUEST_LOG, key));
    Log::Debug("DeviceState", "Cleaned old records, {0} records removed.", int(old.size()));
}
}
