#pragma once
#include "engine/base/enum.h"
#include "gs/data/value.h"
#include <string>

struct SocialFriend;

// Names are stored.
ENGINE_ENUM(RequestLogType, Invite, SendGift, RequestGift)

// When friends were last asked for something, or given something, from this device: nobody is to be pestered.
namespace DeviceState {
std::string getPersistentId(const SocialFriend* friendOrNone, RequestLogType requestType);
void SetSocialRecord(const SocialFriend* friendOrNone, RequestLogType requestType, gs::data::DateTime timestamp);
bool ContainsSocialRecord(const SocialFriend* friendOrNone, RequestLogType requestType);

// The earliest date when there is no record.
gs::data::DateTime GetSocialRecord(const SocialFriend* friendOrNone, RequestLogType requestType);

void RemoveSocialRecord(const SocialFriend* friendOrNone, RequestLogType requestType);

// Removes records that are older.
void CleanSocialRecords(gs::data::DateTime oldestRecordTime);
}
