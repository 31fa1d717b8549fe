/*
 * Gives access to two stores of the device. The DeviceState functions go through the client's map,
 * while DevicePrefsUtil talks to the engine's preferences directly and keeps flags and long
 * numbers there as text.
 */
#include "app/player/device/device_state.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/util/numbers.h"
#include "engine/base/text.h"
#include "engine/platform/preferences.h"
#include "services/persistable_map.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

using gs::data::Value;

// Can be null, so it is asked for at each call and checked by each caller instead of being kept.
static IPersistableMap* Map() { return ServiceManager::QuboClient().Persistence(); }

namespace DeviceState {

Value GetValue(std::string_view key) {
    auto* map = Map();
    // An empty value doesn't convert, so the typed reads in the header turn it into their default.
    return map ? map->Get(key) : Value();
}
void SetValue(std::string_view key, Value value) {
    if (auto* map = Map())
        map->Set(key, std::move(value));
    else
        Log::Error(nullptr, "Missing Device Persistence while trying to Save State!");
}
void DeleteKey(std::string_view key) {
    if (auto* map = Map()) map->Del(key);
}
bool OnChangeSetValue(std::string_view key, Value value) {
    // True means that the value differed and a write was tried, not that the map was there to take
    // it.
    if (PlayerState::IsSame(GetValue(key), value)) return false;
    SetValue(key, std::move(value));
    return true;
}
// A missing value, or one that isn't a number, counts as 0: adding 5 stores 5.
void IncrementInt(std::string_view key, int amount) { SetValue(key, CGUtil::Sum(GetValue<int>(key), amount)); }

std::string GetLastVersion() { return GetValue<std::string>(GameConst::PERSISTENCE_LAST_VERSION); }
void SetLastVersion(std::string_view version) { SetValue(GameConst::PERSISTENCE_LAST_VERSION, version); }
}

bool DevicePrefsUtil::GetBool(std::string_view prefKey, bool defaultValue) {
    std::string text = engine::Preferences->Text(prefKey);
    // Case and surrounding spaces don't matter, so " TRUE " is true. Other text, such as "1" or
    // none, gives the default.
    for (bool value : {true, false})
        if (engine::EqualsIgnoringCase(engine::Trimmed(text), value ? "True" : "False")) return value;
    return defaultValue;
}
void DevicePrefsUtil::SetBool(std::string_view prefKey, bool newValue) {
    engine::Preferences->SetText(prefKey, newValue ? "True" : "False");
}
std::int64_t DevicePrefsUtil::GetLong(std::string_view prefKey, std::int64_t defaultValue) {
    return engine::ToInteger(engine::Trimmed(engine::Preferences->Text(prefKey))).value_or(defaultValue);
}
void DevicePrefsUtil::SetLong(std::string_view prefKey, std::int64_t newValue) {
    engine::Preferences->SetText(prefKey, engine::ToText(newValue));
}
void DevicePrefsUtil::IncrementInt(std::string_view prefKey, int amount) {
    // Uses the number form of the preferences, while SetLong writes text.
    engine::Preferences->SetNumber(prefKey, CGUtil::Sum(engine::Preferences->Number(prefKey), amount));
}
