#pragma once
#include "gs/data/convert.h"
#include <string>

// What belongs to this device and not to the player: it stays here when somebody else plays, and the server never sees
// it. Keys are paths.
//     DeviceState::SetValue(GameConst::PLAYER_FAST_GAMEPLAY, true);
//     bool fast = DeviceState::GetValue<bool>(GameConst::PLAYER_FAST_GAMEPLAY);
// Until the client has started, reads give their defaults and writes are lost, with an error.
namespace DeviceState {

gs::data::Value GetValue(std::string_view key);

// T() also for what doesn't convert.
template <class T> T GetValue(std::string_view key) { return gs::data::TryConvert<T>(GetValue(key)).value_or(T()); }

// False also for what doesn't convert.
template <class T> bool HasValue(std::string_view key) { return gs::data::TryConvert<T>(GetValue(key)).has_value(); }

void SetValue(std::string_view key, gs::data::Value value);
void DeleteKey(std::string_view key);

// False when the value was there already.
bool OnChangeSetValue(std::string_view key, gs::data::Value value);

void IncrementInt(std::string_view key, int amount);

// The version of the app that last ran here. Empty on a new device.
std::string GetLastVersion();
void SetLastVersion(std::string_view version);
}

// Values in the device's preferences, which are there before anything has started.
struct DevicePrefsUtil {
    static bool GetBool(std::string_view prefKey, bool defaultValue);
    static void SetBool(std::string_view prefKey, bool newValue);
    static std::int64_t GetLong(std::string_view prefKey, std::int64_t defaultValue);
    static void SetLong(std::string_view prefKey, std::int64_t newValue);
    static void IncrementInt(std::string_view prefKey, int amount);
};
